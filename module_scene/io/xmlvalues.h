#pragma once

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

// What is missing, unreadable or not finite is read as 0.
QColor readColor(const QXmlStreamAttributes& attributes);
double readNumber(const QXmlStreamAttributes& attributes, const QString& name);
Point readPoint(const QXmlStreamAttributes& attributes, const Axes& names = XYZ);
/// With single precision.
double toSingle(const QStringRef& text);

/// Calls read() for each item of that name, up to the end of the list at whose start the reader stands.
void readList(QXmlStreamReader& reader, const char* item, const std::function<void(const QXmlStreamAttributes&)>& read,
              const bool& abort = false);

} // namespace zeb::scene::xml
