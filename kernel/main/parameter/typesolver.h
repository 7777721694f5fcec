#pragma once

namespace zeb::main {

class AbstractParameter;

struct TypeSolver
{
    /// Gives the target the source's value, converted when the types differ; false, silently, when
    /// the source is unset or does not convert. Between equal types the value is shared and good
    /// until the source changes.
    static bool solve(AbstractParameter* target, AbstractParameter* source);
};

} // namespace zeb::main
