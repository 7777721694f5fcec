#pragma once

#include "mesh/contact/search.h"
#include "module_collision/detection/detectionrequest.h"

namespace zeb::collision {

/// The search for the contacts of a request, at its placement or at any number of others. It fires no event,
/// takes no lock and draws no colour, and it keeps its models alive.
///
/// A path or a grid makes one, and for each placement calls place() and penetrates(), and only for a free one
/// findContacts(), whose result Handler::appendTimeStep() takes. A copy is cheap: give each thread its own.
class ContactSearch
{
public:
    enum Scope {
        /// The moving unit against every other one, or all when several have moved; contacts have distances.
        MovingUnit,
        /// Every unit against every other one; contacts have no distances.
        AllUnits
    };

    /// Leaves out what has no mesh and, with a warning, what has no matrix.
    explicit ContactSearch(const DetectionRequest& request, Scope scope = MovingUnit);

    /// Complete matrices. Models that are not named stay where they are.
    void place(const ElementMatrixMap& matrices);
    void place(const zeb::scene::SceneElement* model, const zeb::math::Matrix4& matrix);
    /// Builds now what the first contact would. Call it before searching on several threads.
    void buildTrees() const;

    /// The verdict: whether a contact face of the moving unit intersects a contact face of another one. It is
    /// what CollisionGroups::hasFaceCollision() would say about the time step, and much cheaper.
    bool penetrates() const;
    /// Whether a vertex of a sample of the moving models' vertices is in contact.
    bool sampleTouches(int percent) const;
    /// Has entries only for models in contact.
    ModelRegionsMap findContacts() const;
    /// The same faces, not parted into regions.
    ModelFaceMap findContactFaces() const;
    /// Only those, of both sides, that make penetrates() true. Much cheaper than all of them.
    ModelFaceMap findCrossingFaces() const;

    /// For callers that weigh regions before they keep any: the bodies are the models, in this order.
    const zeb::mesh::contact::Arrangement& getArrangement() const { return m_Arrangement; }
    const std::vector<ElementHandle>& getModels() const { return m_Models; }

private:
    void addModels(const ElementSet& models, const ElementMatrixMap& matrices, ElementSet& seen);
    bool isMoverAgainstRest(const zeb::mesh::contact::Pair& pair) const;
    bool contactFacesIntersect() const;

    /// The moving ones come first.
    std::vector<ElementHandle> m_Models;
    std::size_t m_MovingModels = 0;
    zeb::mesh::contact::Arrangement m_Arrangement;
    zeb::mesh::contact::Adjacency m_Adjacency;
    Scope m_Scope;
};

} // namespace zeb::collision
