#pragma once

#include "module_scene/tree/sceneelement.h"

#include <functional>
#include <map>

/// The one way to give elements their places when these are known already. Parents go first and passengers last, so
/// that none is carried away from its place again. Groups are not placed: once all others stand, they follow their
/// members.
namespace zeb::scene {

/// Where an element stands: all that placing it changes. Moving its pivot alone changes both matrices and leaves
/// their product, which places the geometry.
struct Pose
{
    zeb::math::Matrix4 transform = zeb::math::Matrix4::createIdentity();
    /// Stands between the element's frame and its geometry.
    zeb::math::Matrix4 origin = zeb::math::Matrix4::createIdentity();

    /// Where it puts the geometry.
    zeb::math::Matrix4 getPlace() const { return transform * origin; }
    /// The same place of the geometry with another pivot.
    Pose withOrigin(const zeb::math::Matrix4& other) const;
    /// With all lengths multiplied.
    Pose scaled(double factor) const;

    bool operator==(const Pose& other) const { return transform == other.transform && origin == other.origin; }
    bool operator!=(const Pose& other) const { return !(*this == other); }
};

using Poses = std::map<zeb::util::ZPointer<SceneElement>, Pose, ByCreation>;

/// Where the element stands now.
Pose getPose(const SceneElement& element);
Poses getPoses(const SceneElement::List& elements);
/// The number of elements above it.
int getDepth(const SceneElement& element);

/// One move by the user, which listeners cannot refuse: every element hears transformStart() before the first one
/// moves, and transformFinish() after the last. With undo it is one step. Where all stand already, nothing happens.
void moveToPoses(const Poses& poses, bool withUndo);

/// This is no move by the user: there is no transformStart() and no transformFinish(), so no undo step and no detection
/// either.
void takePoses(const Poses& poses);

/// Calls takePoses() for a look at one of many stored poses. What the user had placed by hand comes back with undo, but
/// going on from one look to the next adds no further step. Nor does the first look when the elements stand in a stored
/// pose already; that is only asked where it matters.
void lookAtPoses(const Poses& poses, const std::function<bool()>& isStored);

/// To be called after elements were placed in other ways: all groups among and around them follow their members, inner
/// ones first.
void refitGroups(const SceneElement::List& placed);

/// One undo step for all that moves these elements, or what is below them, before the scope ends; none when they then
/// stand as before.
class UndoOfMoves
{
public:
    explicit UndoOfMoves(const SceneElement::List& elements);
    ~UndoOfMoves();
    UndoOfMoves(const UndoOfMoves&) = delete;
    UndoOfMoves& operator=(const UndoOfMoves&) = delete;

private:
    std::unique_ptr<SceneElement::SceneElementMemento> mp_Before;
};

} // namespace zeb::scene
