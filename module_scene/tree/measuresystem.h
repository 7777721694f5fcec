#pragma once

#include "kernel/main/event/event.h"

#include <QString>

#include <atomic>

namespace zeb::util {

/// Converts between millimetres, in which models are kept, and the unit that the user has chosen.
class MeasureSystem
{
public:
    static MeasureSystem* getInstance();

    /// Does not write the setting.
    void setMetric(bool metric) { m_Metric = metric; }

    /// Millimetres to the user's unit, and back.
    double measure(double millimetres) const;
    double unmeasure(double length) const;
    /// Square millimetres to the square of the user's unit.
    double measureArea(double squareMillimetres) const;
    static double toMetric(double inches);
    static double toImperial(double millimetres);

    QString getMeasureExtension() const;
    QString getMeasureQuadricExtension() const;

private:
    MeasureSystem();
    void settingsUpdate(const zeb::main::Event* event);

    std::atomic<bool> m_Metric;
};

} // namespace zeb::util
