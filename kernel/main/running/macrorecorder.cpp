#include "kernel/main/running/macrorecorder.h"

namespace zeb::main {

void MacroRecorder::start()
{
    const std::lock_guard lock(m_Mutex);
    m_Lines.clear();
    m_Recording = true;
}

void MacroRecorder::stop()
{
    m_Recording = false;
}

bool MacroRecorder::isRecording() const
{
    return m_Recording;
}

QStringList MacroRecorder::getLines() const
{
    const std::lock_guard lock(m_Mutex);
    return m_Lines;
}

void MacroRecorder::add(const QString& commandString)
{
    const std::lock_guard lock(m_Mutex);
    if (m_Recording)
        m_Lines.append(commandString);
}

} // namespace zeb::main
