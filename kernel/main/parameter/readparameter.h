#pragma once

#include "kernel/main/parameter/parameter.h"
#include "kernel/main/parameter/parameterset.h"
#include "kernel/main/parameter/typesolver.h"

namespace zeb::main {

/// Copies parameter n of a set into value, converted when the types differ. False, and the value
/// keeps what it had, when there is no such parameter, when it is unset and when it does not convert.
template <class T>
bool readParameter(const ParameterSet* set, std::size_t n, T& value)
{
    if (!set || n >= set->getParameterList().size())
        return false;
    Parameter<T> parameter{QString(), QString()};
    if (!TypeSolver::solve(&parameter, set->getParameterList()[n]) || !parameter.hasValue())
        return false;
    value = *parameter.template getValue<T>();
    parameter.deleteValue();
    return true;
}

/// The first parameters of a set, in order; false at the first that cannot be read.
template <class... T>
bool readParameters(const ParameterSet* set, T&... values)
{
    std::size_t n = 0;
    return (readParameter(set, n++, values) && ...);
}

} // namespace zeb::main
