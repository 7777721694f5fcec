#pragma once

#include "module_collision/groups/collisiongroups.h"

class QDataStream;

namespace zeb::collision {

/// What a project file holds of one model's groups.
struct ModelEntry
{
    /// The groups know their predecessors, and have their numbers in the entry as IDs.
    std::vector<GroupList> steps;
    /// Whether the contacts are drawn, when the entry has told.
    std::optional<bool> visible;
    /// Above every ID and every name that is a number, unless the archive tells the number of the next new group.
    long freeID = 0;
    /// Old versions did not keep the steps in order.
    bool needsSorting = false;
    /// False when something had to be left out: what the mesh does not have, or all from the first damaged step on.
    bool isComplete = true;
};

/// In the newest version. Errors show in the stream's status.
void writeModelEntry(QDataStream& stream, const CollisionGroups& groups, bool visible);

/// Reads any version; warns of what it skips, and damage shows in the stream's status. Needs no more memory than the
/// entry is worth.
ModelEntry readModelEntry(QDataStream& stream, const zeb::scene::SceneVCGModel& model);

} // namespace zeb::collision
