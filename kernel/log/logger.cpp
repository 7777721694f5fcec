/*
 * Writes each log entry as one line to the standard error stream and hands warnings and worse to a
 * listener. Logger::log() formats the text once, prints it with the level and the place, then
 * calls a copy of the listener that setListener() has stored under a mutex.
 */
#include "kernel/log/logger.h"

#include <QByteArray>
#include <QTime>

#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <mutex>

namespace zeb::log {

namespace {

constexpr int kWarning = 2000;

struct ListenerSlot
{
    std::mutex mutex;
    Logger::Listener listener;
};

/// Never destroyed: destructors of static objects log too.
ListenerSlot& slot()
{
    static ListenerSlot& instance = *new ListenerSlot;
    return instance;
}

const char* levelName(int level)
{
    if (level <= 0)
        return "FAULT";
    if (level <= 1000)
        return "ERROR";
    if (level <= kWarning)
        return "WARNING";
    return level <= 3000 ? "INFO" : "DEBUG";
}

QByteArray formatMessage(const char* format, std::va_list arguments)
{
    std::va_list again;
    // The first vsnprintf() uses up its list, so a second pass needs a copy.
    va_copy(again, arguments);
    QByteArray message(256, '\0');
    const int length = std::vsnprintf(message.data(), message.size(), format, arguments);
    // The length excludes the final null: 256 characters need 257 bytes, so equality is already
    // too long.
    if (length >= message.size()) {
        message.resize(length + 1);
        std::vsnprintf(message.data(), message.size(), format, again);
    }
    va_end(again);
    message.resize(std::max(length, 0));
    return message;
}

/// The path below the project's folder, which all files were compiled with in the same way.
const char* withinProject(const char* file)
{
    constexpr char thisFile[] = __FILE__;
    // Both sizes count a null. For "/src/kernel/log/logger.cpp" this gives 27 - 22 = 5, the length
    // of "/src/". The text must follow when this file moves.
    constexpr std::size_t folder = sizeof(thisFile) - sizeof("kernel/log/logger.cpp");
    return std::strncmp(file, thisFile, folder) == 0 ? file + folder : file;
}

} // namespace

void Logger::log(const Entry& entry, const char* format, ...)
{
    std::va_list arguments;
    va_start(arguments, format);
    const QByteArray message = formatMessage(format, arguments);
    va_end(arguments);

    const Place& place = entry.place;
    // One call for the whole line, so that lines of several threads do not mix.
    std::fprintf(stderr, "%s %-7s %s:%d %s%s%s: %s\n", QTime::currentTime().toString("hh:mm:ss.zzz").toLatin1().data(),
                 levelName(entry.level), withinProject(place.file), place.line, place.function,
                 entry.channel ? " " : "", entry.channel ? entry.channel : "", message.constData());

    if (entry.level > kWarning)
        return;
    Listener listener;
    {
        const std::lock_guard lock(slot().mutex);
        // Copied so that it runs without the lock and may itself log or call setListener().
        listener = slot().listener;
    }
    if (listener)
        listener(entry.level, entry.channel, QString::fromLocal8Bit(message));
}

void Logger::setListener(const Listener& listener)
{
    const std::lock_guard lock(slot().mutex);
    slot().listener = listener;
}

} // namespace zeb::log
