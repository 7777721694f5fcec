#pragma once

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "module_collision/handler.h"
#include "module_trajectory/search/propermotion.h"

namespace zeb::trajectory {

/// Tells when a value has stopped falling, and so ends what would go round in circles.
class Progress
{
public:
    explicit Progress(double lambda)
        : m_LeastGain(lambda / 100)
    {
    }

    /// False from the 100th value in a row that did not beat the least so far by lambda / 100.
    bool goesOn(double value)
    {
        m_Failures = value <= m_Least - m_LeastGain ? 0 : m_Failures + 1;
        m_Least = std::min(m_Least, value);
        return m_Failures < 100;
    }

private:
    double m_LeastGain;
    double m_Least = std::numeric_limits<double>::infinity();
    int m_Failures = 0;
};

/// The steps that a walk has made, and what tests and adds one. Steps, matrices, flags and time steps
/// are only ever added together. See Walker for what a Path is.
template <class Path>
class Trail
{
public:
    using Step = typename Path::Step;

    /// Both must outlive it.
    Trail(const WalkRequest& request, const Path& path)
        : m_Request(request)
        , m_Path(path)
        , m_Probe(request)
        , m_ProperMotion(request, m_Probe)
    {
    }

    std::size_t size() const { return m_Result.steps.size(); }
    const Step& getLast() const { return m_Result.steps.back(); }

    /// The vertex that the next steps are to come nearer to. It must outlive the trail.
    void aimFor(const Step& vertex)
    {
        mp_Target = &vertex;
        m_LeastDistance =
            m_LastPlace ? Path::getDistance(*m_LastPlace, vertex) : std::numeric_limits<double>::infinity();
    }
    /// All steps so far have led on, wherever the next ones go.
    void keepSteps() { m_UsefulSteps = size(); }
    /// Ends the walk at the last step that came nearer to its vertex by lambda / 100.
    void dropUselessSteps()
    {
        if (m_ModelsChanged || m_UsefulSteps == size())
            return;
        m_Result.steps.resize(m_UsefulSteps);
        m_Result.matrices.resize(m_UsefulSteps);
        m_Result.properMotion.resize(m_UsefulSteps);
        m_Stands.resize(m_UsefulSteps);
        zeb::collision::Handler::getInstance()->cutTimesteps(m_UsefulSteps);
    }
    /// Puts all models where the last step shows them: an approach, or models that gave way in vain, have left it.
    void standInLastStep()
    {
        if (m_ModelsChanged || size() == 0)
            return;
        if (const Matrix4& transform = m_Stands.back().transform; m_Request.mover->getTransformMatrix() != transform)
            m_Request.mover->setTransformMatrix(transform);
        for (const auto& [element, matrix] : m_Result.matrices.back())
            if (m_Request.byModel.count(element) && element->getCompleteTransformMatrix() != matrix)
                element->setTransformMatrix(element->modifyToTransformMatrix(matrix));
    }

    WalkResult<Step> takeResult()
    {
        if (!m_Stands.empty())
            m_Result.deltas = m_Stands.back().deltas;
        for (Step& step : m_Result.steps)
            step = m_Path.toScene(step);
        return std::move(m_Result);
    }

    bool isStopped() const { return m_Result.brokeLimit || m_ModelsChanged || m_Request.isStopped(); }
    void stopAtLimit() { m_Result.brokeLimit = true; }
    bool keepsLimits(const Step& step)
    {
        const bool keeps = m_Path.allows(step);
        if (!keeps)
            giveUp("constraint failed", QObject::tr("the next step would break a limit of the path"));
        return keeps;
    }

    /// Notes why there is no way on from here. The text is for the log, since the walk may yet skip to another vertex;
    /// the last reason is what the user reads when it ends.
    void giveUp(const char* text, const QString& reason, zeb::log::Place place = zeb::log::Place())
    {
        zeb::log::inform(text, place);
        m_Reason = reason;
    }
    const QString& getReason() const { return m_Reason; }

    ContactProbe& probeAt(const Matrix4& transform)
    {
        m_Probe.place(transform);
        return m_Probe;
    }
    bool isFree(const Step& step) { return probeAt(m_Path.getTransform(step)).isFree(); }

    /// Moves there if it is free.
    bool tryStep(const Step& step)
    {
        const Matrix4 transform = m_Path.getTransform(step);
        if (!moveIfFree(transform))
            return false;
        record(step, step, transform);
        return true;
    }
    /// The same, and models that have given way come back as far as they can.
    bool tryWayStep(const Step& step)
    {
        const Matrix4 transform = m_Path.getTransform(step);
        if (!moveIfFree(transform))
            return false;
        tryMoveBackIfNeeded(transform);
        record(step, step, transform);
        return true;
    }
    /// Adds `entry` with the matrices and contacts of `place`, and leaves the mover where it is.
    void recordApproach(const Step& entry, const Step& place)
    {
        const Matrix4 transform = m_Path.getTransform(place);
        m_Probe.place(transform);
        record(entry, place, transform);
    }
    /// When that frees `blocked`, moves there and adds `entry` for it. `contact` is the first blocked place on
    /// the way there. There must be a step before.
    ProperMotion::Outcome pushThrough(const Step& entry, const Step& blocked, const Step& contact)
    {
        const Matrix4 transform = m_Path.getTransform(blocked);
        const Vector4 direction = Path::getPosition(blocked) - Path::getPosition(getLast());
        Stand& last = m_Stands.back();
        const auto outcome =
            m_ProperMotion.giveWay(transform, m_Path.getTransform(contact), direction,
                                   {m_Result.matrices.back(), last.deltas, last.transform, size() == 1});
        if (outcome == ProperMotion::Freed) {
            m_Request.mover->setTransformMatrix(transform);
            record(entry, blocked, transform);
        }
        return outcome;
    }

private:
    struct Stand
    {
        /// Where the mover stands.
        Matrix4 transform;
        DeltaMap deltas;
    };

    bool moveIfFree(const Matrix4& transform)
    {
        if (!probeAt(transform).isFree())
            return false;
        m_Request.mover->setTransformMatrix(transform);
        return true;
    }

    void tryMoveBackIfNeeded(const Matrix4& transform)
    {
        if (!m_ProperMotion.isUnderWay())
            return;
        ElementMatrixMap before = m_Probe.getMatrices();
        if (!m_ProperMotion.moveBack(transform) || m_Probe.isFree() || m_Request.isStopped())
            return;
        zeb::log::warn("movement should be possible, but collision found!?");
        m_Probe.place(std::move(before));
    }

    /// The probe's placement, with the mover at `place`, where it has this transform.
    void record(const Step& entry, const Step& place, const Matrix4& transform)
    {
        if (!m_Probe.appendTimeStep()) {
            if (m_Request.isStopped())
                return;
            giveUp("A model was added or removed - stop", QObject::tr("a model was added or removed"));
            m_ModelsChanged = true;
            return;
        }
        m_Result.steps.push_back(entry);
        m_Result.matrices.push_back(m_Probe.getMatrices());
        m_Result.properMotion.push_back(m_ProperMotion.isUnderWay());
        m_Stands.push_back({transform, m_ProperMotion.getDeltas(transform)});
        m_LastPlace = place;
        const double distance = Path::getDistance(place, *mp_Target);
        if (distance <= m_LeastDistance - m_Request.lambda / 100)
            keepSteps();
        m_LeastDistance = std::min(m_LeastDistance, distance);
    }

    const WalkRequest& m_Request;
    const Path& m_Path;
    ContactProbe m_Probe;
    ProperMotion m_ProperMotion;
    WalkResult<Step> m_Result;
    /// One for each step.
    std::deque<Stand> m_Stands;

    const Step* mp_Target = nullptr;
    std::optional<Step> m_LastPlace;
    double m_LeastDistance = 0;
    std::size_t m_UsefulSteps = 0;

    bool m_ModelsChanged = false;
    QString m_Reason;
};

} // namespace zeb::trajectory
