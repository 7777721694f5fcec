#pragma once

#include "module_collision/groups/collisiongroups.h"

/// What the user does to the groups of one model. Each function holds the model's write lock; the caller takes
/// Handler::getGuiDeleteLock() first. Groups die on other threads, so one that is given may be gone: the answer is
/// false when the step does not hold it.
namespace zeb::collision::edits {

using Groups = std::vector<const CollisionGroup*>;

/// The group itself while the step holds it, else null. The caller holds the lock.
CollisionGroup* find(const CollisionGroups& groups, unsigned long t, const CollisionGroup* group);

// These four carry the change forward: from successor to successor, as far as they have the group's old value.

/// Sorts all steps anew.
bool rename(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, const QString& name);
bool setColor(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, const QColor& color);
bool setNormalInverted(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, bool inverted);
bool setRightAligned(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, bool rightAligned);

bool setComment(CollisionGroups& groups, unsigned long t, const CollisionGroup* group, const QString& comment);

// These two stop at the first group that is gone; what was done until then stays done.

/// The first group takes the faces, predecessors and successors of the others, which are destroyed.
bool merge(CollisionGroups& groups, unsigned long t, const Groups& merged);
bool deleteGroups(CollisionGroups& groups, unsigned long t, const Groups& deleted);

// Groups that lose all their faces to these three stay in the step.

/// The other groups of the step lose the faces.
bool moveFaces(CollisionGroups& groups, unsigned long t, const CollisionGroup* target, const FaceSet& faces);
bool moveFacesToNewGroup(CollisionGroups& groups, unsigned long t, const FaceSet& faces);
/// False when no group had any of them.
bool removeFaces(CollisionGroups& groups, unsigned long t, const FaceSet& faces);

// For the steps from first to last, as far as there are such

void removeFacesFromSteps(CollisionGroups& groups, unsigned long first, unsigned long last, const FaceSet& faces);
void deleteEmptyGroups(CollisionGroups& groups, unsigned long first, unsigned long last);

/// For all steps, when the scene has got another scale. Needs no other lock.
void scaleDistances(CollisionGroups& groups, double factor);

/// The faces that the user has selected on the model of the groups.
FaceSet getSelectedFaces(const CollisionGroups& groups);

} // namespace zeb::collision::edits
