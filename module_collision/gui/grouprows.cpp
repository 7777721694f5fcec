/*
 * Copies the groups of a step into rows and sets or clears their borders in the view. Each pass
 * over a model's groups holds their lock for reading. The rows refer to groups by serial number,
 * step and address, and findGroups leads from the serial number back to the groups of a model
 * still in the scene.
 */
#include "module_collision/gui/grouprows.h"

#include "module_collision/handler.h"
#include "module_scene/tree/scene.h"

#include <unordered_set>

using namespace zeb::collision;

namespace zeb::gui::collision {

namespace {

GroupRow createRow(CollisionGroups& groups, unsigned long step, CollisionGroup& group, const AdditionalColumns& columns)
{
    const zeb::scene::SceneElement* const model = groups.getSceneElement();
    GroupRow row{{model->getSerialNumber(), step, &group},
                 model->getName(),
                 group.getName(),
                 group.getNumberOfFaces(),
                 group.isNormalInverted(),
                 group.isRightAligned(),
                 group.getColor(),
                 group.getArea(),
                 {}};
    // Runs under the lock that collectRows holds, so a column's function must not ask for
    // exclusive access to the same groups.
    for (const auto& column : columns)
        row.additionalTexts << column.function(model, &groups, &group);
    return row;
}

// Visits every model of the handler: groups outside the set lose their border, so an empty set
// clears the whole step.
void setHighlights(unsigned long step, const std::unordered_set<const CollisionGroup*>& highlighted)
{
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups()) {
        const std::shared_lock reading(groups->getLock());
        if (const GroupList* const list = groups->getCollisionGroupTimeT(step))
            for (CollisionGroup* group : *list)
                group->setHighlighted(highlighted.count(group) > 0);
    }
}

} // namespace

bool GroupRow::operator==(const GroupRow& other) const
{
    const auto tie = [](const GroupRow& row) {
        return std::tie(row.ref, row.modelName, row.name, row.triangles, row.isInverted, row.isRightAligned, row.color,
                        row.area, row.additionalTexts);
    };
    return tie(*this) == tie(other);
}

CollisionGroupsPtr findGroups(std::uint64_t model)
{
    for (const auto& [element, groups] : Handler::getInstance()->getCollisionGroups())
        if (element->getSerialNumber() == model)
            return groups;
    return {};
}

std::vector<GroupRow> collectRows(const ModelGroups& models, unsigned long step, const AdditionalColumns& columns)
{
    std::vector<GroupRow> rows;
    for (const CollisionGroupsPtr& groups : models) {
        const std::shared_lock reading(groups->getLock());
        // A model without a list for this step adds no rows.
        if (const GroupList* const list = groups->getCollisionGroupTimeT(step))
            for (CollisionGroup* group : *list)
                rows.push_back(createRow(*groups, step, *group, columns));
    }
    // Model A with groups a1 and a2, followed by B with b1, gives b1, a2, a1.
    std::reverse(rows.begin(), rows.end());
    return rows;
}

void clearHighlights(unsigned long step)
{
    setHighlights(step, {});
}

void highlightOnly(const GroupRefs& highlighted)
{
    // There is no first entry to take the step from, so the borders stay as they are.
    if (highlighted.empty())
        return;
    std::unordered_set<const CollisionGroup*> groups;
    for (const GroupRef& ref : highlighted)
        groups.insert(ref.group);
    // The step of the first reference counts for the whole list.
    setHighlights(highlighted.front().step, groups);
    zeb::scene::_GlobalScene()->triggerUpdate();
}

} // namespace zeb::gui::collision
