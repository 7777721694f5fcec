/*
 * Keeps poses under the serial numbers of their models, each beside a weak handle. set()
 * overwrites an entry that is there and add() yields to it, while get() leaves out entries whose
 * model has gone. assignPoses() hands poses read from a file to a keeper, at once or when the
 * model turns up.
 */
#include "module_trajectory/elements/recordedposes.h"

#include "module_scene/tree/scene.h"

namespace zeb::scene::trajectory {

void RecordedPoses::set(const Poses& poses)
{
    for (const auto& [model, pose] : poses)
        m_Entries[model->getSerialNumber()] = {model->getWeakHandle(), pose};
}

void RecordedPoses::add(const SceneElement& model, const Pose& pose)
{
    m_Entries.try_emplace(model.getSerialNumber(), model.getWeakHandle(), pose);
}

void RecordedPoses::rescale(double factor)
{
    for (auto& [number, entry] : m_Entries)
        entry.second = entry.second.scaled(factor);
}

Poses RecordedPoses::get() const
{
    Poses poses;
    for (const auto& [number, entry] : m_Entries)
        if (const auto model = entry.first.lock())
            poses[model] = entry.second;
    return poses;
}

void assignPoses(const zeb::trajectory::XMLTools::NamedPoses& poses, Scene& scene, SceneElement& keeper,
                 void (*take)(SceneElement& keeper, const SceneElement& model, const Pose& pose))
{
    for (const auto& [name, pose] : poses) {
        // This may run long after the loop has ended, so it holds the keeper weakly and has its
        // own copy of the pose.
        const auto takeLater = [keeper = keeper.getWeakHandle(), take, pose = pose](SceneElement* model, void*) {
            if (const auto alive = keeper.lock())
                take(*alive, *model, pose.getFor(*model));
        };
        if (const auto model = scene.getSceneElement(name))
            take(keeper, *model, pose.getFor(*model));
        else
            scene.registerInitFunctionForElementName(name, takeLater, nullptr);
    }
}

} // namespace zeb::scene::trajectory
