#include "module_trajectory/elements/trianglestart.h"

#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/search/trajectorysettings.h"
#include "module_trajectory/trajectoryhandler.h"

using zeb::trajectory::TrajectoryHandler;

namespace zeb::scene::trajectory {

namespace {

/// Tells of a model and its pose whether it has that place in `poses`, too, wherever its pivot is.
auto isAsIn(const Poses& poses)
{
    return [&poses](const Poses::value_type& placed) {
        const auto found = poses.find(placed.first);
        return found != poses.end() && isSamePlace(placed.second.getPlace(), found->second.getPlace());
    };
}

/// How the models stand once all that are as in `from` have gone to `there`, each with its present pivot. Whoever has
/// been adjusted since, or has joined them, goes along as he stands.
Poses carry(const Poses& models, const Poses& from, const Poses& there)
{
    const auto isGuide = [&](const auto& placed) { return there.count(placed.first) > 0 && isAsIn(from)(placed); };
    const auto guide = std::find_if(models.begin(), models.end(), isGuide);
    if (guide == models.end())
        return models;
    const SceneElement::Matrix way = there.at(guide->first).getPlace() * guide->second.getPlace().getInverse();
    Poses carried;
    for (const auto& placed : models) {
        const auto& [model, pose] = placed;
        const Pose arrived{way * pose.transform, pose.origin};
        const auto known = there.find(model);
        const bool isKnown =
            known != there.end() && (isGuide(placed) || isSamePlace(arrived.getPlace(), known->second.getPlace()));
        carried[model] = isKnown ? known->second.withOrigin(pose.origin) : arrived;
    }
    return carried;
}

/// The models as they stand to each other, brought to `last` if they stood so there, or else to where more than half of
/// them are as in `recorded`. Nothing if that is nowhere.
Poses bringTogether(const Poses& models, const Poses& recorded, const Poses& last)
{
    const Poses again = last.size() == models.size() ? carry(models, {*models.begin()}, last) : Poses();
    if (!again.empty() && std::all_of(again.begin(), again.end(), isAsIn(last)))
        return again;
    for (const auto& guide : models) {
        const Poses carried = carry(models, {guide}, recorded);
        if (std::size_t(std::count_if(carried.begin(), carried.end(), isAsIn(recorded))) > carried.size() / 2)
            return carried;
    }
    return {};
}

/// As the models stood to each other when a run began, at the place that `recorded` has for them. When all have been
/// adjusted, or the user had put them elsewhere, whoever has not left `from` since may have to tell that place.
Poses bringBack(const Poses& begun, const Poses& recorded, const Poses& last, const Poses& from)
{
    if (std::any_of(begun.begin(), begun.end(), isAsIn(recorded)))
        return carry(begun, recorded, recorded);
    if (const Poses together = bringTogether(begun, recorded, last); !together.empty())
        return together;
    const auto isUntouched = [&from](const auto& placed) {
        return isAsIn(from)({placed.first, getPose(*placed.first)});
    };
    const auto guide = std::find_if(begun.begin(), begun.end(), isUntouched);
    return guide != begun.end() ? carry(begun, {*guide}, recorded) : recorded;
}

/// How the models stand at the first triangle when the program has left them at `from`. The triangle knows nothing of
/// members of a group that were adjusted before the last run, while the run does, if that is a step of it. Once the
/// steps have gone, the others tell, which stand as a triangle has them. `last` is how a run last began there.
Poses findStart(const SceneTrianglePath::Triangles& triangles, const SceneElement::List& models, const Poses& from,
                const Poses& last)
{
    const Poses recorded = triangles.front()->getElementMatrices();
    const auto steps = TrajectoryHandler::getInstance()->getAdvancedTrajectoryInfo()->getMatrixMapList();
    const auto isLeftAt = [&from](const Poses& step) { return std::all_of(from.begin(), from.end(), isAsIn(step)); };
    // A stored step need not name all models.
    const Poses begun = steps.empty() ? Poses() : selectPoses(steps.front(), models);
    if (!begun.empty() && std::any_of(steps.begin(), steps.end(), isLeftAt))
        return bringBack(begun, recorded, last, from);
    // Members that have given way go home.
    if (from.empty() || zeb::trajectory::settings::AllowProperMotion.read())
        return recorded;
    for (auto triangle = triangles.rbegin(); triangle != triangles.rend(); ++triangle)
        if (const Poses there = (*triangle)->getElementMatrices(); std::any_of(from.begin(), from.end(), isAsIn(there)))
            return carry(from, there, recorded);
    const Poses together = bringTogether(from, recorded, last);
    return together.empty() ? recorded : together;
}

/// Every triangle gets a pose of each model for which it has none: those that move along the path as they now stand to
/// each other, all others where they are.
void completeRecordedPoses(const SceneTrianglePath::Triangles& triangles, const Poses& moving)
{
    const Poses present = getPoses(_GlobalScene()->getSceneElementsOfType(SceneVCGModel::TypeName));
    for (const auto& triangle : triangles)
        if (Poses poses = triangle->getElementMatrices(); poses.size() != present.size()) {
            poses.merge(carry(moving, moving, poses));
            poses.insert(present.begin(), present.end());
            triangle->setElementMatrices(poses);
        }
}

} // namespace

Poses TriangleStart::find(const SceneTrianglePath& path)
{
    const SceneTrianglePath::Triangles triangles = path.getTriangles();
    const SceneElement::List models = getMovingModels(*path.getParentSceneElement());
    const Poses present = getPoses(models);
    // Nothing when the user has put it there.
    const Poses from = path.findProgramPoses();
    const Poses recorded = selectPoses(triangles.front()->getElementMatrices(), models);
    const Poses there = carry(present, from, findStart(triangles, models, from, findLast(recorded)));
    const bool isThere = countStanding(recorded) > 0;
    if (isThere || !from.empty())
        note(isThere ? present : there, recorded);
    completeRecordedPoses(triangles, present);
    // Members that have been adjusted stay so.
    return isThere || areTaken(there) ? Poses() : there;
}

/// Nothing when the first triangle has been moved since.
Poses TriangleStart::findLast(const Poses& recorded) const
{
    const Poses then = m_RecordedThen.get();
    return std::all_of(then.begin(), then.end(), isAsIn(recorded)) ? m_Last.get() : Poses();
}

void TriangleStart::note(const Poses& poses, const Poses& recorded)
{
    m_Last = m_RecordedThen = {};
    m_Last.set(poses);
    m_RecordedThen.set(recorded);
}

} // namespace zeb::scene::trajectory
