#pragma once

#include <QString>

namespace zeb::main {

class Command;

class SimpleCommandInterpreter
{
public:
    /// An object that stands for one run with these arguments and has its own future; use it when
    /// it is not null, known and not refused.
    Command* interpretCommand(const QString& text, bool& known, bool& refused);
};

} // namespace zeb::main
