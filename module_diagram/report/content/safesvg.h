#pragma once

#include "module_diagram/report/content/svgtexts.h"

#include <QSvgRenderer>

#include <memory>

namespace zeb::diagram::report {

/// A renderer for an SVG, compressed or not, that may come from anybody. Null when the data are no SVG, refer to
/// anything outside them or, which isTooMuch tells, would keep the renderer busy. Raster pictures in "data:" addresses
/// are inside. Who asks for the texts of a diagram gets them in place of their outlines.
std::unique_ptr<QSvgRenderer> loadSafeSvg(const QByteArray& data, bool* isTooMuch = nullptr, SvgTexts* texts = nullptr);

/// The size that such a renderer would tell, which is not valid for what is no SVG. Where the first tags tell it, no
/// more is read. For one that would keep the renderer busy, some size.
QSize readSvgSize(const QByteArray& data);

/// The text that the renderer has to read, in bytes.
qint64 getSvgLength(const QByteArray& data);

} // namespace zeb::diagram::report
