/*
 * Toggles, selects or unselects faces of a model, given by name and face numbers. A context menu
 * entry instead starts from the focused element: it collects the faces that a sphere or plane
 * marks, narrows them by the selected points and starts one new SelectFace command for each model
 * with faces left. That command's execute() then makes the change, just as for a typed command.
 * While a macro is recorded, an equal command string is written to it first.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_scene/commands/scenecommand.h"
#include "module_scene/elements/sceneboundingbox.h"
#include "module_scene/elements/sceneselectionplane.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

#include <QApplication>
#include <QScopeGuard>

#include <algorithm>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::commands::scene {

namespace {

// The numbers are part of the command string and stand in recorded macros, so changing them would
// change what those macros do.
enum Mode : unsigned int { Toggle = 0, Select = 1, Unselect = 2 };

// The mode is a plain number because it can come from a command string; a value above 2 ends in
// the last warning and changes nothing.
void changeFaceSelection(const QString& name, const std::vector<unsigned int>& indices, unsigned int mode)
{
    const auto element = _GlobalScene()->getSceneElement(name);
    // A cast of null gives null, so both tests can follow it; the element is tested first to tell
    // a missing name from an element of another kind. The handle above keeps the model alive
    // during the change.
    auto* const model = dynamic_cast<SceneVCGModel*>(element.get());
    if (!element)
        warn(QString("Sceneelement '%1' was not found").arg(name));
    else if (!model)
        warn("Sceneelement is not a model");
    else if (mode == Toggle)
        model->toggleFaceSelection(indices);
    else if (mode == Select)
        model->addFaceSelection(indices);
    else if (mode == Unselect)
        model->removeFaceSelection(indices);
    else
        warn("Invalid mode");
}

// Decides whether the menu entries are enabled for the focused element.
bool marksARegion(const SceneElement& element)
{
    const QString type = element.getTypeName();
    return type == SceneSphere::TypeName || type == SceneSelectionPlane::TypeName || type == SceneBoundingBox::TypeName;
}

/// As the list of points shows them.
QString describe(const Scene::PointList& points)
{
    constexpr int MostPoints = 3;
    QStringList texts;
    for (const auto& point : points)
        if (texts.size() < MostPoints)
            texts << "'" + zeb::gui::describePoint(*point) + "'";
    // Five points give three texts and "2 more". The size becomes an int before the subtraction,
    // as an unsigned one would wrap round for fewer than three points.
    if (const int more = int(points.size()) - MostPoints; more > 0)
        texts << QObject::tr("%1 more").arg(more);
    return texts.join(", ");
}

/// Tells why there are none.
FaceIndices findFacesMarkedBy(const SceneElement& element)
{
    FaceIndices faces;
    if (const auto* const sphere = dynamic_cast<const SceneSphere*>(&element))
        faces = sphere->getFacesInside();
    else if (const auto* const plane = dynamic_cast<const SceneSelectionPlane*>(&element))
        faces = plane->getFacesAbove();
    else if (element.getTypeName() == SceneBoundingBox::TypeName)
        warn("BoundingBox selection is not (yet) available!");
    // Has to be noted before the filter runs: afterwards an empty result could mean that nothing
    // was marked or that the points left nothing over, and the user is told which.
    const bool areAnyMarked = !faces.empty();
    const Scene::PointList points = _GlobalScene()->getSelectedPoints();
    filterFaces(faces, points);
    // The second case also holds when the filter has removed the models altogether, since all_of
    // is true for an empty range.
    if (!areAnyMarked && element.getTypeName() != SceneBoundingBox::TypeName)
        refuse(QObject::tr("'%1' marks no face that can be seen").arg(element.getName()));
    else if (areAnyMarked && std::all_of(faces.begin(), faces.end(), [](const auto& of) { return of.second.empty(); }))
        refuse(QObject::tr("Only marked faces around selected points are taken, and there are none around %1. Without "
                           "selected points all marked faces are taken.")
                   .arg(describe(points)));
    return faces;
}

QString joinNumbers(const std::vector<unsigned int>& numbers)
{
    // The numbers 4, 7 and 9 become "4,7,9", and an empty list an empty text. The brackets are
    // added by the caller.
    std::string text;
    for (const unsigned int number : numbers)
        text.append(text.empty() ? "" : ",").append(std::to_string(number));
    return QString::fromStdString(text);
}

} // namespace

/// Changes which faces of a model are selected. Its entries do so for all faces that the focused
/// sphere or plane marks.
class SelectFace : public SceneCommand
{
public:
    static constexpr char CommandName[] = "selectface";

    // No entry is passed to the base, because two are needed; addEntry() appends them at the end
    // of the constructor.
    SelectFace()
        : SceneCommand(new CommandDescriptor(QObject::tr("Selects a face of a model"), CommandName), nullptr)
    {
        ParameterSet one(OneFace, QString());
        one.addParameter(new Parameter<QString>("name", QObject::tr("Element name")));
        one.addParameter(new Parameter<unsigned int>("index", QObject::tr("Index of the face to select")));
        ParameterSet many(ManyFaces, QString());
        many.addParameter(new Parameter<QString>("name", QObject::tr("Element name")));
        // The order of name, indices and mode is relied on by execute(), which looks at place 1
        // after a failure, and by processFaceSelection(), which fills the places by number.
        many.addParameter(
            new Parameter<std::vector<unsigned int>>("indices", QObject::tr("Indices of the faces to (un-)select")));
        many.addParameter(new Parameter<unsigned int>("mode", QObject::tr("0=toggle, 1=select, 2=unselect")));
        getParameterSets() = {one, many};

        addEntry(300, QObject::tr("Select faces"), Select);
        addEntry(301, QObject::tr("Unselect faces"), Unselect);
    }

    /// The objects that the entries start are deleted on their thread, while the focus may move.
    ~SelectFace() override { EventManager::unregisterAllEventFunctionsOf(this); }

    void execute() override
    {
        if (getSelectedID() != OneFace && getSelectedID() != ManyFaces)
            return warn("Invalid parameterset specified!");
        QString name;
        // Starts with one element so that front() is valid for the set with a single index; for
        // the other set the whole list is read.
        std::vector<unsigned int> indices(1);
        // The set with a single index has no mode, so it toggles: running it twice for the same
        // face restores the first state.
        unsigned int mode = Toggle;
        const ParameterSet* const set = getSelectedParameterSet();
        // After a failure with the list form, the list is read once more by itself. If that fails
        // too, the message can show how a list is written; if not, the name or the mode was at
        // fault.
        if (getSelectedID() == OneFace ? readParameters(set, name, indices.front())
                                       : readParameters(set, name, indices, mode))
            changeFaceSelection(name, indices, mode);
        else if (getSelectedID() == ManyFaces && !readParameter(set, 1, indices))
            warn(QObject::tr("Parameter failure: faces are given as a list of their numbers, such as [12,13]"));
        else
            warn(QObject::tr("Parameter failure"));
    }

protected:
    void focusChanged() override
    {
        const auto element = getFocusedElement();
        // Without a focus the first test already disables the entries, so the null handle is never
        // followed.
        disableGUIDescriptors(getCommandGUIDescriptors(), !element || !marksARegion(*element));
    }

private:
    enum SetID { OneFace = 0, ManyFaces = 1 };

    void addEntry(int position, const QString& text, Mode mode)
    {
        auto* const entry =
            new CommandGUIDescriptor(CommandGUIDescriptor::CONTEXTMENU, "scenetree", position, CommandName, text,
                                     new QIcon(":/module_scene/image/selectface.png"));
        // A click runs this function, which finds the names and indices itself. The mode is
        // captured by value and so stays fixed for each entry.
        entry->setGUIOpenFunction([this, mode](QAction*, CommandGUIDescriptor*) { useSelectedElement(mode); });
        getCommandGUIDescriptors().push_back(entry);
    }

    void useSelectedElement(Mode mode)
    {
        // The handle is held to the end of the function, so the element stays alive even if the
        // focus moves during the search.
        const auto element = getFocusedElement();
        if (!element)
            return;
        QApplication::setOverrideCursor(Qt::WaitCursor);
        // Qt stacks override cursors, so each one set needs one restore. The guard does it on
        // every way out, an exception included.
        const auto atEnd = qScopeGuard([] { QApplication::restoreOverrideCursor(); });
        // A sphere can reach into several models, and each gets a command of its own. A model
        // whose list the filter has emptied gets none.
        for (auto& [model, indices] : findFacesMarkedBy(*element))
            if (!indices.empty())
                processFaceSelection(model->getName(), std::move(indices), mode);
    }

    /// There may be millions of indices: they become a text only for a macro.
    static void processFaceSelection(const QString& name, std::vector<unsigned int> indices, Mode mode)
    {
        CommandProcessor* const processor = Overseer::getCommandProcessor();
        // Has to come before the indices are moved into the command below, as the text is made
        // from them. Faces 4 and 7 with Select end the string in ",[4,7],1)".
        if (processor->isRecording())
            processor->getMacroRecorder()->add(
                QString("%1(%2,[%3],%4)")
                    .arg(CommandName, zeb::util::quoteArgument(name), joinNumbers(indices), QString::number(mode)));

        auto* const command = new SelectFace;
        // The constructor has left the mode at Application; this sets the one that is also passed
        // to processCommand().
        command->m_ExecutionMode = Ordered;
        // Comes before the parameters are fetched, because the set that is returned depends on it.
        command->setSelectedID(ManyFaces);
        const auto& parameters = command->getSelectedParameterSet()->getParameterList();
        // The types of the three values have to be those that the constructor declared for the
        // same places: a text, a list of unsigned numbers and an unsigned number.
        parameters[0]->setValue(new QString(name));
        // Moved, not copied, because the list can be very long; indices must not be used after
        // this.
        parameters[1]->setValue(new std::vector<unsigned int>(std::move(indices)));
        parameters[2]->setValue(new unsigned int(mode));
        // The last use of the command here: it may run and be deleted on another thread from now
        // on.
        processor->processCommand(command, Ordered, false);
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<SelectFace>();

} // namespace

} // namespace zeb::commands::scene
