#pragma once

class QSvgRenderer;

namespace zeb::diagram::report {

/// How many sheets as large as the picture could be painted in the time that its shapes take. A few bytes can ask for
/// hours: what counts is how large the shapes are, not how many.
double countSvgLayers(QSvgRenderer& renderer);

} // namespace zeb::diagram::report
