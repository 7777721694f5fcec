/*
 * Lets a mover follow a row of triangles, going and turning with them. createTriangleWalk() cuts
 * the flat list of corners into triangles and hands them to a Walker, together with a TrianglePath
 * that answers what depends on the kind of step: distances, placements and limits. The triangles
 * stay near the path's own origin, which is added back when the mover's transform or a step for
 * the scene is needed.
 */
#include "module_trajectory/search/trianglesteps.h"
#include "module_trajectory/search/walker.h"

namespace zeb::trajectory {

namespace {

/// The mover goes and turns with the triangles.
struct TrianglePath
{
    using Step = TrianglePointer;
    using Steps = TriangleSteps;

    static constexpr bool TakesApproach = false;
    static constexpr bool SlidesFromStep = false;
    static constexpr const char* VertexName = "triangle";
    static constexpr const char* ReachedText = nullptr;
    static constexpr const char* BehindText = "point is behind - using next triangle - remove main triangle";

    static Vector4 getPosition(const Step& step) { return step->getCentroid(); }
    static double getDistance(const Step& from, const Step& to) { return getTriangleDistance(*from, *to); }
    static double countSteps(const Step& from, const Step& to, double lambda)
    {
        return double(countTriangleSteps(*from, *to, lambda));
    }
    // The mover's placement follows from the step's transform alone, so it stays as it was
    // although `to` has other corners.
    static void passOver(const Step& from, const Step& to) { to->setTransform(from->getTransform()); }
    static bool isBehind(const Step& step, const Vector4& lastReached, const Step& next, const Step& afterNext)
    {
        // Centroid and apex must both be past their planes, since a turn alone can carry one of
        // them across.
        return checkIfPointIsBehindTargetPlane(next->getCentroid(), lastReached, afterNext->getCentroid(),
                                               step->getCentroid()) &&
               checkIfPointIsBehindTargetPlane(next->getApex(), lastReached, afterNext->getApex(), step->getApex());
    }
    static constexpr auto stepTowards = calculateFirstStepTowards;
    static constexpr auto stepInDirection = calculateFirstStepInDirection;

    Step toScene(const Step& step) const
    {
        return new JointAxisTriangle(step->getJointOne() + origin, step->getJointTwo() + origin,
                                     step->getApex() + origin);
    }
    // With the origin at x = 1000 and the mover at 1005, `start` holds 5; a step that moves by 2
    // gives 7, and the shift makes it 1007. Turns thus act on small numbers.
    Matrix4 getTransform(const Step& step) const { return shifted(step->getTransform() * start, origin); }
    Matrix4 getTransformAt(const Vector4& position, const Step& step) const
    {
        return shifted(getTransform(step), position - getPosition(step));
    }
    bool allows(const Step& step) const { return limits.isSatisfiedBy(step); }
    const zeb::collision::FaceSet& getSubordinatedFaces() const { return subordinated; }

    /// With the path's origin for that of the scene.
    Matrix4 start;
    Vector4 origin;
    JointAxisConstraint limits;
    zeb::collision::FaceSet subordinated;
};

} // namespace

std::unique_ptr<TriangleWalk> createTriangleWalk(WalkRequest request, const std::vector<Vector4>& corners,
                                                 const TriangleLimits& limits, zeb::collision::FaceSet subordinated)
{
    std::vector<TrianglePointer> triangles;
    // Six corners make two triangles. The count must be a multiple of three, as each round reads
    // three.
    for (std::size_t i = 0; i < corners.size(); i += 3)
        triangles.emplace_back(new JointAxisTriangle(corners[i], corners[i + 1], corners[i + 2]));
    // Built before the next statement moves the request and the triangles away, as it reads both.
    TrianglePath path{shifted(request.mover->getTransformMatrix(), -request.origin), request.origin,
                      JointAxisConstraint(triangles.front(), limits[0], limits[1], limits[2], limits[3]),
                      std::move(subordinated)};
    return std::make_unique<Walker<TrianglePath>>(std::move(request), std::move(path), std::move(triangles));
}

} // namespace zeb::trajectory
