/*
 * Carries one run of a registered command from its place in line to its end. execute() waits for
 * the turn, loads the run's arguments or kept values into the target, and lets the target work; a
 * target that runs on copies only hands out a clone, which works after the turn has been given
 * back. Whichever object works is the worker, through which an abort of the run reaches it.
 * keepValues() and queueForTurn() come before execute() where they are used.
 */
#include "kernel/main/running/commandrun.h"

#include "kernel/main/command/commandprogress.h"
#include "kernel/main/command/commandturns.h"
#include "kernel/main/parameter/argumentmatch.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/window/commandrows.h"

#include <QScopeGuard>

#include <stdexcept>

namespace zeb::main {

namespace {

/// What a nested run finds in the parameters, put back when it ends: the run around it still uses
/// those values.
class FormerValues
{
public:
    explicit FormerValues(Command& command)
        : m_Command(command)
        , mp_Selected(command.getSelectedParameterSet())
    {
        for (ParameterSet& set : command.getParameterSets())
            for (AbstractParameter* parameter : set.getParameterList())
                take(parameter);
    }

    // If two sets share a parameter with value v, v is noted first and null second. Going
    // backwards sets null and then v, so v remains.
    ~FormerValues()
    {
        // Backwards, since sets may share parameters.
        for (auto former = m_Values.rbegin(); former != m_Values.rend(); ++former)
            former->first->setValuePointer(former->second);
        m_Command.setSelectedParameterSet(mp_Selected);
    }

private:
    void take(AbstractParameter* parameter)
    {
        const bool deletes = parameter->deletesOnSet();
        // The old value must outlive its replacement by null, so deleting is off for that moment
        // and then set back to what it was.
        parameter->disableDeleteOnSet();
        m_Values.emplace_back(parameter, parameter->getValuePointer());
        parameter->setValuePointer(nullptr);
        parameter->disableDeleteOnSet(!deletes);
    }

    Command& m_Command;
    ParameterSet* mp_Selected;
    std::vector<std::pair<AbstractParameter*, void*>> m_Values;
};

std::optional<QString> textOf(AbstractParameter& parameter)
{
    return parameter.hasValue() ? std::make_optional(parameter.toString()) : std::nullopt;
}

// Call it while holding the turn, or another run could change the values during the copying.
// Values travel as text and are matched by position, so the clone must list its parameters in the
// same order.
std::unique_ptr<Command> copyWithValues(const Command& command)
{
    std::unique_ptr<Command> copy;
    zeb::util::runOnApplicationThread([&] { copy.reset(command.clone()); });
    if (!copy)
        throw std::logic_error("there is no copy to run");
    const ParameterSet* const set = command.getSelectedParameterSet();
    if (!set)
        return copy;
    copy->setSelectedID(set->getID());
    auto ofCopy = copy->getSelectedParameterSet()->getParameterList().begin();
    for (AbstractParameter* parameter : set->getParameterList()) {
        // An unset parameter is passed over, but the position in the copy still moves on.
        if (const std::optional<QString> text = textOf(*parameter))
            (*ofCopy)->castString(*text);
        ++ofCopy;
    }
    return copy;
}

} // namespace

/// Uses the registered object until the end of the scope.
class CommandRun::Turn
{
public:
    Turn(CommandRun& run, bool isNested)
        : m_Run(run)
        , m_Holding(Activity::Lock, &run)
        , m_OuterWasAborted(isNested && run.mp_Target->isAborted())
    {
        // A nested run leaves the text and progress of the run around it alone.
        if (!isNested) {
            target().updateText(QString());
            target().updateProcessed(-1);
        }
        m_Run.setWorker(&target());
    }

    ~Turn()
    {
        // The worker goes first, as this saves its abort flag in the run; the turn ends last, as
        // the target may belong to another run from then on.
        m_Run.setWorker(nullptr);
        // To abort a command means the run around the nested one, too.
        if (m_OuterWasAborted)
            target().m_Abort = true;
        target().getTurns()->end(&m_Run);
    }

private:
    Command& target() { return *m_Run.mp_Target; }

    CommandRun& m_Run;
    const Activity::Scope m_Holding;
    bool m_OuterWasAborted;
};

CommandRun::CommandRun(Command* target, const std::optional<QStringList>& arguments, const QString& text)
    : Command(new CommandDescriptor(target->getDescription(), target->getName()))
    , mp_Target(target)
    , m_Arguments(arguments)
    , m_Text(text)
{
    // The processor asks the run, not the target, for these properties.
    m_ExecutionMode = target->m_ExecutionMode;
    m_Abortable = target->m_Abortable;
    m_MustFinish = target->m_MustFinish;
    m_Internal = target->m_Internal;
}

// Needs the turn of the target, so that set and texts belong together. The texts follow the order
// of the parameter list.
void CommandRun::keepValues()
{
    mp_KeptSet = mp_Target->getSelectedParameterSet();
    m_Text = writeCommandString(getName(), mp_KeptSet);
    if (mp_KeptSet)
        for (AbstractParameter* parameter : mp_KeptSet->getParameterList())
            m_KeptTexts.push_back(textOf(*parameter));
}

/// Values that no other run has replaced stay as they are: not every one can be made from its text.
void CommandRun::restoreKeptValues()
{
    mp_Target->setSelectedParameterSet(mp_KeptSet);
    auto kept = m_KeptTexts.begin();
    for (AbstractParameter* parameter : mp_KeptSet->getParameterList()) {
        // With "5" kept, a parameter that now reads "7" is cast from "5", one that still reads "5"
        // is not touched, and one kept as unset is cleared.
        if (!*kept)
            parameter->deleteValue();
        else if (*kept != textOf(*parameter))
            parameter->castString(**kept);
        ++kept;
    }
}

void CommandRun::queueForTurn()
{
    {
        // Runs of one command take their turns in the order of their places.
        static std::mutex mutex;
        // Place and queue position are taken under one lock; otherwise two runs could get them in
        // opposite orders and wait for each other.
        const std::lock_guard lock(mutex);
        if (dynamic_cast<const StateCommand*>(mp_Target))
            m_Place.emplace(*this);
        mp_Target->getTurns()->queue(this);
    }
    updateText(QObject::tr("%1: waits for the run before it").arg(getDescription()));
}

/// A worker begins with the run's abort flag, and leaves its own to the run.
void CommandRun::setWorker(Command* worker)
{
    const std::lock_guard lock(m_WorkerMutex);
    if (mp_Worker && mp_Worker->isAborted())
        m_Abort = true;
    mp_Worker = worker;
    // Assigned in both cases: a fresh run also clears the flag that an earlier run left on the
    // target.
    if (worker)
        worker->m_Abort = isAborted();
}

void CommandRun::execute()
{
    // The place is held until a copy has finished too, and is left even when an exception ends the
    // run.
    const auto leavePlace = qScopeGuard([this] { m_Place.reset(); });
    if (std::unique_ptr<Command> copy = takeTurn())
        executeCopy(std::move(copy));
}

/// Returns the copy that is to do the work, or null when nothing is left to do.
std::unique_ptr<Command> CommandRun::takeTurn()
{
    CommandTurns& turns = *mp_Target->getTurns();
    // The run did not get its turn. It leaves the line and is marked as aborted, so that its end
    // is not announced as finished.
    if (!turns.begin(this)) {
        turns.end(this);
        Command::abort();
        return nullptr;
    }

    const bool isNested = turns.isNested();
    // Declared before the former values, so it is destroyed after them: they are put back while
    // the turn is still held.
    const Turn turn(*this, isNested);
    std::optional<FormerValues> formerValues;
    if (m_Arguments && isNested)
        formerValues.emplace(*mp_Target);
    if (m_Arguments && !mp_Target->setParameters(*m_Arguments))
        throw std::invalid_argument("the arguments are refused");
    if (mp_KeptSet)
        restoreKeptValues();
    // The copy is complete before the locals are destroyed, so it has this run's values and not
    // the former ones.
    if (mp_Target->m_RunsOnCopies)
        return copyWithValues(*mp_Target);

    CommandRows::replace(getProgress().get(), mp_Target->getProgress());
    mp_Target->execute();
    return nullptr;
}

void CommandRun::executeCopy(std::unique_ptr<Command> copy)
{
    // An abort that came between the turn and this line is in the run's flag, and passes to the
    // copy here.
    setWorker(copy.get());
    const auto letGo = qScopeGuard([&] {
        // Unset before the copy is deleted, so that abort() cannot reach a deleted object.
        setWorker(nullptr);
        zeb::util::runOnApplicationThread([&] { copy.reset(); });
    });
    CommandRows::replace(getProgress().get(), copy->getProgress());
    copy->execute();
}

void CommandRun::abort()
{
    // The run's own flag comes first: a worker that is set just afterwards then starts out
    // aborted.
    Command::abort();
    {
        const std::lock_guard lock(m_WorkerMutex);
        if (mp_Worker)
            mp_Worker->abort();
    }
    // Waits whose condition asks for the abort flag have to look at it again.
    WaitPoint::recheck();
}

} // namespace zeb::main
