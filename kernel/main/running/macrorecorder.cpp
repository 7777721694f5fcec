#include "kernel/main/running/macrorecorder.h"

#include "kernel/main/threads/activity.h"

namespace zeb::main {

Unrecorded::~Unrecorded() = default;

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
    QStringList lines;
    for (const auto& [number, line] : m_Lines)
        lines.append(line);
    return lines;
}

quint64 MacroRecorder::add(const QString& commandString)
{
    const std::lock_guard lock(m_Mutex);
    if (!m_Recording || Activity::isInsideCommand())
        return 0;
    m_Lines[++m_LastNumber] = commandString;
    return m_LastNumber;
}

void MacroRecorder::takeBack(quint64 number)
{
    const std::lock_guard lock(m_Mutex);
    m_Lines.erase(number);
}

} // namespace zeb::main
