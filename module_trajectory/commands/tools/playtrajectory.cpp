/*
 * Plays a trajectory result by moving its position from step to step. One loop waits a fixed delay
 * between steps, the other follows a clock. Both set the position through show(), on the
 * application thread, and ask getPlace() where they are, which notices when the user has chosen
 * another step. Waiting goes through WaitPoint, so that a stop or a pause takes effect at once.
 * The registered command looks after the entry, stops the playback when the result or the mode
 * changes, and hands out a new object for each run.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_trajectory/commands/tools/commandtext.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/gui/playtrajectorywidget.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/playbackturn.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QElapsedTimer>

#include <algorithm>
#include <cmath>

using namespace zeb::main;
using zeb::log::warn;
using zeb::trajectory::TrajectoryHandler;
using zeb::trajectory::TrajectoryResult;

namespace zeb::commands::trajectory {

namespace {

constexpr char CommandName[] = "playtrajectory";

/// A batch run has no Stop button, so there a playback shows the whole result once.
bool playsOnce()
{
    return Overseer::isBatchMode();
}

unsigned long getStart(const TrajectoryResult& result)
{
    // Outside a batch run the playback goes on from the present step: of 40 steps, position 12
    // starts at 12, while position 40 lies behind the end and starts at 0.
    const unsigned long position = playsOnce() ? 0 : result.getPosition();
    return position < result.getNumberOfSteps() ? position : 0;
}

/// One run of the command: goes through the current result again and again, until it is stopped.
class Playback : public Command
{
public:
    // Runs made by clone() pass no entry, so that there is a single one, that of the registered
    // command.
    explicit Playback(CommandGUIDescriptor* entry = nullptr)
        : Command(new CommandDescriptor(QObject::tr("Plays the trajectory path"), CommandName), entry)
    {
        m_Abortable = true;
        ParameterSet delay(ByDelay, "Delay");
        delay.addParameter(new Parameter<int>("delay", "The delay between position changes in milliseconds"));
        delay.addParameter(new Parameter<int>("skip", "Skip given positions"));
        ParameterSet duration(ByDuration, "Duration");
        duration.addParameter(new Parameter<double>("duration", "The total time of one animation-loop in seconds"));
        getParameterSets() = {delay, duration};
    }

    void execute() override
    {
        // Held until the method returns, which keeps a second playback from moving the same
        // position meanwhile.
        const zeb::trajectory::PlaybackTurn turn(*this);
        if (!turn)
            return refuse(QObject::tr("The trajectory is being played already"));
        // Read once, so the result played and the step recorded at the end belong to the same mode
        // even if the user switches in between.
        const TrajectoryHandler::MODE mode = TrajectoryHandler::getInstance()->getSelectedMode();
        TrajectoryResult* const result = TrajectoryHandler::getInstance()->getResult(mode);
        if (!result)
            refuse(QObject::tr("No trajectory mode is selected"));
        else if (getSelectedID() == ByDelay)
            delayMode(*result);
        else if (getSelectedID() == ByDuration)
            animationMode(*result);
        else
            warn("Invalid ParameterSet selected");
        // A stopped playback is recorded as the choice of the step at which it stopped. One that
        // ended by itself, or showed nothing, keeps its record.
        if (m_Shown && isAborted())
            MacroRecorder::Run::replace(writeShowPathStep(mode, *m_Shown), m_HasUserChosen);
    }

    void abort() override
    {
        // The flag has to be set before the waiting thread is told to look again; the other way
        // round it could find nothing changed and sleep on.
        Command::abort();
        WaitPoint::recheck();
    }

    DefaultCommandWidget* getCommandWidget() override
    {
        // The flag is changed inside WaitPoint::change(), so that a run waiting for the end of the
        // pause notices it. The lambda holds the shared flag and not this object.
        return new zeb::gui::trajectory::PlayTrajectoryWidget(
            this, [isPaused = mp_IsPaused](bool paused) { WaitPoint::change([&] { *isPaused = paused; }); });
    }

private:
    // These are the IDs given to the parameter sets in the constructor, by which execute() chooses
    // the loop.
    enum SetID { ByDelay = 0, ByDuration = 1 };

    void delayMode(TrajectoryResult& result)
    {
        int delay = 0;
        int skip = 0;
        if (!readParameters(mp_SelectedParameterSet, delay, skip))
            return refuse(4000, "Parameter failure");
        // As unsigned, a negative number becomes huge and is refused here too: -1 turns into
        // 4294967295. An empty result is refused with every skip, since 0 >= 0 holds.
        if (unsigned(skip) >= result.getNumberOfSteps())
            return refuseWithWarning("Skip is larger then available positions.");
        // Without it, the playback would stay where it is.
        skip = std::max(skip, 1);
        // The next position is counted from getPlace(), so a step chosen by the user is where the
        // playback goes on. With 10 steps and a skip of 3 it shows 0, 3, 6 and 9; 12 is past the
        // end and becomes 0.
        for (unsigned long position = getStart(result); show(result, position);) {
            sleep(delay);
            waitWhilePaused();
            position = getPlace(result) + skip;
            if (position >= result.getNumberOfSteps())
                position = 0;
            // A batch run starts at 0, so coming back to 0 means that the result has been shown
            // once.
            if (playsOnce() && position == 0)
                return;
        }
    }

    void animationMode(TrajectoryResult& result)
    {
        double duration = 0;
        if (!readParameters(mp_SelectedParameterSet, duration))
            return refuse(4000, "Parameter failure");
        const std::size_t count = result.getNumberOfSteps();
        if (count == 0)
            return refuse(QObject::tr("There is no trajectory to play"));
        // The time of one loop is shared out over the steps: 5 seconds for 200 steps make 25 ms
        // each.
        const double delay = duration * 1000 / count;
        // Written as a negation so that a NaN is refused as well, for which delay < 1 would be
        // false.
        if (!(delay >= 1))
            return refuseWithWarning(QString::asprintf("Delay of %f ms is too small", delay));
        zeb::log::Logger::log(3000, "Delay set to: %f ms", delay);
        // Each pass returns the start of the next one. It is dereferenced only while it holds a
        // value, as the loop condition ends the playback otherwise.
        std::optional start = getStart(result);
        do
            start = playPass(result, *start, delay);
        while (start && !playsOnce());
    }

    /// The clock tells which position is due, so a slow view leaves some out and the pass keeps its time. Returns
    /// where to go on after the end, a pause or a choice of the user; nothing when the playback is over.
    std::optional<unsigned long> playPass(TrajectoryResult& result, unsigned long start, double delay)
    {
        // Starts anew with each pass. As a pause ends the pass, the time spent in it does not
        // count as a delay to be caught up.
        QElapsedTimer clock;
        clock.start();
        const auto getElapsed = [&clock] { return clock.nsecsElapsed() / 1e6; };
        for (unsigned long done = 0; show(result, start + done);) {
            // Waits until the next step is due, measured from the start of the pass, so that small
            // delays do not add up. With 25 ms per step and done = 1 that is at 50 ms; if 30 have
            // gone by, 20 remain. A time already past gives a negative number and no wait.
            sleep((done + 1) * delay - getElapsed());
            if (waitWhilePaused() || getPlace(result) != start + done)
                return getPlace(result);
            // Goes on by at least one step, and by more when late: with done = 2 and 130 ms gone
            // at 25 ms per step, the clock gives 5, so 3 and 4 are left out.
            done = std::max<unsigned long>(done + 1, getElapsed() / delay);
            if (start + done >= result.getNumberOfSteps())
                return 0;
        }
        return std::nullopt;
    }

    /// False when the playback is over.
    bool show(TrajectoryResult& result, unsigned long position)
    {
        // Filled by reference from the lambda, so the return value relies on the lambda having run
        // when runOnApplicationThread() returns.
        bool goesOn = false;
        zeb::util::runOnApplicationThread([&] {
            const std::size_t count = result.getNumberOfSteps();
            goesOn = count > 0 && !isAborted();
            // Before the first step is shown there is nothing to compare with, so the position
            // found then does not count as a choice.
            const bool hasUserChosen = m_Shown && result.getPosition() != m_Shown;
            // When the user has chosen a step or the poses are in use, the position is left alone
            // but the playback goes on: the loops then wait in waitWhilePaused() or take over the
            // choice through getPlace().
            if (!goesOn || hasUserChosen || zeb::scene::trajectory::arePosesInUse())
                return;
            result.setPosition(position);
            m_Shown = position;
            updateProcessed(int(100 * position / count));
        });
        return goesOn;
    }

    /// The step that was shown, or that the user has chosen since.
    unsigned long getPlace(const TrajectoryResult& result)
    {
        const unsigned long position = result.getPosition();
        // A position outside the result is not taken over; the last step shown stays valid.
        if (position < result.getNumberOfSteps() && position != m_Shown) {
            m_Shown = position;
            m_HasUserChosen = true;
        }
        return m_Shown.value_or(0);
    }

    void sleep(double milliseconds) const
    {
        // Rounded up so that the wait does not end before the step is due, and capped because a
        // larger number would not fit into an int.
        if (milliseconds > 0)
            WaitPoint::waitFor([this] { return isAborted(); }, int(std::min<double>(std::ceil(milliseconds), INT_MAX)));
    }

    /// Also while a grid is searched or the scene is stored, which would else get the poses of several steps.
    bool isPaused() const { return *mp_IsPaused || zeb::scene::trajectory::arePosesInUse(); }

    /// Whether it had to wait.
    bool waitWhilePaused() const
    {
        // An abort ends the wait too; the next call of show() then reports that the playback is
        // over.
        return isPaused() && WaitPoint::waitFor([this] { return !isPaused() || isAborted(); });
    }

    // Empty until a step has been shown or taken over from the user, which is how execute() knows
    // whether there is a step to record.
    std::optional<unsigned long> m_Shown;
    bool m_HasUserChosen = false;
    /// Shared with the row, which may outlast the run.
    const std::shared_ptr<std::atomic<bool>> mp_IsPaused = std::make_shared<std::atomic<bool>>(false);
};

/// Offered while there is something to play. Every run is a Playback of its own, so a second one does not wait
/// for its turn.
class PlayTrajectory : public Playback
{
public:
    PlayTrajectory()
        : Playback(new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Trajectory"), 50, CommandName,
                                            QObject::tr("Play trajectory path"),
                                            new QIcon(":/module_trajectory/image/playtrajectory.png")))
    {
        m_RunsOnCopies = true;
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence("Ctrl+P, Ctrl+P"));
        disableCommand(true);
        for (const auto event : {events::POINTS_CHANGED, events::ADVANCEDPOINTS_CHANGED, events::MODE_CHANGED})
            listen(this, event, &PlayTrajectory::modeChanged);
        listen(this, events::PATH_CALCULATION_STARTED, &PlayTrajectory::calculationStarted);
    }

    // The copy is a plain Playback, without the entry and the listeners, which remain with the
    // registered command.
    Command* clone() const override { return new Playback; }

private:
    void calculationStarted(const Event*) { zeb::trajectory::stopPlayback(); }

    void modeChanged(const Event*)
    {
        // Comes first because a running playback keeps the result of the mode in which it was
        // started.
        zeb::trajectory::stopPlayback();
        TrajectoryHandler* const handler = TrajectoryHandler::getInstance();
        if (const TrajectoryResult* const result = handler->getCurrentResult())
            disableCommand(result->getNumberOfSteps() == 0);
        else
            warn(QString("Unknown Mode %1").arg(handler->getSelectedMode()));
    }
};

const bool isRegistered = zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<PlayTrajectory>();

} // namespace

} // namespace zeb::commands::trajectory
