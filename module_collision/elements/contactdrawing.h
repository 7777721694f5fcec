#pragma once

#include "module_collision/groups/collisiongroups.h"
#include "module_collision/state/contactappearance.h"

namespace zeb::scene::collision {

/// All that decides what the contacts of a model look like; equal ones give the same picture.
struct ContactLook
{
    unsigned long step = zeb::collision::NoTimeStep;
    /// As CollisionGroups::getRevision() has it.
    std::uint64_t revision = 0;
    zeb::collision::DisplayValues values;
    /// What distance colours fade into.
    QColor modelColor;

    bool operator==(const ContactLook& other) const;
};

// Both send their geometry to OpenGL in the mesh's own frame, and nothing for a step that does not exist. The caller
// holds the groups' lock for reading, and puts the enabled states and the current colour back.

/// In the step's overlay colour when that is switched on; else by distance, by age or by group, as the values ask.
void drawContactFaces(const zeb::collision::CollisionGroups& groups, const ContactLook& look);
/// The borders of the highlighted groups, as lines in the current colour.
void drawContactBorders(const zeb::collision::CollisionGroups& groups, unsigned long step);

} // namespace zeb::scene::collision
