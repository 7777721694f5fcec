#pragma once

#include "mesh/types.h"
#include "module_scene/tree/pose.h"

#include <QColor>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <atomic>
#include <functional>
#include <optional>

/// How elements keep their values in the attributes of a project's XML.
namespace zeb::scene::xml {

using Point = vcg::Point3<double>;
using Axes = std::array<QString, 3>;
inline const Axes XYZ = {"x", "y", "z"};

/// A pose as a file has it.
struct StoredPose
{
    zeb::math::Matrix4 transform = zeb::math::Matrix4::createIdentity();
    /// Older files have none: there the element keeps the one that it has.
    std::optional<zeb::math::Matrix4> origin;

    Pose getFor(const SceneElement& element) const { return {transform, origin ? *origin : element.getOrigin()}; }
};

/// As "r", "g" and "b".
void writeColor(QXmlStreamWriter& writer, const QColor& color);
void writePoint(QXmlStreamWriter& writer, const Point& point, int digits, const Axes& names = XYZ);
/// With 16 digits, as an element "entry" for each number.
void writeEntries(QXmlStreamWriter& writer, const zeb::math::Matrix4& matrix);
/// To the bit, as four elements "column" with their numbers as "c".
void writeMatrix(QXmlStreamWriter& writer, const zeb::math::Matrix4& matrix);
/// In an attribute of the present element, which older readers pass over.
void writeOrigin(QXmlStreamWriter& writer, const zeb::math::Matrix4& origin);
/// As "elementmatrix", with the element's name and both its matrices.
void writePose(QXmlStreamWriter& writer, const QString& element, const Pose& pose);
/// With 18 digits, which read back to the bit.
QString fromNumber(double number);

// What is missing, unreadable or not finite is read as 0.
QColor readColor(const QXmlStreamAttributes& attributes);
double readNumber(const QXmlStreamAttributes& attributes, const QString& name);
Point readPoint(const QXmlStreamAttributes& attributes, const Axes& names = XYZ);
/// Takes the number of the "entry" at whose start the reader stands to its place in the matrix. False, and no change,
/// when it is not finite.
bool readEntry(QXmlStreamReader& reader, zeb::math::Matrix4& matrix);
/// One column of a matrix; none when its number is not valid.
void readColumn(const QXmlStreamAttributes& attributes, zeb::math::Matrix4& matrix);
/// Nothing where an older file has none.
std::optional<zeb::math::Matrix4> readOrigin(const QXmlStreamAttributes& attributes);
/// What writePose() has written, from its start tag to its end tag; nothing when the document ends before that.
std::optional<StoredPose> readPose(QXmlStreamReader& reader);
double toNumber(const QStringRef& text);
/// With single precision.
double toSingle(const QStringRef& text);

/// Calls read() for each item of that name, up to the end of the list at whose start the reader stands.
void readList(QXmlStreamReader& reader, const char* item, const std::function<void(const QXmlStreamAttributes&)>& read,
              const std::atomic<bool>& abort = false);

} // namespace zeb::scene::xml
