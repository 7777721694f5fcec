#pragma once

#include <QStringList>

namespace zeb::main {

/// What the user asked for when starting the program.
class CommandLine
{
public:
    /// Before there is a QApplication, with what main() got: scripts also run without a display, and outlive one that
    /// they do not need.
    static void choosePlatform(int count, const char* const* arguments);

    /// Prepares the host for the options, so it comes before the host. Ends the program when the
    /// user only asked for help, or for something that there is not.
    explicit CommandLine(const QStringList& arguments);

    /// The program ends by itself when the work is done.
    bool isBatch() const { return m_IsBatch; }
    /// The command strings that load the files, one for each.
    const QStringList& getLoadingCommands() const { return m_LoadingCommands; }
    /// The command string that runs the script; empty when there is none.
    const QString& getScriptCommand() const { return m_ScriptCommand; }

private:
    bool m_IsBatch = false;
    QStringList m_LoadingCommands;
    QString m_ScriptCommand;
};

} // namespace zeb::main
