/*
 * Writes the steps of a result as text, one line each, and reads points back from text. Writing
 * puts a comment header with the mover's name first and scales scene lengths to the user's.
 * Reading recovers that name and searches every line that is not a comment for three numbers in a
 * row, which become one point in scene lengths. A line of nine numbers, as triangles have,
 * therefore gives only its first corner.
 */
#include "module_trajectory/io/pointfiles.h"

#include "kernel/log/warn.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/io/entrynames.h"

#include <QDateTime>
#include <QRegularExpression>
#include <QTextStream>

using zeb::log::warn;
using zeb::math::Vector4;
using zeb::scene::_GlobalScene;

namespace zeb::trajectory {

namespace {

// The writer and the reader share these two: readPointFile finds the mover only where the title
// and the indent stand exactly like this.
constexpr char MoverTitle[] = "# Selected element";
constexpr char NameIndent[] = "#   ";

// Fixed notation without an exponent: 1e-7 becomes 0.000000100000.
QString toText(double number)
{
    return QString::number(number, 'f', 12);
}

void writeHeader(QTextStream& out, const char* kind, const ElementHandle& mover, double scale)
{
    out << "# Tamsor\n# " << kind << " Trajectory Points File\n#\n# created on "
        << QDateTime::currentDateTimeUtc().toString("ddd MMM d yyyy hh:mm:ss ap") << " UTC\n#\n# Loaded models\n";
    for (const ElementHandle& model : _GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName))
        out << NameIndent << model->getName() << '\n';
    if (mover)
        out << "#\n" << MoverTitle << '\n' << NameIndent << mover->getName() << '\n';
    out << "#\n# Internal scale factor: " << toText(scale) << "\n# All lengths in mm\n#\n";
}

/// The first three numbers in a row, wherever they stand in the line. None when the first or the last is only a part of
/// one, as "05" is of "27,05": whoever wrote it means another point.
std::optional<Vector4> findPoint(const QString& line)
{
    // Every part takes as much as it can, so that the last number keeps its decimals. No number begins at a digit in
    // the middle of others, so that a long line takes no longer than its length.
    static const QString number = R"(((?:[+-]|(?<!\d))(?:\d++(?:\.\d*+)?|\.\d++)(?:[eE][+-]?\d++)?))";
    // Only white space may separate the numbers, so "1 2 3" matches and "1, 2, 3" does not.
    static const QRegularExpression threeNumbers(QString(R"(%1\s++%1\s++%1)").arg(number));
    // Looks at the text right before the match. In "x,1 2 3" the comma follows a letter and is
    // mere punctuation, so the point is kept.
    static const QRegularExpression beginOfNumber(R"((?:\d['dD]|(?<!\pL)[.,])$)");
    // Looks at the text right after the match: "1 2 3,5" is rejected, while in "1 2 3, 5" a space
    // follows the comma and the point is kept.
    static const QRegularExpression restOfNumber(R"(^(?:['.,]|[dD][+-]?)\d)");
    const QRegularExpressionMatch match = threeNumbers.match(line);
    if (line.left(match.capturedStart()).contains(beginOfNumber) ||
        line.mid(match.capturedEnd()).contains(restOfNumber))
        return std::nullopt;
    Vector4 point(0, 0, 0, 1);
    for (unsigned i = 0; i < 3; ++i) {
        bool isNumber = false;
        point[i] = toSceneLength(*_GlobalScene(), match.capturedRef(i + 1).toDouble(&isNumber));
        if (!isNumber || !std::isfinite(point[i]))
            return std::nullopt;
    }
    return point;
}

} // namespace

template <class Step>
bool writePointFile(QIODevice& device, const ResultSnapshot<Step>& result, const std::function<void(int)>& progress)
{
    constexpr bool IsSimple = ResultSnapshot<Step>::HasPoints;
    // With a measuring of 10 and a scaling factor of 2 the scale is 5, and a scene coordinate of 3
    // is written as 15.
    const double scale = _GlobalScene()->getMeasuring() / _GlobalScene()->getGlobalScalingFactor();
    QTextStream out(&device);
    writeHeader(out, IsSimple ? "Simple" : "Advanced", result.getMover(), scale);
    out << (IsSimple ? "# x  y  z\n" : "# x1 y1 z1 x2 y2 z2 x3 y3 z3\n");
    for (std::size_t t = 0; t < result.steps.size(); ++t) {
        for (unsigned i = 0; i < std::size(entries::Block<Step>::Coordinates); ++i) {
            const double value = result.steps[t][entries::indexOfCoordinate(i)] * scale;
            out << (i > 0 ? " " : "") << toText(IsSimple ? value : Vector4::clean(value));
        }
        out << '\n';
        // Four steps report 0, 25, 50 and 75, so 100 is not reached here. An empty result never
        // gets to the division.
        progress(int(100 * t / result.steps.size()));
    }
    // Text still in the stream's buffer has not met the device yet, so the status would come too
    // early without this.
    out.flush();
    return out.status() == QTextStream::Ok;
}

template bool writePointFile(QIODevice&, const ResultSnapshot<Vector4>&, const std::function<void(int)>&);
template bool writePointFile(QIODevice&, const ResultSnapshot<ResultTriangle>&, const std::function<void(int)>&);

std::optional<PointFile> readPointFile(QIODevice& device)
{
    PointFile file;
    bool hasOtherText = false;
    QTextStream in(&device);
    QString lineBefore;
    for (unsigned number = 1; !in.atEnd(); ++number) {
        const QString text = in.readLine();
        // The exchange compares the previous line and stores this one at once, so only the line
        // directly below the title can name the mover. It must see the text before trimming.
        if (std::exchange(lineBefore, text) == MoverTitle && text.startsWith(NameIndent))
            file.mover = text.mid(int(std::strlen(NameIndent)));
        const QString line = text.trimmed();
        if (line.isEmpty() || line.startsWith('#'))
            continue;
        if (const std::optional<Vector4> point = findPoint(line)) {
            file.points.push_back(*point);
            continue;
        }
        warn(QString("Text in line %1 could not be interpreted, while importing points").arg(number));
        hasOtherText = true;
    }
    // A file that is empty or has only comments is still accepted, with an empty list.
    if (file.points.empty() && hasOtherText)
        return std::nullopt;
    return file;
}

} // namespace zeb::trajectory
