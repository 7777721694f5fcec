#pragma once

#include <QColor>

namespace zeb::collision {

/// The next of one sequence of full colours, which is the same in every run of the program. Any thread.
QColor nextRandomColor();

} // namespace zeb::collision
