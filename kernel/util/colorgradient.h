#pragma once

#include <QColor>
#include <QDataStream>

#include <map>

namespace zeb::util {

/// Colours at positions, linear in between and clamped at the ends.
class ColorGradient
{
public:
    /// Replaces the stop at this position.
    void addStop(double position, const QColor& color);
    QColor getStopColor(double position) const;
    /// Maps these values to the positions 0 and 1.
    void setInterpolateRange(double from, double to);
    QColor interpolate(double value) const;

    bool operator==(const ColorGradient& o) const
    {
        return m_Stops == o.m_Stops && m_From == o.m_From && m_To == o.m_To;
    }

private:
    friend QDataStream& operator<<(QDataStream& stream, const ColorGradient& gradient);
    friend QDataStream& operator>>(QDataStream& stream, ColorGradient& gradient);

    std::map<double, QColor> m_Stops;
    double m_From = 0;
    double m_To = 1;
};

QDataStream& operator<<(QDataStream& stream, const ColorGradient& gradient);
QDataStream& operator>>(QDataStream& stream, ColorGradient& gradient);

} // namespace zeb::util
