/*
 * Keeps the scene element that draws a path result in step with that result. The element is looked
 * up by its type each time and made on the first update that has steps. A visibility that is set
 * before the element exists waits in the root's custom data, and the next update that has an
 * element takes it from there.
 */
#include "module_trajectory/drawnresult.h"

#include "module_scene/tree/scenelocker.h"
#include "module_trajectory/elements/resultpaths.h"

using namespace zeb::scene;
using namespace zeb::scene::trajectory;

namespace zeb::trajectory {

namespace {

template <class Step>
using Drawing =
    std::conditional_t<std::is_same_v<Step, ResultTriangle>, SceneTriangleTrajectoryPath, SceneTrajectoryPath>;

/// The key under which the root keeps the visibility of an element that is still to come.
template <class Step>
QString getVisibleKey()
{
    return Drawing<Step>::TypeName.toLower() + "-visible";
}

template <class Step>
ElementHandle create()
{
    // Another thread may have made the element between the search in update and this lock, so it
    // is looked for once more under the lock. Without that there could be two.
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_SCENE);
    if (const ElementHandle madeMeanwhile = DrawnResult<Step>::find())
        return madeMeanwhile;
    const ElementHandle element = new Drawing<Step>(Drawing<Step>::TypeName);
    _GlobalScene()->addElement(element.get());
    return element;
}

} // namespace

template <class Step>
ElementHandle DrawnResult<Step>::find()
{
    return _GlobalScene()->getFirstSceneElementByType(Drawing<Step>::TypeName);
}

template <class Step>
void DrawnResult<Step>::update(bool hasSteps)
{
    ElementHandle element = find();
    if (!element && !hasSteps)
        return;
    if (!element)
        element = create<Step>();
    if (const ElementHandle root = _GlobalScene()->getRootNode()) {
        // The waiting value is used once and then removed, or each later update would override
        // what the user has chosen since. Anything but a bool leaves the visibility as it is.
        const QVariant visible = root->getCustomData(getVisibleKey<Step>());
        root->removeCustomData(getVisibleKey<Step>());
        if (visible.type() == QVariant::Bool)
            element->setVisible(visible.toBool());
    }
    static_cast<ResultPath&>(*element).resultChanged();
}

template <class Step>
void DrawnResult<Step>::remove()
{
    if (const ElementHandle element = find())
        _GlobalScene()->removeElement(element.get());
}

template <class Step>
void DrawnResult<Step>::setVisible(SceneElement& root, bool visible)
{
    // Searches below the given root, which need not be the one of the global scene that find looks
    // in.
    if (const ElementHandle element = root.findFirstChildOfType(Drawing<Step>::TypeName, false))
        element->setVisible(visible);
    else
        root.setCustomData(getVisibleKey<Step>(), visible);
}

template class DrawnResult<zeb::math::Vector4>;
template class DrawnResult<ResultTriangle>;

} // namespace zeb::trajectory
