/*
 * Replaces the scene, the settings and the data of the modules by those of a project archive. For
 * a start by hand, mayStart() asks about the current scene and leaves the answer in m_Consent;
 * execute() takes it out, checks the file and only then clears the old state. load() and
 * readArchive() tell whether nothing, a part or all of the project arrived, and announce() passes
 * this on.
 */
#include "module_project/commands/load.h"

#include "kernel/events/globalevents.h"
#include "kernel/exception.h"
#include "kernel/gui/zfiledialog.h"
#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/eventanswer.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_project/commands/clearscene.h"
#include "module_project/gui/questions.h"
#include "module_project/io/scenereader.h"
#include "module_project/moduleproject.h"
#include "module_project/projectevents.h"
#include "module_project/projectfile.h"
#include "module_project/projectlock.h"
#include "module_project/projectsettings.h"
#include "module_project/unsavedchanges.h"
#include "module_scene/tree/sceneevents.h"

#include <QFileInfo>
#include <QScopeGuard>

using namespace zeb::main;
using zeb::io::ZTarFile;
using zeb::log::warn;
using zeb::project::DirectorySetting;
using zeb::scene::_GlobalScene;

namespace zeb::commands::project {

namespace {

const bool m_registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<Load>();

/// Returns when every module has read what it keeps in the archive; false when one could not.
bool fireAndWait(unsigned long id, ZTarFile& archive, const zeb::scene::SceneElement* root = nullptr)
{
    CheckedEvent event(id, &archive, root);
    // Waiting has to be enabled before the event is fired. The listeners get the archive by its
    // address, so it must stay alive until wait() returns.
    event.enableWait();
    EventManager::fireEvent(event);
    event.wait();
    return !event.hasFailedAnswer;
}

bool maySceneGo()
{
    return zeb::project::maySceneGo({QObject::tr("Load project"),
                                     QObject::tr("Clean current scene and continue loading?"),
                                     QMessageBox::Save | QMessageBox::Yes | QMessageBox::No, QMessageBox::No, false});
}

MacroRecorder& getMacroRecorder()
{
    return *Overseer::getCommandProcessor()->getMacroRecorder();
}

QString explainFailure(const QString& file)
{
    return QObject::tr("The project %1 was not loaded").arg(file);
}

/// False, and the user knows why, when the file is no project.
bool isProject(ZTarFile& archive, bool isOpen, const QString& file)
{
    // An archive that cannot be opened gets this warning besides the refusal below. One that opens
    // but lacks scenetree.xml gets the refusal alone.
    if (!isOpen)
        warn(QString("File %1 cannot be read, is damaged or is cut off").arg(file));
    if (isOpen && archive.fileExists("scenetree.xml"))
        return true;
    refuse(QObject::tr("Not a valid project file (scenetree.xml not found!"));
    return false;
}

} // namespace

const QString Load::CommandName = "loadproject";

QString Load::commandFor(const QString& fileName)
{
    // Quoting keeps a path with commas or brackets one argument.
    return CommandName + '(' + zeb::util::quoteArgument(fileName) + ')';
}

Load::Load()
    : Command(new CommandDescriptor("Loads a project", CommandName))
    , m_Greying(*this, zeb::events::SCENE_STRUCTURE_LOCKED, zeb::events::SCENE_STRUCTURE_UNLOCKED)
{
    m_ExecutionMode = Own;
    // This is the only set, and execute() refuses an id other than 1.
    ParameterSet set(1, QString());
    set.addParameter(new Parameter<QString>(QObject::tr("Filename"), QObject::tr("Filename of project to load")));
    getParameterSets().push_back(set);
    createEntries();
}

void Load::createEntries()
{
    const auto add = [this](CommandGUIDescriptor::GUIFLAG flag, const QString& group) {
        auto* const entry = new CommandGUIDescriptor(flag, group, 10, CommandName, QObject::tr("Load project"),
                                                     new QIcon(":/module_project/image/project_open.png"));
        entry->setGUIOpenFunction(&Load::showGUIWindow);
        getCommandGUIDescriptors().push_back(entry);
        // Returned so that the menu entry can be given its shortcut; the one for the welcome page
        // has none.
        return entry;
    };
    add(CommandGUIDescriptor::MENU, QObject::tr("Project"))->setShortcut(QKeySequence("Ctrl+Shift+L"));
    add(CommandGUIDescriptor::WELCOME, QString());
}

void Load::showGUIWindow(QAction*, CommandGUIDescriptor*)
{
    const QString file = zeb::util::ZFileDialog(QFileDialog::AcceptOpen, QObject::tr("Load Project"),
                                                {QObject::tr("ZEB Project (*.zebproject)")}, DirectorySetting)
                             .askForFile();
    // An empty name means that no file was chosen. The suffix is completed before the command is
    // built, so question and run see the same name.
    if (!file.isEmpty())
        startByHand(commandFor(zeb::project::withProjectSuffix(file)));
}

bool Load::mayStart(const QString& arguments)
{
    // The consent is kept under this unquoted name. It must equal the parameter that execute()
    // reads, or the user is asked again.
    const QString file = zeb::util::ParameterStringAnalyzer::unquote(arguments);
    // The run says so, and leaves everything as it is.
    if (!QFileInfo::exists(file))
        return true;
    if (!maySceneGo())
        return false;
    // Looked up after the question, because saving there may have settled the changes. The macro
    // needs a line that clears the scene only if work is really given up.
    const bool losesWork = zeb::project::hasUnsavedChanges();
    m_Consent = {file, losesWork ? getMacroRecorder().add(ClearScene::CommandName) : 0};
    return true;
}

void Load::execute()
{
    QString file;
    if (getSelectedID() != 1)
        return refuse(QObject::tr("wrong ParameterSet"));
    if (!readParameter(getSelectedParameterSet(), 0, file))
        return refuse(QObject::tr("Parameter failure"));
    // Taking the consent out makes it count for one run. A later run that nobody was asked about
    // finds an empty file name.
    const Consent consent = m_Consent.exchange({});
    // Until this is dismissed, every way out takes the clearing line back from the macro, whether
    // by return or by exception, because the scene was not cleared.
    auto forgetClearing = qScopeGuard([&consent] { getMacroRecorder().takeBack(consent.clearingLine); });
    // Checked before the question, so nobody is asked to give up work for a file that is not
    // there.
    if (!QFileInfo::exists(file)) {
        warn(QString("File %1 does not exists").arg(file));
        throw zeb::Exception(explainFailure(file));
    }
    // Asks only if mayStart() has not settled this very file, as when a script starts the command.
    if (consent.file != file && !maySceneGo()) {
        if (Overseer::isBatchMode())
            refuse(
                QObject::tr("There are unsaved changes. To give them up, a script says \"clearscene\" before it loads "
                            "a project."));
        return abort();
    }

    // Barrier and lock last until execute() returns or throws, so reading, clearing and announcing
    // all happen under them.
    const CalculationBarrier barrier(CalculationBarrier::Stop);
    const zeb::project::ProjectLock lock;
    zeb::io::ZGZFile packed(file);
    packed.setUnpackingCheck([this](qint64) { return !isAborted(); });
    // The archive reads through the packed file and is declared after it, so it is destroyed
    // first.
    ZTarFile archive(&packed);
    const bool isOpen = archive.open(QIODevice::ReadOnly);
    // A stopped unpacking can look like a damaged file, so this test must come before isProject()
    // puts the blame on the file.
    if (isAborted())
        return;
    if (!isProject(archive, isOpen, file))
        throw zeb::Exception(explainFailure(file));
    // From here on the old scene goes, so the macro line that clears it is right and stays.
    forgetClearing.dismiss();
    fire(zeb::events::PROJECT_NEW);
    clearScene();
    const Loaded loaded = load(archive, packed);
    // load() has already left an empty project behind. The exception reports the failure and skips
    // the announcement.
    if (loaded == Loaded::Nothing)
        throw zeb::Exception(explainFailure(file));
    announce(file, loaded);
    fire(zeb::events::SETTINGS_CHANGED);
    // Stands last, so that what loading and the events have changed does not count as unsaved
    // work.
    zeb::project::forgetChanges();
}

Load::Loaded Load::load(ZTarFile& archive, const zeb::io::ZGZFile& file)
{
    Loaded loaded = Loaded::Nothing;
    try {
        // If this throws a zeb::Exception, the result stays Nothing and is cleaned up below like a
        // scene that could not be read. Other exceptions are cleaned up after as well, but go on
        // to the caller.
        loaded = readArchive(archive);
    } catch (const zeb::Exception&) {
        // It has logged its reason.
    } catch (...) {
        forgetProject();
        throw;
    }
    if (loaded == Loaded::Nothing)
        forgetProject();
    // An error in the packed file may show only while it is read, so a result of All is lowered to
    // Part if there has been one by now.
    return loaded == Loaded::All && file.hasError() ? Loaded::Part : loaded;
}

Load::Loaded Load::readArchive(ZTarFile& archive)
{
    zeb::project::ProjectProgress progress(*this, QObject::tr("Loading ..."), false);
    fireAndWait(zeb::events::PROJECT_OPENED, archive);
    // Missing settings do not stop the load; they only lower the result at the end.
    const bool hasAllSettings = zeb::project::ProjectSettings::getInstance()->loadFrom(&archive);
    zeb::project::SceneReader reader(archive, progress, m_Abort);
    if (!reader.read())
        return Loaded::Nothing;
    progress.show(60, QObject::tr("Replacing scene and uploading to graphics"));
    if (!reader.replaceScene()) {
        refuse(QObject::tr("The project file contains no scene"));
        return Loaded::Nothing;
    }
    const bool hasAllElements = reader.hasAllElements();
    progress.show(70, QObject::tr("Loading additional data"));
    // Must follow the replacement, because the modules get the root of the new scene together with
    // the archive.
    const bool hasAllData = fireAndWait(zeb::events::PROJECT_LOADING, archive, reader.getRoot());
    // One gap is enough for Part, such as a single module that could not read its data.
    return hasAllSettings && hasAllElements && hasAllData ? Loaded::All : Loaded::Part;
}

void Load::announce(const QString& fileName, Loaded loaded)
{
    // Only a complete load fires PROJECT_LOADED. A partial one has its own event, so the file does
    // not become the current project.
    if (loaded == Loaded::All)
        return fire(zeb::events::PROJECT_LOADED, &fileName);
    warn(QObject::tr("Only a part of %1 was loaded. To protect the rest, saving asks for a file name.").arg(fileName));
    EventManager::fireEvent(zeb::events::PartlyLoadedEvent(&fileName));
}

void Load::clearScene()
{
    // The command runs in the mode Own, while the scene is cleared on the application thread.
    zeb::util::runOnApplicationThread([] {
        _GlobalScene()->setScaleMode(zeb::scene::Scene::SCALE_LARGEST);
        _GlobalScene()->cleanScene();
    });
}

/// Modules that went quiet with PROJECT_OPENED wake up with PROJECT_NEW.
void Load::forgetProject()
{
    // Scene and settings are emptied before the event is fired, so its listeners meet an empty
    // project.
    clearScene();
    zeb::project::ProjectSettings::getInstance()->reset();
    fire(zeb::events::PROJECT_NEW);
}

} // namespace zeb::commands::project
