/*
 * Displaces single models of trajectory groups out of the way of a blocked step, and later leads
 * them back step by step. In each attempt the probe names the crossing faces, their normals give a
 * way out, and a displacement is made only if the model is free there; then both scene and probe
 * take it up. The sum for each model is kept in m_Deltas, which is what the way back undoes. With
 * stacking, the group keeps the record instead, and the way back finds nothing to do.
 */
#include "module_trajectory/search/propermotion.h"

#include "kernel/log/warn.h"
#include "module_trajectory/search/deflection.h"

using zeb::log::warn;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

namespace {

/// Displacements in changing directions can stay within their radius for ever.
constexpr int MostAttempts = 10000;
// Steps home can leave a remainder of rounding, which would otherwise cost one more shift with its
// own test.
constexpr double HomeDistance = 1e-6;

/// Rounding must not decide whether the fourth step of 0.05 fits into 0.2.
bool exceeds(double length, double radius)
{
    return length > radius * (1 + 1e-9);
}

} // namespace

ProperMotion::ProperMotion(const WalkRequest& request, ContactProbe& probe)
    : m_Request(request)
    , m_Probe(probe)
{
    for (const auto& [unit, models] : request.byUnit) {
        auto* const group = dynamic_cast<SceneTrajectoryGroup*>(unit.get());
        if (!group)
            continue;
        int count = 0;
        for (const ElementHandle& model : *models)
            m_Members.push_back({group, model,
                                 "do proper motion for element" + group->getName() +
                                     QString(". Calculating model %1 of%2").arg(count++).arg(models->size())});
    }
}

ProperMotion::Outcome ProperMotion::giveWay(const Matrix4& transform, const Matrix4& contact, const Vector4& direction,
                                            const LastStep& last)
{
    Outcome outcome = NoneGaveWay;
    ElementMatrixMap displaced = last.matrices;
    DeltaMap deltas;
    m_Probe.place(transform);
    for (int i = 0; i < MostAttempts && !m_Members.empty() && !m_Request.isStopped(); ++i) {
        const DeltaMap shifts = attempt(transform, contact, direction);
        // Nothing could be displaced, so another attempt would find the same. The outcome of the
        // attempt before stands.
        if (shifts.empty())
            break;
        m_IsUnderWay = true;
        outcome = m_Probe.isFree() ? Freed : StillBlocked;
        if (outcome == Freed)
            break;
        // Reached only while the step is still blocked, so the displacement that frees it does not
        // show in the last step. The shift is turned by where the mover stood then, not by
        // `transform`.
        for (const auto& [model, shift] : shifts)
            displaced[model] = shifted(displaced[model], getAxes(model, last.transform) * shift);
        deltas = getDeltas(last.transform);
    }
    if (displaced != last.matrices && !last.isFirst) {
        // In a groove, giving way to one side can lead into the other.
        m_Probe.place(displaced);
        // The order matters: the stored time step is replaced only if the displaced models are
        // free, and `last` changes only if that has succeeded.
        if (m_Probe.isFree() && m_Probe.replaceTimeStep()) {
            last.matrices = std::move(displaced);
            last.deltas = std::move(deltas);
        }
        m_Probe.place(transform);
    }
    return outcome;
}

/// One displacement of every model that can make one.
DeltaMap ProperMotion::attempt(const Matrix4& transform, const Matrix4& contact, const Vector4& direction)
{
    m_Request.updateProcessed(-1);
    m_Request.updateText(QStringLiteral("do proper motion..."));
    const zeb::collision::ModelFaceMap crossing = m_Probe.findCrossingFaces();
    DeltaMap shifts;
    for (const Member& member : m_Members) {
        m_Request.updateText(member.text);
        const Vector4 shift = findDisplacement(member, crossing, transform, direction);
        if (!(shift.length() > 0))
            continue;
        // tryToShift() reads the model's matrix from the probe, so the probe must stand at the
        // transform passed with it. It goes back afterwards, since the next member's way out is
        // sought at `transform`.
        m_Probe.place(contact);
        const bool hasMoved = tryToShift(member, shift, contact, m_Request.settings.checkOnlyAgainstOwnGroup);
        m_Probe.place(transform);
        if (!hasMoved)
            continue;
        shifts[member.model] = shift;
        if (m_Request.settings.useStackingForProperMotion)
            member.group->stackStep(*member.model);
        else
            m_Deltas[member.model] += shift;
    }
    return shifts;
}

/// Zero for a model that is not in the way, or has used up its radius.
Vector4 ProperMotion::findDisplacement(const Member& member, const zeb::collision::ModelFaceMap& crossing,
                                       const Matrix4& transform, const Vector4& direction) const
{
    const auto motion = member.group->findProperMotion(*member.model);
    if (!motion) {
        warn("could not find proper motion infos for element " + member.model->getName());
        return {};
    }
    const auto faces = crossing.find(member.model.get());
    if (faces == crossing.end() || !(motion->stepping > 0))
        return {};

    const double stepping = motion->stepping * m_Request.scale, radius = motion->radius * m_Request.scale;
    // The way out is found in the scene's axes and turned into those in which the displacement is
    // kept. If the moving group's x axis points along the scene's y after a quarter turn about z,
    // a shift of 0.5 along the scene's x is kept as (0, -0.5, 0).
    const Vector4 shift = getAxes(member.model, transform).getInverse() *
                          scaled(findWayOut(member.model, faces->second, direction), stepping);
    if (m_Request.settings.useStackingForProperMotion)
        return exceeds(motion->stacking * m_Request.scale + stepping, radius) ? Vector4() : shift;
    const auto delta = m_Deltas.find(member.model);
    // What counts is the length of the sum, not the way covered, so displacements that cancel each
    // other use up no radius. With a stepping of 0.05 and a radius of 0.2, a fourth one in the
    // same direction passes and a fifth does not.
    return delta != m_Deltas.end() && exceeds((delta->second + shift).length(), radius) ? Vector4() : shift;
}

/// Against the mean normal of the faces that look at the other side. Of length 1, or zero.
Vector4 ProperMotion::findWayOut(const ElementHandle& model, const zeb::collision::FaceSet& faces,
                                 const Vector4& direction) const
{
    // Seen from a resting model, the mover comes from the opposite side. When it moves along +x, a
    // resting model's faces with the normal -x count, and the way out is +x, ahead of the mover.
    const Vector4 towardsOther = (m_Probe.isMoving(model) ? direction : -direction).normalized();
    Vector4 sum;
    std::size_t count = 0;
    for (const zeb::scene::CFaceO* face : faces)
        if (const Vector4 normal = m_Probe.getNormal(model, *face);
            getAngleBetween(normal, towardsOther) < M_PI_2 - AngleNoise) {
            sum += normal;
            ++count;
        }
    return count > 0 ? -(sum / double(count)).normalized() : Vector4();
}

bool ProperMotion::moveBack(const Matrix4& transform)
{
    if (!m_Request.settings.allowMoveBack)
        return false;
    // A blocked model is tried again as long as another is on its way, and may have made room.
    ElementSet blocked;
    const auto canContinueMoveBack = [&] {
        // `blocked` only grows, and in each round a model outside it either comes nearer to home
        // or is added, so the loop ends.
        return std::any_of(m_Deltas.begin(), m_Deltas.end(), [&](auto& delta) { return !blocked.count(delta.first); });
    };
    bool hasMoved = false;
    while (canContinueMoveBack())
        for (auto entry = m_Deltas.begin(); entry != m_Deltas.end();) {
            auto& [model, delta] = *entry;
            const bool isNearer = stepHome(model, delta, transform);
            if (!isNearer)
                blocked.insert(model);
            hasMoved |= isNearer;
            entry = isNearer && delta.length() < HomeDistance ? m_Deltas.erase(entry) : std::next(entry);
        }
    if (hasMoved && m_Deltas.empty())
        m_IsUnderWay = false;
    return hasMoved;
}

bool ProperMotion::stepHome(const ElementHandle& model, Vector4& delta, const Matrix4& transform)
{
    m_Request.updateText("try move back with " + model->getName());
    // Displacements have cancelled each other.
    if (delta.length() == 0)
        return true;
    const Member& member =
        *std::find_if(m_Members.begin(), m_Members.end(), [&](const Member& each) { return each.model == model; });
    const auto motion = member.group->findProperMotion(*model);
    if (!motion) {
        warn("no propermotion info found for object");
        return false;
    }
    // A negative stepping would lead away from home, so it becomes 0; tryToShift() then refuses
    // the empty shift, and the model counts as blocked.
    const Vector4 step = scaled(-delta.normalized(), std::max(0.0, motion->stepping * m_Request.scale));
    // The last step is cut to end at home: with a stepping of 0.05, a displacement of 0.12 shrinks
    // to 0.07, 0.02 and 0.
    const Vector4 shift = step.length() > delta.length() ? -delta : step;
    if (!tryToShift(member, shift, transform, false))
        return false;
    delta += shift;
    return true;
}

/// Moves the model, in the scene and in the probe, if it is free there with the mover at `transform`.
bool ProperMotion::tryToShift(const Member& member, const Vector4& shift, const Matrix4& transform, bool onlyOwnGroup)
{
    // A stop is answered like a blocked way, which also lets the loop in moveBack() run out.
    if (!(shift.length() > 0) || m_Request.isStopped())
        return false;
    const ElementHandle& model = member.model;
    const Matrix4 trial = shifted(m_Probe.getMatrices().at(model), getAxes(model, transform) * shift);
    if (!m_Probe.isFreeAlone(member.group.get(), model, trial, onlyOwnGroup))
        return false;
    // The mover in the scene need not stand at `transform`, so the model's own matrix is shifted
    // in the axes of where the mover is now. The probe is placed after that, to take up the new
    // position.
    const Matrix4 presentAxes = getAxes(model, m_Request.mover->getTransformMatrix());
    model->setTransformMatrix(shifted(model->getTransformMatrix(), presentAxes * shift));
    m_Probe.place(transform);
    return true;
}

/// From the axes in which the model's displacement is kept to those of the scene, with the mover at `transform`.
Matrix4 ProperMotion::getAxes(const ElementHandle& model, const Matrix4& transform) const
{
    return m_Probe.isMoving(model) ? transform : Matrix4::createIdentity();
}

DeltaMap ProperMotion::getDeltas(const Matrix4& transform) const
{
    DeltaMap deltas;
    // The kept sums stay as they are; only the copies are turned, so one displacement can be shown
    // for different positions of the mover.
    for (const auto& [model, delta] : m_Deltas)
        deltas[model] = getAxes(model, transform) * delta;
    return deltas;
}

} // namespace zeb::trajectory
