#pragma once

#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/search/contactprobe.h"

namespace zeb::trajectory {

/// Lets the models of groups give way to a blocked step, and brings them home again.
///
/// A member of the moving group is displaced within that group, so its displacement is kept in the group's axes
/// and turns with it. All others are kept in those of the scene.
class ProperMotion
{
public:
    enum Outcome { NoneGaveWay, StillBlocked, Freed };

    /// What is shown of the last step that was made.
    struct LastStep
    {
        ElementMatrixMap& matrices;
        DeltaMap& deltas;
        /// Where the mover stood.
        const Matrix4& transform;
        /// It goes on showing all models at home.
        bool isFirst;
    };

    /// Both must outlive it.
    ProperMotion(const WalkRequest& request, ContactProbe& probe);

    /// Displaces models until the mover is free at `transform`, or none can give way any more; they stay
    /// displaced either way. What did not free the step yet is shown in `last`, with the contacts that they have there,
    /// unless that step is the first or would then intersect. Leaves the probe at `transform`.
    ///
    /// A single displacement need only be free with the mover at `contact`, where the step is first blocked:
    /// clearing the whole step may take several.
    Outcome giveWay(const Matrix4& transform, const Matrix4& contact, const Vector4& direction, const LastStep& last);
    /// As far as the models are free, with the mover and the probe at `transform`. Whether any has moved.
    bool moveBack(const Matrix4& transform);

    /// From the first displacement until the last model is home.
    bool isUnderWay() const { return m_IsUnderWay; }
    /// In the scene's axes, with the mover at `transform`.
    DeltaMap getDeltas(const Matrix4& transform) const;

private:
    struct Member
    {
        zeb::util::ZPointer<zeb::scene::trajectory::SceneTrajectoryGroup> group;
        ElementHandle model;
        /// What the progress shows while it is asked to give way.
        QString text;
    };

    DeltaMap attempt(const Matrix4& transform, const Matrix4& contact, const Vector4& direction);
    Vector4 findDisplacement(const Member& member, const zeb::collision::ModelFaceMap& crossing,
                             const Matrix4& transform, const Vector4& direction) const;
    Vector4 findWayOut(const ElementHandle& model, const zeb::collision::FaceSet& faces,
                       const Vector4& direction) const;
    bool stepHome(const ElementHandle& model, Vector4& delta, const Matrix4& transform);
    bool tryToShift(const Member& member, const Vector4& shift, const Matrix4& transform, bool onlyOwnGroup);
    Matrix4 getAxes(const ElementHandle& model, const Matrix4& transform) const;

    const WalkRequest& m_Request;
    ContactProbe& m_Probe;
    /// Group by group.
    std::vector<Member> m_Members;
    DeltaMap m_Deltas;
    bool m_IsUnderWay = false;
};

} // namespace zeb::trajectory
