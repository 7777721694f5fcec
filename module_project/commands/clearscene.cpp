/*
 * Starts a new, empty project. The menu entry asks on a thread of its own whether the current
 * scene may go, and runs the command only if the answer allows it; mayStart() puts the same
 * question for other starts by hand. execute() asks nothing and has beginProject() do the work on
 * the application thread.
 */
#include "module_project/commands/clearscene.h"

#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/threads/zthread.h"
#include "module_project/gui/questions.h"
#include "module_project/moduleproject.h"
#include "module_project/projectevents.h"
#include "module_project/projectlock.h"
#include "module_project/projectsettings.h"
#include "module_project/unsavedchanges.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/view/viewer.h"

using namespace zeb::main;
using zeb::scene::_GlobalScene;

namespace zeb::commands::project {

namespace {

const bool isRegistered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<ClearScene>();

bool maySceneGo()
{
    // The qualified name picks the function of the project module; without it this function would
    // be meant.
    return zeb::project::maySceneGo({QObject::tr("New project"), QObject::tr("Save current scene prior cleaning?"),
                                     QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, QMessageBox::Save,
                                     false});
}

void beginProject()
{
    // The barrier and the lock last until the function returns, so scene, windows and settings
    // change under both. The lock is released first, in reverse order of the declarations.
    const CalculationBarrier barrier(CalculationBarrier::Stop);
    const zeb::project::ProjectLock lock;
    _GlobalScene()->setScaleMode(zeb::scene::Scene::SCALE_LARGEST);
    _GlobalScene()->cleanScene();
    fire(zeb::events::PROJECT_NEW);
    zeb::gui::Viewer::getInstance()->cleanUpWindows();
    zeb::project::ProjectSettings::getInstance()->reset();
    // Stands last, so that changes made by the steps above are forgotten as well.
    zeb::project::forgetChanges();
}

} // namespace

/// Saving may take long, and the application thread must not wait for it.
class ClearScene::AskThread : public zeb::util::ZThread
{
    void run() override
    {
        if (maySceneGo())
            Overseer::executeCommand(CommandName, Application, true);
    }
};

const QString ClearScene::CommandName = "clearscene";

ClearScene::ClearScene(bool hasEntry)
    : Command(new CommandDescriptor("Clears the scene", CommandName))
    , m_Greying(*this, zeb::events::SCENE_STRUCTURE_LOCKED, zeb::events::SCENE_STRUCTURE_UNLOCKED)
{
    m_ExecutionMode = Application;
    if (hasEntry)
        createEntry();
}

void ClearScene::createEntry()
{
    auto* const entry =
        new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Project"), 0, CommandName,
                                 QObject::tr("New project"), new QIcon(":/module_project/image/filenew.png"));
    entry->setShortcut(QKeySequence("Ctrl+Shift+N"));
    // A click on the entry goes to askForSave() and not straight to execute().
    entry->setGUIOpenFunction(&ClearScene::askForSave);
    getCommandGUIDescriptors().push_back(entry);
}

void ClearScene::askForSave(QAction*, CommandGUIDescriptor*)
{
    (new AskThread)->startAndTerminate();
}

bool ClearScene::mayStart(const QString&)
{
    // On false the command is not to run, and the scene stays.
    return maySceneGo();
}

void ClearScene::execute()
{
    // The work includes cleaning up windows, which Qt allows only on the application thread.
    zeb::util::runOnApplicationThread(&beginProject);
}

} // namespace zeb::commands::project
