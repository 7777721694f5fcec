#pragma once

#include <QtGlobal>

namespace zeb::test {

/// A number by which a run by hand differs from the ordinary one.
inline int readNumber(const char* variable, int standard)
{
    return qEnvironmentVariableIsSet(variable) ? qEnvironmentVariableIntValue(variable) : standard;
}

} // namespace zeb::test
