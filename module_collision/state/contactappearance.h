#pragma once

#include "kernel/util/colorgradient.h"
#include "kernel/util/guarded.h"

#include <atomic>

namespace zeb::collision {

/// How contacts are drawn; saved with the project.
struct DisplayValues
{
    double alpha = 0.3;
    int gradientSteps = 0;
    bool showDistanceField = false;
    /// The project's setting for which the distances of the groups were found, in the user's units.
    double collisionDistance = -1;
    zeb::util::ColorGradient gradient;
};

/// Which time step is shown, and how. A part of the Handler; any thread.
///
/// The setters fire COLLISION_APPEARANCE_CHANGED when their value changes, setGradient() always.
class ContactAppearance
{
public:
    /// As COLLISION_TIMET_CHANGED told last; may be NoTimeStep, or a step that has gone since.
    unsigned long getCurrentCollisionTimeT() const;

    DisplayValues getDisplayValues() const;
    double getCollisionAlpha() const { return getDisplayValues().alpha; }
    int getGradientSteps() const { return getDisplayValues().gradientSteps; }
    bool isShowDistanceField() const { return getDisplayValues().showDistanceField; }
    double getCollisionDistance() const { return getDisplayValues().collisionDistance; }
    /// A copy. With distance colours its range ends at the collision distance in scene units, otherwise at the
    /// smaller of the gradient steps and the current step.
    zeb::util::ColorGradient getGradient() const { return getDisplayValues().gradient; }

    void setCollisionAlpha(double alpha);
    void setGradientSteps(int steps);
    void setShowDistanceField(bool show);
    /// Only the stops count.
    void setGradient(const zeb::util::ColorGradient& gradient);
    /// As a new project has it.
    void resetLooks();

protected:
    ContactAppearance();

    // These fire nothing.
    void setCurrentTimeStep(unsigned long t);
    void setDisplayValues(const DisplayValues& values);
    /// False when it was that already.
    bool setCollisionDistance(double distance);

private:
    template <class T>
    bool store(T DisplayValues::*field, T value);

    zeb::util::Guarded<DisplayValues> m_Values;
    std::atomic<unsigned long> m_CurrentStep{0};
};

} // namespace zeb::collision
