#include "kernel/main/running/macrorecorder.h"

#include "kernel/main/threads/activity.h"

#include <utility>

namespace zeb::main {

namespace {

thread_local MacroRecorder::Run* t_Run = nullptr;

} // namespace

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
    return addInPlaceOf(0, commandString);
}

quint64 MacroRecorder::addInPlaceOf(quint64 number, const QString& commandString)
{
    const std::lock_guard lock(m_Mutex);
    if (!m_Recording || Activity::isInsideCommand())
        return 0;
    if (number == m_LastNumber)
        m_Lines.erase(number);
    m_Lines[++m_LastNumber] = commandString;
    return m_LastNumber;
}

bool MacroRecorder::takeBack(quint64 number)
{
    const std::lock_guard lock(m_Mutex);
    return m_Lines.erase(number) > 0 && m_Recording;
}

MacroRecorder::Run::Run(MacroRecorder& recorder, quint64 number)
    : m_Recorder(recorder)
    , m_Number(number)
    , mp_Outer(std::exchange(t_Run, this))
{
}

MacroRecorder::Run::~Run()
{
    t_Run = mp_Outer;
}

bool MacroRecorder::Run::leaveOut()
{
    return t_Run && t_Run->m_Recorder.takeBack(t_Run->m_Number);
}

void MacroRecorder::Run::replace(const QString& commandString, bool comesLast)
{
    if (!t_Run)
        return;
    MacroRecorder& recorder = t_Run->m_Recorder;
    const std::lock_guard lock(recorder.m_Mutex);
    const quint64 number = std::exchange(t_Run->m_Number, 0);
    if (recorder.m_Lines.erase(number) > 0)
        recorder.m_Lines[comesLast ? ++recorder.m_LastNumber : number] = commandString;
}

} // namespace zeb::main
