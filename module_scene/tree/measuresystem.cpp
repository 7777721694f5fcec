/*
 * Converts lengths and areas between millimetres and the chosen unit, and names that unit, all by
 * one shared flag. The flag is read from the settings when the instance is made and again at
 * SETTINGS_CHANGED, which also overrides a value given by setMetric().
 */
#include "module_scene/tree/measuresystem.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/listen.h"
#include "module_scene/scenesettings.h"

namespace zeb::util {

namespace {

constexpr double MillimetresPerInch = 25.4;
// The square of 25.4, so the two constants belong together.
constexpr double SquareMillimetresPerSquareInch = 645.16;

} // namespace

MeasureSystem* MeasureSystem::getInstance()
{
    // Never destroyed: events may come until the process ends.
    static auto* const instance = new MeasureSystem;
    return instance;
}

MeasureSystem::MeasureSystem()
    : m_Metric(zeb::scene::settings::MetricSystem.read())
{
    zeb::main::listen(this, events::SETTINGS_CHANGED, &MeasureSystem::settingsUpdate);
}

void MeasureSystem::settingsUpdate(const zeb::main::Event*)
{
    m_Metric = zeb::scene::settings::MetricSystem.read();
}

double MeasureSystem::measure(double millimetres) const
{
    return m_Metric ? millimetres : toImperial(millimetres);
}

// The inverse of measure(): with inches chosen, 2 becomes 50.8 millimetres, and measure(50.8)
// gives 2 again.
double MeasureSystem::unmeasure(double length) const
{
    return m_Metric ? length : toMetric(length);
}

double MeasureSystem::measureArea(double squareMillimetres) const
{
    // An area needs the squared factor: 1290.32 square millimetres are 2 square inches.
    return m_Metric ? squareMillimetres : squareMillimetres / SquareMillimetresPerSquareInch;
}

double MeasureSystem::toMetric(double inches)
{
    return inches * MillimetresPerInch;
}

double MeasureSystem::toImperial(double millimetres)
{
    return millimetres / MillimetresPerInch;
}

QString MeasureSystem::getMeasureExtension() const
{
    return m_Metric ? "mm" : "inch";
}

QString MeasureSystem::getMeasureQuadricExtension() const
{
    return m_Metric ? "qmm" : "sq in";
}

} // namespace zeb::util
