#pragma once

#include "module_trajectory/elements/recordedposes.h"

namespace zeb::scene::trajectory {

class SceneTrianglePath;

/// Where a run along triangles begins: at the first one, with the members of a group as they stand to each other, or
/// wherever the user has put the models.
class TriangleStart
{
public:
    /// How the models of the path's parent have to stand before a run; nothing when they stay where they are. The path
    /// has a parent and triangles. Those without a pose of a model get one.
    Poses find(const SceneTrianglePath& path);

private:
    Poses findLast(const Poses& recorded) const;
    void note(const Poses& poses, const Poses& recorded);

    /// How the models stood when a run last began at the first triangle, and how that had recorded them.
    RecordedPoses m_Last, m_RecordedThen;
};

} // namespace zeb::scene::trajectory
