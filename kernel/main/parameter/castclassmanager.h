#pragma once

#include <typeinfo>

namespace zeb::main {

class CastClass;

struct CastClassManager
{
    /// A new converter for bool, int, unsigned int, float, double, QColor, QStringList, and vectors
    /// of QString, double, int and unsigned int; null for other types.
    static CastClass* createCastClassForType(const std::type_info& type);
};

} // namespace zeb::main
