#pragma once

#include "tests/support/builtprogram.h"
#include "tests/support/plytext.h"

#include <cmath>

namespace zeb::test {

/// Hills around the origin, and a bowl that stands on them.
inline void writeTerrains(const QString& folder, int width)
{
    writeFile(folder + "/hills.ply",
              makeTerrain(width, [](double x, double y) { return 0.5 * std::sin(1.3 * x) * std::cos(0.9 * y + 0.4); }));
    writeFile(folder + "/bowl.ply", makeTerrain(width / 2, [](double x, double y) { return 0.08 * (x * x + y * y); }));
}

} // namespace zeb::test
