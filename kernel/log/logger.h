#pragma once

#include <QString>

#include <functional>

namespace zeb::log {

/// The place in the code where this object is made; as a default argument, that of the caller.
struct Place
{
    explicit constexpr Place(const char* file = __builtin_FILE(), int line = __builtin_LINE(),
                             const char* function = __builtin_FUNCTION())
        : file(file)
        , line(line)
        , function(function)
    {
    }

    const char* file;
    int line;
    const char* function;
};

class Logger
{
public:
    /// All but the text. A level turns into an entry by itself: 1000 error, 2000 warning, 3000 information,
    /// 4000 debug; 0 marks programming errors.
    struct Entry
    {
        constexpr Entry(int level, const char* channel = nullptr, Place place = Place())
            : level(level)
            , channel(channel)
            , place(place)
        {
        }

        int level;
        const char* channel;
        Place place;
    };

    /// Gets every warning and error with its channel, which may be null, on the thread that logs.
    using Listener = std::function<void(int level, const char* channel, const QString& message)>;

    /// printf-like, from any thread. Names and paths are arguments, never part of the format.
    ///
    ///     Logger::log(3000, "Savepoint '%s' loaded", qPrintable(name));
    static void log(const Entry& entry, const char* format, ...) __attribute__((format(printf, 2, 3)));

    /// Replaces the listener; an empty one ends listening.
    static void setListener(const Listener& listener);
};

} // namespace zeb::log
