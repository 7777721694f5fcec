// Every command, in any order and with any arguments, on a project of which all is shown.
//
// A longer run by hand, repeatable but for the time that things take:
//
//     TAMSOR_SEED=7 TAMSOR_ROUNDS=100 scripts/with-virtual-display build/tests/program_commands_test

#include "kernel/events/globalevents.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/simplecommandinterpreter.h"
#include "module_collision/collisionevents.h"
#include "module_scene/tree/scene.h"
#include "tests/support/userinput.h"
#include "tests/whole/longruns.h"
#include "tests/whole/terrains.h"

#include <QMdiArea>

#include <future>
#include <iostream>
#include <random>

using namespace zeb::main;
using zeb::scene::_GlobalScene;

namespace {

constexpr char Project[] = "road.zebproject";

/// What a careful user types. Random arguments alone seldom get a calculation to begin.
const std::map<QString, QString> Sensible = {
    {"alignmodels", "alignmodels(1)"},
    {"converge", "converge(hills)"},
    {"createsavepoint", "createsavepoint(Arrived,[positions])"},
    {"deletegridjob", "deletegridjob(0)"},
    {"deletesavepoint", "deletesavepoint(Arrived)"},
    {"importpoints", "importpoints(path.txt,1)"},
    {"loadproject", "loadproject(road.zebproject)"},
    {"playtrajectory", "playtrajectory(1)"},
    {"refine", "refine(\"%1\",1,5,0.2,2,0.2,0.5,2,1,1,1)"},
    {"renamesavepoint", "renamesavepoint(Arrived,Arrived)"},
    {"restoresavepoint", "restoresavepoint(Arrived)"},
    {"setcollisionhandler", "setcollisionhandler(octree kdtree threaded pool list global,0.3)"},
    {"showgridresult", "showgridresult(0,0)"},
    {"startindentation", "startindentation([hills,TrajectoryGroup],2,20,20,0,20,0,90,[0,0,1],16,40,0.25,1,5,-5,5)"},
    {"starttrajectory", "starttrajectory(TrajectoryGroup,0.3,[-3,0,1.3,3.4,0,0.8])"},
    {"starttriangletrajectory", "starttriangletrajectory(bowl,0.5,[-1,0,3,1,0,3,0,2,3,0,0,4,2,0,4,1,2,4],0,0,0,0)"},
    {"updategridjob", "updategridjob(0)"},
};

/// Only these talk to other machines, so they get no other arguments. Whoever sends finds nobody.
const std::map<QString, QString> Networking = {{"receiveproject", "receiveproject(0)"},
                                               {"sendproject", "sendproject(localhost,1,road.zebproject)"},
                                               {"setnetworksettings", "setnetworksettings(0,1,[],0,0)"}};

/// For the types that take them.
const QStringList Values = {
    "0",           "1",       "2", "0.5", "10", "90", "-3", "0.2", "[0,1,2,3]", "[hills,bowl]", "[0,0,5,2,1,4]",
    "[positions]", "#336699", "."};
/// No name leads out of the test's folder, in which the program works.
const QStringList Files = {"hills.ply", "path.txt", "lines",   "new.ply",       "new.csv",
                           "new.txt",   "new.png",  "new.mp4", "new.zebproject"};
// Besides broken brackets and quotes there are numbers at the limits: 2147483647 is the largest
// 32-bit int, and the number of twenty nines does not fit into 64 bits.
const QStringList Nonsense = {"",
                              "nan",
                              "-inf",
                              "1e308",
                              "-1",
                              "99999999999999999999",
                              "2147483647",
                              "[",
                              "[]",
                              "[[],[,]",
                              "\"a,b(1)\"",
                              "\"",
                              "%s%n",
                              "Root",
                              "[nan,1e99,-1]",
                              "Ω<&>\x01",
                              "no such thing"};

// Holds the program, a prepared project and the commands that are under way. createProject builds
// the project once and keeps its bytes, and openProject brings it back. inventCommand makes up a
// text, start sets it going, and finish waits for everything started so far.
class AnyCommands : public testing::Test
{
protected:
    AnyCommands()
    {
        // Must come before the files and the program, because the commands name their files
        // relative to the working directory.
        QDir::setCurrent(m_Folder.path());
        zeb::test::writeTerrains(m_Folder.path(), 10);
        zeb::test::writeFile("lines", "fittoview\ntranslate(bowl,0.1,0,0,0)\n");
        m_Program.emplace(QCoreApplication::applicationDirPath() + "/../bin/modules");
        Overseer::getMainWindow()->resize(1500, 900);

        // "exit" asks its questions, but nothing ends.
        QObject::connect(Overseer::getInstance(), &Overseer::mainWindowClosed, &m_Context,
                         [](QCloseEvent* event) { event->ignore(); });
        answerDialogs();
        // Locking adds 1 and unlocking takes 1 away, so the sum is 0 again once each lock is
        // matched. The inner "change = change" is needed because a structured binding could not be
        // captured plainly before C++20.
        for (const auto& [event, change] : {std::pair(zeb::events::LOCK_COLLISIONTOOLS, 1),
                                            {zeb::events::UNLOCK_COLLISIONTOOLS, -1},
                                            {zeb::events::SETTINGS_LOCKED, 1},
                                            {zeb::events::SETTINGS_UNLOCKED, -1}})
            EventManager::registerEventFunction(
                event, new EventManager::Function([this, change = change](const Event*) { m_Locks += change; }), this,
                nullptr);
    }

    ~AnyCommands() override
    {
        // The handlers write to m_Locks through this, so they must not outlive the fixture.
        EventManager::unregisterAllEventFunctionsOf(this);
        m_Program.reset();
    }

    // Gives 0 to count - 1, so choose(6) is 0 to 5. The count must be above 0, as the remainder of
    // a division by zero is undefined. The overload for lists therefore needs one that is not
    // empty.
    int choose(int count) { return int(m_Random() % unsigned(count)); }
    QString choose(const QStringList& texts) { return texts[choose(texts.size())]; }

    // While m_Agrees is set, takes the first button that says yes or accepts. Otherwise, or if
    // there is none, any button will do.
    QAbstractButton* chooseButton(const QMessageBox& box)
    {
        const QList<QAbstractButton*> buttons = box.buttons();
        const auto agrees = [&box](QAbstractButton* button) {
            return box.buttonRole(button) == QMessageBox::YesRole || box.buttonRole(button) == QMessageBox::AcceptRole;
        };
        const auto found = std::find_if(buttons.begin(), buttons.end(), agrees);
        return m_Agrees && found != buttons.end() ? *found : buttons[m_Answers() % unsigned(buttons.size())];
    }

    /// From now on. Each answer may open the next dialog before it returns.
    void answerDialogs()
    {
        // The next timer is set before the answer. If a click opens another modal dialog, the
        // click does not return until that one is closed, and only a timer already running can
        // close it. The timers end with m_Context.
        QTimer::singleShot(20, &m_Context, [this] {
            answerDialogs();
            answerDialog();
        });
    }

    /// File dialogs could lead out of the folder, and most others begin what has a command, too.
    void answerDialog()
    {
        QWidget* const dialog = QApplication::activeModalWidget();
        if (auto* const box = qobject_cast<QMessageBox*>(dialog))
            chooseButton(*box)->click();
        else if (dialog)
            dialog->close();
        else if (QWidget* const menu = QApplication::activePopupWidget())
            menu->close();
    }

    // One argument in six is nonsense. Otherwise a text whose name or description mentions a file
    // gets one of Files. Other texts choose among the editor's choices and the names of the
    // scene's elements, and the remaining types among the editor's choices and those of Values
    // that they can be cast from.
    QString inventArgument(const AbstractParameter& parameter)
    {
        if (choose(6) == 0)
            return choose(Nonsense);
        if (parameter.isText() &&
            (parameter.getParameterName() + parameter.getParameterDescription()).contains("file", Qt::CaseInsensitive))
            return choose(Files);
        QStringList fitting;
        // A parameter may have no editor, and then there are no choices to add.
        if (const ParameterPanelFactory* const editors = parameter.getParameterPanelFactory())
            fitting = editors->getChoices();
        if (parameter.isText())
            for (const auto& element : _GlobalScene()->getElementList())
                fitting << zeb::util::quoteArgument(element->getName());
        else
            for (const QString& value : Values)
                if (parameter.isCastable(value))
                    fitting << value;
        // With nothing that fits, the argument stays blank but keeps its place between the commas.
        return fitting.isEmpty() ? QString() : choose(fitting);
    }

    QString inventCommand(Command& command)
    {
        const QString name = command.getName();
        // Looked up before anything is left to chance, so that no random arguments can reach these
        // commands.
        if (const auto found = Networking.find(name); found != Networking.end())
            return found->second;
        // Half of the time the sensible text is used, the other half goes on to invented
        // arguments. %1 occurs only in "refine", where it stands for the job made in
        // createProject.
        if (const auto found = Sensible.find(name); found != Sensible.end() && choose(2) == 0)
            return QString(found->second).replace("%1", m_Job);
        // Also keeps choose from being called with 0 below.
        if (command.getParameterSets().empty())
            return name;
        QStringList arguments;
        // Picks one of the command's alternative parameter sets and invents one argument for each
        // of its parameters. Three of them with a blank second one give "name(a,,c)".
        for (const AbstractParameter* const parameter :
             command.getParameterSets()[choose(int(command.getParameterSets().size()))].getParameterList())
            arguments << inventArgument(*parameter);
        return QString("%1(%2)").arg(name, arguments.join(','));
    }

    /// As the user's own; the run goes on beside this thread where it can.
    void start(const QString& text)
    {
        // Printed and flushed before the command runs, so that after a crash the last line names
        // the culprit.
        std::cout << text.toStdString() << std::endl;
        bool isKnown = false, isRefused = false;
        std::unique_ptr<Command> run(SimpleCommandInterpreter().interpretCommand(text, isKnown, isRefused));
        // No command came of the text, which is to be expected of random arguments, so there is
        // nothing to wait for.
        if (!run)
            return;
        run->getFuture()->setWait(true, 16);
        Overseer::getCommandProcessor()->processCommand(run.get(), run->getExecutionMode());
        // The processor was given a bare pointer, so the command has to live until its run is
        // over. Only finish lets go of it.
        m_Runs.emplace_back(text, std::move(run));
    }

    /// Stops those that take longer than that, in milliseconds. False when one failed.
    bool finish(int runningTime = 3000)
    {
        // State 0 counts as still running. With no runs at all this is true at once.
        const auto areDone = [this] {
            return std::all_of(m_Runs.begin(), m_Runs.end(),
                               [](const auto& run) { return run.second->getFuture()->getState() != 0; });
        };
        // qWaitFor handles events while it waits, so dialogs still get their answers. When the
        // time is up, all runs are told to abort, which for those already done comes too late to
        // matter.
        if (!QTest::qWaitFor(areDone, runningTime))
            for (const auto& run : m_Runs)
                run.second->abort();
        // An abort is only a request, so the runs get more time to end. If one still does not, its
        // command cannot be destroyed under it, and the whole process stops after naming it.
        if (!QTest::qWaitFor(areDone, zeb::test::Patience)) {
            for (const auto& [text, run] : m_Runs)
                if (!run->getFuture()->getState())
                    std::cerr << "This does not end: " << text.toStdString() << std::endl;
            std::abort();
        }
        bool areFinished = true;
        for (const auto& run : m_Runs) {
            run.second->getFuture()->wait();
            // A single run that ended in any other state, aborted ones included, makes the result
            // false.
            areFinished = areFinished && run.second->getFuture()->getState() == Future::Finished;
        }
        m_Runs.clear();
        return areFinished;
    }

    // Waits for earlier runs as well, so false may come from one of those. Call finish first if
    // only this command is to count.
    bool run(const QString& text)
    {
        start(text);
        return finish(zeb::test::Patience);
    }

    // The order matters: the group must exist before paths are calculated for it, and the exported
    // path.txt and the savepoint Arrived are what the sensible commands refer to later. A failed
    // ASSERT leaves only this method, so the caller has to check for it.
    void createProject()
    {
        for (const char* text : {"loadmodel(hills.ply,1,inplace)", "loadmodel(bowl.ply,1,inplace)",
                                 "setcollisionhandler(octree kdtree threaded pool list global,0.3)",
                                 "selectsceneelements([bowl])", "addtrajectorygroup"})
            ASSERT_TRUE(run(text));
        ASSERT_TRUE(run(Sensible.find("startindentation")->second));
        // The current time to the minute, taken right after the indentation, serves as the job's
        // name in "refine".
        m_Job = QDateTime::currentDateTime().toString("dd.MM hh:mm");
        for (const char* text : {"starttrajectory(TrajectoryGroup,0.3,[-3,0,1.3,3.4,0,0.8])", "exportpoints(path.txt)",
                                 "selectface(hills,[400,401,402,403,404,405],1)", "fittoplane(hills)",
                                 "addreferenceplane(hills,0,0,0,0,0.1,1)", "createsavepoint(Arrived,[positions])",
                                 "createreport", "saveproject(road.zebproject)"})
            ASSERT_TRUE(run(text));
        // Kept in memory, since a random command may change the file on disk.
        m_Project = zeb::test::readFile(Project);
        ASSERT_FALSE(m_Project.isEmpty());
    }

    /// With the view and all docks open.
    void openProject()
    {
        zeb::test::writeFile(Project, m_Project);
        for (const QPointer<QMdiSubWindow> window : Overseer::getMainWindow()->findChild<QMdiArea*>()->subWindowList())
            if (window)
                window->close();
        // Loading may ask whether to drop unsaved changes, and a random answer could refuse and
        // fail the test. Afterwards the answers are random again.
        m_Agrees = true;
        ASSERT_TRUE(run("loadproject(road.zebproject)"));
        m_Agrees = false;
        ASSERT_TRUE(run("viewscene"));
        for (QDockWidget* const dock : Overseer::getMainWindow()->findChildren<QDockWidget*>())
            dock->show();
    }

    // Call it after finish, since a run under way may rightly hold a lock. Each value is given
    // some time to settle.
    void expectNoLocks() const
    {
        EXPECT_SOON(int(m_Locks), 0);
        EXPECT_SOON(_GlobalScene()->isTransformLocked(), false);
        EXPECT_SOON(_GlobalScene()->isStructureLocked(), false);
        // Tried from another thread, because a lock that this thread still holds might let the
        // same thread in again. A lock gained here is given back at once, or the check itself
        // would block the scene.
        const auto isFree = [] {
            const bool isLocked = _GlobalScene()->tryLock();
            if (isLocked)
                _GlobalScene()->unlock();
            return isLocked;
        };
        EXPECT_SOON(std::async(std::launch::async, isFree).get(), true);
    }

    // Declared before the program, so that the folder is removed only after the program has ended.
    QTemporaryDir m_Folder;
    std::optional<Program> m_Program;
    // The timers and the connection that use this as their context end with it.
    QObject m_Context;
    // Must stay above the two generators, because members are initialized in the order of their
    // declaration.
    const unsigned int m_Seed = unsigned(zeb::test::readNumber("TAMSOR_SEED", 1));
    std::mt19937 m_Random{m_Seed};
    /// Their number depends on the time, so they take nothing from the commands' sequence.
    std::mt19937 m_Answers{m_Seed};
    /// To lose what was not saved.
    bool m_Agrees = false;
    // Atomic, as runs go on beside the test's thread.
    std::atomic<int> m_Locks{0};
    // Each text is kept with its command so that finish can name a run that does not end.
    std::vector<std::pair<QString, std::unique_ptr<Command>>> m_Runs;
    QByteArray m_Project;
    QString m_Job;
};

} // namespace

TEST_F(AnyCommands, LeaveAProgramThatWorks)
{
    ASSERT_NO_FATAL_FAILURE(createProject());
    std::vector<Command*> commands;
    for (const Module* const module : ModuleManager::getModules())
        for (const auto& command : module->getCommands())
            commands.push_back(command.get());
    // If the modules were not found, the loops below would have nothing to do and the test would
    // pass.
    ASSERT_GT(commands.size(), 100u);

    // Stops after the first round with a failure, since later ones would start from a damaged
    // program.
    for (int round = zeb::test::readNumber("TAMSOR_ROUNDS", 2); round > 0 && !HasFailure(); --round) {
        ASSERT_NO_FATAL_FAILURE(openProject());
        // Shuffles the order left by the round before, so the rounds differ, yet the same seed
        // repeats them all.
        std::shuffle(commands.begin(), commands.end(), m_Random);
        for (Command* const command : commands) {
            start(inventCommand(*command));
            // Now and then the user does not wait.
            if (choose(4) > 0)
                finish();
            // Commands may delete elements. With fewer than four left, the rest would have little
            // to work on, so the project is opened anew, after finish has made sure that no run
            // still uses the scene.
            if (_GlobalScene()->getElementList().size() < 4) {
                finish();
                ASSERT_NO_FATAL_FAILURE(openProject());
            }
        }
        finish();
        expectNoLocks();
        // Whatever the commands left behind must still be fit to save and to load again.
        ASSERT_TRUE(run("saveproject(last.zebproject)"));
        ASSERT_TRUE(run("loadproject(last.zebproject)"));
    }
}
