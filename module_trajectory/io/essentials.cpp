/*
 * Lists the collision groups of every time step as CSV rows, one row per group. Models are ordered
 * by name first, then the steps are walked in turn, and within a step each model's groups are
 * sorted by area. The steps are held for the whole walk, while a model's groups are locked only as
 * long as its rows are written.
 */
#include "module_trajectory/io/essentials.h"

#include "kernel/io/csvwriter.h"
#include "module_collision/handler.h"
#include "module_collision/io/areaformat.h"

using namespace zeb::collision;

namespace zeb::trajectory {

namespace {

/// Areas that agree to four decimals keep their order, so that rounding does not swap rows.
std::vector<CollisionGroup*> sortByArea(const GroupList& list)
{
    std::vector<CollisionGroup*> groups(list.begin(), list.end());
    // Both sides are rounded, since closeness within a tolerance would be no valid ordering. Areas
    // 1.00001 and 1.00004 both give 10000 and keep their order; 1.0001 gives 10001 and comes
    // later.
    std::stable_sort(groups.begin(), groups.end(), [](CollisionGroup* a, CollisionGroup* b) {
        return std::round(a->getArea() * 10000.0) < std::round(b->getArea() * 10000.0);
    });
    return groups;
}

} // namespace

bool writeEssentials(const QString& fileName, int firstStepNumber)
{
    zeb::io::CSVWriter writer(6, fileName);
    writer.writeLine({"Timestep", "Model", "Triangles", "Area"});
    const AreaFormat areaFormat;

    const auto held = Handler::getInstance()->holdSteps();
    // A multimap, because models that share a name must all keep their rows.
    std::multimap<QString, CollisionGroupsPtr> byName;
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
        byName.emplace(model->getName(), groups);
    const qint64 steps = Handler::getInstance()->getNumberOfTimeSteps();
    for (qint64 t = 0; t < steps; ++t)
        for (const auto& [name, groups] : byName) {
            const std::shared_lock lock(groups->getLock());
            if (const GroupList* const step = groups->getCollisionGroupTimeT(t))
                for (CollisionGroup* const group : sortByArea(*step))
                    writer.writeLine({QString::number(firstStepNumber + t), name,
                                      QString::number(group->getNumberOfFaces()), areaFormat.toText(group->getArea())});
        }
    return writer.close();
}

} // namespace zeb::trajectory
