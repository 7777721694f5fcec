#pragma once

#include <QString>

#include <typeinfo>

/// The names under which definitions store the seven kinds and the four decorators: those of their classes.
namespace zeb::diagram::diagrams {

/// Empty for any other class, and for null.
QString getDiagramTypeName(const std::type_info* type);
/// Null for any other name; case counts.
const std::type_info* getDiagramType(const QString& name);

} // namespace zeb::diagram::diagrams
