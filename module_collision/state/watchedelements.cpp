#include "module_collision/state/watchedelements.h"

#include "module_scene/model/scenevcgmodel.h"

using zeb::scene::SceneElement;

namespace zeb::collision {

void bindEachToItself(const SceneElement::List& elements, GroupBindingMap& byModel, GroupBindingMap& byUnit)
{
    byModel.clear();
    for (const ElementHandle& element : elements)
        byModel.emplace(element, std::make_shared<ElementSet>(ElementSet{element}));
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

bool WatchedElements::isWatched(const SceneElement* element) const
{
    return m_Elements.with([element](const SceneElement::List& elements) {
        return std::any_of(elements.begin(), elements.end(), [element](auto& other) { return other.get() == element; });
    });
}

void WatchedElements::addElement(const ElementHandle& element)
{
    m_Elements.with([&element](SceneElement::List& elements) {
        elements.remove(element);
        elements.push_back(element);
    });
}

void WatchedElements::removeElement(const ElementHandle& element)
{
    m_Elements.with([&element](SceneElement::List& elements) { elements.remove(element); });
    const auto* const model = dynamic_cast<const zeb::scene::SceneVCGModel*>(element.get());
    if (!model || !model->getMeshModel())
        return;
    const zeb::scene::CMeshO::FaceArray& ofModel = model->getMeshModel()->m_Mesh.face;
    m_SubordinatedFaces.with([&ofModel](FaceSet& faces) {
        faces.erase(faces.lower_bound(ofModel.begin()), faces.lower_bound(ofModel.end()));
    });
}

} // namespace zeb::collision
