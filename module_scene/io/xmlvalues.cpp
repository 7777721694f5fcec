/*
 * Turns colours, points, matrices and poses into XML and back, and puts usable values in the place
 * of damaged ones. Writers and readers mirror each other: writePose() puts the origin on its start
 * tag and the transform into child elements, and readPose() collects them in that order.
 * readNumber(), readColumn() and readOrigin() pass their text through toNumber(), so none of them
 * lets an infinity or NaN into a matrix or point. The readers that take a stream expect it on a
 * start tag and move it forward.
 */
#include "module_scene/io/xmlvalues.h"

using zeb::math::Matrix4;

namespace zeb::scene::xml {

namespace {

// Attribute names by row: the number in row 3 of a column is kept as "h". writeMatrix() and
// readColumn() share the table, so with another name here existing files would read as 0 in that
// row.
const QLatin1String Rows[] = {QLatin1String("x"), QLatin1String("y"), QLatin1String("z"), QLatin1String("h")};
const QLatin1String PoseTag("elementmatrix");
const QLatin1String OriginName("origin");

} // namespace

void writeColor(QXmlStreamWriter& writer, const QColor& color)
{
    writer.writeAttribute("r", QString::number(color.red()));
    writer.writeAttribute("g", QString::number(color.green()));
    writer.writeAttribute("b", QString::number(color.blue()));
}

void writePoint(QXmlStreamWriter& writer, const Point& point, int digits, const Axes& names)
{
    for (int axis = 0; axis < 3; ++axis)
        writer.writeAttribute(names[axis], QString::number(point[axis], 'g', digits));
}

void writeEntries(QXmlStreamWriter& writer, const Matrix4& matrix)
{
    // Each entry carries its own column and row, so readEntry() does not depend on the order used
    // here.
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            writer.writeStartElement("entry");
            writer.writeAttribute("col", QString::number(column));
            writer.writeAttribute("row", QString::number(row));
            writer.writeCharacters(QString::number(matrix(row, column), 'g', 16));
            writer.writeEndElement();
        }
}

void writeMatrix(QXmlStreamWriter& writer, const Matrix4& matrix)
{
    for (unsigned column = 0; column < 4; ++column) {
        writer.writeStartElement("column");
        writer.writeAttribute("c", QString::number(column));
        for (unsigned row = 0; row < 4; ++row)
            writer.writeAttribute(Rows[row], fromNumber(matrix(row, column)));
        writer.writeEndElement();
    }
}

void writeOrigin(QXmlStreamWriter& writer, const Matrix4& origin)
{
    QStringList numbers;
    // readOrigin() uses the same flat index, so both have to keep to one order.
    for (unsigned i = 0; i < 16; ++i)
        numbers << fromNumber(origin[i]);
    writer.writeAttribute(OriginName, numbers.join(' '));
}

void writePose(QXmlStreamWriter& writer, const QString& element, const Pose& pose)
{
    writer.writeStartElement(PoseTag);
    writer.writeAttribute("referencename", element);
    // Has to come before writeMatrix(): QXmlStreamWriter takes attributes only directly after a
    // start tag, before any child element.
    writeOrigin(writer, pose.origin);
    writeMatrix(writer, pose.transform);
    writer.writeEndElement();
}

// 17 significant digits already settle a double. A comparison cannot tell -0 from 0, hence the
// look at the sign bit.
QString fromNumber(double number)
{
    // Qt drops the sign of a zero.
    return number == 0 && std::signbit(number) ? "-0" : QString::number(number, 'g', 18);
}

QColor readColor(const QXmlStreamAttributes& attributes)
{
    // Missing or unreadable text gives 0, and the clamp keeps the rest valid for QColor: "300"
    // becomes 255, "-5" becomes 0.
    const auto read = [&](const char* name) { return std::clamp(attributes.value(name).toInt(), 0, 255); };
    return {read("r"), read("g"), read("b")};
}

double readNumber(const QXmlStreamAttributes& attributes, const QString& name)
{
    return toNumber(attributes.value(name));
}

Point readPoint(const QXmlStreamAttributes& attributes, const Axes& names)
{
    return {readNumber(attributes, names[0]), readNumber(attributes, names[1]), readNumber(attributes, names[2])};
}

bool readEntry(QXmlStreamReader& reader, Matrix4& matrix)
{
    // Both attributes have to be taken before readElementText(), which moves the reader on to the
    // end tag.
    const int column = reader.attributes().value("col").toInt();
    const int row = reader.attributes().value("row").toInt();
    const double value = reader.readElementText(QXmlStreamReader::SkipChildElements).toDouble();
    if (!std::isfinite(value))
        return false;
    // An entry outside the matrix is dropped but still counts as read: column 4 gives true and
    // changes nothing.
    if (row >= 0 && row < 4 && column >= 0 && column < 4)
        matrix(row, column) = value;
    return true;
}

void readColumn(const QXmlStreamAttributes& attributes, Matrix4& matrix)
{
    const int column = attributes.value(QLatin1String("c")).toInt();
    if (column < 0 || column > 3)
        return;
    // All four rows are set, so a missing attribute makes its number 0 and does not keep the
    // earlier one.
    for (unsigned row = 0; row < 4; ++row)
        matrix(row, column) = toNumber(attributes.value(Rows[row]));
}

std::optional<Matrix4> readOrigin(const QXmlStreamAttributes& attributes)
{
    const QVector<QStringRef> numbers = attributes.value(OriginName).split(' ');
    // A doubled space adds an empty piece, which makes 17, and the whole origin is then refused.
    if (numbers.size() != 16)
        return std::nullopt;
    Matrix4 origin;
    for (unsigned i = 0; i < 16; ++i)
        origin[i] = toNumber(numbers[i]);
    return origin;
}

std::optional<StoredPose> readPose(QXmlStreamReader& reader)
{
    StoredPose pose;
    pose.origin = readOrigin(reader.attributes());
    // Columns that the file lacks stay those of the identity. atEnd() also turns true on a parse
    // error, so broken XML gives nothing and not half a pose.
    while (!reader.atEnd()) {
        reader.readNext();
        if (reader.isEndElement() && reader.name() == PoseTag)
            return pose;
        if (reader.isStartElement() && reader.name() == QLatin1String("column"))
            readColumn(reader.attributes(), pose.transform);
    }
    return std::nullopt;
}

double toNumber(const QStringRef& text)
{
    const double number = text.toDouble();
    return std::isfinite(number) ? number : 0;
}

double toSingle(const QStringRef& text)
{
    // The range is that of a float: "1e39" is fine for toNumber() but gives 0 here.
    const float number = text.toFloat();
    return std::isfinite(number) ? number : 0;
}

void readList(QXmlStreamReader& reader, const char* item, const std::function<void(const QXmlStreamAttributes&)>& read,
              const std::atomic<bool>& abort)
{
    // A copy, because name() follows the reader and changes with the next readNext().
    const QString list = reader.name().toString();
    while (!reader.atEnd() && !abort) {
        reader.readNext();
        if (reader.isEndElement() && reader.name() == list)
            return;
        if (reader.isStartElement() && reader.name() == QLatin1String(item))
            read(reader.attributes());
    }
}

} // namespace zeb::scene::xml
