/*
 * Turns the scene into a preview while the object lives, and back in the destructor. The
 * constructor records groups, their members and models before it adds the two grid elements;
 * planes are recorded when findPlanes() meets them. m_Shown holds the former visibility of what is
 * recorded, m_Places the poses of those that have one to restore. elementMoved() keeps these poses
 * current when an element is moved from outside, while place() moves without being heard, so
 * restorePlaces() leads back to the latest place outside the preview.
 */
#include "module_indentation/gui/scenepreview.h"

#include "kernel/main/event/listen.h"
#include "module_collision/handler.h"
#include "module_indentation/elements/sceneindentationplane.h"
#include "module_indentation/gridmanager.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

#include <QScopeGuard>

using zeb::collision::Handler;
using zeb::main::EventManager;
using zeb::scene::SceneVCGModel;
using zeb::scene::indentation::SceneGrid;
using zeb::scene::indentation::SceneGridInfo;
using zeb::scene::indentation::SceneIndentationPlane;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::gui::indentation {

ScenePreview::ScenePreview(const std::function<void()>& moved)
    : m_Moved(moved)
    , m_Scene(zeb::scene::_GlobalScene())
    , m_Grid(new SceneGrid("SceneGrid"))
    , m_Info(new SceneGridInfo("SceneGridInfo"))
{
    zeb::indentation::GridManager::getInstance()->removeSceneGrids();
    // Paired with popState() in the destructor.
    Handler::getInstance()->pushStateAndDisableCollision();

    const Element::List groups = m_Scene->getSceneElementsOfType(SceneTrajectoryGroup::TypeName);
    for (const Handle& group : groups) {
        m_CandidateNames << group->getName();
        remember(group);
        for (const Handle& member : static_cast<SceneTrajectoryGroup&>(*group).getAllChilds())
            remember(member);
    }
    for (const Handle& model : m_Scene->getSceneElementsOfType(SceneVCGModel::TypeName)) {
        const auto holdsModel = [&model](const Handle& group) { return group->hasAsChild(model, true); };
        // A model within a group can be chosen only through that group, but it is remembered below
        // all the same.
        if (std::none_of(groups.begin(), groups.end(), holdsModel))
            m_CandidateNames << model->getName();
        remember(model);
    }

    m_Scene->addElement(m_Grid.get());
    m_Scene->addElement(m_Info.get());
    // Listening begins when m_Places is filled, as elementMoved() reports no move for a model
    // without a place.
    zeb::main::listen(this, events::SCENE_ELEMENT_TRANSFORM_FINISHED, &ScenePreview::elementMoved);
}

ScenePreview::~ScenePreview()
{
    // In the order of m_Shown: a visible group comes first, then its hidden member, which so ends
    // up hidden again.
    for (const Shown& shown : m_Shown)
        if (const Handle element = shown.element.lock())
            element->setVisible(shown.wasVisible);
    restorePlaces();
    EventManager::unregisterAllEventFunctionsOf(this);
    Handler::getInstance()->popState();
    // Either may have left the scene by now, so it is asked first.
    for (Element* const element : {static_cast<Element*>(m_Grid.get()), static_cast<Element*>(m_Info.get())})
        if (m_Scene->isExisting(element))
            m_Scene->removeElement(element);
}

/// What is known already stays as it is.
void ScenePreview::remember(const Handle& element)
{
    const auto isKnown = [&element](const Shown& shown) { return element == shown.element; };
    // A second record would take the visibility that the preview has set for the original one.
    // findPlanes() passes known planes again on each call.
    if (std::any_of(m_Shown.begin(), m_Shown.end(), isKnown))
        return;
    const bool isPlane = element->getTypeName() == SceneIndentationPlane::TypeName;
    m_Shown.push_back({ShownElement<>(element.get()), element->isVisible(), isPlane});
    // Groups follow their members.
    if (element->isTransformable() && !isPlane && element->getTypeName() != SceneTrajectoryGroup::TypeName)
        m_Places.with([&](auto& places) { places.emplace(element->getSerialNumber(), getPose(*element)); });
}

ScenePreview::Element::List ScenePreview::findPlanes()
{
    const Element::List planes = m_Scene->getSceneElementsOfType(SceneIndentationPlane::TypeName);
    for (const Handle& plane : planes)
        remember(plane);
    return planes;
}

void ScenePreview::setVisible(bool visible, bool planes)
{
    for (const Shown& shown : m_Shown)
        if (const Handle element = shown.element.lock(); element && shown.isPlane == planes)
            element->setVisible(visible);
}

void ScenePreview::showGrid(const zeb::indentation::GridPointer& grid, const Handle& fixed, const Handle& moving)
{
    // Without a fixed element the grid gets a default vector as its centre.
    m_Grid->setGrid(grid, fixed ? fixed->getCenter() : zeb::math::Vector4());
    m_Info->setElement(moving.get());
    if (moving)
        m_Info->setCenter(moving->getCenter());
}

/// No listener takes this for a move by the user, nor refuses it.
void ScenePreview::place(Element& moving, const zeb::math::Vector4& position)
{
    // elementMoved() does not hear of it either, so m_Places keeps the pose from before, which
    // restorePlaces() needs.
    EventManager::ignoreAllEventsFrom(&moving, true);
    // Also runs when translate() throws; otherwise the element's later moves would go unnoticed.
    const auto hearAgain = qScopeGuard([&moving] { EventManager::ignoreAllEventsFrom(&moving, false); });
    moving.translate(position);
}

void ScenePreview::restorePlaces()
{
    // A copy, so that m_Places is not locked during moveToPoses(), whose events may lead to
    // elementMoved() and to the same lock.
    const auto places = m_Places.get();
    zeb::scene::Poses poses;
    for (const Shown& shown : m_Shown) {
        // Planes and groups have no place and are passed over, as are elements that no longer
        // exist.
        const auto place = places.find(shown.element.getSerialNumber());
        if (const Handle element = place == places.end() ? nullptr : shown.element.lock())
            poses.emplace(element, place->second);
    }
    moveToPoses(poses, false);
}

void ScenePreview::elementMoved(const zeb::main::Event* event)
{
    const auto* const element = static_cast<const Element*>(event->getSender());
    const bool isMove = m_Places.with([element](auto& places) {
        const auto place = places.find(element->getSerialNumber());
        if (place == places.end())
            return element->getTypeName() == SceneIndentationPlane::TypeName;
        // Not so when it has been restored.
        const auto present = getPose(*element);
        // Stores the new pose and compares the old one with it: a move from x = 1 to x = 3 counts
        // once, and a further event at x = 3 does not.
        return std::exchange(place->second, present) != present;
    });
    // Called after with() has returned, so the callback does not run under the lock of m_Places.
    if (isMove)
        m_Moved();
}

} // namespace zeb::gui::indentation
