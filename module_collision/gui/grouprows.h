#pragma once

#include "module_collision/groups/collisiongroups.h"
#include "module_collision/gui/collisiongui.h"

#include <QStringList>

/// What the collision window shows of the groups: copies, which keep neither a group nor a model alive.
namespace zeb::gui::collision {

/// Where a group was seen. It may have died since, so it is looked up before it is touched.
struct GroupRef
{
    /// The serial number of its model.
    std::uint64_t model = 0;
    unsigned long step = 0;
    const zeb::collision::CollisionGroup* group = nullptr;

    bool operator==(const GroupRef& other) const
    {
        return model == other.model && step == other.step && group == other.group;
    }
};

using GroupRefs = std::vector<GroupRef>;

struct GroupRow
{
    GroupRef ref;
    QString modelName;
    QString name;
    int triangles = 0;
    bool isInverted = false;
    bool isRightAligned = false;
    QColor color;
    /// In the mesh's own units.
    double area = 0;
    QStringList additionalTexts;

    bool operator==(const GroupRow& other) const;
};

using AdditionalColumns = std::list<CollisionGui::AdditionalTableColumn>;
using ModelGroups = std::vector<zeb::collision::CollisionGroupsPtr>;

/// The groups of the model with this serial number; null when it has left the scene.
zeb::collision::CollisionGroupsPtr findGroups(std::uint64_t model);

/// A row for each group of the step, the last group of the last model first.
std::vector<GroupRow> collectRows(const ModelGroups& models, unsigned long step, const AdditionalColumns& columns);

/// Takes the red border from all groups of the step.
void clearHighlights(unsigned long step);
/// Leaves the red border to these groups, which are of one step, and has the views drawn again.
void highlightOnly(const GroupRefs& highlighted);

} // namespace zeb::gui::collision
