#pragma once

#include "mesh/contact/shape.h"
#include "mesh/renderer.h"
#include "mesh/types.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace zeb::scene {

/// The mesh of one model with its renderer, and a second, "variable" mesh that may be shown in its
/// place for one picture, such as a simplified one.
///
/// Works without any OpenGL context until Render(). Any thread may call it, but for drawing.
class MeshModel : public vcg::tri::io::Mask
{
public:
    enum ModelType { LOADED_MESH = 0, VARIABLE_MESH = 1 };
    /// Optional data that has been built for the loaded mesh.
    enum DataMask {
        DATA_BORDER_FLAGS = 0x01,
        DATA_FACE_FACE = 0x02,
        DATA_WEDGE_COORDS = 0x04,
        DATA_FACE_COLOR = 0x08,
        DATA_FACE_MARK = 0x10,
        DATA_VERTEX_FACE = 0x20
    };

    MeshModel();
    virtual ~MeshModel();
    MeshModel(const MeshModel&) = delete;
    MeshModel& operator=(const MeshModel&) = delete;

    /// Switches on what a loader found in a file: a set of Mask bits.
    void Enable(int loadMask);
    /// Builds what the loaded mesh lacks of a set of DataMask bits.
    void updateDataMask(int bits);
    /// Has the data built again when next asked for.
    void clearDataMask(int bits) { m_DataMask &= ~bits; }

    /// Chooses the mesh to be shown.
    void toggleMesh(ModelType type);
    bool isOriginalMeshActive() const { return m_ActiveMesh == LOADED_MESH; }
    bool isVariableMeshActive() const { return m_ActiveMesh == VARIABLE_MESH; }
    /// Takes the mesh over.
    void replaceVariableMesh(CMeshO* mesh, bool deleteOld);
    /// Returns to the loaded mesh; the picture of the variable one stays on the screen.
    void deleteVariableRenderedMesh();

    /// False when there is no mesh to draw. Needs a current OpenGL context.
    bool Render(vcg::GLW::DrawMode mode, vcg::GLW::ColorMode colors, vcg::GLW::TextureMode textures);
    /// Marks the faces with the flag OverlaySelected. Needs a current OpenGL context.
    bool RenderSelectedFaces();
    /// Keeps the vertex colours of the shown mesh, and brings them back if it still has as many vertices.
    void storeVertexColor();
    void restoreVertexColor();
    /// Frees the renderer with its OpenGL objects. Any thread.
    void deleteTriMesh();

    /// The loaded mesh for the search for contacts, which must not begin before the mesh is complete.
    const zeb::mesh::contact::Shape& getContactShape() const { return m_ContactShape; }

    CMeshO m_Mesh;
    /// Guards the renderer and the variable mesh, and is held while the mesh is drawn.
    std::recursive_mutex m_MeshMutex;
    std::unique_ptr<zeb::mesh::MeshRenderer> mp_Renderer;
    /// The mesh is not complete yet: only its box is drawn.
    std::atomic<bool> m_Loading{true};
    /// Clear: nothing is drawn.
    std::atomic<bool> m_Drawable{true};
    /// A vcg::GLW::DrawMode.
    std::atomic<int> m_DrawMode{vcg::GLW::DrawNone};

private:
    std::unique_ptr<CMeshO> mp_VariableMesh;
    std::atomic<ModelType> m_ActiveMesh{LOADED_MESH};
    std::vector<vcg::Color4b> m_StoredColors;
    std::atomic<int> m_DataMask{0};
    const zeb::mesh::contact::Shape m_ContactShape{m_Mesh};
};

} // namespace zeb::scene
