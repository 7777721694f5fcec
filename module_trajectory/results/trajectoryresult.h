#pragma once

#include "module_trajectory/results/steplist.h"
#include "module_trajectory/results/steptypes.h"

namespace zeb::trajectory {

/// The position of a result in which no step is current.
inline constexpr unsigned long NoPosition = ~0ul;
/// The lambda of a result that was never given one.
inline constexpr double DefaultLambda = 0.01f;

/// The way that a model took, along either kind of path. Step i is time step i of the contacts, and is
/// deleted with it; yet there may be more or fewer of those.
///
/// Any thread. What it returns never changes. Events are fired on the caller's thread, with no lock of the result held.
class TrajectoryResult
{
public:
    virtual ~TrajectoryResult() = default;

    /// POINTS_CHANGED or ADVANCEDPOINTS_CHANGED.
    virtual unsigned long getPointsEvent() const = 0;
    /// POSITION_CHANGED or ADVANCEDPOSITION_CHANGED.
    virtual unsigned long getPositionEvent() const = 0;

    /// The number of points, or in the advanced result of matrix maps.
    virtual std::size_t getNumberOfSteps() const = 0;
    /// For each step the elements' poses; none when only points are known.
    virtual StepList<Poses> getMatrixMapList() const = 0;
    virtual StepList<bool> getIsProperMotion() const = 0;
    virtual DeltaMap getDeltaMap() const = 0;
    /// Whether proper motion had left no element displaced at the end of the run.
    bool areDeltasZero() const;

    virtual double getLambda() const = 0;
    virtual void setLambda(double lambda) = 0;

    virtual unsigned long getPosition() const = 0;
    /// Whether the models stand elsewhere than at that step.
    virtual bool haveModelsLeft() const = 0;
    /// Puts the scene's elements to that step and announces it. Nothing happens for the current step, or for one
    /// that is not there.
    void setPosition(unsigned long position);
    /// The same for the current step too, at which the elements do not stand after a calculation or a load.
    virtual void showPosition(unsigned long position) = 0;

    /// Back to no steps, no element and the default lambda; fires nothing.
    void reInit() { empty(DefaultLambda); }
    /// The same, announced.
    void reset();
    /// The same, but for the lambda.
    void removeSteps();
    /// Multiplies all lengths; the scene is not moved.
    virtual void rescale(double factor) = 0;

protected:
    virtual void empty(double lambda) = 0;
    void announcePoints() const;
    void announcePosition(unsigned long position) const;
};

} // namespace zeb::trajectory
