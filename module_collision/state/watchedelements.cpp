/*
 * Keeps the set of elements that take part in collisions, the marked faces, and an optional
 * function that groups the elements into units. Without that function each element becomes a unit
 * of its own.
 */
#include "module_collision/state/watchedelements.h"

#include "module_scene/model/scenevcgmodel.h"

namespace zeb::collision {

void bindEachToItself(const ElementSet& elements, GroupBindingMap& byModel, GroupBindingMap& byUnit)
{
    byModel.clear();
    for (const ElementHandle& element : elements)
        byModel.emplace(element, std::make_shared<ElementSet>(ElementSet{element}));
    // Both maps share the same sets, so a change to one shows in the other.
    byUnit = byModel;
}

void WatchedElements::getGroupBindingMaps(GroupBindingMap& byModel, GroupBindingMap& byUnit) const
{
    const BindingFunction bind = m_Binding.get();
    if (!bind)
        return bindEachToItself(getSceneElements(), byModel, byUnit);
    byModel.clear();
    byUnit.clear();
    bind(byModel, byUnit);
}

void WatchedElements::addElement(const ElementHandle& element)
{
    m_Elements.with([&element](ElementSet& elements) { elements.insert(element); });
}

void WatchedElements::removeElement(const ElementHandle& element)
{
    m_Elements.with([&element](ElementSet& elements) { elements.erase(element); });
    const auto* const model = dynamic_cast<const zeb::scene::SceneVCGModel*>(element.get());
    if (!model || !model->getMeshModel())
        return;
    const zeb::scene::CMeshO::FaceArray& ofModel = model->getMeshModel()->m_Mesh.face;
    m_SubordinatedFaces.with([&ofModel](FaceSet& faces) {
        // The faces of a mesh lie in one array, so the set, ordered alike, holds them as one
        // range.
        faces.erase(faces.lower_bound(ofModel.begin()), faces.lower_bound(ofModel.end()));
    });
}

} // namespace zeb::collision
