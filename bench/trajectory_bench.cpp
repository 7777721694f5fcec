// Runs along paths: what they cost beside their contact tests, how they grow with their steps, and how soon they stop.

#include "bench/hosting.h"
#include "bench/scripting.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/command/future.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_scene/modulescene.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/tests/shapes.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QTest>
#include <QtWidgets>

#include <dlfcn.h>

using namespace zeb::collision;
using namespace zeb::trajectory::fixtures;
using namespace zeb::bench;
using zeb::main::Overseer;
using zeb::scene::_GlobalScene;

namespace {

/// A question to the collision module, with a copy of the search as it was placed.
struct Question
{
    enum Kind { Verdict, Faces, TimeStep } kind;
    ContactSearch search;
};

// Null means that nothing is noted. WholeRun points it at a vector for its first run alone; no
// lock guards it, so it may change only while no run goes on.
std::vector<Question>* g_Questions = nullptr;

// Notes the question if asked to, then lets the next definition in the library search order answer
// it. The pointer is looked up once for each Answer type, not for each symbol: the three callers
// have three different types, and a fourth sharing one of them would get the wrong function.
template <class Answer>
Answer passOn(const ContactSearch* search, Question::Kind kind, const char* symbol)
{
    static const auto original = reinterpret_cast<Answer (*)(const ContactSearch*)>(dlsym(RTLD_NEXT, symbol));
    if (g_Questions)
        g_Questions->push_back({kind, *search});
    return original(search);
}

} // namespace

// The trajectory module finds these three before those of the collision module, which is how its tests are noted.

bool ContactSearch::penetrates() const
{
    // The mangled name stands for this exact signature; if the collision module changes the name,
    // namespace or constness, dlsym returns null for the old string.
    return passOn<bool>(this, Question::Verdict, "_ZNK3zeb9collision13ContactSearch10penetratesEv");
}

ModelFaceMap ContactSearch::findCrossingFaces() const
{
    return passOn<ModelFaceMap>(this, Question::Faces, "_ZNK3zeb9collision13ContactSearch17findCrossingFacesEv");
}

ModelRegionsMap ContactSearch::findContacts() const
{
    return passOn<ModelRegionsMap>(this, Question::TimeStep, "_ZNK3zeb9collision13ContactSearch12findContactsEv");
}

namespace {

void deleteSteps()
{
    run("deletetimesteps");
    run("clearpoints");
}

/// On the thread of the runs, so that it finds memory and work arrays as warm as they do.
class AskAgain : public zeb::main::Command
{
public:
    explicit AskAgain(const std::vector<Question>& questions)
        : Command(new zeb::main::CommandDescriptor("Repeats the contact tests of a run", "askagain"))
        , m_Questions(questions)
    {
    }

    // Puts the questions in their recorded order. Contacts are also stored as time steps, so a
    // repetition leaves steps behind that the caller has to delete.
    void execute() override
    {
        Handler& handler = *Handler::getInstance();
        const CollisionGroupsMap groups = handler.getCollisionGroups();
        // These calls pass through the wrappers above too. g_Questions has to be null here, or
        // they would append to the vector this loop walks through.
        for (const auto& [kind, search] : m_Questions)
            if (kind == Question::Verdict)
                benchmark::DoNotOptimize(search.penetrates());
            else if (kind == Question::Faces)
                benchmark::DoNotOptimize(search.findCrossingFaces());
            else
                handler.appendTimeStep(groups, search.findContacts());
    }

private:
    const std::vector<Question>& m_Questions;
};

double askAgain(const std::vector<Question>& questions)
{
    // Drawing would make the yardstick longer.
    Overseer::getMainWindow()->setUpdatesEnabled(false);
    const auto drawAgain = qScopeGuard([] { Overseer::getMainWindow()->setUpdatesEnabled(true); });
    AskAgain command(questions);
    command.getFuture()->setWait(true, 16);
    // The command lives on this stack, so the work waits for its future before askAgain may
    // return; meanwhile the calling thread keeps handling events.
    return runElsewhere([&] {
        Overseer::getCommandProcessor()->processCommand(&command, zeb::main::Command::Ordered);
        command.getFuture()->wait();
    });
}

void setUpScene(const Shape& obstacle, const Shape& mover, double distance)
{
    run("clearscene");
    _GlobalScene()->addElement(obstacle.makeModel("obstacle").get());
    _GlobalScene()->addElement(mover.makeModel("mover").get());
    run(QString("setcollisionhandler(%1,%2)").arg(CollisionTypes::DefaultHandlerName).arg(distance));
}

/// A wavy sheet of 60 × 80 and a ball of the radius 10, each of 500,000 triangles.
void setUpScans()
{
    // i = 0 gives x = -30 and i = 433 gives x = 30. With two triangles to a cell, 433 × 577 cells
    // make 499,682.
    const auto onSheet = [](int i, int j) {
        const double x = i * 60.0 / 433 - 30, y = j * 80.0 / 577 - 40;
        return Point(x, y, 0.05 * std::sin(x) * std::cos(y));
    };
    const auto onBall = [](int i, int j) {
        // up goes from -1.5 at j = 0 to 1.5 at j = 354, just short of π/2, so the ball keeps a
        // small opening at either end of its y axis.
        const double around = 2 * M_PI * i / 707, up = (j / 177.0 - 1) * 1.5;
        return Point(std::cos(up) * std::sin(around), std::sin(up), std::cos(up) * std::cos(around)) * 10.0;
    };
    setUpScene(Shape().addGrid(433, 577, onSheet), Shape().addGrid(707, 354, onBall), 0.6);
}

void letObstacleGiveWay()
{
    run("selectsceneelements([obstacle])");
    run("addtrajectorygroup");
    run("setpropermotionsettings(1,1,0,1)");
    const ElementHandle obstacle = _GlobalScene()->getSceneElement("obstacle");
    // The parent is the new group only once the commands above have run; with a parent of another
    // type the cast to a reference would throw.
    auto& group = dynamic_cast<zeb::scene::trajectory::SceneTrajectoryGroup&>(*obstacle->getParentSceneElement());
    group.setRadius(*obstacle, 3);
    group.setStepping(*obstacle, 0.004);
}

void showWindows(bool show)
{
    // False hides nothing: windows shown earlier stay.
    if (!show)
        return;
    run("showcollisionviewer");
    run("viewscene");
    for (QDockWidget* dock : Overseer::getMainWindow()->findChildren<QDockWidget*>())
        dock->show();
    // The docks leave little of a smaller window to the view.
    Overseer::getMainWindow()->resize(1600, 1000);
    Overseer::getMainWindow()->show();
}

struct Path
{
    const char* command;
    bool givesWay = false;
};

/// At most 1.3 times the same questions, put to the collision module directly.
void WholeRun(benchmark::State& state, const Path& path, bool withWindows)
{
    setUpScans();
    if (path.givesWay)
        letObstacleGiveWay();
    showWindows(withWindows);
    const auto runFromStart = [&] {
        // A run can move the models, so both go back to fixed places and each run starts alike.
        _GlobalScene()->getSceneElement("obstacle")->setTransformMatrix(zeb::math::Matrix4::createIdentity());
        // The ball's radius of 10 leaves its lowest point 0.2 above the sheet's middle plane,
        // within the 0.6 given to the collision handler.
        _GlobalScene()->getSceneElement("mover")->setTransformMatrix(
            zeb::math::Matrix4::createTranslation(-15, 0, 10.2));
        deleteSteps();
        // The frame that shows these preparations is no part of the run.
        QTest::qWait(100);
        return run(path.command);
    };
    std::vector<Question> questions;
    // The first run only collects the questions. Its time is dropped, as the noting would add to
    // it.
    g_Questions = &questions;
    runFromStart();
    g_Questions = nullptr;
    state.counters["steps"] = Handler::getInstance()->getNumberOfTimeSteps();
    state.counters["tests"] = questions.size();

    // The least of each, since other programs only ever add time.
    double direct = HUGE_VAL, whole = HUGE_VAL;
    for (auto _ : state) {
        // The repetition appends time steps of its own, so it starts without those of the run
        // before; runFromStart then removes them in turn.
        deleteSteps();
        direct = std::min(direct, askAgain(questions));
        const double seconds = runFromStart();
        whole = std::min(whole, seconds);
        state.SetIterationTime(seconds);
    }
    // With 2.0 s for the questions alone and 2.4 s for the run, the ratio is 1.2 and keeps the
    // bound of 1.3.
    state.counters["ratio"] = whole / direct;
}

/// At most one contact test and 0.1 s, after a run of 1,000 steps.
void Stop(benchmark::State& state, bool withWindows)
{
    setUpScans();
    showWindows(withWindows);
    for (auto _ : state) {
        deleteSteps();
        QElapsedTimer sinceStop;
        QTimer watch;
        // run() keeps an event loop going on this thread, so the timer fires while the command
        // works on another. It aborts once, at the first look that finds 1,000 steps; later looks
        // see the clock running and return.
        QObject::connect(&watch, &QTimer::timeout, [&] {
            if (sinceStop.isValid() || Handler::getInstance()->getNumberOfTimeSteps() < 1000)
                return;
            sinceStop.start();
            zeb::main::ModuleManager::getCommand("starttrajectory")->getProgress()->abort();
        });
        watch.start(10);
        // 30 units at 0.0001 a step would be 300,000 steps, so the path is far from its end at the
        // thousandth.
        run("starttrajectory(mover,0.0001,[-15,0,10.2,15,0,10.2])");
        state.SetIterationTime(sinceStop.nsecsElapsed() * 1e-9);
    }
}

std::map<std::string, double> measureSteps(int steps, bool withWindows)
{
    const QTemporaryDir folder;
    const QString project = folder.filePath("steps.zebproject");
    setUpScene(makeSheet(), makeCube(), 0.8);
    showWindows(withWindows);
    // A short run of about five steps comes first, so that what is set up just once is not charged
    // to the measured run.
    run("starttrajectory(mover,1,[-25,0,1.5,-20,0,1.5])");
    deleteSteps();

    std::map<std::string, double> costs;
    const double before = getUsedBytes();
    // The path is 50 long: 2,000 steps are 0.025 each, 20,000 are 0.0025.
    costs["run"] = run(QString("starttrajectory(mover,%1,[-25,0,1.5,25,0,1.5])").arg(50.0 / steps));
    costs["memory"] = getUsedBytes() - before;
    costs["save"] = run("saveproject(" + project + ")");
    run("clearscene");
    costs["load"] = run("loadproject(" + project + ")");
    costs["delete"] = run(QString("deletetimesteps(1,%1)").arg(steps - 1));
    return costs;
}

/// Each figure for 20,000 steps at most 12 times that for 2,000.
void Growth(benchmark::State& state, bool withWindows)
{
    for (auto _ : state) {
        const std::map<std::string, double> few = measureSteps(2'000, withWindows),
                                            many = measureSteps(20'000, withWindows);
        // A cost in proportion to the steps gives 10 here. Both maps hold the same five names, so
        // at() finds each.
        for (const auto& [name, cost] : many)
            state.counters[name] = cost / few.at(name);
        state.SetIterationTime(many.at("run"));
    }
}

void addBenchmarks()
{
    const std::map<std::string, Path> paths = {
        {"Free", {"starttrajectory(mover,0.01,[-15,0,10.2,15,0,10.2])"}},
        {"Slide", {"starttrajectory(mover,0.04,[10,0,10.5,50,0,-10])"}},
        {"Triangles",
         {"starttriangletrajectory(mover,0.01,[-15,-1,10.2,-15,1,10.2,-12,0,10.2,15,-1,10.2,15,1,10.2,15,0,7.2],0,0,0,"
          "0)"}},
        {"GivingWay", {"starttrajectory(mover,0.003,[0,0,10.5,0,0,8.5,0,0,10.5])", true}}};
    // Those without windows come first, since a window is built for good.
    for (const bool withWindows : {false, true}) {
        // Gives names such as WholeRun/Free/Bare and Stop/Windows.
        const std::string suffix = withWindows ? "/Windows" : "/Bare";
        for (const auto& [name, path] : paths)
            addTimed("WholeRun/" + name + suffix, 2, &WholeRun, path, withWindows);
        addTimed("Stop" + suffix, 1, &Stop, withWindows);
        addTimed("Growth" + suffix, 1, &Growth, withWindows);
    }
}

} // namespace

int main(int argc, char** argv)
{
    return runIn<zeb::project::ModuleProject, zeb::history::ModuleHistory, zeb::scene::ModuleScene, ModuleCollision,
                 zeb::trajectory::ModuleTrajectory>(argc, argv, &addBenchmarks);
}
