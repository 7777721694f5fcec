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

QString toText(double number)
{
    return QString::number(number, 'f', 12);
}

void writeHeader(QTextStream& out, const char* kind, const ElementHandle& mover, double scale)
{
    out << "# Tamsor\n# " << kind << " Trajectory Points File\n#\n# created on "
        << QDateTime::currentDateTimeUtc().toString("ddd MMM d yyyy hh:mm:ss ap") << " UTC\n#\n# Loaded models\n";
    for (const ElementHandle& model : _GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName))
        out << "#   " << model->getName() << '\n';
    if (mover)
        out << "#\n# Selected element\n#   " << mover->getName() << '\n';
    out << "#\n# Internal scale factor: " << toText(scale) << "\n#\n";
}

/// The point of a line that begins with three numbers. A decimal comma is no part of a number, nor the end of one.
std::optional<Vector4> findPoint(const QString& line)
{
    // Every part takes as much as it can, so that the last number keeps its decimals.
    static const QString number = R"(([+-]?(?:\d++(?:\.\d*+)?|\.\d++)(?:[eE][+-]?\d++)?))";
    static const QRegularExpression threeNumbers(QString(R"(^%1\s+%1\s+%1(?!\S))").arg(number));
    const QRegularExpressionMatch match = threeNumbers.match(line);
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
    const double scale = _GlobalScene()->getMeasuring() / _GlobalScene()->getGlobalScalingFactor();
    QTextStream out(&device);
    writeHeader(out, IsSimple ? "Simple" : "Advanced", result.element, scale);
    out << (IsSimple ? "# x  y  z\n" : "# x1 y1 z1 x2 y2 z2 x3 y3 z3\n");
    for (std::size_t t = 0; t < result.steps.size(); ++t) {
        for (unsigned i = 0; i < std::size(entries::Block<Step>::Coordinates); ++i) {
            const double value = result.steps[t][entries::indexOfCoordinate(i)] * scale;
            out << (i > 0 ? " " : "") << toText(IsSimple ? value : Vector4::clean(value));
        }
        out << '\n';
        progress(int(100 * t / result.steps.size()));
    }
    out.flush();
    return out.status() == QTextStream::Ok;
}

template bool writePointFile(QIODevice&, const ResultSnapshot<Vector4>&, const std::function<void(int)>&);
template bool writePointFile(QIODevice&, const ResultSnapshot<ResultTriangle>&, const std::function<void(int)>&);

std::optional<std::deque<Vector4>> readPointFile(QIODevice& device)
{
    std::deque<Vector4> points;
    bool hasOtherText = false;
    QTextStream in(&device);
    for (unsigned number = 1; !in.atEnd(); ++number) {
        const QString line = in.readLine().trimmed();
        if (line.isEmpty() || line.startsWith('#'))
            continue;
        if (const std::optional<Vector4> point = findPoint(line)) {
            points.push_back(*point);
            continue;
        }
        warn(QString("Text in line %1 could not be interpreted, while importing points").arg(number));
        hasOtherText = true;
    }
    if (points.empty() && hasOtherText)
        return std::nullopt;
    return points;
}

} // namespace zeb::trajectory
