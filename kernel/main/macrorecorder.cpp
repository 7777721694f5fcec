/*
 * Collects command strings between start() and stop(); list and flag change only under the mutex.
 */
#include "kernel/main/macrorecorder.h"

namespace zeb::main {

void MacroRecorder::start()
{
    const std::lock_guard lock(m_Mutex);
    m_Lines.clear();
    m_Recording = true;
}

QStringList MacroRecorder::stop()
{
    const std::lock_guard lock(m_Mutex);
    m_Recording = false;
    return std::exchange(m_Lines, QStringList());
}

bool MacroRecorder::isRecording() const
{
    return m_Recording;
}

void MacroRecorder::add(const QString& commandString)
{
    const std::lock_guard lock(m_Mutex);
    // Tested under the lock, so no line slips in once stop() has taken the list.
    if (m_Recording)
        m_Lines.append(commandString);
}

} // namespace zeb::main
