#pragma once

#include "kernel/main/command.h"

#include <mutex>
#include <optional>

namespace zeb::main {

/// One run of a registered command, with its own arguments and its own future. The registered
/// object does the work, when this run has its turn.
class CommandRun : public Command
{
public:
    /// Without arguments the command runs with the parameters that it has by then.
    explicit CommandRun(Command* target, const std::optional<QStringList>& arguments = std::nullopt,
                        const QString& text = QString());
    ~CommandRun() override;

    Command* getTarget() const { return mp_Target; }
    /// The string that it was made from; empty without arguments.
    QString getText() const { return m_Text; }

    /// Takes the turn before the run starts; false while another run has it.
    bool reserveTurn();
    /// Keeps the order of starting among runs that wait on threads of their own.
    void queueForTurn();

    void execute() override;
    void abort() override;

private:
    class Turn;

    Command* mp_Target;
    std::optional<QStringList> m_Arguments;
    QString m_Text;
    bool m_IsReserved = false;

    /// Held while the target is aborted, so that the next run is not hit.
    std::mutex m_TargetMutex;
    bool m_UsesTarget = false;
};

} // namespace zeb::main
