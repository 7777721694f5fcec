#pragma once

#include "mesh/types.h"

#include <memory>

class QOpenGLFunctions;

namespace zeb::mesh {

/// Draws a triangle mesh with OpenGL, from a picture that it takes of the mesh and keeps.
///
/// The first draw() with a bound mesh takes the picture; from then on no mesh is looked at until invalidate(). So the
/// mesh may die and another one be bound while the first stays on the screen. After a change of a mesh that is shown,
/// call invalidate().
///
/// draw() and releaseGL() need a current OpenGL context, any one of the same share group; nothing else does.
class MeshRenderer
{
public:
    explicit MeshRenderer(scene::CMeshO* mesh);
    ~MeshRenderer(); // leaves the OpenGL objects to releaseGL()
    MeshRenderer(const MeshRenderer&) = delete;
    MeshRenderer& operator=(const MeshRenderer&) = delete;

    void bind(scene::CMeshO* mesh) { m_Mesh = mesh; } // null allowed; the picture stays
    scene::CMeshO* mesh() const { return m_Mesh; }

    /// Hints and functions are kept for their readers; they change neither picture nor drawing.
    int hints() const { return m_Hints; }
    void addHints(int bits) { m_Hints |= bits; }
    QOpenGLFunctions* functions() const { return m_Functions; } // null until set
    void setFunctions(QOpenGLFunctions* functions) { m_Functions = functions; }

    void invalidate() { m_IsPictureCurrent = false; }
    void update(); // invalidates when the hints tell of vertex arrays or buffers

    /// Lighting, material, blending, culling, clip planes, stencil, polygon mode and matrices of the caller take
    /// effect. The mesh's own colours get the alpha of the current colour. All state is left as it was.
    void draw(vcg::GLW::DrawMode mode, vcg::GLW::ColorMode colors, vcg::GLW::TextureMode textures);
    void releaseGL();

private:
    class Picture;

    void takePicture();

    scene::CMeshO* m_Mesh;
    int m_Hints = 0x1000;
    QOpenGLFunctions* m_Functions = nullptr;
    std::unique_ptr<Picture> m_Picture;
    bool m_IsPictureCurrent = false;
};

} // namespace zeb::mesh
