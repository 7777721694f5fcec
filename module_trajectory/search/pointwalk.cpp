#include "module_trajectory/search/walker.h"

namespace zeb::trajectory {

namespace {

/// Points at equal distances on a line. The share of the line is summed step by step, and so rounds as it
/// does in stored results: ten steps of 0.1 stop just short of the end.
class Line
{
public:
    Line(const Vector4& from, const Vector4& to, double width)
        : m_From(from)
        , m_To(to)
        , m_Width(width)
        , m_Increment(1 / divideIntoSteps((to - from).length(), width))
        , m_Last(from)
    {
    }

    bool isAtEnd() const { return m_IsAtEnd; }

    /// For a way: the end comes when the whole line is covered.
    Vector4 nextOnWay()
    {
        m_Share += m_Increment;
        m_IsAtEnd = !(m_Share < 1.0);
        return m_IsAtEnd ? m_To : getPoint();
    }

    /// For an approximation: the end comes when less than one step is left.
    Vector4 next()
    {
        m_Share += m_Increment;
        m_Last = m_Width > (m_To - m_Last).length() ? m_To : getPoint();
        m_IsAtEnd = !((m_To - m_Last).length() > 0);
        return m_Last;
    }

private:
    Vector4 getPoint() const { return m_From + scaled(m_To - m_From, m_Share); }

    Vector4 m_From;
    Vector4 m_To;
    double m_Width;
    double m_Increment;
    double m_Share = 0;
    Vector4 m_Last;
    bool m_IsAtEnd = false;
};

/// The mover keeps its turn, and its pivot follows the points.
struct PointPath
{
    using Step = Vector4;
    using Steps = Line;

    static constexpr bool TakesApproach = true;
    static constexpr bool SlidesFromStep = true;
    static constexpr const char* VertexName = "point";
    static constexpr const char* ReachedText = "vertice reached...";
    static constexpr const char* BehindText = "point is behind - using next vertice";

    static Vector4 getPosition(const Step& step) { return step; }
    static double getDistance(const Step& from, const Step& to) { return (to - from).length(); }
    static double countSteps(const Step& from, const Step& to, double lambda)
    {
        return std::ceil(getDistance(from, to) / lambda);
    }
    static void passOver(const Step&, const Step&)
    {
        // A repeated point is no reason to warn: the path goes on.
        zeb::log::Logger::log(3000, "Length of (sub-)path is zero");
    }
    static bool isBehind(const Step& step, const Vector4& lastReached, const Step& next, const Step& afterNext)
    {
        return checkIfPointIsBehindTargetPlane(next, lastReached, afterNext, step);
    }
    static Step stepTowards(const Vector4& point, const Step&, double) { return point; }
    static Step stepInDirection(const Vector4& from, const Vector4& to, const Step&, double lambda)
    {
        return calculatePointBasedOnRotation(from, to, lambda);
    }

    Step toScene(const Step& step) const { return step + origin; }
    Matrix4 getTransform(const Step& step) const { return getNextStep(start, toScene(step)); }
    Matrix4 getTransformAt(const Vector4& position, const Step&) const { return getTransform(position); }
    bool allows(const Step&) const { return true; }
    zeb::collision::FaceSet getSubordinatedFaces() const { return {}; }

    Matrix4 start;
    Vector4 origin;
};

} // namespace

std::unique_ptr<PointWalk> createPointWalk(WalkRequest request, std::vector<Vector4> points)
{
    const PointPath path{request.mover->getTransformMatrix(), request.origin};
    return std::make_unique<Walker<PointPath>>(std::move(request), path, std::move(points));
}

} // namespace zeb::trajectory
