/*
 * Reports refusals to console and log, and counts them for the whole program and for the living
 * ProblemCount objects. The refuse() functions do what refusePart() does and then take the line
 * out of a macro being recorded.
 */
#include "kernel/main/command/refuse.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/problemcount.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/window/consoleview.h"

#include <sys/stat.h>
#include <unistd.h>

#include <atomic>

namespace zeb::main {

namespace {

std::atomic<unsigned> g_Refusals{0};

void count()
{
    ++g_Refusals;
    ProblemCount::note();
}

/// True in a batch run whose output and errors go to one terminal, pipe or file.
bool logStandsInConsole()
{
    struct stat output, errors;
    // Equal device and inode mean one destination. If fstat fails the answer is false, so the text
    // is rather shown twice than missed.
    return Overseer::isBatchMode() && fstat(STDOUT_FILENO, &output) == 0 && fstat(STDERR_FILENO, &errors) == 0 &&
           output.st_dev == errors.st_dev && output.st_ino == errors.st_ino;
}

} // namespace

void refuse(const QString& text)
{
    refusePart(text);
    MacroRecorder::Run::leaveOut();
}

void refuse(int level, const QString& text, zeb::log::Place place)
{
    refusePart(level, text, place);
    MacroRecorder::Run::leaveOut();
}

void refuseWithWarning(const QString& text, zeb::log::Place place)
{
    zeb::log::warn(text, place);
    MacroRecorder::Run::leaveOut();
}

void refusePart(const QString& text)
{
    count();
    ConsoleView::append(text, ConsoleView::Warning);
}

void refusePart(int level, const QString& text, zeb::log::Place place)
{
    // The "%s" keeps percent signs in the text from being read as a format.
    zeb::log::Logger::log({level, nullptr, place}, "%s", qPrintable(text));
    if (logStandsInConsole())
        count();
    else
        refusePart(text);
}

unsigned countRefusals()
{
    return g_Refusals;
}

} // namespace zeb::main
