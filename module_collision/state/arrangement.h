#pragma once

#include "module_collision/groups/collisionmaps.h"
#include "module_scene/tree/pose.h"

#include <functional>
#include <memory>
#include <optional>

namespace zeb::collision {

/// Where models stand at one moment, to be compared with other moments. It keeps no model alive, and may only be asked
/// itself while its models live; as the earlier one it may be older than that.
class Arrangement
{
public:
    /// Null for a model that was not there, or of which nobody knows where it was.
    using PoseThen = std::function<std::shared_ptr<const zeb::scene::Pose>(const zeb::scene::SceneElement* model)>;

    /// The models as they stand now.
    explicit Arrangement(const CollisionGroupsMap& models);

    /// Whether each of them stood there, but for rounding.
    bool isSameAs(const Arrangement& earlier) const;
    /// Whether they stood alike to each other, whichever way all were turned or shifted together since. A single model
    /// has only the scene to stand in. Nothing when no place is known.
    std::optional<bool> isAlike(const PoseThen& then) const;
    std::optional<bool> isAlike(const Arrangement& earlier) const;

private:
    struct Placed
    {
        std::uint64_t serialNumber;
        const zeb::scene::SceneElement* model;
        std::shared_ptr<const zeb::scene::Pose> pose;
    };

    std::shared_ptr<const zeb::scene::Pose> find(std::uint64_t serialNumber) const;

    /// In the order of the models' creation.
    std::vector<Placed> m_Models;
};

} // namespace zeb::collision
