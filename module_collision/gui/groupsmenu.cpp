/*
 * Offers the edits, deletions and exports for the selected groups and the shown step. Each entry
 * is stored with a condition, and open evaluates these conditions for a new Subject before the
 * menu appears. A triggered entry acts on that same Subject, so the conditions are what guarantees
 * the rows its action relies on. Edits of groups are followed by syncTimeT, a merge by
 * groupsMerged, and the deletion of one step by stepChosen.
 */
#include "module_collision/gui/groupsmenu.h"

#include "kernel/gui/confirm.h"
#include "kernel/gui/zfiledialog.h"
#include "kernel/main/overseer.h"
#include "module_collision/commands/exportcollisiondata.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/gui/useredits.h"
#include "module_collision/handler.h"
#include "module_project/projectfile.h"

using namespace zeb::collision;
using zeb::commands::collision::prepareToChangeSteps;
using zeb::main::Overseer;

namespace zeb::gui::collision {

namespace {

using Subject = GroupsMenu::Subject;

bool always(const Subject&)
{
    return true;
}

bool hasSteps(const Subject&)
{
    return Handler::getInstance()->getNumberOfTimeSteps() > 0;
}

// Steps count from 0, so with 3 steps the last valid one is 2, and without steps none is.
bool hasStep(const Subject& subject)
{
    return subject.step < Handler::getInstance()->getNumberOfTimeSteps();
}

bool mayDeleteStep(const Subject& subject)
{
    return hasStep(subject) && !Handler::getInstance()->isLocked();
}

bool mayDeleteSteps(const Subject& subject)
{
    return hasSteps(subject) && !Handler::getInstance()->isLocked();
}

bool hasRows(const Subject& subject)
{
    return !subject.selected.empty();
}

bool hasRowsOfOneModel(const Subject& subject)
{
    // Merging takes at least two rows of a single model: rows of models 3 and 3 pass, rows of 3
    // and 4 do not. The size is tested first, so front is not called on an empty list.
    const GroupRefs& rows = subject.selected;
    return rows.size() >= 2 &&
           std::all_of(rows.begin(), rows.end(), [&](const GroupRef& row) { return row.model == rows.front().model; });
}

bool hasOneRowAndItsFaces(const Subject& subject)
{
    // Null when another number of rows is selected or the model has left the scene; both disable
    // the entry.
    const auto groups = subject.selected.size() == 1 ? findGroups(subject.selected.front().model) : nullptr;
    return groups && groups->getSceneElement()->isFaceSelected();
}

// Unlike hasOneRowAndItsFaces, this accepts selected faces on any model, since the deletion is
// given the step and not the row.
bool hasOneRowAndAnyFaces(const Subject& subject)
{
    // Kept in a variable so that begin and end belong to the same map.
    const CollisionGroupsMap models = Handler::getInstance()->getCollisionGroups();
    return subject.selected.size() == 1 && std::any_of(models.begin(), models.end(), [](const auto& model) {
               return model.second->getSceneElement()->isFaceSelected();
           });
}

bool confirmDeletion(const QString& question)
{
    // The steps are prepared for the change only after the user has agreed; either refusal stops
    // the deletion.
    return confirm(nullptr, GroupsMenu::tr("Delete faces"), question) && prepareToChangeSteps();
}

void deleteAllTimesteps(const Subject&)
{
    if (!confirmDeletion(GroupsMenu::tr("Are you sure you want to delete all timestemps?")))
        return;
    Overseer::executeNativeCommand("deletetimesteps");
    noteEdit();
}

// Without a step, the whole series is exported.
void exportTimesteps(std::optional<unsigned long> step, bool csvCompliant, const QString& modelName)
{
    const QString file = zeb::util::ZFileDialog(QFileDialog::AcceptSave, GroupsMenu::tr("Save export data"),
                                                {GroupsMenu::tr("CSV-File (*.csv)")}, zeb::project::DirectorySetting)
                             .askForFile();
    // An empty name means that no file was chosen, which ends the export without a message. The
    // command takes the opposite of csvCompliant.
    if (!file.isEmpty() && !zeb::commands::collision::exportCollisionData(file, modelName, step, !csvCompliant))
        QMessageBox::warning(nullptr, GroupsMenu::tr("Save export data"),
                             GroupsMenu::tr("The file %1 could not be written.").arg(file));
}

} // namespace

GroupsMenu::GroupsMenu(QWidget* parent)
    : QMenu(parent)
{
    addGroupEntries();
    addSeparator();
    addStepEntries();
    addSeparator();
    addExportEntries();
    addSeparator();
    addFaceEntries();
}

// Keeps the subject as a member because popup returns at once, long before an entry is triggered.
void GroupsMenu::open(const QPoint& globalPlace, Subject subject)
{
    m_Subject = std::move(subject);
    for (const auto& [action, isEnabled] : m_Conditions)
        action->setEnabled(isEnabled(m_Subject));
    popup(globalPlace);
}

void GroupsMenu::add(const QString& text, const QString& icon, Condition isEnabled,
                     const std::function<void(const Subject&)>& action)
{
    QAction* const entry = addAction(QIcon(":/module_collision/image/" + icon + ".png"), text);
    // The action is copied, but m_Subject is read when the entry is triggered, so it gets the
    // subject of the latest open.
    connect(entry, &QAction::triggered, this, [this, action] { action(m_Subject); });
    m_Conditions.emplace_back(entry, isEnabled);
}

void GroupsMenu::addGroupEntries()
{
    // The signal follows in any case, and the window then refreshes its table.
    add(tr("Merge"), "mergecollisiongroups", hasRowsOfOneModel, [this](const Subject& subject) {
        merge(subject.selected);
        emit groupsMerged();
    });
    add(tr("Delete"), "deletecollisiongroups", hasRows,
        [this](const Subject& subject) { announceIf(deleteGroups(subject.selected)); });
}

void GroupsMenu::addStepEntries()
{
    add(tr("Delete timestep"), "deletetimestep", mayDeleteStep,
        [this](const Subject& subject) { deleteTimestep(subject); });
    add(tr("Delete all timesteps"), "deletetimestep", mayDeleteSteps, deleteAllTimesteps);
}

void GroupsMenu::addExportEntries()
{
    // Adds the entry for one step and the one for all steps in the same format. The inner lambdas
    // copy csvCompliant, as they run long after this function has returned.
    const auto addPair = [this](const QString& one, Condition mayExportOne, const QString& all, Condition mayExportAll,
                                bool csvCompliant) {
        add(one, "exporttimestep", mayExportOne,
            [=](const Subject& subject) { exportTimesteps(subject.step, csvCompliant, subject.modelName); });
        add(all, "exporttimesteps", mayExportAll,
            [=](const Subject& subject) { exportTimesteps(std::nullopt, csvCompliant, subject.modelName); });
    };
    addPair(tr("Export timestep CSV compliant"), hasStep, tr("Export all CSV compliant"), hasSteps, true);
    // These two stay enabled even when there are no steps.
    addPair(tr("Export timestep excel compliant"), always, tr("Export all excel compliant"), always, false);
}

void GroupsMenu::addFaceEntries()
{
    // The condition admits exactly one row, so front has an element to return.
    add(tr("Add selected faces"), "addselectedfaces", hasOneRowAndItsFaces,
        [this](const Subject& subject) { announceIf(addFaces(subject.selected.front())); });
    add(tr("Delete selected faces"), "removeselectedfaces", hasOneRowAndAnyFaces,
        [this](const Subject& subject) { announceIf(deleteFaces(subject.step)); });
    // Selecting faces changes no group, so nothing is announced here.
    add(tr("Select faces"), "selectallfaces", hasRows,
        [this](const Subject& subject) { selectFaces(subject.selected, parentWidget()); });
    add(tr("Create new group from faces"), "addselectedfaces", hasOneRowAndItsFaces,
        [this](const Subject& subject) { announceIf(createNewGroup(subject.step)); });
}

void GroupsMenu::announceIf(bool isEdited)
{
    // No choice of a step: the models may have been laid aside for this edit.
    if (isEdited)
        Handler::getInstance()->syncTimeT();
}

void GroupsMenu::deleteTimestep(const Subject& subject)
{
    if (!confirmDeletion(tr("Are you sure you want to delete this timestemp?")))
        return;
    // Both places get the same number, as the command takes a first and a last step: step 4 gives
    // deletetimesteps(4,4).
    Overseer::executeNativeCommand(QString("deletetimesteps(%1,%1)").arg(subject.step));
    noteEdit();
    // Moves on to the step before the deleted one: after 4 comes 3. Step 0 stays 0, since
    // subtracting from it would wrap around to a huge unsigned number.
    emit stepChosen(subject.step > 0 ? subject.step - 1 : 0);
}

} // namespace zeb::gui::collision
