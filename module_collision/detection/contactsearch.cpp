/*
 * Turns a detection request into a list of placed bodies and a list of pairs to test, then answers
 * questions about them: whether the movers penetrate the rest, whether a sample touches, which
 * regions or faces are in contact. The constructor fills models and bodies as parallel lists,
 * moving ones first, and the pairs refer to both by index. Placing changes only matrices, so one
 * search can be asked again at many placements without forming the pairs anew.
 */
#include "module_collision/detection/contactsearch.h"

#include "kernel/log/warn.h"
#include "mesh/contact/triangles.h"
#include "module_collision/detection/calculategloballistgroups.h"
#include "module_collision/detection/placing.h"

using zeb::log::warn;

namespace contact = zeb::mesh::contact;

namespace zeb::collision {

ContactSearch::ContactSearch(const DetectionRequest& request, Scope scope)
    : m_Adjacency(request.adjacency)
    , m_Scope(scope)
{
    ElementSet seen;
    addModels(request.movingModels, request.matrices, seen);
    // What has been added so far moves, so this count is the border: indices below it are movers,
    // those from it on are at rest.
    m_MovingModels = m_Models.size();
    for (const auto& [unit, models] : request.byUnit)
        addModels(*models, request.matrices, seen);

    const auto areBound = [&](std::size_t first, std::size_t second) {
        return std::any_of(request.byUnit.begin(), request.byUnit.end(), [&](const auto& unit) {
            return unit.second->count(m_Models[first]) && unit.second->count(m_Models[second]);
        });
    };
    const bool testsAll = scope == AllUnits || request.testsAllUnits;
    // With movers 0 and 1 and resting models 2 and 3, the pairs are (0,2), (0,3), (1,2) and (1,3);
    // testing all adds (0,1) and (2,3), unless a unit holds both. A mover and a resting model are
    // paired even if they share a unit.
    for (std::size_t first = 0; first < m_Models.size(); ++first)
        for (std::size_t second = first + 1; second < m_Models.size(); ++second)
            if (isMoverAgainstRest({first, second}) || (testsAll && !areBound(first, second)))
                m_Arrangement.pairs.push_back({first, second});
    m_Arrangement.distance = request.distance;
}

void ContactSearch::addModels(const ElementSet& models, const ElementMatrixMap& matrices, ElementSet& seen)
{
    for (const ElementHandle& model : models) {
        const zeb::scene::MeshModel* mesh = findMeshModel(model.get());
        // A mover comes up again when its unit is added; the set keeps it from entering a second
        // time as a resting model. As the set is filled before the matrix is looked up, a model
        // without one is warned of once, however many units list it.
        if (!mesh || !seen.insert(model).second)
            continue;
        const auto matrix = matrices.find(model);
        if (matrix == matrices.end()) {
            warn("scene element not found in matrixmap: " + model->getName());
            continue;
        }
        m_Models.push_back(model);
        m_Arrangement.bodies.push_back({&mesh->getContactShape(), toContactMatrix(matrix->second)});
    }
}

void ContactSearch::place(const ElementMatrixMap& matrices)
{
    for (const auto& [model, matrix] : matrices)
        place(model.get(), matrix);
}

void ContactSearch::place(const zeb::scene::SceneElement* model, const zeb::math::Matrix4& matrix)
{
    // The index of a model is also that of its body, because addModels() extends both lists
    // together. A model that the constructor left out matches nothing and is passed over.
    for (std::size_t i = 0; i < m_Models.size(); ++i)
        if (m_Models[i].get() == model)
            m_Arrangement.bodies[i].matrix = toContactMatrix(matrix);
}

void ContactSearch::buildTrees() const
{
    for (const contact::Body& body : m_Arrangement.bodies)
        body.shape->tree();
}

bool ContactSearch::penetrates() const
{
    const auto& pairs = m_Arrangement.pairs;
    // The direct test is taken only if each pair has a mover first and a resting model second. One
    // pair of two movers or two resting models sends the search the long way. With no pairs at all
    // this is true.
    const bool doAllCount =
        std::all_of(pairs.begin(), pairs.end(), [this](const auto& pair) { return isMoverAgainstRest(pair); });
    return doAllCount ? contact::penetrates(m_Arrangement) : contactFacesIntersect();
}

bool ContactSearch::isMoverAgainstRest(const contact::Pair& pair) const
{
    return pair.first < m_MovingModels && pair.second >= m_MovingModels;
}

/// The long way to the verdict, for pairs that make contact faces but whose own intersection does not count.
bool ContactSearch::contactFacesIntersect() const
{
    const std::vector<contact::Regions> regions = contact::findRegions(m_Arrangement, m_Adjacency);
    // Faces are sorted by side, not by pair. With one moving model, body 0 fills the first list
    // and the others the second, so a contact between bodies 1 and 2 adds only resting faces. The
    // matrices bring the triangles into one common space first.
    contact::Triangles moving, resting;
    for (std::size_t i = 0; i < regions.size(); ++i) {
        const contact::Body& body = m_Arrangement.bodies[i];
        for (const contact::Region& region : regions[i])
            for (const std::uint32_t face : region.faces)
                (i < m_MovingModels ? moving : resting)
                    .push_back(contact::place(body.matrix, body.shape->mesh().face[face]));
    }
    return contact::anyIntersect(moving, resting);
}

bool ContactSearch::sampleTouches(int percent) const
{
    return contact::sampleTouches(m_Arrangement, percent);
}

ModelRegionsMap ContactSearch::findContacts() const
{
    const CalculateGlobalListGroups found(m_Arrangement, m_Adjacency);
    ModelRegionsMap contacts;
    for (std::size_t i = 0; i < m_Models.size(); ++i)
        if (std::vector<Region> regions = found.getRegions(i, m_Scope == MovingUnit); !regions.empty())
            contacts[m_Models[i].get()] = std::move(regions);
    return contacts;
}

ModelFaceMap ContactSearch::findContactFaces() const
{
    const CalculateGlobalListGroups found(m_Arrangement, m_Adjacency);
    ModelFaceMap all;
    for (std::size_t i = 0; i < m_Models.size(); ++i)
        if (FaceSet faces = found.getFaces(i); !faces.empty())
            all[m_Models[i].get()] = std::move(faces);
    return all;
}

ModelFaceMap ContactSearch::findCrossingFaces() const
{
    const std::vector<contact::Indices> crossing = contact::findCrossingFaces(m_Arrangement, m_MovingModels);
    ModelFaceMap all;
    for (std::size_t i = 0; i < m_Models.size(); ++i)
        for (const std::uint32_t face : crossing[i]) {
            // Reached only for a face that was found, so a model without crossing faces gets no
            // entry.
            FaceSet& faces = all[m_Models[i].get()];
            faces.insert(faces.end(), &m_Arrangement.bodies[i].shape->mesh().face[face]);
        }
    return all;
}

} // namespace zeb::collision
