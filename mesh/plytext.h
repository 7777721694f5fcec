#pragma once

#include "mesh/plyformat.h"

#include <optional>
#include <string_view>

namespace zeb::mesh::ply {

/// Removes the blanks in front; false when nothing is left.
bool skipBlanks(std::string_view& line);

/// Takes what stands before the next blank.
std::string_view takeWord(std::string_view& line);

/// The word as a number of that type, with its precision and range, whatever the locale. None when it is no such
/// number.
std::optional<double> numberIn(std::string_view word, Type type);

} // namespace zeb::mesh::ply
