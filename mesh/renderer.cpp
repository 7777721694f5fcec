#include "mesh/renderer.h"

#include <QOpenGLContext>
#include <QOpenGLFunctions>

#include <cmath>
#include <cstddef>
#include <vector>

namespace zeb::mesh {

using scene::CFaceO;
using scene::CMeshO;
using scene::CVertexO;
using vcg::GLW;

namespace {

struct PackedNormal
{
    GLshort x = 0, y = 0, z = 0, unused = 0;
};

struct Vertex
{
    GLfloat position[3];
    PackedNormal normal;
    vcg::Color4b color;
};

// What a face shows where it does not share the normals or colours of its vertices.
struct Facet
{
    PackedNormal normal;
    vcg::Color4b color;
};

// Brought to unit length, because files may hold normals of any length and lighting expects unit ones.
PackedNormal packed(const vcg::Point3<double>& normal)
{
    const double length = std::sqrt(normal[0] * normal[0] + normal[1] * normal[1] + normal[2] * normal[2]);
    if (!(length > 0) || std::isinf(length))
        return {};
    auto component = [&](int axis) { return static_cast<GLshort>(normal[axis] / length * 32767); };
    return {component(0), component(1), component(2)};
}

constexpr GLuint nowhere = ~0u;

// The place of each vertex among the live ones.
std::vector<GLuint> placesOfLiveVertices(const CMeshO& mesh)
{
    std::vector<GLuint> places(mesh.vert.size(), nowhere);
    GLuint count = 0;
    for (std::size_t i = 0; i < places.size(); ++i)
        if (!mesh.vert[i].isDeleted())
            places[i] = count++;
    return places;
}

std::vector<Vertex> liveVertices(const CMeshO& mesh)
{
    std::vector<Vertex> vertices;
    vertices.reserve(mesh.vert.size());
    for (const CVertexO& v : mesh.vert) {
        if (v.isDeleted())
            continue;
        auto position = [&](int axis) { return static_cast<GLfloat>(v.P()[axis]); };
        vertices.push_back({{position(0), position(1), position(2)}, packed(v.N()), v.C()});
    }
    return vertices;
}

// All buffers are used through the one binding point of vertex data, whatever they hold.
template <class T>
GLuint uploaded(QOpenGLFunctions& gl, const std::vector<T>& data)
{
    GLuint buffer = 0;
    gl.glGenBuffers(1, &buffer);
    gl.glBindBuffer(GL_ARRAY_BUFFER, buffer);
    gl.glBufferData(GL_ARRAY_BUFFER, static_cast<qopengl_GLsizeiptr>(data.size() * sizeof(T)), data.data(),
                    GL_STATIC_DRAW);
    return buffer;
}

template <class T>
std::vector<T> downloaded(QOpenGLFunctions& gl, GLuint buffer, GLsizei count)
{
    using GetBufferSubData = void(QOPENGLF_APIENTRYP)(GLenum, qopengl_GLintptr, qopengl_GLsizeiptr, void*);
    static const auto glGetBufferSubData =
        reinterpret_cast<GetBufferSubData>(QOpenGLContext::currentContext()->getProcAddress("glGetBufferSubData"));

    std::vector<T> data(count);
    gl.glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glGetBufferSubData(GL_ARRAY_BUFFER, 0, static_cast<qopengl_GLsizeiptr>(data.size() * sizeof(T)), data.data());
    return data;
}

void useVertices(GLuint buffer, bool withColors, QOpenGLFunctions& gl)
{
    auto at = [](std::size_t offset) { return reinterpret_cast<const void*>(offset); };

    gl.glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glVertexPointer(3, GL_FLOAT, sizeof(Vertex), at(offsetof(Vertex, position)));
    glNormalPointer(GL_SHORT, sizeof(Vertex), at(offsetof(Vertex, normal)));
    glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(Vertex), at(offsetof(Vertex, color)));
    glEnableClientState(GL_VERTEX_ARRAY);
    glEnableClientState(GL_NORMAL_ARRAY);
    if (withColors)
        glEnableClientState(GL_COLOR_ARRAY);
    else
        glDisableClientState(GL_COLOR_ARRAY);
}

void drawBox(const vcg::Box3<double>& box)
{
    if (box.isEmpty())
        return;
    // Bit `axis` of a corner's number tells the side on which it lies; its normal points outwards for the lighting.
    auto drawCorner = [&](int corner) {
        double position[3], normal[3];
        for (int axis = 0; axis < 3; ++axis) {
            const bool isUpper = corner >> axis & 1;
            position[axis] = isUpper ? box.max[axis] : box.min[axis];
            normal[axis] = (isUpper ? 1 : -1) / std::sqrt(3.0);
        }
        glNormal3dv(normal);
        glVertex3dv(position);
    };
    glBegin(GL_LINES);
    for (int corner = 0; corner < 8; ++corner)
        for (int axis = 0; axis < 3; ++axis)
            if (!(corner >> axis & 1)) {
                drawCorner(corner);
                drawCorner(corner | 1 << axis);
            }
    glEnd();
}

// Saves and restores all state that the drawing of a mesh touches.
class StateScope
{
public:
    StateScope()
    {
        glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
        // The lighting bit holds the material, which follows the colour.
        glPushAttrib(GL_CURRENT_BIT | GL_LIGHTING_BIT | GL_POLYGON_BIT | GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    }
    ~StateScope()
    {
        glPopAttrib();
        glPopClientAttrib();
    }
    StateScope(const StateScope&) = delete;
    StateScope& operator=(const StateScope&) = delete;
};

} // namespace

// What a mesh looked like at one moment, for every draw mode.
//
// Vertices and triangles lie in buffers; smooth meshes are drawn straight from them. Where faces show a normal or a
// colour of their own, no two can share a vertex: then each corner gets a vertex record to itself, in one more buffer
// that is built when first needed.
class MeshRenderer::Picture
{
public:
    Picture(const CMeshO& mesh, QOpenGLFunctions& gl);
    void draw(GLW::DrawMode mode, GLW::ColorMode colors, QOpenGLFunctions& gl);
    void release(QOpenGLFunctions& gl);

private:
    struct Look
    {
        bool faceNormals, faceColors;
        bool operator==(const Look& other) const
        {
            return faceNormals == other.faceNormals && faceColors == other.faceColors;
        }
    };

    void addLiveFaces(const CMeshO& mesh, std::vector<GLuint>& corners);
    void drawPoints(GLW::ColorMode colors, QOpenGLFunctions& gl);
    void drawFaces(bool faceNormals, GLW::ColorMode colors, QOpenGLFunctions& gl);
    void drawOutlines(GLW::ColorMode colors, QOpenGLFunctions& gl);
    void drawDepth(QOpenGLFunctions& gl);
    void drawOutlinedFaces(GLW::ColorMode colors, QOpenGLFunctions& gl);
    void buildCorners(Look look, QOpenGLFunctions& gl);

    vcg::Box3<double> m_Box;
    std::vector<Facet> m_Facets;
    bool m_HasFaceColors;
    GLuint m_Vertices = 0, m_Triangles = 0;
    GLsizei m_VertexCount = 0, m_CornerCount = 0;
    GLuint m_Corners = 0; // 0 until a mode needs it
    Look m_CornerLook{};
};

MeshRenderer::Picture::Picture(const CMeshO& mesh, QOpenGLFunctions& gl)
    : m_Box(mesh.bbox)
    , m_HasFaceColors(mesh.isEnabled(CMeshO::FaceColor))
{
    const std::vector<Vertex> vertices = liveVertices(mesh);
    std::vector<GLuint> corners;
    addLiveFaces(mesh, corners);

    m_VertexCount = static_cast<GLsizei>(vertices.size());
    m_CornerCount = static_cast<GLsizei>(corners.size());
    m_Vertices = uploaded(gl, vertices);
    m_Triangles = uploaded(gl, corners);
    glFinish(); // other contexts of the share group may draw from the buffers next
}

void MeshRenderer::Picture::addLiveFaces(const CMeshO& mesh, std::vector<GLuint>& corners)
{
    const std::vector<GLuint> places = placesOfLiveVertices(mesh);
    auto placeOf = [&](const CVertexO* v) { return v ? places[mesh.vert.indexOf(v)] : nowhere; };

    corners.reserve(3 * mesh.face.size());
    m_Facets.reserve(mesh.face.size());
    for (std::size_t i = 0; i < mesh.face.size(); ++i) {
        const CFaceO& face = mesh.face[i];
        if (face.isDeleted())
            continue;
        const GLuint a = placeOf(face.V(0)), b = placeOf(face.V(1)), c = placeOf(face.V(2));
        if (a == nowhere || b == nowhere || c == nowhere)
            continue;
        corners.insert(corners.end(), {a, b, c});
        m_Facets.push_back({packed(face.N()), m_HasFaceColors ? mesh.faceColor(i) : vcg::Color4b()});
    }
}

void MeshRenderer::Picture::release(QOpenGLFunctions& gl)
{
    const GLuint buffers[] = {m_Vertices, m_Triangles, m_Corners};
    gl.glDeleteBuffers(3, buffers);
}

void MeshRenderer::Picture::draw(GLW::DrawMode mode, GLW::ColorMode colors, QOpenGLFunctions& gl)
{
    if (colors == GLW::ColorPerFace && !m_HasFaceColors)
        colors = GLW::ColorNone;

    switch (mode) {
    case GLW::DrawNone:
        return;
    case GLW::DrawBox:
        return drawBox(m_Box);
    case GLW::DrawPoints:
        return drawPoints(colors, gl);
    case GLW::DrawWire:
        return drawOutlines(colors, gl);
    case GLW::DrawHidden:
        drawDepth(gl);
        return drawOutlines(colors, gl);
    case GLW::DrawFlat:
        return drawFaces(true, colors, gl);
    case GLW::DrawSmooth:
        return drawFaces(false, colors, gl);
    case GLW::DrawFlatWire:
        return drawOutlinedFaces(colors, gl);
    }
}

void MeshRenderer::Picture::drawPoints(GLW::ColorMode colors, QOpenGLFunctions& gl)
{
    useVertices(m_Vertices, colors == GLW::ColorPerVertex, gl);
    glDrawArrays(GL_POINTS, 0, m_VertexCount);
}

void MeshRenderer::Picture::drawFaces(bool faceNormals, GLW::ColorMode colors, QOpenGLFunctions& gl)
{
    const Look look{faceNormals, colors == GLW::ColorPerFace};
    const bool withColors = look.faceColors || colors == GLW::ColorPerVertex;

    if (look.faceNormals || look.faceColors) {
        if (!m_Corners || !(look == m_CornerLook))
            buildCorners(look, gl);
        useVertices(m_Corners, withColors, gl);
        glDrawArrays(GL_TRIANGLES, 0, m_CornerCount);
        return;
    }
    useVertices(m_Vertices, withColors, gl);
    gl.glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_Triangles);
    glDrawElements(GL_TRIANGLES, m_CornerCount, GL_UNSIGNED_INT, nullptr);
}

void MeshRenderer::Picture::buildCorners(Look look, QOpenGLFunctions& gl)
{
    const std::vector<Vertex> vertices = downloaded<Vertex>(gl, m_Vertices, m_VertexCount);
    const std::vector<GLuint> triangles = downloaded<GLuint>(gl, m_Triangles, m_CornerCount);

    std::vector<Vertex> corners(triangles.size());
    for (std::size_t i = 0; i < corners.size(); ++i) {
        corners[i] = vertices[triangles[i]];
        if (look.faceNormals)
            corners[i].normal = m_Facets[i / 3].normal;
        if (look.faceColors)
            corners[i].color = m_Facets[i / 3].color;
    }
    gl.glDeleteBuffers(1, &m_Corners);
    m_Corners = uploaded(gl, corners);
    m_CornerLook = look;
    glFinish();
}

void MeshRenderer::Picture::drawOutlines(GLW::ColorMode colors, QOpenGLFunctions& gl)
{
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    drawFaces(false, colors, gl);
}

// Fills the depth buffer with the faces, a little behind their place, so that outlines on them stay visible.
void MeshRenderer::Picture::drawDepth(QOpenGLFunctions& gl)
{
    glPushAttrib(GL_COLOR_BUFFER_BIT | GL_POLYGON_BIT);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1, 1);
    drawFaces(false, GLW::ColorNone, gl);
    glPopAttrib();
    glStencilMask(0); // the caller's stencil has counted the faces already
}

// The outlines are dark and unlit: in the colour of the faces nobody would see them.
void MeshRenderer::Picture::drawOutlinedFaces(GLW::ColorMode colors, QOpenGLFunctions& gl)
{
    GLfloat color[4];
    glGetFloatv(GL_CURRENT_COLOR, color);

    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1, 1);
    drawFaces(true, colors, gl);

    glStencilMask(0); // the caller's stencil has counted the faces already
    glDisable(GL_LIGHTING);
    glColor4f(0.2f, 0.2f, 0.2f, color[3]);
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    drawFaces(false, GLW::ColorNone, gl);
}

MeshRenderer::MeshRenderer(CMeshO* mesh)
    : m_Mesh(mesh)
{
}

MeshRenderer::~MeshRenderer() = default;

void MeshRenderer::update()
{
    constexpr int usesArraysOrBuffers = 0x800 | 0x2000;
    if (m_Hints & usesArraysOrBuffers)
        invalidate();
}

QOpenGLFunctions& MeshRenderer::currentFunctions() const
{
    return m_Functions ? *m_Functions : *QOpenGLContext::currentContext()->functions();
}

void MeshRenderer::draw(GLW::DrawMode mode, GLW::ColorMode colors, GLW::TextureMode)
{
    QOpenGLFunctions& gl = currentFunctions();
    const StateScope state;

    if (!m_IsPictureCurrent)
        takePicture(gl);
    if (m_Picture)
        m_Picture->draw(mode, colors, gl);
}

void MeshRenderer::takePicture(QOpenGLFunctions& gl)
{
    dropPicture(gl);
    if (!m_Mesh)
        return;
    m_Picture = std::make_unique<Picture>(*m_Mesh, gl);
    m_IsPictureCurrent = true;
}

void MeshRenderer::dropPicture(QOpenGLFunctions& gl)
{
    if (m_Picture)
        m_Picture->release(gl);
    m_Picture.reset();
    m_IsPictureCurrent = false;
}

void MeshRenderer::releaseGL()
{
    dropPicture(currentFunctions());
}

} // namespace zeb::mesh
