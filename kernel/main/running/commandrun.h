#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/running/stateplace.h"

#include <mutex>
#include <optional>
#include <vector>

namespace zeb::main {

/// One run of a registered command, with its own arguments and its own future. The registered
/// object does the work when this run has its turn, or only gives a copy of itself then.
class CommandRun : public Command
{
public:
    /// Without arguments the command runs with the parameters that it has by then.
    explicit CommandRun(Command* target, const std::optional<QStringList>& arguments = std::nullopt,
                        const QString& text = QString());

    Command* getTarget() const { return mp_Target; }
    /// The string that it was made from or stands for; empty with neither arguments nor kept values.
    QString getText() const { return m_Text; }

    /// The run is to have the values that the selected set holds now, whatever runs before it.
    void keepValues();
    /// Keeps the order of starting among runs that wait on threads of their own.
    void queueForTurn();

    void execute() override;
    void abort() override;

private:
    class Turn;

    void restoreKeptValues();
    std::unique_ptr<Command> takeTurn();
    void executeCopy(std::unique_ptr<Command> copy);
    void setWorker(Command* worker);

    Command* mp_Target;
    std::optional<QStringList> m_Arguments;
    QString m_Text;
    ParameterSet* mp_KeptSet = nullptr;
    /// Nothing for a parameter that is unset.
    std::vector<std::optional<QString>> m_KeptTexts;
    /// For a StateCommand, until its end.
    std::optional<StatePlace> m_Place;

    /// Held while the worker is aborted, so that the next run is not hit.
    std::mutex m_WorkerMutex;
    /// The target or its copy, while this run uses it.
    Command* mp_Worker = nullptr;
};

} // namespace zeb::main
