#pragma once

#include <QImage>

namespace zeb::diagram::report {

/// Decodes a picture that may come from anybody: raster formats only, since an SVG can name files, and only what fits
/// into the free memory. One that tells no resolution has 96 dpi, whatever the screen has.
/// Null otherwise, with the reason in error.
QImage readRasterImage(QIODevice& device, QString* error = nullptr);
QImage readRasterImage(const QByteArray& data);

/// So many milliseconds a viewer needs for the picture, beyond those that its size as a file explains: that of a
/// photograph is known to who got it, but a few kilobytes can hold a thousand million equal pixels. Decodes nothing.
double estimateWork(const QByteArray& data);

/// The data of an address of the form "data:…;base64,…"; empty for any other address.
QByteArray readAddressedData(const QString& address);
/// The picture in an address of the form "data:…;base64,…"; null for any other address.
QImage readDataAddress(const QString& address);

} // namespace zeb::diagram::report
