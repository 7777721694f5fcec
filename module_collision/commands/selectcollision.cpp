/*
 * Provides a selection mode for picking faces, and finds the contact group that a picked face
 * belongs to. The command has two parameter sets: a single number switches the mode on, while an
 * element's name with a face index stands for a click. The toolbar entry takes the first way by
 * running the command as text. A click goes through showGroupOf(), which checks the element and
 * the index, lets findGroup() search the current step, and passes the result to the Handler.
 */
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_scene/commands/select/setselectionmode.h"
#include "module_scene/tree/scene.h"

using namespace zeb::collision;
using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "selectcollision";

/// Null when the face is in no group. The lock has been given back, so the result is for comparing only.
const CollisionGroup* findGroup(const SceneVCGModel& model, const CFaceO& face, unsigned long t)
{
    const CollisionGroupsPtr groups = Handler::getInstance()->getCollisionGroup(&model);
    // Held during the whole search, as both the step's list and the groups in it are read.
    const std::shared_lock reading(groups->getLock());
    const GroupList* const step = groups->getCollisionGroupTimeT(t);
    // A step without a list is worth a warning. A list in which no group has the face just gives
    // null at the end.
    if (!step) {
        warn(QString("Didn't found any collisiongroups for element '%1' in timestep %2")
                 .arg(model.getName(), QString::number(int(t))));
        return nullptr;
    }
    // Groups are asked in the order of the list, and the first one that has the face is taken.
    const auto group = std::find_if(step->begin(), step->end(),
                                    [&](const CollisionGroup* each) { return each->isCollisionGroupMember(&face); });
    return group == step->end() ? nullptr : *group;
}

void showGroupOf(const QString& name, unsigned index)
{
    const auto element = _GlobalScene()->getSceneElement(name);
    if (!element)
        return warn(QString("Element with name '%1' was not found").arg(name));
    const auto* const model = dynamic_cast<const SceneVCGModel*>(element.get());
    if (!model)
        return warn("Sceneelement is not a model");
    const MeshModel* const mesh = model->getMeshModel();
    // The mesh is tested first, as the second test reads from it. With 12 faces the indices 0 to
    // 11 pass; being unsigned, the index needs no lower check.
    if (!mesh || index >= mesh->m_Mesh.face.size())
        return warn("Given face index is invalid");

    // Has to come before the current step and its groups are read, so that moves made earlier have
    // been detected by then.
    prepareToReadSteps();
    const unsigned long t = Handler::getInstance()->getCurrentCollisionTimeT();
    // A face outside all groups leaves the display as it is, without a warning of its own.
    if (const CollisionGroup* const group = findGroup(*model, mesh->m_Mesh.face[index], t))
        Handler::getInstance()->showCollisionGroupInTimeT(group, int(t));
}

/// The selection mode in which a click on a contact selects its row in the collision window, and that click.
class SelectCollision : public Command
{
public:
    SelectCollision()
        : Command(new CommandDescriptor(QObject::tr("Select collision"), CommandName),
                  createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Selection Mode"), 5, CommandName,
                              QObject::tr("Select collision"), CommandName))
    {
        m_ExecutionMode = Application;
        // The ids are those that execute() compares with getSelectedID() to tell the two uses
        // apart.
        ParameterSet click(Click, QString()), activation(Activation, QString());
        click.addParameter(new Parameter<QString>(QObject::tr("name"), QObject::tr("Element name")));
        click.addParameter(new Parameter<unsigned>("index", QObject::tr("Index of the face find in a collisiongroup")));
        activation.addParameter(new Parameter<unsigned>("internal", "noDesc"));
        getParameterSets() = {click, activation};

        CommandGUIDescriptor* const entry = getCommandGUIDescriptors().front();
        entry->setShortcut(QKeySequence("Ctrl+6"));
        // Runs "selectcollision(0)", so a click on the entry takes the same way as a typed
        // command. The 0 only fills the one number of the Activation set; execute() reads it but
        // makes no use of its value.
        entry->setGUIOpenFunction(
            [](QAction*, CommandGUIDescriptor*) { Overseer::executeNativeCommand(QString("%1(0)").arg(CommandName)); });
        entry->getQAction()->setCheckable(true);
        zeb::commands::scene::SetSelectionMode::registerActionForGroup(entry->getQAction());
    }

    void execute() override
    {
        QString name;
        unsigned number = 0;
        // Parameters that can't be read fall through to the warning, just like an unknown set.
        if (getSelectedID() == Activation && readParameters(getSelectedParameterSet(), number))
            activateSelectionMode();
        else if (getSelectedID() == Click && readParameters(getSelectedParameterSet(), name, number))
            showGroupOf(name, number);
        else
            warn("Parameter failure");
    }

private:
    enum Set { Click = 0, Activation = 1 };

    // Registers the mode with the scene on the first call only; later calls reuse the number. The
    // check mark is set here so that it is also right when the command did not come from the
    // toolbar entry.
    void activateSelectionMode()
    {
        if (m_SelectionMode == 0)
            m_SelectionMode = _GlobalScene()->registerSelectionMode(CommandName, Scene::SELECT_FACE);
        _GlobalScene()->switchSelectionMode(m_SelectionMode);
        getCommandGUIDescriptors().front()->getQAction()->setChecked(true);
    }

    /// The scene's number for it; 0 until it is first needed.
    unsigned m_SelectionMode = 0;
};

const bool isRegistered = zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<SelectCollision>();

} // namespace

} // namespace zeb::commands::collision
