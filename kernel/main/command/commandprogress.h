#pragma once

#include <QString>

#include <atomic>
#include <mutex>

namespace zeb::main {

class Command;
class DefaultCommandWidget;

/// What a command tells about its run, kept apart from it so that a row may outlast the command.
/// Any thread.
class CommandProgress
{
public:
    explicit CommandProgress(Command* command);

    void setText(const QString& text);
    QString getText() const;
    void setPercent(int percent) { m_Percent = percent; }
    int getPercent() const { return m_Percent; }

    /// Does nothing any more once the command is released.
    void abort();
    /// Null once the command is released. Application thread.
    DefaultCommandWidget* createRow();
    /// From now on the command may be deleted.
    void release();

private:
    mutable std::mutex m_TextMutex;
    QString m_Text;
    std::atomic<int> m_Percent{-1};

    /// Held while the command is used, so that release() waits for that.
    std::mutex m_CommandMutex;
    Command* mp_Command;
};

} // namespace zeb::main
