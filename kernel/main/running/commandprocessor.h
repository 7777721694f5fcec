#pragma once

#include <QString>
#include <QThreadPool>

#include <functional>
#include <memory>

namespace zeb::main {

class Command;
class MacroRecorder;

/// Runs commands in their modes, in turns, with one end each.
class CommandProcessor
{
public:
    CommandProcessor();
    ~CommandProcessor();

    /// Takes the object over and deletes it after it has announced its end, unless its future has
    /// setWait(). A registered command runs in its turn, with the parameters that
    /// it has by then, and is never deleted.
    void processCommand(Command* command, int mode, bool record = false);
    /// Fills the parameters of a registered command and runs it with them. False, and nothing has
    /// changed, while another run of it is using them, or when fill() returns false. Application thread.
    bool fillAndProcess(Command* command, int mode, bool record, const std::function<bool()>& fill);

    /// A pool of n runs n commands at the same time, for as long as they like.
    void installThreadPool(const QString& name, int threads);
    void registerCommandForPool(const QString& commandName, const QString& poolName);
    /// Null when there is none.
    QThreadPool* getInstalledThreadPool(const QString& name);

    bool isRecording() const;
    MacroRecorder* getMacroRecorder();

    /// No new command starts, but for what those start that must finish.
    void refuseNewCommands();
    /// Refuses new commands, aborts the running ones that need not finish and awaits all, serving workers meanwhile.
    void shutDown();

private:
    struct Private;
    std::unique_ptr<Private> mp_Private;
};

} // namespace zeb::main
