/*
 * Carries a run's text and percentage between threads and forwards abort and row requests to the
 * command until release() cuts the link. The text has a mutex of its own, so setting it need not
 * wait for such a request.
 */
#include "kernel/main/command/commandprogress.h"

#include "kernel/main/command/command.h"

namespace zeb::main {

CommandProgress::CommandProgress(Command* command)
    : mp_Command(command)
{
}

void CommandProgress::setText(const QString& text)
{
    const std::lock_guard lock(m_TextMutex);
    m_Text = text;
}

QString CommandProgress::getText() const
{
    const std::lock_guard lock(m_TextMutex);
    return m_Text;
}

void CommandProgress::abort()
{
    const std::lock_guard lock(m_CommandMutex);
    if (mp_Command)
        mp_Command->abort();
}

DefaultCommandWidget* CommandProgress::createRow()
{
    const std::lock_guard lock(m_CommandMutex);
    return mp_Command ? mp_Command->getCommandWidget() : nullptr;
}

void CommandProgress::release()
{
    // Not recursive: a command must not be deleted from inside an abort() that came through this
    // object.
    const std::lock_guard lock(m_CommandMutex);
    mp_Command = nullptr;
}

} // namespace zeb::main
