#pragma once

#include <QString>

namespace zeb::main {

/// A parameter that is one too reads its default text anew whenever that is asked for.
class DefaultSource
{
public:
    virtual ~DefaultSource() = default;
    virtual QString readDefault() const = 0;
};

} // namespace zeb::main
