/*
 * Reads and sets the places of many elements at once. The core is takePoses(): it places elements
 * in a fixed order, then refits the groups around them and the middle of the selection.
 * moveToPoses() adds the start and end of a user's move, lookAtPoses() remembers where the last
 * look left things, and undo mementos call takePoses() directly. An UndoOfMoves must exist before
 * anything moves, since it records poses when made and compares them when destroyed.
 */
#include "module_scene/tree/pose.h"

#include "kernel/main/command/memento.h"
#include "kernel/main/command/undoredomanager.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/enclosure.h"
#include "module_scene/tree/passenger.h"
#include "module_scene/tree/scene.h"

#include <algorithm>
#include <tuple>

namespace zeb::scene {

namespace {

using Handle = zeb::util::ZPointer<SceneElement>;

bool isEnclosure(const SceneElement* element)
{
    return dynamic_cast<const Enclosure*>(element);
}

// The comparison is exact. An origin that cannot be changed is ignored, as place() would not set
// it and the element would never count as being in its pose.
bool isIn(const SceneElement& element, const Pose& pose)
{
    return element.getTransformMatrix() == pose.transform &&
           (!element.isOriginChangeable() || element.getOrigin() == pose.origin);
}

void place(SceneElement& element, const Pose& pose)
{
    // The origin goes first, because moving the pivot can change the transform too; the transform
    // set afterwards is then the final one.
    if (element.isOriginChangeable() && element.getOrigin() != pose.origin)
        element.setOrigin(pose.origin);
    element.setTransformMatrix(pose.transform);
}

/// The elements that can take a pose, in the order in which they do.
std::vector<std::pair<Handle, Pose>> sortByTurn(const Poses& poses)
{
    using Turn = std::tuple<bool, int, std::uint64_t>;
    // False sorts before true, so passengers come last; then parents come before children, and
    // serial numbers separate elements of equal depth. A plain element at depth 2 thus goes before
    // a passenger at depth 1.
    std::map<Turn, std::pair<Handle, Pose>> byTurn;
    for (const auto& [element, pose] : poses)
        if (element->isTransformable() && !isEnclosure(element.get()))
            byTurn.emplace(Turn(isPassenger(element.get()), getDepth(*element), element->getSerialNumber()),
                           std::pair(element, pose));
    std::vector<std::pair<Handle, Pose>> sorted;
    for (auto& [turn, placed] : byTurn)
        sorted.push_back(std::move(placed));
    return sorted;
}

/// No one sees so small a difference in the scene.
constexpr double Invisible = 1e-4;

/// The middle about which selected elements turn together, as each of them sees it.
std::vector<zeb::math::Vector4> seeMiddle(const SceneElement& selection)
{
    std::vector<zeb::math::Vector4> seen;
    // The inverse brings the middle into the member's own frame. While members and middle move as
    // one, this value stays the same.
    for (const Handle& member : selection.getChilds())
        seen.push_back(member->getTransformMatrix().getInverse() * selection.getCenter());
    return seen;
}

/// Keeps that middle right while elements take their poses. Those of an undo step place the selection too, but others
/// may have been selected since.
class MiddleOfSelection
{
public:
    // Has to be made before the elements are placed, since it records the middle as seen from the
    // old places.
    explicit MiddleOfSelection(const Poses& poses)
        : m_Selection(_GlobalScene()->getSelectionNode())
        , m_IsPlaced(m_Selection && poses.count(m_Selection) > 0)
    {
        if (m_IsPlaced)
            m_Seen = seeMiddle(*m_Selection);
    }

    void refit(const Poses& poses) const
    {
        if (!m_Selection)
            return;
        const SceneElement::List members = m_Selection->getChilds();
        const auto isPlaced = [&poses](const Handle& element) { return poses.count(element) > 0; };
        // If the selection has a pose of its own, its middle is recomputed only when the members
        // did not move along with it. Otherwise one placed member is enough.
        if (m_IsPlaced ? !hasGoneAlong() : std::any_of(members.begin(), members.end(), isPlaced))
            static_cast<MultipleElementsSelection&>(*m_Selection).update();
    }

private:
    bool hasGoneAlong() const
    {
        const auto now = seeMiddle(*m_Selection);
        // With both ends given, a different number of members also counts as not having gone
        // along.
        return std::equal(now.begin(), now.end(), m_Seen.begin(), m_Seen.end(),
                          [](const auto& a, const auto& b) { return (a - b).length() < Invisible; });
    }

    // Declared before m_IsPlaced, whose initialiser reads it.
    const Handle m_Selection;
    const bool m_IsPlaced;
    std::vector<zeb::math::Vector4> m_Seen;
};

SceneElement::List findThoseToMove(const Poses& poses)
{
    SceneElement::List moving;
    for (const auto& [element, pose] : poses)
        if (element->isTransformable() && !isEnclosure(element.get()) && !isIn(*element, pose))
            moving.push_back(element);
    return moving;
}

/// The end of a move reaches all that is below an element. That of a light or a clipping plane means nothing there.
bool isReachedByAny(const SceneElement::List& others, const SceneElement& element)
{
    const Handle parent = element.getParentSceneElement();
    if (!parent)
        return false;
    const bool isAmongThem = std::find(others.begin(), others.end(), parent) != others.end();
    // A modifier does not count itself, but the climb goes on above it: if A holds modifier B, B
    // holds C and all are listed, C is reached through A.
    return (isAmongThem && !parent->isModifier()) || isReachedByAny(others, *parent);
}

/// Where the last look has left its elements, by their serial numbers.
using LastLook = std::map<std::uint64_t, Pose>;
// Keyed by serial number instead of handle, so remembering a look keeps no element alive.
zeb::util::Guarded<LastLook> g_LastLook;

} // namespace

Pose Pose::withOrigin(const zeb::math::Matrix4& other) const
{
    // The new origin cancels its own inverse, so the product stays. With shifts along x of 10 for
    // the transform and 2 for the origin, another origin of 5 gives a transform of 7: both add up
    // to 12.
    return origin == other ? *this : Pose{getPlace() * other.getInverse(), other};
}

Pose Pose::scaled(double factor) const
{
    Pose result = *this;
    // Only the shifts in the last column are multiplied; turns stay. As both matrices scale alike,
    // the shift of their product scales by the same factor.
    for (unsigned row = 0; row < 3; ++row) {
        result.transform(row, 3) *= factor;
        result.origin(row, 3) *= factor;
    }
    return result;
}

int getDepth(const SceneElement& element)
{
    const Handle parent = element.getParentSceneElement();
    return parent ? getDepth(*parent) + 1 : 0;
}

Pose getPose(const SceneElement& element)
{
    return element.m_Placement.with([](const auto& now) { return Pose{now.transform, now.origin}; });
}

Poses getPoses(const SceneElement::List& elements)
{
    Poses poses;
    for (const Handle& element : elements)
        poses.emplace(element, getPose(*element));
    return poses;
}

void refitGroups(const SceneElement::List& placed)
{
    // The negative depth sorts inner groups first, -3 before -1, because an outer group follows
    // what the inner ones have become. A group around several placed elements is entered once.
    std::map<std::pair<int, std::uint64_t>, Handle> groups;
    for (const Handle& element : placed)
        for (Handle around = element; around; around = around->getParentSceneElement())
            if (isEnclosure(around.get()))
                groups.emplace(std::pair(-getDepth(*around), around->getSerialNumber()), around);
    for (const auto& [place, group] : groups)
        dynamic_cast<Enclosure&>(*group).refit();
}

void takePoses(const Poses& poses)
{
    SceneElement::List placed;
    for (const auto& [element, pose] : poses)
        placed.push_back(element);
    const MiddleOfSelection middle(poses);
    for (const auto& [element, pose] : sortByTurn(poses))
        if (!isIn(*element, pose))
            place(*element, pose);
    // The groups come before the middle, since a selected member may itself be a group that only
    // now gets its place.
    refitGroups(placed);
    middle.refit(poses);
}

void moveToPoses(const Poses& poses, bool withUndo)
{
    const SceneElement::List moving = findThoseToMove(poses);
    if (moving.empty())
        return;
    // Destroyed at the end of the function, so whatever transformFinish() moves belongs to the
    // same step. An empty list records nothing and adds no step.
    const UndoOfMoves undo(withUndo ? moving : SceneElement::List());
    // Elements that stand there already count too: all get their places to each other, and so all their contacts count.
    SceneElement::List placed;
    for (const auto& [element, pose] : sortByTurn(poses))
        placed.push_back(element);
    for (const Handle& element : placed)
        element->transformStart(false);
    takePoses(poses);
    // Only the topmost placed elements get the call, as it reaches those below them; a second one
    // would repeat the end of the move.
    for (const Handle& element : placed)
        if (!isReachedByAny(placed, *element))
            element->transformFinish(nullptr);
}

void lookAtPoses(const Poses& poses, const std::function<bool()>& isStored)
{
    const SceneElement::List moving = findThoseToMove(poses);
    const LastLook last = g_LastLook.get();
    // True when each element about to move still stands where the last look left it, and also when
    // none has to move. Only otherwise is isStored() asked.
    const bool goesOn = std::all_of(moving.begin(), moving.end(), [&last](const Handle& element) {
        const auto found = last.find(element->getSerialNumber());
        return found != last.end() && isIn(*element, found->second);
    });
    const UndoOfMoves undo(goesOn || isStored() ? SceneElement::List() : moving);
    takePoses(poses);
    LastLook now;
    // Reads back the places actually taken, which can differ from the poses asked for, as with
    // groups.
    for (const auto& [element, pose] : poses)
        now.emplace(element->getSerialNumber(), getPose(*element));
    g_LastLook = std::move(now);
}

/// Passes over elements that have died.
class SceneElement::SceneElementMemento : public zeb::main::Memento
{
public:
    void add(const SceneElement& element) { m_Poses.emplace_back(element.getWeakHandle(), getPose(element)); }

    Poses getPoses() const
    {
        Poses poses;
        for (const auto& [handle, pose] : m_Poses)
            if (const Handle element = handle.lock())
                poses.emplace(element, pose);
        return poses;
    }

    void setState() override { takePoses(getPoses()); }

    zeb::main::Memento* clone() override
    {
        // Records where the same elements stand now, not the stored poses, so that a step can be
        // reversed.
        auto* const present = new SceneElementMemento;
        for (const auto& [element, pose] : getPoses())
            present->add(*element);
        return present;
    }

private:
    std::vector<std::pair<WeakHandle, Pose>> m_Poses;
};

zeb::main::Memento* SceneElement::getMemento()
{
    auto* const memento = new SceneElementMemento;
    retrieveMemento(*memento);
    return memento;
}

void SceneElement::retrieveMemento(SceneElementMemento& memento)
{
    // Takes in the whole subtree, because moving an element can move what is below it.
    memento.add(*this);
    for (const Handle& child : getChilds())
        child->retrieveMemento(memento);
}

UndoOfMoves::UndoOfMoves(const SceneElement::List& elements)
    : mp_Before(std::make_unique<SceneElement::SceneElementMemento>())
{
    for (const Handle& element : elements)
        element->retrieveMemento(*mp_Before);
}

UndoOfMoves::~UndoOfMoves()
{
    // Ownership passes on only if some element has left its recorded pose; otherwise the memento
    // is deleted here. Groups do not count, since they follow their members.
    if (!findThoseToMove(mp_Before->getPoses()).empty())
        zeb::main::UndoRedoManager::addMemento(mp_Before.release());
}

} // namespace zeb::scene
