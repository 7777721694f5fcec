#pragma once

#include <QString>

namespace zeb::main {

/// How a command says that it did not do what was asked: the text appears once in the console, and a
/// batch run ends with status 2. A script goes on. Warnings and errors of the log do as much by themselves.
///
///     constexpr zeb::main::Refuser refuse("commands/move/translate.cpp");
class Refuser
{
public:
    explicit constexpr Refuser(const char* source)
        : m_Source(source)
    {
    }

    /// For the console alone.
    void operator()(const QString& text) const;
    /// For the log too, at level 3000 or 4000.
    void operator()(int level, const QString& text, const char* function = __builtin_FUNCTION(),
                    int line = __builtin_LINE()) const;

    /// Of all commands since the program started.
    static unsigned countRefusals();

private:
    const char* m_Source;
};

} // namespace zeb::main
