/*
 * Moves several elements as one, by way of a frame of its own in the middle of their common box.
 * Adding, removing or replacing members ends in update(), which shifts this frame and leaves the
 * members alone. In the other direction operator+= changes the frame first and hands the step to
 * carryMembers() only if it was taken.
 */
#include "module_scene/elements/multipleelementsselection.h"

#include "kernel/main/event/fire.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/shapes.h"
#include "module_scene/tree/passenger.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/sceneevents.h"

#include <GL/gl.h>

#include <algorithm>
#include <map>

using zeb::main::fire;
using zeb::math::Box4;
using zeb::math::Vector4;

namespace zeb::scene {

// Has to stand before m_Registered: statics of one source file are initialised in order, and the
// registration reads this name.
const QString MultipleElementsSelection::TypeName = "MultipleElementsSelection";
const bool MultipleElementsSelection::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &MultipleElementsSelection::createElement);

MultipleElementsSelection::MultipleElementsSelection()
    : SceneElement(TypeName)
{
    m_DrawChilds = false;
    m_Internal = true;
    m_Reparentable = false;
    m_NotifyChildChanges = false;
}

SceneElement* MultipleElementsSelection::createElement()
{
    return new MultipleElementsSelection;
}

void MultipleElementsSelection::addChild(SceneElement* element, bool setParent)
{
    if (!element->isTransformable())
        return;
    SceneElement::addChild(element, setParent);
    update();
}

void MultipleElementsSelection::removeChild(SceneElement* element)
{
    SceneElement::removeChild(element);
    update();
}

void MultipleElementsSelection::setMembers(List elements)
{
    elements.remove_if([](const auto& element) { return !element->isTransformable(); });
    listAsChilds(std::move(elements));
    update();
}

void MultipleElementsSelection::update()
{
    const std::vector<Box4> boxes = getPlacedBoxes(getChilds());
    const Box4 group = getUnion(boxes);
    const Vector4& center = group.getCenter();
    double radius = 0;
    // Measures to the corners of the single boxes, not of their union, which gives a tighter
    // sphere. Two thin crossed bars of length 20, along x and y, give about 10, while half the
    // diagonal of their union is about 14. Without members it stays 0.
    for (const Box4& box : boxes)
        for (unsigned corner = 0; corner < 8; ++corner)
            radius = std::max(radius, (box.getVertex(corner) - center).length());
    m_Radius = radius;
    placeAt(Matrix::createTranslation(center[0], center[1], center[2]));
    m_BoundingBox = group.isEmpty() ? Box4() : Box4({0, 0, 0, 1}, group.getSize());
    m_BoundingSphereDiameter = group.getSize().length();
}

void MultipleElementsSelection::operator+=(const Matrix& change)
{
    SceneElement::operator+=(change);
    // What was refused remains a proposal.
    if (getFutureTransformMatrix() != getTransformMatrix())
        return;
    // Read from right to left, the product shifts the centre to the origin, applies the change and
    // shifts back. With the centre at (10, 0, 0) and a quarter turn about z, a member at (12, 0,
    // 0) goes to (2, 0, 0), (0, 2, 0) and ends at (10, 2, 0). For a plain shift the two
    // translations cancel out.
    const Vector4 position = getCenter();
    const Matrix there = Matrix::createTranslation(position[0], position[1], position[2]);
    const Matrix back = Matrix::createTranslation(-position[0], -position[1], -position[2]);
    carryMembers(there * change * back);
}

void MultipleElementsSelection::carryMembers(const Matrix& way) const
{
    // A member may take along those that hang below it, so all places are taken before, and parents go first.
    std::multimap<std::pair<bool, int>, std::pair<zeb::util::ZPointer<SceneElement>, Matrix>> byTurn;
    // False sorts before true, so passengers come last, and within each group the smaller depth
    // goes first. Take a parent at x = 5, its child at 7 and a way of +10: the child's target is
    // fixed as 17 here. Worked out after the parent had taken it along, it would be 27. Members of
    // equal turn are normal, hence a multimap.
    for (const auto& member : getChilds())
        byTurn.insert({{isPassenger(member.get()), getDepth(*member)}, {member, way * member->getTransformMatrix()}});
    for (const auto& [turn, move] : byTurn)
        move.first->setTransformMatrix(move.second);
}

void MultipleElementsSelection::transformStart(bool withUndo)
{
    SceneElement::transformStart(withUndo);
    fire(zeb::events::SCENE_ELEMENT_MULTIPLE_TRANSFORM_START, this, this);
}

void MultipleElementsSelection::transformFinish(SceneElement* initiator)
{
    SceneElement::transformFinish(initiator);
    fire(zeb::events::SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH, initiator, this);
}

void MultipleElementsSelection::drawGL()
{
    if (getChilds().size() < 2)
        return;
    const AttributeScope state;
    enableBlending();
    usePlainColors();
    glColor4f(0, 1, 0.7f, 1);
    drawWireSphere(m_Radius, 16, 8);
}

} // namespace zeb::scene
