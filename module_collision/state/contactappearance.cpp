/*
 * Holds the display settings of contacts behind a guard and the shown step in an atomic. Readers
 * get a copy, in which the gradient's range has just been worked out. A public setter fires the
 * change event only after its guarded access is over, so listeners can read the new values at
 * once.
 */
#include "module_collision/state/contactappearance.h"

#include "kernel/main/event/fire.h"
#include "module_collision/collisionevents.h"
#include "module_collision/detection/detectionrequest.h"

using zeb::util::ColorGradient;

namespace zeb::collision {

namespace {

DisplayValues makeDefaults()
{
    // The stops run from green at 0 to red at 1; getDisplayValues() sets the range that they span.
    DisplayValues values;
    values.gradient.addStop(0, QColor::fromHsv(134, 170, 255, 255));
    values.gradient.addStop(1, QColor::fromHsv(0, 150, 255, 255));
    return values;
}

void announceChange()
{
    zeb::main::fire(events::COLLISION_APPEARANCE_CHANGED);
}

} // namespace

ContactAppearance::ContactAppearance()
    : m_Values(makeDefaults())
{
}

unsigned long ContactAppearance::getCurrentCollisionTimeT() const
{
    return m_CurrentStep;
}

void ContactAppearance::setCurrentTimeStep(unsigned long t)
{
    m_CurrentStep = t;
}

/// The range is found anew each time, since the scene's scaling and measuring may change unannounced.
DisplayValues ContactAppearance::getDisplayValues() const
{
    DisplayValues values = m_Values.get();
    // With 10 gradient steps the range ends at 4 while step 4 is shown, and at 10 from step 10 on.
    const double end = values.showDistanceField ? getSceneCollisionDistance()
                                                : std::min(unsigned(values.gradientSteps), unsigned(m_CurrentStep));
    values.gradient.setInterpolateRange(0, end);
    return values;
}

void ContactAppearance::setDisplayValues(const DisplayValues& values)
{
    m_Values = values;
}

void ContactAppearance::resetLooks()
{
    m_Values.with([](DisplayValues& values) {
        // The distance tells what the groups were computed for, which a new look does not change.
        const double distance = values.collisionDistance;
        values = makeDefaults();
        values.collisionDistance = distance;
    });
    announceChange();
}

template <class T>
bool ContactAppearance::store(T DisplayValues::*field, T value)
{
    // Comparing and storing in one access lets just one of two threads that set the same new value
    // report the change. A NaN differs from itself, so it counts as a change each time.
    return m_Values.with([&](DisplayValues& values) { return std::exchange(values.*field, value) != value; });
}

void ContactAppearance::setCollisionAlpha(double alpha)
{
    if (store(&DisplayValues::alpha, alpha))
        announceChange();
}

void ContactAppearance::setGradientSteps(int steps)
{
    if (store(&DisplayValues::gradientSteps, steps))
        announceChange();
}

void ContactAppearance::setShowDistanceField(bool show)
{
    if (store(&DisplayValues::showDistanceField, show))
        announceChange();
}

void ContactAppearance::setGradient(const ColorGradient& gradient)
{
    m_Values.with([&gradient](DisplayValues& values) { values.gradient = gradient; });
    announceChange();
}

bool ContactAppearance::setCollisionDistance(double distance)
{
    return store(&DisplayValues::collisionDistance, distance);
}

} // namespace zeb::collision
