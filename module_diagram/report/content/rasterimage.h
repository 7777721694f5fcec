#pragma once

#include <QImage>

namespace zeb::diagram::report {

/// Decodes a picture that may come from anybody: raster formats only, since an SVG can name files, and only what fits
/// into the free memory. One that tells no resolution has 96 dpi, whatever the screen has.
/// Null otherwise, with the reason in error.
QImage readRasterImage(QIODevice& device, QString* error = nullptr);
QImage readRasterImage(const QByteArray& data);

/// The picture in an address of the form "data:…;base64,…"; null for any other address.
QImage readDataAddress(const QString& address);

} // namespace zeb::diagram::report
