/*
 * Keeps a loaded mesh and an optional variable one, and draws whichever the renderer is bound to.
 * The renderer works on a plain pointer, so methods that switch, replace or delete a mesh have to
 * rebind it in step. They hold the recursive m_MeshMutex throughout, as do drawing and
 * recolouring. updateDataMask() adds components to the loaded mesh alone. deleteTriMesh() comes
 * last, since it gives the renderer away and the methods that draw or switch use it unchecked.
 */
#include "module_scene/model/meshmodel.h"

#include "kernel/main/threads/workerdelegate.h"
#include "mesh/operations.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/sharedcontext.h"

#include <GL/gl.h>

#include <algorithm>

using vcg::GLW;
using zeb::mesh::MeshRenderer;

namespace zeb::scene {

namespace {

using MeshGuard = std::lock_guard<std::recursive_mutex>;

// DATA_BORDER_FLAGS is not among these: it has no component to enable, and updateDataMask()
// computes it separately.
constexpr std::pair<MeshModel::DataMask, CMeshO::Component> FaceComponents[] = {
    {MeshModel::DATA_FACE_FACE, CMeshO::FaceFace},       {MeshModel::DATA_VERTEX_FACE, CMeshO::VertexFace},
    {MeshModel::DATA_WEDGE_COORDS, CMeshO::WedgeCoords}, {MeshModel::DATA_FACE_COLOR, CMeshO::FaceColor},
    {MeshModel::DATA_FACE_MARK, CMeshO::FaceMark},
};

/// Draws in the place that the mesh's own transform gives it.
class PlacedMesh
{
public:
    explicit PlacedMesh(const CMeshO& mesh)
    {
        // m_Matrix is built before this body runs, so the scope is already open when the matrix is
        // multiplied, and it ends with this object.
        ModelView place;
        mesh.transform.toColumns(place.data());
        multiplyModelView(place);
    }

private:
    const MatrixScope m_Matrix;
};

} // namespace

MeshModel::MeshModel()
    : mp_Renderer(new MeshRenderer(&m_Mesh))
{
}

MeshModel::~MeshModel()
{
    deleteTriMesh();
}

void MeshModel::Enable(int loadMask)
{
    if (loadMask & IOM_WEDGECOORD)
        updateDataMask(DATA_WEDGE_COORDS);
    if (loadMask & IOM_FACECOLOR)
        updateDataMask(DATA_FACE_COLOR);
}

void MeshModel::updateDataMask(int bits)
{
    const MeshGuard guard(m_MeshMutex);
    // Only what is not yet there is worked on, so asking again for the same bits computes nothing.
    const int missing = bits & ~m_DataMask;
    int components = 0;
    for (const auto& [data, component] : FaceComponents)
        if (missing & data)
            components |= component;
    if (const int adjacency = components & (CMeshO::FaceFace | CMeshO::VertexFace))
        zeb::mesh::updateAdjacency(m_Mesh, adjacency);
    m_Mesh.enable(components);
    if (missing & DATA_BORDER_FLAGS)
        zeb::mesh::updateBorderFlags(m_Mesh);
    // Set after the work, so that an exception on the way leaves the bits missing and the next
    // call tries again.
    m_DataMask |= missing;
}

void MeshModel::toggleMesh(ModelType type)
{
    const MeshGuard guard(m_MeshMutex);
    if (type == LOADED_MESH || type == VARIABLE_MESH) {
        // Without a variable mesh this binds null, and Render() then returns false.
        mp_Renderer->bind(type == LOADED_MESH ? &m_Mesh : mp_VariableMesh.get());
        m_ActiveMesh = type;
    }
    mp_Renderer->invalidate();
}

void MeshModel::replaceVariableMesh(CMeshO* mesh, bool deleteOld)
{
    const MeshGuard guard(m_MeshMutex);
    // A renderer bound to the loaded mesh is left alone. Otherwise it has to move to the new mesh
    // before the old one can be destroyed below.
    if (mp_Renderer->mesh() == mp_VariableMesh.get()) {
        mp_Renderer->invalidate();
        mp_Renderer->bind(mesh);
    }
    // Without deleteOld the caller keeps the old mesh.
    if (!deleteOld || mesh == mp_VariableMesh.get())
        mp_VariableMesh.release();
    // Deletes the old mesh only if it was not released above. Passing the present mesh again
    // therefore does not destroy it.
    mp_VariableMesh.reset(mesh);
}

void MeshModel::deleteVariableRenderedMesh()
{
    const MeshGuard guard(m_MeshMutex);
    if (!mp_VariableMesh)
        return;
    // Bound away first, so that the renderer never points to a destroyed mesh.
    mp_Renderer->bind(&m_Mesh);
    m_ActiveMesh = LOADED_MESH;
    mp_VariableMesh.reset();
}

bool MeshModel::Render(GLW::DrawMode mode, GLW::ColorMode colors, GLW::TextureMode textures)
{
    const MeshGuard guard(m_MeshMutex);
    const CMeshO* const mesh = mp_Renderer->mesh();
    if (!mesh)
        return false;
    if (!mp_Renderer->functions())
        mp_Renderer->setFunctions(_GlobalGLFunctions());

    const PlacedMesh placed(*mesh);
    mp_Renderer->draw(mode, colors, textures);
    return true;
}

bool MeshModel::RenderSelectedFaces()
{
    const MeshGuard guard(m_MeshMutex);
    CMeshO* const mesh = mp_Renderer->mesh();
    if (!mesh)
        return false;
    // Covers the states changed below, such as the colour, the depth mask and the polygon offset.
    // A further change needs its group here, or it stays on after glPopAttrib().
    glPushAttrib(GL_COLOR_BUFFER_BIT | GL_ENABLE_BIT | GL_DEPTH_BUFFER_BIT | GL_LIGHTING_BIT | GL_CURRENT_BIT |
                 GL_POLYGON_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_LIGHTING);
    glDisable(GL_TEXTURE_2D);
    enableBlending();
    // The overlay is transparent and must not leave depth values that hide what is drawn later.
    glDepthMask(GL_FALSE);
    glColor4f(1, 0, 0, 0.3f);
    // Draws the overlay slightly nearer to the viewer, since at the same depth as the faces
    // themselves it would flicker.
    glPolygonOffset(-1, -1);
    {
        // Has to stand before glBegin(), as OpenGL allows no matrix changes between that and
        // glEnd().
        const PlacedMesh placed(*mesh);
        // Counted anew with each drawing, so the number is that of the last one.
        mesh->selectedFaces = 0;
        glBegin(GL_TRIANGLES);
        for (const CFaceO& face : mesh->face) {
            if (face.isDeleted() || !(face.flags() & FaceFlag::OverlaySelected))
                continue;
            for (int corner = 0; corner < 3; ++corner)
                glVertex3dv(face.V(corner)->P().v);
            ++mesh->selectedFaces;
        }
        glEnd();
    }
    glPopAttrib();
    return true;
}

void MeshModel::storeVertexColor()
{
    const MeshGuard guard(m_MeshMutex);
    // Filled with the colours of deleted vertices too, so that an index means the same vertex in
    // restoreVertexColor().
    m_StoredColors.clear();
    if (const CMeshO* const mesh = mp_Renderer->mesh())
        std::transform(mesh->vert.begin(), mesh->vert.end(), std::back_inserter(m_StoredColors),
                       [](const CVertexO& vertex) { return vertex.C(); });
}

void MeshModel::restoreVertexColor()
{
    const MeshGuard guard(m_MeshMutex);
    CMeshO* const mesh = mp_Renderer->mesh();
    // With another number of vertices the stored colours cannot be matched by index, and the mesh
    // keeps its own.
    if (!mesh || m_StoredColors.size() != mesh->vert.size())
        return;
    for (std::size_t i = 0; i < m_StoredColors.size(); ++i)
        mesh->vert[i].C() = m_StoredColors[i];
    mp_Renderer->invalidate();
}

// The task shares the renderer through a shared_ptr, which keeps the lambda copyable. It may run
// after this model and its mesh are gone, so releaseGL() must do without the mesh. A second call
// finds no renderer and does nothing.
void MeshModel::deleteTriMesh()
{
    if (!mp_Renderer)
        return;
    // The picture needs the mesh no longer, so no thread has to wait for the application thread.
    zeb::util::postToApplicationThread([renderer = std::shared_ptr<MeshRenderer>(std::move(mp_Renderer))] {
        const zeb::gui::SharedContext::LockHelper context(_GlobalContext(), true, true);
        // OpenGL calls need a current context; without one, releaseGL() is left out.
        if (context.isCurrent())
            renderer->releaseGL();
    });
}

} // namespace zeb::scene
