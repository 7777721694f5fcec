#pragma once

#include <QString>

namespace zeb::main {

/// A parameter that knows which values its command refuses, so that a form can say so before the run.
class CheckedParameter
{
public:
    virtual ~CheckedParameter() = default;
    /// For a text that converts. Empty when the value would not be refused.
    virtual QString findFault(const QString& text) const = 0;
};

} // namespace zeb::main
