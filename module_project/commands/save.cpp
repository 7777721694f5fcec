#include "module_project/commands/save.h"

#include "kernel/exception.h"
#include "kernel/io/temporaryfile.h"
#include "kernel/log/logger.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "module_project/gui/questions.h"
#include "module_project/io/projectwriter.h"
#include "module_project/moduleproject.h"
#include "module_project/partlyloadedfile.h"
#include "module_project/projectevents.h"
#include "module_project/projectfile.h"
#include "module_project/projectlock.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <QFileInfo>
#include <QScopeGuard>

using namespace zeb::main;
using zeb::project::ProjectLock;

namespace zeb::commands::project {

namespace {

enum ParameterSetID { CurrentProject = 0, NewProject = 1, Copy = 999 };

const bool m_registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<Save>();

[[noreturn]] void fail(const char* message)
{
    zeb::log::Logger::log(2000, "%s", message);
    throw zeb::Exception();
}

} // namespace

const QString Save::CommandName = "saveproject";

QString Save::commandFor(const QString& fileName)
{
    return CommandName + '(' + zeb::util::quoteArgument(fileName) + ')';
}

Save::Save()
    : Command(new CommandDescriptor("Saves the current project", CommandName))
{
    m_MustFinish = true;
    m_Abortable = true;
    createParameterSets();
    createEntries();
    listen(this, zeb::events::PROJECT_LOADED, &Save::projectLoaded);
    listen(this, zeb::events::PROJECT_NEW, &Save::projectNew);
    listen(this, zeb::events::SCENE_STRUCTURE_LOCKED, &Save::structureLockChanged);
    listen(this, zeb::events::SCENE_STRUCTURE_UNLOCKED, &Save::structureLockChanged);
    connect(Overseer::getInstance(), &Overseer::mainWindowClosed, this, &Save::saveProjectOnQuit, Qt::DirectConnection);
    Overseer::setProjectName(QString());
}

Save::Save(const QString& fileName, bool includeAdditionData)
    : Command(new CommandDescriptor("Saves the current project", CommandName))
{
    m_MustFinish = true;
    auto* const file = new Parameter<QString>("filename", "noDesc");
    file->setValue(new QString(fileName));
    auto* const additionalData = new Parameter<bool>("includeAdditionData", "noDesc");
    additionalData->setValue(new bool(includeAdditionData));
    ParameterSet copy(Copy, QString());
    copy.addParameter(file);
    copy.addParameter(additionalData);
    getParameterSets().push_back(copy);
    setSelectedID(Copy);
}

Save::~Save()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

void Save::createParameterSets()
{
    ParameterSet newProject(NewProject, QString());
    newProject.addParameter(new Parameter<QString>(tr("Filename"), tr("Filename to save project")));
    getParameterSets() = {ParameterSet(CurrentProject, QString()), newProject};
}

void Save::createEntries()
{
    const auto add = [this](int position, const QString& text, const char* icon) {
        auto* const entry = new CommandGUIDescriptor(CommandGUIDescriptor::MENU, tr("Project"), position, CommandName,
                                                     text, new QIcon(icon));
        getCommandGUIDescriptors().push_back(entry);
        return entry;
    };
    mp_SaveEntry = add(20, tr("Save project"), ":/module_project/image/filesave.png");
    mp_SaveEntry->useOnly({getParameterSets().front()});
    mp_SaveEntry->enableQAction(false);
    mp_SaveEntry->setShortcut(QKeySequence("Ctrl+Shift+S"));
    add(30, tr("Save project as"), ":/module_project/image/filesaveas.png")
        ->setGUIOpenFunction([this](QAction* action, CommandGUIDescriptor* entry) { showGUIWindow(action, entry); });
}

void Save::showGUIWindow(QAction*, CommandGUIDescriptor*)
{
    const QString file = zeb::project::askForFile();
    if (!file.isEmpty())
        Overseer::executeNativeCommand(commandFor(file));
}

void Save::execute()
{
    // A copy runs without a turn, and so has none yet.
    const StatePlace place(*this);
    const CalculationBarrier barrier(CalculationBarrier::Await);
    const ParameterSet* const set = getSelectedParameterSet();
    QString file;
    bool includeAdditionData = true;
    switch (getSelectedID()) {
    case CurrentProject:
        return saveCurrentProject();
    case NewProject:
        if (!readParameter(set, 0, file))
            fail("Parameter failure");
        return saveProject(file, true);
    case Copy:
        if (!readParameter(set, 0, file) || !readParameter(set, 1, includeAdditionData))
            fail("Parameter failure");
        saveInternal(file, includeAdditionData);
        return;
    default:
        fail("wrong ParameterSet");
    }
}

void Save::saveCurrentProject()
{
    {
        // No other project may be loaded between reading the path and writing to it.
        const ProjectLock lock;
        if (const QString file = m_ProjectPath.get(); !file.isEmpty())
            return saveProject(file, false);
    }
    QString file;
    {
        const StatePlace::Question question;
        file = zeb::project::askForFile();
    }
    if (file.isEmpty())
        return abort();
    saveProject(file, !zeb::project::getPartlyLoadedFile().isEmpty());
}

void Save::saveProject(const QString& fileName, bool becomesCurrent)
{
    const ProjectLock lock;
    // Cleared before the writing: what changes meanwhile, such as a model that arrives, is not in the file.
    const auto scene = zeb::scene::_GlobalScene();
    auto keepUnsaved = qScopeGuard([&scene, wasChanged = scene->isChanged()] {
        if (wasChanged)
            scene->setChanged(true);
    });
    scene->setChanged(false);
    if (!saveInternal(fileName, true))
        return;
    keepUnsaved.dismiss();
    zeb::project::setPartlyLoadedFile(QString());
    if (becomesCurrent)
        setProject(fileName);
    fire(zeb::events::PROJECT_SAVED, &fileName);
}

bool Save::saveInternal(const QString& fileName, bool includeAdditionData)
{
    const ProjectLock lock;
    if (zeb::project::isPartlyLoadedFile(fileName))
        throw zeb::Exception(zeb::project::explainPartlyLoadedFile());
    zeb::project::ProjectProgress progress(*this, tr("Saving ..."), true);
    connect(&progress.getDialog(), &zeb::util::ZProgressDialog::canceled, [this] { abort(); });
    if (zeb::project::ProjectWriter(progress, m_Abort).write(fileName, includeAdditionData)) {
        // A request to stop has come too late.
        m_Abort = false;
        return true;
    }
    if (!isAborted())
        throw zeb::Exception(tr("The project was not saved to %1").arg(fileName));
    Overseer::getOutputConsole()->appendText(tr("Saving to %1 aborted").arg(fileName));
    return false;
}

void Save::saveProjectOnQuit(QCloseEvent* event)
{
    const auto maySceneGo = [] {
        return zeb::project::maySceneGo({tr("Quit Application"), tr("Save current project?"),
                                         QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel,
                                         QMessageBox::Save, true});
    };
    if (!(AsksBeforeLoss.read() ? maySceneGo() : zeb::project::mayOpenWorkGo()))
        event->ignore();
}

void Save::setProject(const QString& fileName)
{
    m_ProjectPath.exchange(fileName);
    updateSaveEntry();
    Overseer::setProjectName(QFileInfo(fileName).completeBaseName());
}

/// With a project that was loaded in part it leads to another file.
void Save::updateSaveEntry()
{
    mp_SaveEntry->enableQAction(!m_ProjectPath.get().isEmpty() || !zeb::project::getPartlyLoadedFile().isEmpty());
}

void Save::projectLoaded(const Event* event)
{
    const QString& file = *static_cast<const QString*>(event->getData());
    const bool isPartlyLoaded = dynamic_cast<const zeb::events::PartlyLoadedEvent*>(event);
    zeb::project::setPartlyLoadedFile(isPartlyLoaded ? file : QString());
    const bool isOnItsWay = file.endsWith(zeb::project::TemporarySuffix) || zeb::io::TemporaryFile::isPath(file);
    setProject(isPartlyLoaded || isOnItsWay ? QString() : file);
}

void Save::projectNew(const Event*)
{
    zeb::project::setPartlyLoadedFile(QString());
    setProject(QString());
}

void Save::structureLockChanged(const Event* event)
{
    const bool isLocked = *static_cast<const bool*>(event->getData());
    disableCommand(isLocked);
    if (!isLocked)
        updateSaveEntry();
}

} // namespace zeb::commands::project
