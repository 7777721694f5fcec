#pragma once

#include <QSvgRenderer>

#include <memory>

namespace zeb::diagram::report {

/// A renderer for an SVG, compressed or not, that may come from anybody. Null when the data are no SVG, refer to
/// anything outside them or would keep the renderer busy; raster pictures in "data:" addresses are inside.
std::unique_ptr<QSvgRenderer> loadSafeSvg(const QByteArray& data);

/// In milliseconds.
struct SvgWork
{
    /// With the pictures inside.
    double loading = 0;
    double painting = 0;
};

/// What the renderer will need.
SvgWork estimateSvgWork(const QByteArray& data);

} // namespace zeb::diagram::report
