/*
 * Checks the geometry of the path search without a scene or a window: turns and directions, the
 * division of a way between two triangles into equal steps, and the limits of the joint axis. Most
 * expected values follow by hand from one simple hinge, and seeded random poses repeat the checks
 * in general positions. TriangleSteps hands out one triangle after another and gives each the
 * transform from the start, so a test may feed the last triangle of one way into the next.
 */
#include "module_trajectory/search/trianglesteps.h"

#include <gtest/gtest.h>

#include <random>

namespace zeb::trajectory {
namespace {

Vector4 point(double x, double y, double z)
{
    return {x, y, z, 1};
}

/// Its joint axis is the x axis, and its normal points down.
TrianglePointer makeHinge(double angle = 0)
{
    // The apex lies 2 away from the axis: an angle of 0 puts it at (0,2,0), and a quarter turn at
    // (0,0,2).
    return new JointAxisTriangle(point(-1, 0, 0), point(1, 0, 0), point(0, 2 * std::cos(angle), 2 * std::sin(angle)));
}

// Takes the generator by reference, so each call gives another pose, while the fixed seeds of the
// tests keep a failure repeatable.
Matrix4 makePose(std::mt19937& random)
{
    std::uniform_real_distribution<double> any(-3, 3);
    const Vector4 axis{any(random), any(random), any(random), 0};
    return getNextStep(Matrix4::createRotation(axis.normalized(), any(random)),
                       Vector4{any(random), any(random), any(random), 1});
}

// A macro, so that a failure is reported at the line of the test. The distance must be strictly
// below the tolerance.
#define EXPECT_AT(a, b, tolerance) EXPECT_LT(((a) - (b)).length(), tolerance)

TEST(StepGeometry, TurnsClockwiseAndMeasuresAlongDirections)
{
    // Seen against the axis, the offset (1,0) from the centre turns to (0,-1), which is clockwise.
    EXPECT_AT(rotate({0, 0, 1}, point(1, 1, 0), point(2, 1, 0), M_PI_2), point(1, 0, 0), 1e-12);
    // An axis without length leaves the point where it is.
    EXPECT_EQ(rotate({0, 0, 0}, point(1, 1, 0), point(2, 1, 0), 1), point(2, 1, 0));
    // The direction (3,4,0) has length 5, so 10 along it ends at (6,8,0). Two equal points give no
    // direction, and the point itself comes back.
    EXPECT_EQ(calculatePointBasedOnRotation(point(0, 0, 0), point(3, 4, 0), 10), point(6, 8, 0));
    EXPECT_EQ(calculatePointBasedOnRotation(point(3, 4, 0), point(3, 4, 0), 10), point(3, 4, 0));
    // The point at x = 1 lies on the plane and does not count as behind it.
    for (const double x : {0.5, 1.0, 2.0})
        EXPECT_EQ(checkIfPointIsBehindTargetPlane(point(1, 0, 0), point(0, 0, 0), point(2, 1, 0), point(x, 0, 0)),
                  x > 1);
}

TEST(TriangleSteps, TurnInEqualAnglesAndEndWithTheTargetItself)
{
    const TrianglePointer target = makeHinge(M_PI_2);
    TriangleSteps steps(makeHinge(), target, 1);
    // The apex ends 2 * sqrt(2), about 2.83, from its start, so a width of 1 needs three steps,
    // each of 30 degrees.
    ASSERT_EQ(steps.getCount(), 3u);
    EXPECT_AT(steps.nextOnWay()->getApex(), point(0, std::sqrt(3), 1), 1e-6);
    EXPECT_AT(steps.nextOnWay()->getApex(), point(0, 1, std::sqrt(3)), 1e-6);
    // The last step returns the object given as target, not a copy, and has set its transform,
    // which the check below reads.
    EXPECT_EQ(steps.nextOnWay(), target);
    EXPECT_TRUE(steps.isAtEnd());
    EXPECT_AT(target->getTransform() * point(0, 2, 0), point(0, 0, 2), 1e-6);
}

TEST(TriangleSteps, CountByTheLongerWay)
{
    const TrianglePointer start = makeHinge();
    // The distance is divided by the width and rounded up: 1.5 / 0.5 gives exactly 3, and a little
    // more gives 4. No distance gives no step.
    for (const auto& [distance, count] : {std::pair{0.0, 0u}, {1.5, 3u}, {1.5001, 4u}})
        EXPECT_EQ(
            countTriangleSteps(*start, *start->createTransformed(Matrix4::createTranslation(0, 0, distance)), 0.5),
            count);
    // The quotient is far beyond an unsigned number here, and the count must stay huge and not
    // wrap to a small one.
    EXPECT_GT(countTriangleSteps(*start, *makeHinge(1), 1e-300), 1u << 31);
    // The way is 4 widths at every scale, but rounding can put the quotient slightly above 4. That
    // must not add a fifth step.
    for (double scale = 0.1; scale < 3; scale += 0.1) {
        const auto at = [&](double z) { return start->createTransformed(Matrix4::createTranslation(0, 0, z * scale)); };
        EXPECT_EQ(countTriangleSteps(*at(-2.2), *at(1.8), scale), 4u) << scale;
    }
}

// The count follows from the straight distance of the corner that moves farthest. Half a turn
// about y moves the joints by 2 and keeps the apex, which gives 2 steps; half a turn about z moves
// the apex by 4, which gives 4.
TEST(TriangleSteps, TurnWithTheTargetTheShorterWay)
{
    const struct
    {
        Vector4 axis;
        double angle;
        unsigned count;
    } cases[] = {{{0, 0, 1, 0}, 1.75, 4}, {{0, 0, 1, 0}, M_PI, 4}, {{1, 0, 0, 0}, M_PI, 4}, {{0, 1, 0, 0}, M_PI, 2},
                 {{0, 1, 0, 0}, 1.5, 2},  {{1, 1, 0, 0}, M_PI, 3}, {{3, 2, 1, 0}, 3.1, 4},  {{1, 2, 3, 0}, 1e-4, 1}};
    for (const auto& [axis, angle, count] : cases) {
        SCOPED_TRACE(testing::Message() << axis[0] << axis[1] << axis[2] << " by " << angle);
        const Matrix4 turn = Matrix4::createRotation(axis.normalized(), angle);
        const TrianglePointer start = makeHinge();
        // Built from the corners alone, so the target brings no transform along and the steps have
        // to find the turn themselves.
        const TrianglePointer target(new JointAxisTriangle(start->createTransformed(turn)->getCorners()));
        TriangleSteps steps(start, target, 1);
        ASSERT_EQ(steps.getCount(), count);
        const Matrix4 first = steps.nextOnWay()->getTransform();
        // The trace of a rotation by an angle a is 1 + 2 * cos(a), so this checks that the first
        // step turns by an equal share of the whole.
        EXPECT_NEAR(first(0, 0) + first(1, 1) + first(2, 2), 1 + 2 * std::cos(angle / count), 1e-6);
        while (!steps.isAtEnd())
            steps.nextOnWay();
        // At a distance of 100 even a small error of the turn becomes visible.
        for (const Vector4& fixed : {point(100, 0, 0), point(0, 100, 0), point(0, 0, 100)})
            EXPECT_AT(target->getTransform() * fixed, turn * fixed, 1e-4);
    }
}

TEST(TriangleSteps, ChainTheirTransformsThroughAnyPoses)
{
    std::mt19937 random(1);
    const TrianglePointer shape(new JointAxisTriangle(point(-1, 0, 0), point(2, 0, 0), point(1.5, 2, 0)));
    for (int path = 0; path < 50; ++path) {
        const TrianglePointer first(new JointAxisTriangle(shape->createTransformed(makePose(random))->getCorners()));
        // Carried on into the second stretch, whose transforms have to build on those of the first
        // and still lead from the very first triangle.
        TrianglePointer from = first;
        for (int stretch = 0; stretch < 2; ++stretch) {
            const TrianglePointer to(new JointAxisTriangle(shape->createTransformed(makePose(random))->getCorners()));
            for (TriangleSteps steps(from, to, 0.7); !steps.isAtEnd();) {
                from = steps.nextOnWay();
                EXPECT_AT(from->getTransform() * first->getJointOne(), from->getJointOne(), 1e-5);
                EXPECT_AT(from->getTransform() * first->getApex(), from->getApex(), 1e-5);
            }
        }
    }
}

TEST(TriangleSteps, AFirstStepIsCutToTheWidth)
{
    const TrianglePointer start = makeHinge();
    const Vector4 centroid = start->getCentroid(), up(0, 0, 1, 0);
    // A way of 3 with a width of 2 needs two steps, so the first is 1.5 long and not 2.
    EXPECT_AT(calculateFirstStepTowards(centroid + up * 3, start, 2)->getCentroid(), centroid + up * 1.5, 1e-12);
    EXPECT_AT(calculateFirstStepTowards(centroid, start, 2)->getCentroid(), centroid, 1e-12);
    // Here the second point gives just the direction, so the step has the full width of 2 although
    // the point is 9 away.
    EXPECT_AT(calculateFirstStepInDirection(centroid, centroid + up * 9, start, 2)->getCentroid(), centroid + up * 2,
              1e-12);

    TriangleSteps steps(start, makeHinge(1.5), 0.1);
    TrianglePointer last;
    for (int i = 0; i < 20; ++i)
        last = steps.nextOnWay();
    // The goal is the centroid where the triangle already stands, so nothing is shifted and the
    // turn alone remains.
    const TrianglePointer aside = calculateFirstStepTowards(last->getCentroid(), last, 1);
    EXPECT_NEAR(aside->getApexDirection().dot(last->getApexDirection()), std::cos(1.5 / double(steps.getCount())), 1e-7)
        << "it turns on as in the last step, and not as in all of them";
}

TEST(JointAxisConstraint, LimitsEachJointByItsRadius)
{
    const TrianglePointer start = makeHinge();
    const auto jointTwoAt = [&](double z) {
        return TrianglePointer(new JointAxisTriangle(start->getJointOne(), point(1, 0, z), start->getApex()));
    };
    // The second joint has moved by exactly its radius, which is still allowed.
    EXPECT_TRUE(JointAxisConstraint(start, 0.1, 2, 0, 0).isSatisfiedBy(jointTwoAt(2)));
    EXPECT_FALSE(JointAxisConstraint(start, 0, 2, 0, 0).isSatisfiedBy(jointTwoAt(2.000002)));
    // A radius of 0 means no limit, so even a way of 100 satisfies the constraint.
    EXPECT_TRUE(JointAxisConstraint(start, 0.1, 0, 0, 0).isSatisfiedBy(jointTwoAt(100)));
}

TEST(JointAxisConstraint, LimitsTheHingeAngleOnEachSideInAnyPose)
{
    std::mt19937 random(2);
    // A turn of the axis itself is no turn about it.
    const Matrix4 swing = Matrix4::createRotation({0, 0, 1, 0}, 0.9);
    for (int i = 0; i < 200; ++i) {
        const Matrix4 pose = makePose(random);
        const TrianglePointer start = makeHinge()->createTransformed(pose);
        // The radii are 0, since the swing below moves the joints and no limit on them may
        // interfere. The 0 as last angle leaves that side open.
        const JointAxisConstraint both(start, 0, 0, 0.3, 0.6), oneSide(start, 0, 0, 0.3, 0);
        EXPECT_TRUE(both.isSatisfiedBy(start));
        // Each limit is tried 0.01 before and 0.01 beyond it.
        for (const double angle : {-0.31, -0.29, 0.59, 0.61}) {
            const TrianglePointer turned = makeHinge(angle)->createTransformed(i % 2 ? pose : pose * swing);
            EXPECT_EQ(both.isSatisfiedBy(turned), angle > -0.3 && angle < 0.6);
            EXPECT_EQ(oneSide.isSatisfiedBy(turned), angle > -0.3);
        }
    }
}

} // namespace
} // namespace zeb::trajectory
