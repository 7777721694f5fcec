#pragma once

#include "module_collision/groups/collisionmaps.h"

#include <functional>

namespace zeb::collision {

/// The elements that take part in collisions, and which of them move together. A part of the Handler; any
/// thread.
class WatchedElements
{
public:
    /// Fills two empty maps. Runs on any thread, with no lock of this module held.
    using BindingFunction = std::function<void(GroupBindingMap& byModel, GroupBindingMap& byUnit)>;

    /// The models and the elements of the additional collision types.
    ElementSet getSceneElements() const { return m_Elements.get(); }
    bool isWatched(const zeb::scene::SceneElement* element) const
    {
        return m_Elements.with([element](const ElementSet& elements) { return elements.count(element) > 0; });
    }

    /// Replaces the binding by which every element is a unit of its own; an empty function brings that back.
    void registerAdvancedCollisionGroupBinding(BindingFunction function) { m_Binding = std::move(function); }
    /// Replaces the content of both maps by the units of the scene as it is now.
    void getGroupBindingMaps(GroupBindingMap& byModel, GroupBindingMap& byUnit) const;

    /// Faces that the user has marked for the calculation of paths; they go with their model.
    FaceSet getSubordinatedFaces() const { return m_SubordinatedFaces.get(); }
    void setSubordinatedFaces(FaceSet faces) { m_SubordinatedFaces = std::move(faces); }

protected:
    void addElement(const ElementHandle& element);
    void removeElement(const ElementHandle& element);

private:
    zeb::util::Guarded<ElementSet> m_Elements;
    zeb::util::Guarded<BindingFunction> m_Binding;
    zeb::util::Guarded<FaceSet> m_SubordinatedFaces;
};

/// Makes each of the elements a unit of its own, in both maps.
void bindEachToItself(const ElementSet& elements, GroupBindingMap& byModel, GroupBindingMap& byUnit);

} // namespace zeb::collision
