#pragma once

#include "module_scene/tree/scene.h"
#include "module_scene/view/camera.h"

namespace zeb::scene {

/// What a click has met.
struct Pick
{
    /// Null when it met nothing.
    zeb::util::ZPointer<SceneElement> element;
    /// The place of the face in its mesh, when it is one of a model; the cap of a cut has none.
    unsigned long face = SelectedPoint::NoFace;
    /// In scene coordinates; a corner of the face when vertices are looked for.
    vcg::Point3<double> point;
};

/// The nearest element that is seen on the ray, of equally near ones the first; what a clipping plane cuts
/// away is not seen. The caller holds the scene's lock.
Pick pick(const Scene::List& elements, const Camera::Ray& ray, Scene::SELECTIONCOMMANDTYPE wanted);

/// The command string that selects what was met; empty when there is nothing to select.
QString selectionCommand(const QString& command, Scene::SELECTIONCOMMANDTYPE wanted, const Pick& met);

} // namespace zeb::scene
