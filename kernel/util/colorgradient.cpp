/*
 * Computes colours between stops and streams a gradient. A value is first mapped to a position by
 * the range, then mixed from the stops on either side; the map keeps these sorted, which the
 * search relies on. Reading builds a separate gradient and hands it over only when the whole
 * stream was good.
 */
#include "kernel/util/colorgradient.h"

#include "kernel/io/boundedreader.h"

#include <algorithm>
#include <cmath>

namespace zeb::util {

void ColorGradient::addStop(double position, const QColor& color)
{
    m_Stops[position] = color;
}

QColor ColorGradient::getStopColor(double position) const
{
    const auto stop = m_Stops.find(position);
    return stop == m_Stops.end() ? QColor() : stop->second;
}

void ColorGradient::setInterpolateRange(double from, double to)
{
    m_From = from;
    m_To = to;
}

QColor ColorGradient::interpolate(double value) const
{
    if (m_Stops.empty())
        return QColor();
    // With a range of 10 to 20 the value 15 lies at 0.5. Equal ends would divide by zero and give
    // position 0 instead.
    const double position = m_To == m_From ? 0 : (value - m_From) / (m_To - m_From);
    const auto above = m_Stops.lower_bound(position);
    if (above == m_Stops.begin())
        return above->second;
    const auto below = std::prev(above);
    if (above == m_Stops.end())
        return below->second;

    // Between stops at 0.2 and 0.6 the position 0.3 has a share of 0.25. A position exactly on the
    // upper stop has 1 and gets its colour.
    const double share = (position - below->first) / (above->first - below->first);
    // Rounding may leave a channel just outside 0 to 1, which QColor would reject.
    const auto mix = [share](double a, double b) { return std::clamp(a + (b - a) * share, 0.0, 1.0); };
    const QColor &a = below->second, &b = above->second;
    return QColor::fromRgbF(mix(a.redF(), b.redF()), mix(a.greenF(), b.greenF()), mix(a.blueF(), b.blueF()),
                            mix(a.alphaF(), b.alphaF()));
}

QDataStream& operator<<(QDataStream& stream, const ColorGradient& gradient)
{
    // The reader expects this order and the 32-bit count; changing either makes stored gradients
    // unreadable.
    stream << gradient.m_From << gradient.m_To << static_cast<quint32>(gradient.m_Stops.size());
    for (const auto& [position, color] : gradient.m_Stops)
        stream << position << color;
    return stream;
}

QDataStream& operator>>(QDataStream& stream, ColorGradient& gradient)
{
    ColorGradient read;
    quint32 count = 0;
    stream >> read.m_From >> read.m_To >> count;
    // The status ends the loop early when a damaged count promises more stops than the stream
    // holds.
    for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        double position = 0;
        QColor color;
        zeb::io::BoundedReader(stream) >> position >> color;
        // NaN has no place in the order of the map, so the stream is marked corrupt and the result
        // dropped below.
        if (!std::isfinite(position))
            stream.setStatus(QDataStream::ReadCorruptData);
        read.addStop(position, color);
    }
    if (stream.status() == QDataStream::Ok)
        gradient = read;
    return stream;
}

} // namespace zeb::util
