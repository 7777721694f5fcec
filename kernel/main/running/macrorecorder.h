#pragma once

#include <QString>
#include <QStringList>

#include <atomic>
#include <map>
#include <mutex>

namespace zeb::main {

/// For commands that only open or close a window: nothing would come of them in a macro.
class Unrecorded
{
public:
    virtual ~Unrecorded();
};

/// The lines of the macro that is being recorded, in order of starting.
class MacroRecorder
{
public:
    void start();
    void stop();
    bool isRecording() const;
    QStringList getLines() const;
    /// One line; ignored while nothing is recorded, and from inside a command, whose own line stands for all that it
    /// does. Returns the number of the line for takeBack().
    quint64 add(const QString& commandString);
    /// For each step of what the user does in one go, such as dragging a slider: the line of that number goes when none
    /// has come since.
    quint64 addInPlaceOf(quint64 number, const QString& commandString);
    /// Removes a line. A command that did not come to its end would keep the macro from doing so. False when it was
    /// not there, or the macro is over.
    bool takeBack(quint64 number);

    /// A command runs on the calling thread, until the end of the scope; its number is 0 when it has no line.
    class Run
    {
    public:
        Run(MacroRecorder& recorder, quint64 number);
        ~Run();
        Run(const Run&) = delete;
        Run& operator=(const Run&) = delete;

        /// For a command that has changed nothing: takes back its line. False when it has none, as outside a run.
        static bool leaveOut();
        /// For a command whose own line would not repeat what it has done, as when it only ends by being stopped: has
        /// another line stand for that, in the place of its own or behind those that have come since.
        static void replace(const QString& commandString, bool comesLast);

    private:
        MacroRecorder& m_Recorder;
        quint64 m_Number;
        Run* const mp_Outer;
    };

private:
    mutable std::mutex m_Mutex;
    std::atomic<bool> m_Recording{false};
    /// Numbers are not used again, also by a later macro.
    std::map<quint64, QString> m_Lines;
    quint64 m_LastNumber = 0;
};

} // namespace zeb::main
