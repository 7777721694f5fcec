#pragma once

#include <QString>
#include <QThreadPool>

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

    /// Takes the object over and deletes it after it has announced its end, unless somebody waits
    /// on its future with setWait.
    void processCommand(Command* command, int mode, bool record = false);

    /// A pool of n runs n commands at the same time, for as long as they like.
    void installThreadPool(const QString& name, int threads);
    void registerCommandForPool(const QString& commandName, const QString& poolName);
    QThreadPool* getInstalledThreadPool(const QString& name);
    /// Runs in it end first; the call does not wait. An unknown name is ignored.
    void removeThreadPool(const QString& name);

    bool isRecording() const;
    MacroRecorder* getMacroRecorder();

    /// No new command starts; aborts and awaits the running ones, serving workers meanwhile.
    void shutDown();

private:
    struct Private;
    std::unique_ptr<Private> mp_Private;
};

} // namespace zeb::main
