#pragma once

#include "module_fittingtools/geometry/point.h"

#include <QColor>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <functional>

/// How planes and lines keep their values in the attributes of a project's XML.
namespace zeb::fittingtools::xml {

using Axes = std::array<QString, 3>;
inline const Axes XYZ = {"x", "y", "z"};

/// As "r", "g" and "b".
void writeColor(QXmlStreamWriter& writer, const QColor& color);
void writePoint(QXmlStreamWriter& writer, const Point& point, int digits, const Axes& names = XYZ);

// What is missing, unreadable or not finite is read as 0.
QColor readColor(const QXmlStreamAttributes& attributes);
double readNumber(const QXmlStreamAttributes& attributes, const QString& name);
Point readPoint(const QXmlStreamAttributes& attributes, const Axes& names = XYZ);

/// Calls read() for each item of that name, up to the end of the list at whose start the reader stands.
void readList(QXmlStreamReader& reader, const char* item, const bool& abort,
              const std::function<void(const QXmlStreamAttributes&)>& read);

} // namespace zeb::fittingtools::xml
