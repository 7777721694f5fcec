/*
 * Switches what a click in the view selects, by tool bar buttons or by a command with the number
 * of a mode. The table Modes feeds the names in the combo box, the buttons and the registration
 * with the scene, and the index of a row is the value of "mode". A button runs the command as
 * text; execute() then switches the scene and checks the matching button. Actions of other modules
 * join the same group, whether they are registered before or after this command is made.
 */
#include "module_scene/commands/select/setselectionmode.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using namespace zeb::scene;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<SetSelectionMode>();

struct Mode
{
    const char* name;
    const char* buttonText;
    const char* icon;
    /// What a click runs.
    const char* command;
    // What the scene is told when the mode is registered; it tells apart the two rows that run the
    // same command, "selectpoint".
    Scene::SELECTIONCOMMANDTYPE type;
};

/// In the order of the values of "mode", which is not that of the scene's types.
constexpr Mode Modes[] = {
    {QT_TR_NOOP("None"), QT_TR_NOOP("Select none"), "selectnone", nullptr, Scene::SELECT_NOTHING},
    {QT_TR_NOOP("Model"), QT_TR_NOOP("Select model"), "selectmodel", "selectsceneelements", Scene::SELECT_ELEMENT},
    {QT_TR_NOOP("Face"), QT_TR_NOOP("(Un-)Select face"), "selectface", "selectface", Scene::SELECT_FACE},
    {QT_TR_NOOP("Point"), QT_TR_NOOP("Select point"), "selectpoint", "selectpoint", Scene::SELECT_POINT},
    {QT_TR_NOOP("Nearest vertex"), QT_TR_NOOP("Select nearest vertex"), "selectnextpoint", "selectpoint",
     Scene::SELECT_NEAREST_VERTEX}};
constexpr int ModeCount = std::size(Modes);

// The map sorts by translated name, so its order differs from that of the modes; the number stored
// with a name is what counts. Two modes with the same translation would share one entry.
std::map<QString, int> getModeNames()
{
    std::map<QString, int> names;
    for (int mode = 0; mode < ModeCount; ++mode)
        names[QObject::tr(Modes[mode].name)] = mode;
    return names;
}

CommandGUIDescriptor* createButton(int mode)
{
    auto* const entry = new CommandGUIDescriptor(
        CommandGUIDescriptor::TOOLBAR, QObject::tr("Selection Mode"), mode, SetSelectionMode::CommandName,
        QObject::tr(Modes[mode].buttonText), new QIcon(QString(":/module_scene/image/%1.png").arg(Modes[mode].icon)));
    // Modes count from 0 and the keys from 1: mode 0 gets Ctrl+1 and mode 4 gets Ctrl+5.
    entry->setShortcut(QKeySequence(QString("Ctrl+%1").arg(mode + 1)));
    // The mode is captured by value because the function runs long after createButton() has
    // returned. For mode 3 it executes "setselectionmode(3)".
    entry->setGUIOpenFunction([mode](QAction*, CommandGUIDescriptor*) {
        Overseer::executeNativeCommand(QString("%1(%2)").arg(SetSelectionMode::CommandName, QString::number(mode)));
    });
    entry->getQAction()->setCheckable(true);
    entry->setChecked(mode == 0);
    return entry;
}

} // namespace

const char* const SetSelectionMode::CommandName = "setselectionmode";
// The QPointers turn null when an action is destroyed, so the list needs no cleaning up by the
// owner of the action.
QList<QPointer<QAction>> SetSelectionMode::m_RegisteredActions;

SetSelectionMode::SetSelectionMode()
    : Command(new CommandDescriptor(QObject::tr("Sets the selection mode"), CommandName))
    , m_ModePanelFactory(getModeNames())
    , mp_ActionGroup(new QActionGroup(Overseer::getMainWindow()))
{
    m_ExecutionMode = Application;
    ParameterSet set(0, QString());
    set.addParameter(new Parameter<int>(
        "mode", QObject::tr("The selection mode to set (0=none, 1=model, 2=face, 3=point, 4=nearest vertex)"),
        QString(), true, &m_ModePanelFactory));
    getParameterSets() = {set};

    // These buttons enter the group before any foreign action, so that the position of a button in
    // the group equals its mode. execute() relies on this when it checks a button.
    for (int mode = 0; mode < ModeCount; ++mode) {
        getCommandGUIDescriptors().push_back(createButton(mode));
        mp_ActionGroup->addAction(getCommandGUIDescriptors().back()->getQAction());
    }
    // Picks up the actions that were registered before this command existed and skips those
    // destroyed since.
    for (const auto& action : qAsConst(m_RegisteredActions))
        if (action)
            mp_ActionGroup->addAction(action);
}

SetSelectionMode::~SetSelectionMode()
{
    // The main window is the parent of the group and may have destroyed it already; the QPointer
    // is null in that case.
    if (mp_ActionGroup)
        mp_ActionGroup->deleteLater();
}

void SetSelectionMode::registerActionForGroup(QAction* action)
{
    // Remembered even if the command exists, so that an instance made later finds the action too.
    m_RegisteredActions.append(action);
    // The cast gives null as long as there is no such command; its constructor then adds the
    // action from the list.
    if (const auto* const command = dynamic_cast<SetSelectionMode*>(ModuleManager::getCommand(CommandName)))
        command->mp_ActionGroup->addAction(action);
}

void SetSelectionMode::execute()
{
    int mode = 0;
    if (!readParameters(getSelectedParameterSet(), mode))
        return refuse("Parameter failure");
    // Guards two later uses of the number as an index: into m_SceneModes and into the actions of
    // the group.
    if (mode < 0 || mode >= ModeCount)
        return refuse(QObject::tr("Invalid mode specified"));
    const auto scene = _GlobalScene();
    // Registration happens in the first run and the numbers are kept for later ones. The row
    // "None" has no command, is not registered and stands for the scene's mode 0.
    if (m_SceneModes.empty())
        for (const Mode& each : Modes)
            m_SceneModes.push_back(each.command ? scene->registerSelectionMode(each.command, each.type) : 0);
    scene->switchSelectionMode(m_SceneModes[mode]);
    // A line of the console or of a script has pressed no button.
    mp_ActionGroup->actions().at(mode)->setChecked(true);
}

} // namespace zeb::commands::scene
