/*
 * Finds the faces of visible models that lie in a region given as a function, and narrows them to
 * the connected patches that chosen points mark. findFaces() tests the vertices of each model in
 * scene coordinates and then picks faces by their corners. filterFaces() changes such a result in
 * place: it hands a model's faces to a FaceRegions, finds the face for each point and puts back
 * the region around it. The indices refer to the loaded mesh, so its faces must stay as they are
 * between the two calls.
 */
#include "module_scene/model/facesearch.h"

#include "kernel/log/warn.h"
#include "mesh/geometry.h"
#include "module_scene/elements/cuts.h"
#include "module_scene/elements/selectedpoint.h"
#include "module_scene/model/scenevcgmodel.h"

#include <algorithm>
#include <limits>
#include <optional>

using zeb::log::warn;

namespace zeb::scene {

namespace {

std::vector<unsigned> findFacesOf(const SceneVCGModel& model,
                                  const std::function<bool(const zeb::math::Vector4&)>& contains)
{
    const CMeshO& mesh = model.getMeshModel()->m_Mesh;
    const SceneElement::Matrix transform = model.getCompleteTransformMatrix();
    const Cuts cuts(model);
    const auto isFound = [&](const vcg::Point3<double>& p) {
        // The fourth coordinate of 1 lets the translation in the matrix take effect.
        const zeb::math::Vector4 point = transform * zeb::math::Vector4(p[0], p[1], p[2], 1);
        return contains(point) && cuts.leave(point);
    };
    // Faces share vertices, so each vertex is tested once here and only looked up for the corners
    // below. Deleted ones count as outside.
    std::vector<bool> isInside(mesh.vert.size());
    for (std::size_t i = 0; i < mesh.vert.size(); ++i)
        isInside[i] = !mesh.vert[i].isDeleted() && isFound(mesh.vert[i].P());
    std::vector<unsigned> faces;
    for (std::size_t i = 0; i < mesh.face.size(); ++i) {
        const CFaceO& face = mesh.face[i];
        const auto hasInside = [&](int corner) { return isInside[mesh.vert.indexOf(face.V(corner))]; };
        // One corner inside is enough. A large face that crosses the region with all three corners
        // outside is not found.
        if (!face.isDeleted() && (hasInside(0) || hasInside(1) || hasInside(2)))
            faces.push_back(static_cast<unsigned>(i));
    }
    return faces;
}

/// The nearest face along one of the mesh's axes. Each ray begins a little behind the point, so that
/// rounding cannot take it past the face that the point lies on.
const CFaceO* findFaceNear(const CMeshO& mesh, const vcg::Point3<double>& point)
{
    // Taken from the diagonal of the box, so that it fits the size of the model: a diagonal of 200
    // gives 0.0002.
    const double step = 1e-6 * vcg::length(mesh.bbox.max - mesh.bbox.min);
    const CFaceO* nearest = nullptr;
    double nearestDistance = std::numeric_limits<double>::infinity();
    // Six rays in all, one each way along every axis.
    for (int axis = 0; axis < 3; ++axis)
        for (const double offset : {step, -step}) {
            vcg::Line3<double> ray{point, point};
            ray.origin[axis] -= offset;
            const CFaceO* face = nullptr;
            vcg::Point3<double> hit;
            double t = 0;
            // Hits of different rays are compared by their distance from the point itself, as each
            // t belongs to its own ray.
            if (zeb::mesh::nearestHit(mesh, {}, ray, face, hit, t) && vcg::length(hit - point) < nearestDistance) {
                nearest = face;
                nearestDistance = vcg::length(hit - point);
            }
        }
    return nearest;
}

std::optional<unsigned> findStartFace(const CMeshO& mesh, const SelectedPoint& point)
{
    const unsigned long index = point.getAssociatedFaceIndex();
    if (index < mesh.face.size())
        return unsigned(index);
    // Only NoFace leads on to the search. Any other index beyond the end, such as 500 in a mesh of
    // 400 faces, is reported and gives no face.
    if (index != SelectedPoint::NoFace) {
        warn("Index of face overflows size.");
        return std::nullopt;
    }
    // The rays are cast in the mesh's own coordinates, without the model's transform.
    const zeb::math::Vector4 local = point.getOriginalPoint();
    if (const CFaceO* const face = findFaceNear(mesh, {local[0], local[1], local[2]}))
        return unsigned(mesh.face.indexOf(face));
    warn("Could not find intersecting face.");
    return std::nullopt;
}

/// Some faces of a mesh, parted into regions that hang together; each is grown when first asked for.
class FaceRegions
{
public:
    /// The candidates ascend.
    FaceRegions(const CMeshO& mesh, std::vector<unsigned> candidates)
        : m_Mesh(mesh)
        , m_Candidates(std::move(candidates))
        , m_States(mesh.face.size(), Outside)
    {
        // The states cover the whole mesh, so a neighbour can be checked by its index without
        // searching the candidates.
        for (const unsigned face : m_Candidates)
            m_States[face] = Free;
    }

    /// In ascending order; nothing for a face that is no candidate.
    void appendRegionOf(unsigned face, std::vector<unsigned>& out)
    {
        // A Taken face belongs to a region grown earlier, which the search below finds again.
        // Regions never overlap, so at most one is appended.
        if (m_States[face] == Free)
            m_Regions.push_back(growFaceRegion(face));
        for (const std::vector<unsigned>& region : m_Regions)
            if (std::binary_search(region.begin(), region.end(), face))
                out.insert(out.end(), region.begin(), region.end());
    }

private:
    // Outside is no candidate, Free is in no region yet, Reached is in the region now being grown,
    // and Taken is in a finished one. A candidate only moves forward through these.
    enum State : unsigned char { Outside, Free, Reached, Taken };

    std::vector<unsigned> growFaceRegion(unsigned start)
    {
        m_States[start] = Reached;
        std::vector<unsigned> open{start};
        // Without face adjacency there is nothing to follow, and the region is the start face
        // alone.
        while (!open.empty() && m_Mesh.isEnabled(CMeshO::FaceFace)) {
            const CFaceO& face = m_Mesh.face[open.back()];
            open.pop_back();
            for (int edge = 0; edge < 3; ++edge) {
                const std::int64_t neighbour = m_Mesh.face.indexOf(face.neighbour(edge).face);
                if (neighbour >= 0 && m_States[neighbour] == Free) {
                    // Marked when it is pushed, not when it is popped, so that no face gets into
                    // the list twice.
                    m_States[neighbour] = Reached;
                    open.push_back(unsigned(neighbour));
                }
            }
        }
        std::vector<unsigned> region;
        // Collecting in the order of the candidates, not in that of the growth, keeps the region
        // ascending, as the binary search in appendRegionOf() needs it.
        for (const unsigned face : m_Candidates)
            if (m_States[face] == Reached) {
                m_States[face] = Taken;
                region.push_back(face);
            }
        return region;
    }

    // Only referred to, so the mesh has to outlive this object.
    const CMeshO& m_Mesh;
    const std::vector<unsigned> m_Candidates;
    std::vector<State> m_States;
    std::vector<std::vector<unsigned>> m_Regions;
};

} // namespace

FaceIndices findFaces(const SceneElement& root, const std::function<bool(const SceneVCGModel&)>& mayContain,
                      const std::function<bool(const zeb::math::Vector4&)>& contains)
{
    FaceIndices result;
    for (const auto& element : root.findAllChildsOfType(SceneVCGModel::TypeName, true)) {
        const auto& model = static_cast<const SceneVCGModel&>(*element);
        // The mesh is checked first, since findFacesOf() uses it without asking.
        if (!model.getMeshModel() || !model.isVisible() || !mayContain(model))
            continue;
        std::vector<unsigned> faces = findFacesOf(model, contains);
        if (!faces.empty())
            result[element] = std::move(faces);
    }
    return result;
}

void filterFaces(FaceIndices& faces, const std::list<zeb::util::ZPointer<SelectedPoint>>& points)
{
    if (points.empty())
        return;
    for (auto& [model, indices] : faces) {
        const CMeshO& mesh = static_cast<const SceneVCGModel&>(*model).getMeshModel()->m_Mesh;
        // The exchange hands the candidates over and leaves the list empty for the regions
        // appended below. A model without a usable point keeps its entry, with no faces in it.
        FaceRegions regions(mesh, std::exchange(indices, {}));
        for (const auto& point : points) {
            if (point->isElementDeleted() || point->getElement() != model.get())
                continue;
            if (const std::optional<unsigned> start = findStartFace(mesh, *point))
                regions.appendRegionOf(*start, indices);
        }
    }
}

} // namespace zeb::scene
