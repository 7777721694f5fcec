#include "mesh/renderer.h"

#include "mesh/internals.h"

#include <QOpenGLContext>
#include <QOpenGLFunctions>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

namespace zeb::mesh {

using vcg::GLW;

namespace {

struct PackedNormal
{
    GLshort x = 0, y = 0, z = 0, unused = 0;
};

using Triangle = std::array<GLuint, 3>;

struct Vertex
{
    GLfloat position[3];
    PackedNormal normal;
    vcg::Color4b color;
};

/// What a face shows where it does not share the normals or colours of its vertices.
struct Facet
{
    PackedNormal normal;
    vcg::Color4b color;
};

/// Brought to unit length, because files may hold normals of any length and lighting expects unit ones.
PackedNormal packed(const vcg::Point3<double>& normal)
{
    const double length = vcg::length(normal);
    if (!(length > 0) || std::isinf(length))
        return {};
    const auto component = [&](int axis) { return GLshort(normal[axis] / length * 32767); };
    return {component(0), component(1), component(2)};
}

/// Many files hold an alpha of 0 that means nothing.
vcg::Color4b opaque(vcg::Color4b color)
{
    color.a = 255;
    return color;
}

Vertex pictureOf(const CVertexO& vertex)
{
    const vcg::Point3<GLfloat> position(vertex.P());
    return {{position[0], position[1], position[2]}, packed(vertex.N()), opaque(vertex.C())};
}

QOpenGLFunctions& gl()
{
    return *QOpenGLContext::currentContext()->functions();
}

/// All buffers are used through the one binding point of vertex data, whatever they hold.
template <class T>
GLuint uploaded(const memory::Scratch<T>& data)
{
    GLuint buffer = 0;
    gl().glGenBuffers(1, &buffer);
    gl().glBindBuffer(GL_ARRAY_BUFFER, buffer);
    gl().glBufferData(GL_ARRAY_BUFFER, qopengl_GLsizeiptr(data.size() * sizeof(T)), data.begin(), GL_STATIC_DRAW);
    return buffer;
}

template <class T>
memory::Scratch<T> downloaded(GLuint buffer, GLsizei count)
{
    using GetBufferSubData = void(QOPENGLF_APIENTRYP)(GLenum, qopengl_GLintptr, qopengl_GLsizeiptr, void*);
    static const auto glGetBufferSubData =
        reinterpret_cast<GetBufferSubData>(QOpenGLContext::currentContext()->getProcAddress("glGetBufferSubData"));

    memory::Scratch<T> data(count);
    gl().glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glGetBufferSubData(GL_ARRAY_BUFFER, 0, qopengl_GLsizeiptr(data.size() * sizeof(T)), data.begin());
    return data;
}

void useVertices(GLuint buffer, bool withColors)
{
    const auto at = [](std::size_t offset) { return reinterpret_cast<const void*>(offset); };

    gl().glBindBuffer(GL_ARRAY_BUFFER, buffer);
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
    const auto drawCorner = [&](int corner) {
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

/// Gives all that is drawn the alpha of the current colour. Only a texture can replace that of a colour array.
void keepCurrentAlpha()
{
    GLfloat color[4];
    glGetFloatv(GL_CURRENT_COLOR, color);
    if (color[3] == 1)
        return;
    glBindTexture(GL_TEXTURE_2D, 0);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_ALPHA, 1, 1, 0, GL_ALPHA, GL_FLOAT, &color[3]);
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_REPLACE);
    glEnable(GL_TEXTURE_2D);
}

/// Puts back all state that the drawing of a mesh changes.
class StateScope
{
public:
    StateScope()
    {
        glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
        // The lighting bit holds the material, which may follow the colour.
        glPushAttrib(GL_CURRENT_BIT | GL_LIGHTING_BIT | GL_POLYGON_BIT | GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT |
                     GL_TEXTURE_BIT);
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

/// What a mesh looked like at one moment, for every draw mode.
///
/// Smooth meshes are drawn straight from the buffers of vertices and triangles. Where faces show a normal or a colour
/// of their own, no two can share a vertex: then every corner gets a record to itself, in one more buffer that is built
/// when first needed.
class MeshRenderer::Picture
{
public:
    Picture(const CMeshO& mesh);
    void draw(GLW::DrawMode mode, GLW::ColorMode colors);
    void release();

private:
    struct Look
    {
        bool faceNormals, faceColors;
        bool operator==(const Look& o) const { return faceNormals == o.faceNormals && faceColors == o.faceColors; }
    };

    void drawPoints(GLW::ColorMode colors);
    void drawFaces(bool faceNormals, GLW::ColorMode colors);
    void drawOutlines(GLW::ColorMode colors);
    void drawHiddenLines(GLW::ColorMode colors);
    void drawOutlinedFaces(GLW::ColorMode colors);
    void buildCorners(Look look);

    vcg::Box3<double> m_Box;
    bool m_HasFaceColors;
    GLsizei m_VertexCount = 0, m_CornerCount = 0;
    GLuint m_Vertices = 0, m_Triangles = 0, m_Facets = 0;
    GLuint m_Corners = 0; // 0 until a mode needs it
    Look m_CornerLook{};
};

MeshRenderer::Picture::Picture(const CMeshO& mesh)
    : m_Box(mesh.bbox)
    , m_HasFaceColors(mesh.isEnabled(CMeshO::FaceColor))
{
    const parallel::Numbers shownVertices = liveVertices(mesh), shownFaces = facesWithLiveCorners(mesh);
    memory::Scratch<Vertex> vertices(shownVertices.size());
    parallel::forEach(vertices.size(), [&](std::size_t i) { vertices[i] = pictureOf(mesh.vert[shownVertices[i]]); });

    const parallel::Numbers places = parallel::placesIn(shownVertices, mesh.vert.size());
    memory::Scratch<Triangle> triangles(shownFaces.size());
    memory::Scratch<Facet> facets(shownFaces.size());
    parallel::forEach(triangles.size(), [&](std::size_t i) {
        const CFaceO& face = mesh.face[shownFaces[i]];
        for (int corner = 0; corner < 3; ++corner)
            triangles[i][corner] = places[mesh.vert.indexOf(face.V(corner))];
        facets[i] = {packed(face.N()), m_HasFaceColors ? opaque(mesh.faceColor(shownFaces[i])) : vcg::Color4b()};
    });

    m_VertexCount = GLsizei(vertices.size());
    m_CornerCount = GLsizei(3 * triangles.size());
    m_Vertices = uploaded(vertices);
    m_Triangles = uploaded(triangles);
    m_Facets = uploaded(facets);
    glFinish(); // the next to draw may be another context of the share group
}

void MeshRenderer::Picture::release()
{
    const GLuint buffers[] = {m_Vertices, m_Triangles, m_Facets, m_Corners};
    gl().glDeleteBuffers(4, buffers);
}

void MeshRenderer::Picture::draw(GLW::DrawMode mode, GLW::ColorMode colors)
{
    if (colors == GLW::ColorPerFace && !m_HasFaceColors)
        colors = GLW::ColorNone;
    if (colors != GLW::ColorNone)
        keepCurrentAlpha();

    switch (mode) {
    case GLW::DrawNone:
        return;
    case GLW::DrawBox:
        return drawBox(m_Box);
    case GLW::DrawPoints:
        return drawPoints(colors);
    case GLW::DrawWire:
        return drawOutlines(colors);
    case GLW::DrawHidden:
        return drawHiddenLines(colors);
    case GLW::DrawFlat:
        return drawFaces(true, colors);
    case GLW::DrawSmooth:
        return drawFaces(false, colors);
    case GLW::DrawFlatWire:
        return drawOutlinedFaces(colors);
    }
}

void MeshRenderer::Picture::drawPoints(GLW::ColorMode colors)
{
    useVertices(m_Vertices, colors == GLW::ColorPerVertex);
    glDrawArrays(GL_POINTS, 0, m_VertexCount);
}

void MeshRenderer::Picture::drawFaces(bool faceNormals, GLW::ColorMode colors)
{
    const Look look{faceNormals, colors == GLW::ColorPerFace};
    const bool withColors = look.faceColors || colors == GLW::ColorPerVertex;
    if (!look.faceNormals && !look.faceColors) {
        useVertices(m_Vertices, withColors);
        gl().glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_Triangles);
        glDrawElements(GL_TRIANGLES, m_CornerCount, GL_UNSIGNED_INT, nullptr);
        return;
    }
    if (!m_Corners || !(look == m_CornerLook))
        buildCorners(look);
    useVertices(m_Corners, withColors);
    glDrawArrays(GL_TRIANGLES, 0, m_CornerCount);
}

void MeshRenderer::Picture::buildCorners(Look look)
{
    const auto vertices = downloaded<Vertex>(m_Vertices, m_VertexCount);
    const auto triangles = downloaded<Triangle>(m_Triangles, m_CornerCount / 3);
    const auto facets = downloaded<Facet>(m_Facets, m_CornerCount / 3);

    memory::Scratch<Vertex> corners(m_CornerCount);
    parallel::forEach(corners.size(), [&](std::size_t i) {
        corners[i] = vertices[triangles[i / 3][i % 3]];
        if (look.faceNormals)
            corners[i].normal = facets[i / 3].normal;
        if (look.faceColors)
            corners[i].color = facets[i / 3].color;
    });
    gl().glDeleteBuffers(1, &m_Corners);
    m_Corners = uploaded(corners);
    m_CornerLook = look;
    glFinish();
}

void MeshRenderer::Picture::drawOutlines(GLW::ColorMode colors)
{
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    drawFaces(false, colors);
}

/// The faces fill the depth buffer alone, a little behind their place, so that outlines on them stay visible.
void MeshRenderer::Picture::drawHiddenLines(GLW::ColorMode colors)
{
    glPushAttrib(GL_COLOR_BUFFER_BIT | GL_POLYGON_BIT);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1, 1);
    drawFaces(false, GLW::ColorNone);
    glPopAttrib();

    glStencilMask(0); // a caller that counts faces has them already
    drawOutlines(colors);
}

/// The outlines are dark and unlit: in the colour of the faces they would not show.
void MeshRenderer::Picture::drawOutlinedFaces(GLW::ColorMode colors)
{
    GLfloat color[4];
    glGetFloatv(GL_CURRENT_COLOR, color);

    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1, 1);
    drawFaces(true, colors);

    glStencilMask(0);
    glDisable(GL_LIGHTING);
    glColor4f(0.2f, 0.2f, 0.2f, color[3]);
    drawOutlines(GLW::ColorNone);
}

MeshRenderer::MeshRenderer(CMeshO* mesh)
    : m_Mesh(mesh)
{
}

MeshRenderer::~MeshRenderer() = default;

void MeshRenderer::update()
{
    constexpr int UsesArraysOrBuffers = 0x800 | 0x2000;
    if (m_Hints & UsesArraysOrBuffers)
        invalidate();
}

void MeshRenderer::draw(GLW::DrawMode mode, GLW::ColorMode colors, GLW::TextureMode)
{
    const StateScope state;
    if (!m_IsPictureCurrent)
        takePicture();
    if (m_Picture)
        m_Picture->draw(mode, colors);
}

void MeshRenderer::takePicture()
{
    releaseGL();
    if (!m_Mesh)
        return;
    m_Picture = std::make_unique<Picture>(*m_Mesh);
    m_IsPictureCurrent = true;
}

void MeshRenderer::releaseGL()
{
    if (m_Picture)
        m_Picture->release();
    m_Picture.reset();
    m_IsPictureCurrent = false;
}

} // namespace zeb::mesh
