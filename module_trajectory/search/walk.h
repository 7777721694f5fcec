#pragma once

#include "module_trajectory/results/steptypes.h"
#include "module_trajectory/search/ending.h"
#include "module_trajectory/search/jointaxistriangle.h"
#include "module_trajectory/search/trajectorysettings.h"

#include <array>
#include <deque>
#include <functional>

namespace zeb::collision {
class CollisionHandler;
}

namespace zeb::trajectory {

/// What a walk of either kind is given. Lengths are scene lengths.
struct WalkRequest
{
    /// A key of byUnit. For any other element the start counts as in contact.
    ElementHandle mover;
    GroupBindingMap byUnit;
    GroupBindingMap byModel;
    const zeb::collision::CollisionHandler* algorithm = nullptr;
    TrajectorySettings settings;
    /// The length of a step; above 0.
    double lambda = 1;
    /// From the origin of the scene to that of the path's vertices. These lie near it, so that they round in the same
    /// way wherever the scene stands.
    Vector4 origin;
    /// From the lengths of the groups' proper motion to those of the scene.
    double scale = 1;

    /// Asked before every contact test and often within one, on any thread.
    std::function<bool()> isStopped = [] { return false; };
    // On the walk's thread.
    std::function<void(const QString&)> updateText = [](const QString&) {};
    std::function<void(int)> updateProcessed = [](int) {};
};

/// What a walk has recorded besides its steps. The two lists have one entry for each of them.
struct WalkRecord
{
    std::deque<ElementMatrixMap> matrices;
    /// Whether models have given way in this step.
    std::deque<bool> properMotion;
    /// How far those that have not come back are from home, in the scene's axes.
    DeltaMap deltas;
    /// The walk was ended by a limit of the triangle path, at an obstacle. That counts as being stopped.
    bool brokeLimit = false;
    WalkEnding ending;
};

template <class Step>
struct WalkResult : WalkRecord
{
    std::deque<Step> steps;
};

/// One passage of a model or group along a path, around and past what is in its way. It moves the elements
/// of the global scene, and appends one time step to the collision handler for each step. It takes no lock of
/// the scene, waits for no other thread and always ends; the same scene gives the same bits.
///
/// Making one changes nothing, but reads the collision distance and the list of the models.
template <class Step>
class Walk
{
public:
    virtual ~Walk() = default;

    /// Before run(): how many steps the path has, if nothing is in its way.
    virtual double countSteps() const = 0;
    /// Before run(): counts off so many way points, the start being the first, and puts the mover at the last
    /// of them. 0 does nothing. False, with an error in the log, when the number is negative or too high; also
    /// false when it was stopped.
    virtual bool placeAtStartNumber(int number) = 0;
    /// Once, with no time steps there. Tests the start of the path: when that is in contact, it says so and
    /// leaves this one time step and no step. Otherwise it walks; the record tells how that ended.
    virtual void run() = 0;
    /// Once; also after an exception, or without run().
    virtual WalkResult<Step> takeResult() = 0;
};

using PointWalk = Walk<Vector4>;
using TriangleWalk = Walk<TrianglePointer>;

/// The points, at least one and each with w = 1, are translations of the mover's own transform, but for the origin.
std::unique_ptr<PointWalk> createPointWalk(WalkRequest request, std::vector<Vector4> points);

/// See JointAxisConstraint: radius one and two, apex angle from and to.
using TriangleLimits = std::array<double, 4>;

/// Three corners for each triangle: joint one, joint two and apex. The mover stands at the first of the triangles, of
/// which there is at least one; against it count the limits. Subordinated faces deflect only where no other face is
/// hit.
std::unique_ptr<TriangleWalk> createTriangleWalk(WalkRequest request, const std::vector<Vector4>& corners,
                                                 const TriangleLimits& limits, zeb::collision::FaceSet subordinated);

} // namespace zeb::trajectory
