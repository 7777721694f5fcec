#pragma once

#include "module_trajectory/search/detour.h"
#include "module_trajectory/search/way.h"

namespace zeb::trajectory {

/// The walk along both kinds of path.
///
/// It follows the way up to the first blocked step, makes a Detour, and rebuilds the way from where that has
/// led. Every way that was begun has an end section, which may skip one vertex; these are owed until no way
/// is left, so a walk that has passed many obstacles may skip as many vertices.
///
/// A Path has what the kinds differ in (pointwalk.cpp, trianglewalk.cpp):
/// - `Step`, a place on it; a vertex is reached by a step that compares equal;
/// - `Steps`, which makes the steps between two places: with nextOnWay() for the way, with next() for an approximation;
/// - `TakesApproach`: whether the approximated position becomes a step, from which the detour starts; then the
///   first pass that gets closer is the last;
/// - `SlidesFromStep`: whether a slide goes on from the accepted step, and not from the deflected position;
/// - its geometry, its limits and its texts.
///
/// Steps are reckoned from the origin of the request. Only the mover's transforms and the result are those of the
/// scene.
template <class Path>
class Walker : public Walk<typename Path::Step>
{
public:
    using Step = typename Path::Step;

    Walker(WalkRequest request, Path path, std::vector<Step> vertices)
        : m_Request(std::move(request))
        , m_Path(std::move(path))
        , m_Vertices(std::move(vertices))
        , m_Way(m_Vertices, m_Request.lambda)
        , m_Trail(m_Request, m_Path)
        , m_LastReachedVertex(Path::getPosition(m_Vertices.front()))
        , m_Progress(m_Request.lambda)
    {
        dropVertex();
    }

    double countSteps() const override { return m_Way.getRoughCount() - 1; }

    bool placeAtStartNumber(int number) override
    {
        std::optional<Step> place;
        for (; number > 0 && m_Way.has(1); --number) {
            if (m_Trail.isStopped())
                return false;
            place = m_Way.take();
            if (isNextVertex(*place))
                dropVertex();
        }
        if (number != 0) {
            zeb::log::logError("predefined number higher than available interpoalted points - return");
            return false;
        }
        if (place)
            m_Request.mover->setTransformMatrix(m_Path.getTransform(*place));
        return true;
    }

    void run() override
    {
        if (!isStartFree())
            return;
        if (!m_Way.has(2))
            return zeb::log::warn("Path is to short - aborting!");
        std::size_t owedEndSections = 0;
        for (bool hasWay = true; (hasWay || owedEndSections > 0) && !m_Trail.isStopped();) {
            if (hasWay) {
                const WayEnd end = startTrajectory();
                owedEndSections += end != Refused;
                hasWay = end == GotPast && !m_Trail.isStopped() && recalculateWay();
            } else {
                --owedEndSections;
                hasWay = skipVertex() && recalculateWay();
            }
        }
        const bool wasNear = isNearEnd();
        if (countVerticesLeft() > 0 && !m_Request.isStopped())
            m_Trail.dropUselessSteps();
        m_Trail.standInLastStep();
        noteEnding(isNearEnd() || (wasNear && isStillNearEnd()));
    }

    WalkResult<Step> takeResult() override
    {
        WalkResult<Step> result = m_Trail.takeResult();
        result.ending = m_Ending;
        return result;
    }

private:
    enum WayEnd {
        /// The way is too short, or breaks a limit. It has no end section.
        Refused,
        /// At its end, or at an obstacle.
        Halted,
        GotPast
    };

    bool isStartFree()
    {
        const ContactProbe& probe = m_Trail.probeAt(m_Path.getTransform(m_Vertices.front()));
        if (isUnit(m_Request.mover, m_Request.byUnit) && probe.isFree())
            return true;
        if (m_Trail.isStopped())
            return false;
        probe.appendTimeStep();
        zeb::main::refusePart(3000,
                              "start position is in collision - aborting. All faces with pre-configured collision "
                              "distance are shown to correct the error.");
        return false;
    }

    WayEnd startTrajectory()
    {
        if (!m_Way.has(2))
            return Refused;
        for (double accepted = 0; m_Way.has(1); ++accepted) {
            const Step step = m_Way.take();
            if (!m_Trail.keepsLimits(step))
                return Refused;
            m_Request.updateText(QStringLiteral("executing trajectory"));
            m_Request.updateProcessed(int(std::min(accepted / m_Way.getRoughCount(), 1.0) * 100));
            if (m_Trail.isStopped())
                break;
            if (m_Trail.tryWayStep(step)) {
                checkForMainVertice(step);
                continue;
            }
            if (m_Trail.isStopped() || !Detour<Path>(m_Request, m_Path, m_Trail, step).getPast())
                break;
            checkForMainVertice(m_Trail.getLast());
            return GotPast;
        }
        return Halted;
    }

    /// From the last step. False when no way is left.
    bool recalculateWay()
    {
        const Step& from = m_Trail.getLast();
        if (countVerticesLeft() > 1 &&
            Path::isBehind(from, m_LastReachedVertex, m_Vertices[m_NextVertex], m_Vertices[m_NextVertex + 1])) {
            zeb::log::inform(Path::BehindText);
            reachVertex();
        }
        if (countVerticesLeft() > 0 && isAtNextVertex(from))
            reachVertex();
        if (countVerticesLeft() == 0)
            return false;

        if (std::exchange(m_ProgressVertex, m_NextVertex) != m_NextVertex)
            m_Progress = Progress(m_Request.lambda);
        // One deflected step of a huge lambda can make it overflow.
        const double distance = (Path::getPosition(m_Vertices[m_NextVertex]) - Path::getPosition(from)).length();
        if (!std::isfinite(distance) || !m_Progress.goesOn(distance)) {
            m_Trail.giveUp("The next path point cannot be reached - stop",
                           QObject::tr("it goes round the obstacle without coming nearer"));
            return false;
        }
        m_Way.restart(from, m_NextVertex);
        return true;
    }

    bool skipVertex()
    {
        if (!m_Request.settings.allowSkipping || countVerticesLeft() < 2)
            return false;
        if (m_Trail.size() == 0) {
            zeb::log::inform("no result to this point - skipping is not possible");
            return false;
        }
        zeb::log::inform("skipping vertice...");
        m_Ending.leftOut.push_back(m_NextVertex + 1);
        ++m_NextVertex;
        m_Trail.aimFor(m_Vertices[m_NextVertex]);
        return true;
    }

    void noteEnding(bool isNear)
    {
        m_Ending.steps = m_Trail.size();
        m_Ending.vertex = Path::VertexName;
        m_Ending.target = m_NextVertex + 1;
        m_Ending.reason = m_Trail.getReason();
        if (m_Ending.reason.isEmpty())
            m_Ending.reason = QObject::tr("it comes no nearer");
        m_Ending.kind = countVerticesLeft() == 0 ? WalkEnding::Arrived
                        : m_Request.isStopped()  ? WalkEnding::Stopped
                        : isNear                 ? WalkEnding::Near
                                                 : WalkEnding::Stuck;
    }

    /// Less than a step is left.
    bool isNearEnd() const
    {
        return countVerticesLeft() == 1 && m_Trail.size() > 0 &&
               Path::countSteps(m_Trail.getLast(), m_Vertices[m_NextVertex], m_Request.lambda) <= 1;
    }

    /// After useless steps were dropped: they may have brought it nearer by hardly anything.
    bool isStillNearEnd() const
    {
        constexpr double Hardly = 0.01;
        return m_Trail.size() > 0 &&
               Path::getDistance(m_Trail.getLast(), m_Vertices[m_NextVertex]) <= m_Request.lambda * (1 + Hardly);
    }

    std::size_t countVerticesLeft() const { return m_Vertices.size() - m_NextVertex; }
    bool isNextVertex(const Step& step) const { return countVerticesLeft() > 0 && step == m_Vertices[m_NextVertex]; }
    bool isAtNextVertex(const Step& step) const
    {
        return Path::countSteps(step, m_Vertices[m_NextVertex], m_Request.lambda) == 0;
    }

    void checkForMainVertice(const Step& step)
    {
        if (!isNextVertex(step))
            return;
        if (Path::ReachedText)
            zeb::log::inform(Path::ReachedText);
        reachVertex();
    }

    void reachVertex()
    {
        m_LastReachedVertex = Path::getPosition(m_Vertices[m_NextVertex]);
        m_Trail.keepSteps();
        dropVertex();
    }

    /// With those that repeat it, which no step would ever reach.
    void dropVertex()
    {
        do
            ++m_NextVertex;
        while (countVerticesLeft() > 0 && isAtNextVertex(m_Vertices[m_NextVertex - 1]));
        if (countVerticesLeft() > 0)
            m_Trail.aimFor(m_Vertices[m_NextVertex]);
    }

    const WalkRequest m_Request;
    const Path m_Path;
    const std::vector<Step> m_Vertices;
    Way<Path> m_Way;
    Trail<Path> m_Trail;
    std::size_t m_NextVertex = 0;
    Vector4 m_LastReachedVertex;
    /// Ends a walk whose way is rebuilt again and again without coming nearer to the vertex with this number.
    Progress m_Progress;
    std::size_t m_ProgressVertex = 0;
    WalkEnding m_Ending;
};

} // namespace zeb::trajectory
