#pragma once

#include "module_trajectory/search/deflection.h"
#include "module_trajectory/search/trail.h"

namespace zeb::trajectory {

/// Gets a walk past one blocked step.
///
/// It approaches the contact in finer and finer steps and lets models of groups give way. Failing that, it
/// mirrors the step at the contact, and slides along the obstacle until the blocked direction is free. Where the
/// mirrored step is blocked too, it aims further out, and at last turns the step degree by degree.
template <class Path>
class Detour
{
public:
    using Step = typename Path::Step;

    Detour(const WalkRequest& request, const Path& path, Trail<Path>& trail, const Step& blocked)
        : m_Request(request)
        , m_Settings(request.settings)
        , m_Path(path)
        , m_Trail(trail)
        , m_Blocked(blocked)
        , m_Contact(blocked)
    {
    }

    /// Whether the way can go on from the trail's last step. Otherwise it has said why not, or was stopped.
    bool getPast()
    {
        if (m_Trail.size() == 0)
            return giveUp(m_Settings.approximation
                              ? "Couldn't do the approximation, because there is no previous result that could be used"
                              : TooNear,
                          QObject::tr("the first step is blocked"));
        if (m_Settings.approximation && !approach())
            return false;
        if (m_Settings.allowProperMotion) {
            const auto outcome =
                m_Trail.pushThrough(Path::TakesApproach ? m_Trail.getLast() : m_Blocked, m_Blocked, m_Contact);
            if (outcome == ProperMotion::Freed)
                return true;
            // Models have moved, so only this step is known to be blocked.
            if (outcome == ProperMotion::StillBlocked)
                m_Contact = m_Blocked;
        }
        return !m_Trail.isStopped() && afterDeflectionHandling();
    }

private:
    static constexpr const char* TooNear = "object to near - can not build up direction vector";
    static constexpr const char* NoDeflection = "deflection not possible - stop";
    static constexpr int MostPasses = 10;
    static constexpr int FullTurn = 360;

    static QString headOn() { return QObject::tr("it meets the obstacle too steeply to slide along it"); }
    static double getPassWidth(int pass) { return 1.0 / std::pow(10.0, pass); }
    static double getDistance(const Vector4& a, const Vector4& b) { return (a - b).length(); }
    Vector4 getLastPosition() const { return Path::getPosition(m_Trail.getLast()); }

    /// Always false.
    bool giveUp(const char* text, const QString& reason, zeb::log::Place place = zeb::log::Place()) const
    {
        if (!m_Request.isStopped())
            m_Trail.giveUp(text, reason, place);
        return false;
    }

    /// Here a broken limit ends the whole walk.
    bool keepsLimits(const Step& step)
    {
        const bool keeps = m_Trail.keepsLimits(step);
        if (!keeps)
            m_Trail.stopAtLimit();
        return keeps;
    }

    bool tryStep(const Step& step) { return !m_Trail.isStopped() && m_Trail.tryStep(step); }

    /// One step from the last, as long as lambda.
    Step aim(const Vector4& from, const Vector4& to) const
    {
        return Path::stepInDirection(from, to, m_Trail.getLast(), m_Request.lambda);
    }

    bool approach()
    {
        const int passes = std::clamp(m_Settings.approximationValue, 0, MostPasses);
        if (!(getDistance(Path::getPosition(m_Blocked), getLastPosition()) > getPassWidth(passes)))
            return true;

        m_Request.updateText(QStringLiteral("approximating..."));
        const Step last = m_Trail.getLast();
        Step nearest = last;
        for (int pass = 1; pass <= passes && !m_Trail.isStopped() && !(Path::TakesApproach && nearest != last); ++pass)
            nearest = approximate(nearest, getPassWidth(pass));
        if (m_Trail.isStopped())
            return false;

        if (nearest != last) {
            m_Trail.recordApproach(Path::TakesApproach ? nearest : last, nearest);
        } else if (m_Trail.size() <= 2) {
            return giveUp(TooNear, QObject::tr("the obstacle is too close to the start"));
        }
        if (Path::TakesApproach)
            m_Blocked = m_Contact;
        return !m_Trail.isStopped();
    }

    /// The last free one of the steps of this width towards the blocked one. The first that is not becomes the contact.
    Step approximate(Step from, double width)
    {
        if (!(Path::getDistance(from, m_Blocked) > width))
            return from;
        m_Request.updateText("approximating with " + QString::number(width));
        for (typename Path::Steps steps(from, m_Blocked, width); !steps.isAtEnd();) {
            const Step step = steps.next();
            if (!keepsLimits(step) || m_Trail.isStopped())
                break;
            if (!m_Trail.isFree(step)) {
                m_Contact = step;
                break;
            }
            from = step;
        }
        return from;
    }

    /// The last position, mirrored at the faces that block `contact` and laid off from `blocked`. None when it
    /// comes back to where it is.
    std::optional<Vector4> deflect(const Vector4& direction, const Vector4& blocked, const Step& contact)
    {
        m_Request.updateProcessed(-1);
        m_Request.updateText(QStringLiteral("deflecting..."));
        const std::vector<Vector4> normals =
            findBlockingNormals(m_Trail.probeAt(m_Path.getTransform(contact)), m_Path.getSubordinatedFaces());
        if (m_Trail.isStopped())
            return std::nullopt;
        if (normals.empty()) {
            const char* const text = "collision found but no colliding faces detected";
            zeb::log::logError(text);
            throw zeb::Exception(text);
        }
        const std::optional<Deflection> deflection = findDeflection(normals, direction, m_Settings);
        if (!deflection)
            return std::nullopt;
        m_Deflection = *deflection;
        const Vector4 deflected = m_Deflection.apply(getLastPosition(), blocked);
        return getDistance(deflected, getLastPosition()) > 0 ? std::optional(deflected) : std::nullopt;
    }

    bool afterDeflectionHandling()
    {
        const Vector4 from = getLastPosition(), blocked = Path::getPosition(m_Blocked);
        const std::optional<Vector4> deflected = deflect(blocked - from, blocked, m_Contact);
        if (!deflected)
            return giveUp(NoDeflection, headOn());

        const Step step = aim(from, *deflected);
        const Vector4 base = getBase(step, *deflected);
        if (!keepsLimits(step))
            return false;
        if (tryStep(step))
            return slide(base, blocked - from);

        const std::optional<Vector4> outside = approximateOut(base, (base - blocked).normalized());
        if (!outside)
            return giveUp("out approximation failed - stop", QObject::tr("there is no free place beside the obstacle"));
        const Step further = aim(from, *outside);
        return keepsLimits(further) && (tryStep(further) || tryBreakFree(from, blocked));
    }

    /// Where a slide goes on from.
    static Vector4 getBase(const Step& step, const Vector4& deflected)
    {
        return Path::SlidesFromStep ? Path::getPosition(step) : deflected;
    }

    /// Repeats the blocked step after every deflected one, until it is free. The limits are not tested.
    bool slide(Vector4 base, const Vector4& blockedStep)
    {
        const Vector4 start = getLastPosition(), unit = blockedStep.normalized();
        Deflection lastGood = m_Deflection;
        Progress forward(m_Request.lambda), away(m_Request.lambda);
        while (!m_Trail.isStopped()) {
            // In a hollow, the deflected steps go to and fro.
            const Vector4 covered = getLastPosition() - start;
            const bool getsForward = forward.goesOn(-covered.dot(unit));
            if (!away.goesOn(-covered.length()) && !getsForward)
                return giveUp(NoDeflection, QObject::tr("it slides along the obstacle without getting past it"));

            const Vector4 ahead = base + scaled(unit, blockedStep.length());
            const Step repeated = Path::stepTowards(ahead, m_Trail.getLast(), m_Request.lambda);
            if (tryStep(repeated))
                return true;
            if (m_Trail.isStopped())
                break;

            const Vector4 blocked = Path::getPosition(repeated);
            std::optional<Vector4> deflected =
                deflect(Path::SlidesFromStep ? unit : blocked - getLastPosition(), blocked, repeated);
            if (!deflected)
                return giveUp(NoDeflection, headOn());
            if (tryStep(aim(base, *deflected))) {
                lastGood = m_Deflection;
            } else {
                deflected = lastGood.apply(base, ahead);
                if (!tryStep(aim(base, *deflected)))
                    return tryBreakFree(base, ahead);
            }
            base = getBase(m_Trail.getLast(), *deflected);
        }
        return false;
    }

    /// The first free one of the positions 1.1, 2.3, 3.6, … along the ray. The scene is finite, so there is one.
    std::optional<Vector4> approximateOut(Vector4 position, const Vector4& direction)
    {
        m_Request.updateText(QStringLiteral("out approximation..."));
        for (double k = 1; direction.length() > 0 && !m_Trail.isStopped(); ++k) {
            position += scaled(direction, 1.0 + k * 0.1);
            if (m_Trail.probeAt(m_Path.getTransformAt(position, m_Trail.getLast())).isFree())
                return position;
        }
        return std::nullopt;
    }

    /// Turns the newest deflection further, until a step is free.
    bool tryBreakFree(const Vector4& from, const Vector4& blocked)
    {
        const int increment = std::max(m_Settings.degreeSteps, 1);
        const int most = m_Settings.breakFree ? std::min(m_Settings.degreeMax, FullTurn) : 0;
        for (int degrees = increment; degrees <= most && !m_Trail.isStopped(); degrees += increment) {
            m_Request.updateText(QString("break free with %1 degrees to the last vector").arg(degrees));
            m_Deflection.angle += increment * M_PI / 180;
            const Step step = aim(from, m_Deflection.apply(from, blocked));
            if (keepsLimits(step) && tryStep(step))
                return true;
        }
        return giveUp("break free failed - stop", QObject::tr("the obstacle leaves it no free direction"));
    }

    const WalkRequest& m_Request;
    const TrajectorySettings& m_Settings;
    const Path& m_Path;
    Trail<Path>& m_Trail;
    /// The step that is to be got past, and the one whose contact faces deflect it.
    Step m_Blocked;
    Step m_Contact;
    Deflection m_Deflection;
};

} // namespace zeb::trajectory
