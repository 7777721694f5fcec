/*
 * Carries out what the user does to collision groups, faces and selections in the windows. Edits
 * of groups go through applyEdit(), which finds the model by its serial number, runs a function
 * from the edits namespace under the handler's lock and marks the scene as changed. The functions
 * around it ask for confirmation, report failures and fire events where others have to follow.
 * References may be out of date by the time they arrive, so models and groups are looked up again
 * here.
 */
#include "module_collision/gui/useredits.h"

#include "kernel/gui/confirm.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_collision/collisionevents.h"
#include "module_collision/groups/groupedits.h"
#include "module_collision/handler.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/tree/scene.h"

#include <QColorDialog>

using namespace zeb::collision;
using namespace zeb::scene;
using zeb::log::logError;
using zeb::log::warn;
using zeb::main::fire;

namespace zeb::gui::collision {

namespace {

/// Runs one of the edits on the groups of the model. Returns these, or null when the edit answers false or the model
/// has gone.
template <class Edit, class... Arguments>
CollisionGroupsPtr applyEdit(std::uint64_t model, const Edit& edit, const Arguments&... arguments)
{
    const CollisionGroupsPtr groups = findGroups(model);
    if (!groups)
        return {};
    // Held during the edit alone. It is released before noteEdit(), so that the update of the
    // scene does not run under it.
    std::unique_lock deleting(Handler::getInstance()->getGuiDeleteLock());
    // Taken under the lock, so that a difference afterwards comes from this edit as far as others
    // respect the lock.
    const std::uint64_t revision = groups->getRevision();
    const bool isDone = edit(*groups, arguments...);
    deleting.unlock();
    // An edit may answer false and still have changed the groups. The revision reveals that, and
    // the project counts as changed although the caller gets null.
    if (isDone || groups->getRevision() != revision)
        noteEdit();
    return isDone ? groups : CollisionGroupsPtr();
}

template <class Edit, class Value>
CollisionGroupsPtr change(const GroupRef& ref, const Edit& edit, const Value& value,
                          zeb::log::Place caller = zeb::log::Place())
{
    const CollisionGroupsPtr groups = applyEdit(ref.model, edit, ref.step, ref.group, value);
    if (!groups)
        warn("Could not find collisiongroups", caller);
    return groups;
}

// Drops the model and the step, so the range must belong to one model and one step.
edits::Groups getGroups(GroupRefs::const_iterator first, GroupRefs::const_iterator end)
{
    edits::Groups groups;
    for (; first != end; ++first)
        groups.push_back(first->group);
    return groups;
}

ModelGroups findModelsWithSelection()
{
    ModelGroups found;
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
        if (groups->getSceneElement()->isFaceSelected())
            found.push_back(groups);
    return found;
}

// Copies under the lock, so that the caller can go through the faces without holding it. Nothing
// is returned when the group is no longer in that step.
std::optional<FaceSet> copyFaces(const CollisionGroups& groups, const GroupRef& ref)
{
    const std::shared_lock reading(groups.getLock());
    const CollisionGroup* const group = edits::find(groups, ref.step, ref.group);
    return group ? std::optional(group->getFaces()) : std::nullopt;
}

bool isInsideOneOf(const Scene::List& spheres, const SceneVCGModel* model, const CFaceO* face)
{
    return std::any_of(spheres.begin(), spheres.end(), [&](const ElementHandle& sphere) {
        // The cast is unchecked: the list may hold spheres only, as the one that selectFaces()
        // gets by type does. An empty list gives false.
        return static_cast<const SceneSphere*>(sphere.get())->isInside(model, face);
    });
}

/// Adds to a macro that is being recorded the command that selects the same.
void recordSelection(const SceneVCGModel& model, const std::vector<const CFaceO*>& faces)
{
    auto* const processor = zeb::main::Overseer::getCommandProcessor();
    if (!processor->isRecording() || faces.empty())
        return;
    // Faces are written as their places in the mesh, as in selectface(name,[4,9],1), since
    // pointers would mean nothing when the macro is played.
    QStringList indices;
    for (const CFaceO* face : faces)
        indices << QString::number(model.getMeshModel()->m_Mesh.face.indexOf(face));
    processor->getMacroRecorder()->add(
        QString("selectface(%1,[%2],1)").arg(zeb::util::quoteArgument(model.getName()), indices.join(',')));
}

} // namespace

void noteEdit()
{
    _GlobalScene()->setChanged(true);
    _GlobalScene()->triggerUpdate();
}

void renameGroup(const GroupRef& group, const QString& name)
{
    if (const CollisionGroupsPtr groups = change(group, edits::rename, name))
        fire(zeb::events::COLLISIONGROUPS_DATA_CHANGED, groups.get());
}

void recolorGroup(const GroupRef& group, const QColor& present)
{
    const QColor color = QColorDialog::getColor(present);
    // The colour is invalid when the dialog was cancelled; the group is left as it is.
    if (!color.isValid())
        return;
    if (const CollisionGroupsPtr groups = change(group, edits::setColor, color)) {
        // Two events: the data of the group changed, and so did its looks. renameGroup() needs the
        // first one only.
        fire(zeb::events::COLLISIONGROUPS_DATA_CHANGED, groups.get());
        fire(zeb::events::COLLISION_APPEARANCE_CHANGED);
    }
}

void invertGroup(const GroupRef& group, bool inverted)
{
    // Fires no event, unlike a new name or colour. The table emits edited() after it.
    change(group, edits::setNormalInverted, inverted);
}

void alignGroupRight(const GroupRef& group, bool rightAligned)
{
    change(group, edits::setRightAligned, rightAligned);
}

void commentGroup(const GroupRef& group, const QString& comment)
{
    applyEdit(group.model, edits::setComment, group.step, group.group, comment);
}

void merge(const GroupRefs& merged)
{
    // Model and step are taken from the first reference, so the list must not be empty and all of
    // it must belong to that model and step.
    if (!applyEdit(merged.front().model, edits::merge, merged.front().step, getGroups(merged.begin(), merged.end())))
        logError("Could not find model name");
}

bool deleteGroups(const GroupRefs& deleted)
{
    for (auto first = deleted.begin(); first != deleted.end();) {
        // Takes neighbours of the same model together, for one edit each: A, A, B makes two edits,
        // and A, B, A makes three. Within such a run the step of the first reference counts for
        // all.
        const auto end = std::find_if(first, deleted.end(), [&](const auto& ref) { return ref.model != first->model; });
        if (!applyEdit(first->model, edits::deleteGroups, first->step, getGroups(first, end))) {
            logError("Could not find model name");
            // Runs that were handled before the failure stay deleted.
            return false;
        }
        first = end;
    }
    return true;
}

bool addFaces(const GroupRef& target)
{
    const CollisionGroupsPtr groups = findGroups(target.model);
    if (!groups ||
        !applyEdit(target.model, edits::moveFaces, target.step, target.group, edits::getSelectedFaces(*groups)))
        return false;
    // Cleared after success only, so that the user can try another target with the same faces.
    groups->getSceneElement()->clearFaceSelection();
    return true;
}

bool deleteFaces(unsigned long step)
{
    if (!confirm(nullptr, QObject::tr("Delete faces"),
                 QObject::tr("Are you sure you want to delete the selected faces?")))
        return false;
    for (const CollisionGroupsPtr& groups : findModelsWithSelection()) {
        SceneVCGModel* const model = groups->getSceneElement();
        applyEdit(model->getSerialNumber(), edits::removeFaces, step, edits::getSelectedFaces(*groups));
        // The selection goes whatever the edit answered, so true means that the user agreed, not
        // that faces were removed.
        model->clearFaceSelection();
    }
    return true;
}

bool createNewGroup(unsigned long step)
{
    if (!confirm(nullptr, QObject::tr("Add new Group"),
                 QObject::tr("Are you sure you want to add/move the selected faces to a new group")))
        return false;
    const ModelGroups models = findModelsWithSelection();
    // Several models are reported as an error, while no selection at all just gives false.
    if (models.size() > 1)
        logError("You can only select faces from one model");
    if (models.size() != 1)
        return false;
    SceneVCGModel* const model = models.front()->getSceneElement();
    if (!applyEdit(model->getSerialNumber(), edits::moveFacesToNewGroup, step,
                   edits::getSelectedFaces(*models.front())))
        return false;
    // Reached only when the faces have moved; after a failure they stay selected.
    model->clearFaceSelection();
    return true;
}

void selectFaces(const GroupRefs& groups, QWidget* window)
{
    // Asks only when the scene has a sphere. Closing the question counts as No, and all faces of
    // the groups are taken.
    const bool usesSpheres =
        _GlobalScene()->getFirstSceneElementByType(SceneSphere::TypeName) &&
        QMessageBox::question(window, "Select faces", "Should the sphere be used for selection?",
                              QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
    const Scene::List spheres = _GlobalScene()->getSceneElementsOfType(SceneSphere::TypeName);
    for (const GroupRef& ref : groups) {
        const CollisionGroupsPtr owner = findGroups(ref.model);
        const std::optional<FaceSet> faces = owner ? copyFaces(*owner, ref) : std::nullopt;
        if (!faces) {
            logError("Could not find model");
            // A group that has gone does not keep the others from being selected.
            continue;
        }
        SceneVCGModel* const model = owner->getSceneElement();
        std::vector<const CFaceO*> selected;
        // The spheres are asked first, because addFaceSelection() already changes the model. Faces
        // for which it answers false are left out of the macro.
        for (const CFaceO* face : *faces)
            if ((!usesSpheres || isInsideOneOf(spheres, model, face)) && model->addFaceSelection(face))
                selected.push_back(face);
        recordSelection(*model, selected);
        // Without a cause: a selection is no change of the project.
        model->informObservers(nullptr);
    }
}

} // namespace zeb::gui::collision
