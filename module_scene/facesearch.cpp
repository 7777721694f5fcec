/*
 * Finds the faces of scene models that reach into a region, which the caller describes by a
 * function on points. Each vertex of a model is tested once and the answer kept, so faces that
 * share a corner only look it up.
 */
#include "module_scene/facesearch.h"

#include "module_scene/scenevcgmodel.h"

namespace zeb::scene {

namespace {

// Only corners count: a large face that has the region in its middle and all corners outside is
// not found.
std::vector<unsigned> findFacesOf(const SceneVCGModel& model,
                                  const std::function<bool(const zeb::math::Vector4&)>& contains)
{
    const CMeshO& mesh = model.getMeshModel()->m_Mesh;
    const SceneElement::Matrix transform = model.getCompleteTransformMatrix();
    std::vector<bool> isInside(mesh.vert.size());
    for (std::size_t i = 0; i < mesh.vert.size(); ++i) {
        const vcg::Point3<double>& p = mesh.vert[i].P();
        isInside[i] = !mesh.vert[i].isDeleted() && contains(transform * zeb::math::Vector4(p[0], p[1], p[2], 1));
    }
    std::vector<unsigned> faces;
    for (std::size_t i = 0; i < mesh.face.size(); ++i) {
        const CFaceO& face = mesh.face[i];
        const auto hasInside = [&](int corner) { return isInside[mesh.vert.indexOf(face.V(corner))]; };
        // Deleted faces still take up an index: if face 1 of 0 to 2 is deleted, the others are
        // reported as 0 and 2.
        if (!face.isDeleted() && (hasInside(0) || hasInside(1) || hasInside(2)))
            faces.push_back(static_cast<unsigned>(i));
    }
    return faces;
}

} // namespace

FaceIndices findFaces(const SceneElement& root, const std::function<bool(const SceneVCGModel&)>& mayContain,
                      const std::function<bool(const zeb::math::Vector4&)>& contains)
{
    FaceIndices result;
    for (const auto& element : root.findAllChildsOfType(SceneVCGModel::TypeName, true)) {
        const auto& model = static_cast<const SceneVCGModel&>(*element);
        // The mesh is tested first, so mayContain can rely on there being one.
        if (!model.getMeshModel() || !mayContain(model))
            continue;
        std::vector<unsigned> faces = findFacesOf(model, contains);
        if (!faces.empty())
            result[element] = std::move(faces);
    }
    return result;
}

} // namespace zeb::scene
