#pragma once

#include "module_collision/detection/contactsearch.h"
#include "module_collision/groups/collisiongroups.h"
#include "module_trajectory/search/movetest.h"
#include "module_trajectory/search/walk.h"

namespace zeb::trajectory {

/// Tries out placements for a walk. Only appendTimeStep() and replaceTimeStep() change anything outside.
///
/// When the walk is stopped meanwhile, an answer comes at once and means nothing: no place is free then, and no face
/// crosses another.
class ContactProbe
{
public:
    /// The request must outlive it.
    explicit ContactProbe(const WalkRequest& request);

    /// The placement that the questions below are about: the mover at this own transform, all else as it stands.
    void place(const Matrix4& transform);
    void place(ElementMatrixMap matrices);
    const ElementMatrixMap& getMatrices() const { return m_Matrices; }

    /// Whether the mover may stand there.
    bool isFree() const { return isFree(m_Search); }
    /// The same for one model of a group at another complete matrix, against the rest of its group or of the scene.
    bool isFreeAlone(const ElementHandle& group, const ElementHandle& model, const Matrix4& matrix, bool onlyOwnGroup);
    zeb::collision::ModelFaceMap findCrossingFaces() const;
    bool isMoving(const ElementHandle& model) const { return m_Detection.movingModels.count(model); }
    /// The moving ones first, then in the order of their units.
    const std::vector<ElementHandle>& getModels() const { return m_Search.getModels(); }
    /// The normal of a face of the model in the scene's axes; as long as the model's scale.
    Vector4 getNormal(const ElementHandle& model, const zeb::scene::CFaceO& face) const;

    /// Stores the contacts and tells the views. False, and no step, when a model has come or gone, or when stopped.
    bool appendTimeStep() const { return storeTimeStep(false); }
    /// The same in place of the last step.
    bool replaceTimeStep() const { return storeTimeStep(true); }

private:
    bool storeTimeStep(bool replacesLast) const;
    bool isFree(const zeb::collision::ContactSearch& search) const;
    zeb::collision::ContactSearch createSearchAlone(const ElementHandle& group, const ElementHandle& model,
                                                    bool onlyOwnGroup) const;

    const WalkRequest& m_Request;
    ElementMatrixMap m_Matrices;
    const zeb::collision::DetectionRequest m_Detection;
    const CollisionGroupsMap m_Groups;
    zeb::collision::ContactSearch m_Search;
    /// By model and `onlyOwnGroup`.
    std::map<std::pair<const zeb::scene::SceneElement*, bool>, zeb::collision::ContactSearch> m_SearchesAlone;
};

} // namespace zeb::trajectory
