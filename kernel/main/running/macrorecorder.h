#pragma once

#include <QString>
#include <QStringList>

#include <atomic>
#include <mutex>

namespace zeb::main {

/// The lines of the macro that is being recorded, in order of starting.
class MacroRecorder
{
public:
    void start();
    void stop();
    bool isRecording() const;
    QStringList getLines() const;
    /// One line; ignored while nothing is recorded.
    void add(const QString& commandString);

private:
    mutable std::mutex m_Mutex;
    std::atomic<bool> m_Recording{false};
    QStringList m_Lines;
};

} // namespace zeb::main
