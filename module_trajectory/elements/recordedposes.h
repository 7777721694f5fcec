#pragma once

#include "module_trajectory/io/xmltools.h"

namespace zeb::scene::trajectory {

/// Poses of models that may go, by their serial numbers. They keep no model alive.
class RecordedPoses
{
public:
    void set(const Poses& poses);
    /// Unless there is one for this model.
    void add(const SceneElement& model, const Pose& pose);
    void remove(const SceneElement& model) { m_Entries.erase(model.getSerialNumber()); }
    void rescale(double factor);
    /// The poses of the models that still live.
    Poses get() const;

private:
    std::map<std::uint64_t, std::pair<SceneElement::WeakHandle, Pose>> m_Entries;
};

/// Has the keeper take poses that were read from a file, each once the scene has its model, if the keeper still lives.
void assignPoses(const zeb::trajectory::XMLTools::NamedPoses& poses, Scene& scene, SceneElement& keeper,
                 void (*take)(SceneElement& keeper, const SceneElement& model, const Pose& pose));

} // namespace zeb::scene::trajectory
