#pragma once

#include "kernel/math/matrix.h"
#include "mesh/types.h"

#include <QColor>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <functional>

/// How elements keep their values in the attributes of a project's XML.
namespace zeb::scene::xml {

using Point = vcg::Point3<double>;
using Axes = std::array<QString, 3>;
inline const Axes XYZ = {"x", "y", "z"};

/// As "r", "g" and "b".
void writeColor(QXmlStreamWriter& writer, const QColor& color);
void writePoint(QXmlStreamWriter& writer, const Point& point, int digits, const Axes& names = XYZ);
/// To the bit, as four elements "column" with their numbers as "c".
void writeMatrix(QXmlStreamWriter& writer, const zeb::math::Matrix4& matrix);
/// With 18 digits, which read back to the bit.
QString fromNumber(double number);

// What is missing, unreadable or not finite is read as 0.
QColor readColor(const QXmlStreamAttributes& attributes);
double readNumber(const QXmlStreamAttributes& attributes, const QString& name);
Point readPoint(const QXmlStreamAttributes& attributes, const Axes& names = XYZ);
/// One column of a matrix; none when its number is not valid.
void readColumn(const QXmlStreamAttributes& attributes, zeb::math::Matrix4& matrix);
double toNumber(const QStringRef& text);
/// With single precision.
double toSingle(const QStringRef& text);

/// Calls read() for each item of that name, up to the end of the list at whose start the reader stands.
void readList(QXmlStreamReader& reader, const char* item, const std::function<void(const QXmlStreamAttributes&)>& read,
              const bool& abort = false);

} // namespace zeb::scene::xml
