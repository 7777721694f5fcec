#pragma once

#include <QByteArray>

namespace zeb::diagram::diagrams {
class Diagram;
}

namespace zeb::diagram::report {

/// The diagram as an SVG of its size, a unit for each of its pixels.
QByteArray renderSvg(diagrams::Diagram& diagram);

} // namespace zeb::diagram::report
