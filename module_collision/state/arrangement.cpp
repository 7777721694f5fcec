/*
 * Records the poses of models and compares them with earlier ones, either in the scene or relative
 * to each other. Equal poses pass at once; others are judged by where the corners of the model's
 * box land, within rounding. For the relative comparison, the first model with a known earlier
 * pose becomes the observer.
 */
#include "module_collision/state/arrangement.h"

#include "module_collision/groups/collisiongroups.h"

using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::scene::Pose;
using zeb::scene::SceneElement;

namespace zeb::collision {

namespace {

/// Seen from another model, if there is one.
struct Place
{
    Matrix4 placed;
    Matrix4 toObserver = Matrix4::createIdentity();
};

/// By no more than the rounding that a move, or one back and forth, leaves.
bool areNear(const SceneElement& model, const Place& a, const Place& b)
{
    const zeb::math::Box4 box = model.getBoundingBox(true);
    // Both ways are affine, so corners that agree within the tolerance mean that the whole box
    // does.
    for (unsigned corner = 0; corner < 8; ++corner) {
        const Vector4 inScene = a.placed * box.getVertex(corner);
        const double way = (a.toObserver * inScene - b.toObserver * (b.placed * box.getVertex(corner))).length();
        // A diameter of 10 and a corner 1e6 from the origin allow 1e-8 + 2e-8 = 3e-8. The test is
        // negated so that a NaN counts as apart.
        if (!(way <= 1e-9 * model.getBoundingSphereDiameter() + 2e-14 * inScene.length()))
            return false;
    }
    return true;
}

} // namespace

Arrangement::Arrangement(const CollisionGroupsMap& models)
{
    // find() halves its way through the list, so it depends on the map giving the models by
    // ascending serial number.
    for (const auto& [model, groups] : models)
        m_Models.push_back({model->getSerialNumber(), model, std::make_shared<Pose>(zeb::scene::getPose(*model))});
}

std::shared_ptr<const Pose> Arrangement::find(std::uint64_t serialNumber) const
{
    const auto found =
        std::lower_bound(m_Models.begin(), m_Models.end(), serialNumber,
                         [](const Placed& placed, std::uint64_t sought) { return placed.serialNumber < sought; });
    return found != m_Models.end() && found->serialNumber == serialNumber ? found->pose : nullptr;
}

bool Arrangement::isSameAs(const Arrangement& earlier) const
{
    // Models that only the earlier arrangement has go unnoticed, and an empty one is the same as
    // any.
    return std::all_of(m_Models.begin(), m_Models.end(), [&earlier](const Placed& now) {
        const auto then = earlier.find(now.serialNumber);
        return then && (*then == *now.pose || areNear(*now.model, {then->getPlace()}, {now.pose->getPlace()}));
    });
}

std::optional<bool> Arrangement::isAlike(const PoseThen& poseThen) const
{
    // Through the eyes of the first model.
    Matrix4 observerThen = Matrix4::createIdentity(), observerNow = observerThen;
    bool hasObserver = m_Models.size() < 2, rests = true, isKnown = false;
    for (const auto& [serialNumber, model, now] : m_Models) {
        const auto then = poseThen(model);
        if (!then)
            continue;
        isKnown = true;
        const bool isUnmoved = *then == *now;
        // If both of two models shift by 5, the observer's inverses cancel the shift and they are
        // alike. If only the second shifts, the observer rests, the identities stay and the
        // difference of 5 shows.
        if (!hasObserver) {
            hasObserver = true;
            rests = isUnmoved;
            if (rests)
                continue;
            observerThen = then->getPlace().getInverse();
            observerNow = now->getPlace().getInverse();
        } else if (!(rests && isUnmoved) &&
                   !areNear(*model, {then->getPlace(), observerThen}, {now->getPlace(), observerNow})) {
            return false;
        }
    }
    return isKnown ? std::optional(true) : std::nullopt;
}

std::optional<bool> Arrangement::isAlike(const Arrangement& earlier) const
{
    // Asked by serial number, since the earlier arrangement's models may be gone.
    return isAlike([&earlier](const SceneElement* model) { return earlier.find(model->getSerialNumber()); });
}

} // namespace zeb::collision
