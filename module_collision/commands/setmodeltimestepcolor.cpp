/*
 * Colours the collision groups of one model in one time step, by two routes. Run with parameters,
 * execute() checks them, lets pending detections finish and writes the colour into the model's
 * groups. Chosen in the scene tree's context menu, the entry opens a dock panel for the focused
 * model instead, which m_Panels keeps for the next time. The entry starts greyed and follows the
 * focus through focusChanged().
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/gui/modeltimestepcolorgui.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_scene/commands/scenecommand.h"
#include "module_scene/tree/scene.h"

using namespace zeb::collision;
using namespace zeb::main;
using namespace zeb::scene;
using zeb::gui::collision::ModelTimestepColorGui;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "setelementtimestepcolor";

// A null handle counts as no model, so callers may pass the focus even when nothing is focused.
bool isModel(const ElementHandle& element)
{
    return element && element->getTypeName() == SceneVCGModel::TypeName;
}

bool isColorValue(int value)
{
    return value >= 0 && value <= 255;
}

/// Sets the overlay colour of one time step of a model. Its menu entry opens the model's colour panel instead.
class SetModelTimestepColor : public zeb::commands::scene::SceneCommand
{
public:
    SetModelTimestepColor()
        : SceneCommand(new CommandDescriptor(
                           QObject::tr("Sets the color of the collisiongroups of a timestep for a specified element"),
                           CommandName),
                       createEntry(CommandGUIDescriptor::CONTEXTMENU, "scenetree", 140, CommandName,
                                   QObject::tr("Element timestep color"), "elementtimestepcolor"))
    {
        m_ExecutionMode = Ordered;
        ParameterSet set(0, QString());
        // execute() reads the values in the order in which they are added here: name, timestep,
        // red, green, blue.
        set.addParameter(
            new Parameter<QString>("name", QObject::tr("the name of the scene element to change the color value")));
        set.addParameter(new Parameter<int>("timestep", QObject::tr("the timestep to change the color value")));
        set.addParameter(new Parameter<int>("red", QObject::tr("Red as a value between 0-255")));
        set.addParameter(new Parameter<int>("green", QObject::tr("Green as a value between 0-255")));
        set.addParameter(new Parameter<int>("blue", QObject::tr("Blue as a value between 0-255")));
        getParameterSets() = {set};

        getEntry()->setGUIOpenFunction([this](QAction*, CommandGUIDescriptor*) { openTimestepColorGui(); });
        // Stays greyed until focusChanged() reports a model.
        getEntry()->enableQAction(false);
    }

    ~SetModelTimestepColor() override
    {
        // Comes first, so that no event function of this command remains registered while its
        // panels go.
        EventManager::unregisterAllEventFunctionsOf(this);
        // A panel that was destroyed elsewhere has left a null QPointer, and deleting null does
        // nothing.
        for (const auto& [model, panel] : m_Panels)
            delete panel;
    }

    void execute() override
    {
        QString name;
        int step = 0, red = 0, green = 0, blue = 0;
        if (!readParameters(getSelectedParameterSet(), name, step, red, green, blue))
            return refuse("Parameter failure");
        if (!isColorValue(red) || !isColorValue(green) || !isColorValue(blue))
            return refuse("Color values can only be set between 0 and 255");
        const ElementHandle element = _GlobalScene()->getSceneElement(name);
        if (!element)
            return refuse("Scene element selected does not exist");
        if (!isModel(element))
            return refuse("This is no valid model");
        // The refusal is already on the console, so a plain return is enough. The wait must
        // precede the step count below, since a pending detection may still add a step.
        if (!prepareToChangeSteps())
            return;
        const CollisionGroupsPtr groups = Handler::getInstance()->getCollisionGroup(element.get());
        // With 5 steps, 0 to 4 pass. The sign is tested before the cast, which would turn -1 into
        // a huge number.
        if (step < 0 || static_cast<unsigned long>(step) >= groups->getCollisionTimes())
            return refuse("timestep not valid");

        groups->setOverlayColorTimeT(step, QColor(red, green, blue));
        _GlobalScene()->setChanged(true);
        _GlobalScene()->triggerUpdate();
    }

private:
    CommandGUIDescriptor* getEntry() { return getCommandGUIDescriptors().front(); }

    void focusChanged() override { getEntry()->enableQAction(isModel(getFocusedElement())); }

    void openTimestepColorGui()
    {
        const ElementHandle model = _GlobalScene()->getFocusedNode();
        if (!isModel(model))
            return;
        // The reference lets the assignment below store the panel in the map. It is null both for
        // a model met for the first time and after its panel was destroyed; either way a new one
        // is made.
        QPointer<ModelTimestepColorGui>& panel = m_Panels[model->getSerialNumber()];
        if (!panel)
            panel = new ModelTimestepColorGui(*model);
        panel->openDockWidget();
    }

    /// By the serial numbers of their models; application thread.
    std::map<std::uint64_t, QPointer<ModelTimestepColorGui>> m_Panels;
    Greying m_Greying{*this, events::LOCK_COLLISIONTOOLS, events::UNLOCK_COLLISIONTOOLS};
};

// Initialising this constant registers the command; its value is not read.
const bool isRegistered = ModuleCollision::ModuleCollisionFactory::registerCommand<SetModelTimestepColor>();

} // namespace

} // namespace zeb::commands::collision
