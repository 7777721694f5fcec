#pragma once

#include <QSvgRenderer>

#include <memory>

namespace zeb::diagram::report {

/// A renderer for an SVG, compressed or not, that may come from anybody. Null when the data are no SVG, refer to
/// anything outside them or would keep the renderer busy; raster pictures in "data:" addresses are inside.
std::unique_ptr<QSvgRenderer> loadSafeSvg(const QByteArray& data);

/// So many milliseconds the renderer will take to load it, with the pictures inside, and to paint it.
double estimateSvgWork(const QByteArray& data, double& painting);

} // namespace zeb::diagram::report
