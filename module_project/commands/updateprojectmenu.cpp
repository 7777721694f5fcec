#include "module_project/commands/updateprojectmenu.h"

#include "kernel/log/logger.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/window/menuandtoolbarmanager.h"
#include "module_project/commands/load.h"
#include "module_project/moduleproject.h"
#include "module_project/projectevents.h"
#include "module_project/projectfile.h"
#include "module_scene/tree/scene.h"

#include <QFileInfo>

using namespace zeb::main;

namespace zeb::commands::project {

namespace {

constexpr char CommandName[] = "updateprojectmenu";
constexpr int HighestWidth = 500;
constexpr int HighestShortcut = 9;

const bool isRegistered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<UpdateProjectMenu>();

/// A menu without a separator has no recent projects yet.
void removeRecentProjects(QMenu& menu)
{
    const QList<QAction*> actions = menu.actions();
    int begin = actions.size() - 1;
    while (begin >= 0 && !actions[begin]->isSeparator())
        --begin;
    for (int i = begin; i >= 0 && i < actions.size(); ++i) {
        menu.removeAction(actions[i]);
        actions[i]->deleteLater();
    }
}

} // namespace

UpdateProjectMenu::UpdateProjectMenu()
    : Command(new CommandDescriptor(tr("Plays the trajectory path"), CommandName))
{
    m_ExecutionMode = Application;
    MenuAndToolbarManager::getInstance()->attachObserver(this);
    listen(this, zeb::events::PROJECT_LOADED, &UpdateProjectMenu::projectLoadedOrSaved);
    listen(this, zeb::events::PROJECT_SAVED, &UpdateProjectMenu::projectLoadedOrSaved);
}

UpdateProjectMenu::~UpdateProjectMenu()
{
    MenuAndToolbarManager::getInstance()->detachObserver(this);
    EventManager::unregisterAllEventFunctionsOf(this);
}

void UpdateProjectMenu::execute()
{
    for (QAction* action : Overseer::getMenuBar()->actions())
        if (action->menu() && action->text() == tr("Project"))
            fill(*action->menu());
}

void UpdateProjectMenu::fill(QMenu& menu)
{
    removeRecentProjects(menu);
    const QStringList files = m_RecentProjects.getFiles();
    if (!files.isEmpty())
        menu.addSeparator();
    for (int i = 0; i < files.size(); ++i) {
        const QString file = files[i];
        QString text = QFontMetrics(menu.font()).elidedText(file, Qt::ElideMiddle, HighestWidth);
        QAction* const action = menu.addAction(text.replace('&', "&&"));
        if (i < HighestShortcut)
            action->setShortcut(QKeySequence(QString("Shift+Ctrl+%1").arg(i + 1)));
        connect(action, &QAction::triggered, this, [this, file] { loadProject(file); });
    }
}

Command* UpdateProjectMenu::clone() const
{
    zeb::log::Logger::log(0, "Cloning is not allowed!");
    return nullptr;
}

void UpdateProjectMenu::update(void*, void*)
{
    execute();
}

void UpdateProjectMenu::loadProject(QString file)
{
    // These entries are not greyed along with the command's own.
    if (zeb::scene::_GlobalScene()->isStructureLocked())
        return refuse(tr("No project can be loaded while the scene is in use"));
    startByHand(Load::commandFor(file));
}

void UpdateProjectMenu::projectLoadedOrSaved(const Event* event)
{
    const QString& file = *static_cast<const QString*>(event->getData());
    if (!file.endsWith(zeb::project::ProjectSuffix))
        return;
    // The next start of the program may be in another folder.
    m_RecentProjects.add(QFileInfo(file).absoluteFilePath());
    Overseer::executeCommand(CommandName, Application, false);
}

} // namespace zeb::commands::project
