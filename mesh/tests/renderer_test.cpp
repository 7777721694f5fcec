/*
 * Draws small meshes through MeshRenderer into 64 x 64 images and judges the pixels, by counting
 * lit ones in an area or by comparing two pictures. Canvas::show prepares a fresh target and a
 * known OpenGL state, runs a drawing callback and returns the image. Changes to a mesh, or to
 * which mesh is bound, are expected in the picture only after invalidate. Tests that draw end with
 * releaseGL while the canvas's context is still current, because the renderer's OpenGL objects
 * belong to it.
 */
#include "mesh/operations.h"
#include "mesh/renderer.h"
#include "mesh/tests/shapes.h"

#include <QImage>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>
#include <QOpenGLFunctions>

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <thread>

using namespace zeb::mesh;
using vcg::GLW;
using zeb::scene::CFaceO;
using zeb::scene::CVertexO;

namespace {

/// An image of 64 x 64 pixels that shows x and y from -1 to 1, seen from +z, lit from the viewer's side.
class Canvas
{
public:
    // The surface is kept by reference and must outlive the canvas. A shared context has to be set
    // before create, which is when the sharing is set up.
    explicit Canvas(QOffscreenSurface& surface, QOpenGLContext* shared = nullptr)
        : m_Surface(surface)
    {
        m_Context.setShareContext(shared);
        m_Context.create();
        m_Context.makeCurrent(&m_Surface);
    }

    QOpenGLContext* context() { return &m_Context; }

    QImage show(const std::function<void()>& draw)
    {
        // Another canvas or a doneCurrent may have changed the current context since the last
        // call, and the framebuffer below needs this one.
        m_Context.makeCurrent(&m_Surface);
        QOpenGLFramebufferObject target(64, 64, QOpenGLFramebufferObject::CombinedDepthStencil);
        target.bind();
        glViewport(0, 0, 64, 64);
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glMatrixMode(GL_PROJECTION);
        glLoadIdentity();
        // With this range a greater z is nearer to the viewer. Column = (x + 1) * 32 and row = (1
        // - y) * 32, so x = -0.9 falls at 3.2 and y = 0.8 at 6.4.
        glOrtho(-1, 1, -1, 1, -1, 1);
        glMatrixMode(GL_MODELVIEW);
        glEnable(GL_DEPTH_TEST);
        glEnable(GL_LIGHTING);
        glEnable(GL_LIGHT0);
        // Lets glColor set the material; without it lighting would ignore the colours. Light 0
        // shines along the z axis by default, so no position is set.
        glEnable(GL_COLOR_MATERIAL);
        glColor4f(1, 0.5f, 0.25f, 1);
        draw();
        // RGB32 drops alpha, so comparing two images compares colours alone.
        return target.toImage().convertToFormat(QImage::Format_RGB32);
    }

    QImage show(MeshRenderer& renderer, GLW::DrawMode mode = GLW::DrawSmooth, GLW::ColorMode colors = GLW::ColorNone)
    {
        return show([&] { renderer.draw(mode, colors, GLW::TextureNone); });
    }

private:
    QOffscreenSurface& m_Surface;
    QOpenGLContext m_Context;
};

// Holds the surface as a member, so that it outlives the Canvas that a test makes in its body.
class MeshRendererTest : public testing::Test
{
protected:
    void SetUp() override { m_Surface.create(); }

    QOffscreenSurface m_Surface;
};

// Adds the normals that lighting needs and the bounding box to the bare points and faces. The mesh
// sits on the heap, so a test can destroy it before its renderer.
std::unique_ptr<CMeshO> meshOf(const std::vector<shapes::Point>& points, const std::vector<shapes::Triangle>& triangles)
{
    auto mesh = std::make_unique<CMeshO>(shapes::mesh(points, triangles));
    updateNormals(*mesh, Normals::All);
    updateBox(*mesh);
    return mesh;
}

// Counter-clockwise seen from +z. It spans columns 3.2 to 28.8 and rows 6.4 to 57.6, about 655
// pixels, so the tests' limit of 300 leaves ample room.
std::unique_ptr<CMeshO> leftTriangle()
{
    return meshOf({{-0.9, -0.8, 0}, {-0.1, -0.8, 0}, {-0.5, 0.8, 0}}, {{0, 1, 2}});
}

std::unique_ptr<CMeshO> rightTriangle()
{
    return meshOf({{0.1, -0.8, 0}, {0.9, -0.8, 0}, {0.5, 0.8, 0}}, {{0, 1, 2}});
}

/// A wavy sheet in many colours.
std::unique_ptr<CMeshO> sheet()
{
    // 36 vertices and 50 faces, few enough for the colour formulas below to stay within a byte: 35
    // * 7 = 245 and 255 - 49 * 4 = 59.
    constexpr int n = 6;
    std::vector<shapes::Point> points;
    std::vector<shapes::Triangle> triangles;
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i) {
            points.push_back({i * 0.3 - 0.77, j * 0.3 - 0.73, 0.3 * std::sin(2.0 * i) * std::cos(1.5 * j)});
            const int a = j * n + i;
            if (i + 1 < n && j + 1 < n)
                triangles.insert(triangles.end(), {{a, a + 1, a + n}, {a + 1, a + n + 1, a + n}});
        }
    auto mesh = meshOf(points, triangles);
    mesh->enable(CMeshO::FaceColor);
    for (std::size_t i = 0; i < mesh->vert.size(); ++i)
        mesh->vert[i].C() = {std::uint8_t(i * 7), 200, std::uint8_t(255 - i * 5), 255};
    for (std::size_t i = 0; i < mesh->face.size(); ++i)
        mesh->faceColor(i) = {std::uint8_t(255 - i * 4), std::uint8_t(i * 5), 100, 255};
    return mesh;
}

/// The picture that the mesh must give, drawn face by face from its own doubles.
void drawPlainly(const CMeshO& mesh, bool faceNormals, GLW::ColorMode colors)
{
    // Without a colour mode no glColor is called, and the colour set by Canvas::show applies to
    // the whole mesh.
    glBegin(GL_TRIANGLES);
    for (std::size_t i = 0; i < mesh.face.size(); ++i)
        for (int corner = 0; corner < 3; ++corner) {
            const CVertexO& vertex = *mesh.face[i].V(corner);
            // Reads four bytes starting at r, so the colour's components must lie in memory as r,
            // g, b, a.
            if (colors == GLW::ColorPerVertex)
                glColor4ubv(&vertex.C().r);
            if (colors == GLW::ColorPerFace)
                glColor4ubv(&mesh.faceColor(i).r);
            // Giving the face's normal to all three corners makes the lighting flat without a
            // change of the shade model. Normal and colour must come before glVertex, which takes
            // over the current values.
            glNormal3dv(faceNormals ? mesh.face[i].N().v : vertex.N().v);
            glVertex3dv(vertex.P().v);
        }
    glEnd();
}

/// The largest difference of a colour value between two images.
int difference(const QImage& a, const QImage& b)
{
    // Both images must have the same size, as the loops take theirs from the first. The result is
    // 0 for equal colours and at most 255.
    int largest = 0;
    for (int y = 0; y < a.height(); ++y)
        for (int x = 0; x < a.width(); ++x) {
            const QRgb p = a.pixel(x, y), q = b.pixel(x, y);
            largest = std::max(
                {largest, std::abs(qRed(p) - qRed(q)), std::abs(qGreen(p) - qGreen(q)), std::abs(qBlue(p) - qBlue(q))});
        }
    return largest;
}

// Counts the pixels that are not black, the colour of the cleared background. The mask leaves out
// alpha, which is 255 even in the background. The area must lie within the image.
int litPixels(const QImage& image, const QRect& area)
{
    int lit = 0;
    for (int y = area.top(); y <= area.bottom(); ++y)
        for (int x = area.left(); x <= area.right(); ++x)
            lit += (image.pixel(x, y) & 0xffffff) != 0;
    return lit;
}

// The halves meet at column 32, which is x = 0, so the left and the right triangle each stay in
// their own half.
const QRect all(0, 0, 64, 64), leftHalf(0, 0, 32, 64), rightHalf(32, 0, 32, 64);
// Modes that must light at least one pixel; values outside them, such as 0 and 8, are tested to
// draw nothing.
const GLW::DrawMode visibleModes[] = {GLW::DrawBox,  GLW::DrawPoints, GLW::DrawWire,    GLW::DrawHidden,
                                      GLW::DrawFlat, GLW::DrawSmooth, GLW::DrawFlatWire};

TEST_F(MeshRendererTest, KeepsItsPictureUntilItIsInvalidated)
{
    Canvas canvas(m_Surface);
    auto first = leftTriangle(), second = rightTriangle();
    first->vert[0].C() = {0, 255, 0, 255};
    MeshRenderer renderer(first.get());
    const QImage picture = canvas.show(renderer);
    ASSERT_GT(litPixels(picture, leftHalf), 300);

    // Binding alone must not change the picture, and with the first mesh destroyed the renderer
    // can only draw from data of its own.
    renderer.bind(second.get());
    first.reset();
    EXPECT_EQ(canvas.show(renderer), picture);
    // These modes and vertex colours were not drawn while the first mesh lived, so the first draw
    // must already have taken what they need.
    for (GLW::DrawMode mode : visibleModes) {
        const QImage colored = canvas.show(renderer, mode, GLW::ColorPerVertex);
        EXPECT_GT(litPixels(colored, leftHalf), 0) << mode;
        EXPECT_EQ(litPixels(colored, rightHalf), 0) << mode;
    }

    renderer.invalidate();
    EXPECT_EQ(litPixels(canvas.show(renderer), leftHalf), 0);
    EXPECT_GT(litPixels(canvas.show(renderer), rightHalf), 300);

    // Unbinding follows the same rule: the right triangle stays until invalidate, and then nothing
    // is left to draw.
    renderer.bind(nullptr);
    EXPECT_GT(litPixels(canvas.show(renderer), rightHalf), 300);
    renderer.invalidate();
    EXPECT_EQ(litPixels(canvas.show(renderer), all), 0);
    renderer.releaseGL();
}

TEST_F(MeshRendererTest, DrawsTheSameInAContextOfAnotherThread)
{
    Canvas canvas(m_Surface);
    const auto mesh = sheet();
    MeshRenderer renderer(mesh.get());
    const QImage smooth = canvas.show(renderer);
    const QImage flat = canvas.show(renderer, GLW::DrawFlat, GLW::ColorPerFace);
    // Some platforms can't share with a context that is current, least of all in another thread,
    // so it is let go before the second canvas is created.
    canvas.context()->doneCurrent();

    // Qt wants an offscreen surface created in the GUI thread, so this happens before the thread
    // starts.
    QOffscreenSurface surface;
    surface.create();
    // The immediate join keeps the captured locals alive and ends the second context before the
    // first becomes current again.
    std::thread([&] {
        Canvas other(surface, canvas.context());
        EXPECT_EQ(other.show(renderer), smooth);
        EXPECT_EQ(other.show(renderer, GLW::DrawFlat, GLW::ColorPerFace), flat);
    }).join();

    // The thread has left this context current nowhere, and releaseGL has to run in one that
    // shares the buffers.
    canvas.context()->makeCurrent(&m_Surface);
    renderer.releaseGL();
    EXPECT_EQ(canvas.show(renderer), smooth) << "a released renderer takes a new picture";
    renderer.releaseGL();
}

TEST_F(MeshRendererTest, ShowsNormalsAndColorsOfFacesOrVertices)
{
    Canvas canvas(m_Surface);
    const auto mesh = sheet();
    MeshRenderer renderer(mesh.get());
    for (GLW::DrawMode mode : {GLW::DrawFlat, GLW::DrawSmooth})
        for (GLW::ColorMode colors : {GLW::ColorNone, GLW::ColorPerFace, GLW::ColorPerVertex}) {
            const QImage expected = canvas.show([&] { drawPlainly(*mesh, mode == GLW::DrawFlat, colors); });
            // The sheet covers about 48 x 48 = 2,304 pixels. The limit makes sure that two empty
            // images can't pass as equal.
            ASSERT_GT(litPixels(expected, all), 1000);
            // One step of 255 is allowed for rounding, since the two ways of drawing need not
            // calculate with the same precision.
            EXPECT_LE(difference(canvas.show(renderer, mode, colors), expected), 1) << mode << " " << colors;
        }

    // With no face colours in the mesh, ColorPerFace must fall back to the current colour, just
    // like ColorNone.
    mesh->disable(CMeshO::FaceColor);
    renderer.invalidate();
    EXPECT_EQ(canvas.show(renderer, GLW::DrawFlat, GLW::ColorPerFace), canvas.show(renderer, GLW::DrawFlat));
    renderer.releaseGL();
}

TEST_F(MeshRendererTest, DrawsPointsBoxesAndOutlines)
{
    Canvas canvas(m_Surface);
    // A square before a smaller one, both cut along the rising diagonal.
    const auto mesh = meshOf({{-0.8, -0.8, 0.5},
                              {0.8, -0.8, 0.5},
                              {0.8, 0.8, 0.5},
                              {-0.8, 0.8, 0.5},
                              {-0.4, -0.4, -0.5},
                              {0.4, -0.4, -0.5},
                              {0.4, 0.4, -0.5},
                              {-0.4, 0.4, -0.5}},
                             {{0, 1, 2}, {0, 2, 3}, {4, 5, 6}, {4, 6, 7}});
    MeshRenderer renderer(mesh.get());
    // The large square spans 6.4 to 57.6 in columns and rows, the small one 19.2 to 44.8. So front
    // holds the large right edge, behind the small lower right corner, and inside no edge at all.
    // Both diagonals run through the centre.
    const QRect diagonal(31, 31, 2, 2), behind(40, 42, 8, 5), front(50, 30, 10, 4), inside(35, 36, 8, 4);

    for (int mode : {-1, 0, 8})
        EXPECT_EQ(litPixels(canvas.show(renderer, GLW::DrawMode(mode)), all), 0) << mode;
    // One pixel for each of the eight vertices; the large square has no filled faces here that
    // could hide the small one.
    EXPECT_EQ(litPixels(canvas.show(renderer, GLW::DrawPoints), all), 8);

    // Seen from the front, the edges of the box fall on the outline of the large square, leaving
    // the middle empty.
    const QImage box = canvas.show(renderer, GLW::DrawBox);
    EXPECT_GT(litPixels(box, front), 0);
    EXPECT_EQ(litPixels(box, diagonal | behind), 0);

    const QImage wire = canvas.show(renderer, GLW::DrawWire);
    EXPECT_GT(litPixels(wire, front), 0);
    EXPECT_GT(litPixels(wire, diagonal), 0);
    EXPECT_GT(litPixels(wire, behind), 0);
    EXPECT_EQ(litPixels(wire, inside), 0);

    // Unlike in the wire picture, the nearer square must now cover the edges of the smaller one.
    const QImage hidden = canvas.show(renderer, GLW::DrawHidden);
    EXPECT_GT(litPixels(hidden, front), 0);
    EXPECT_GT(litPixels(hidden, diagonal), 0);
    EXPECT_EQ(litPixels(hidden, behind), 0);

    const QImage flat = canvas.show(renderer, GLW::DrawFlat), outlined = canvas.show(renderer, GLW::DrawFlatWire);
    // Pixel (37, 37) lies within a face, where the outline must change nothing. The centre of (31,
    // 32) is x = y = -1/64, exactly on the diagonal.
    EXPECT_EQ(outlined.pixel(37, 37), flat.pixel(37, 37));
    EXPECT_NE(outlined.pixel(31, 32), flat.pixel(31, 32));
    renderer.releaseGL();
}

TEST_F(MeshRendererTest, LeavesOutDeletedElements)
{
    Canvas canvas(m_Surface);
    const auto mesh = leftTriangle();
    append(*mesh, *rightTriangle());
    // The appended triangle comes after the first one, so face 0 and vertices 0 to 2 are the left
    // triangle. Bit 0x1 marks an element as deleted.
    mesh->face[0].setFlags(0x1);
    for (int i = 0; i < 3; ++i)
        mesh->vert[i].setFlags(0x1);
    // DrawBox is among the modes below, so the box must be taken again without the deleted
    // vertices, or it would reach into the left half.
    updateBox(*mesh);
    MeshRenderer renderer(mesh.get());
    for (GLW::DrawMode mode : visibleModes) {
        const QImage picture = canvas.show(renderer, mode);
        EXPECT_EQ(litPixels(picture, leftHalf), 0) << mode;
        EXPECT_GT(litPixels(picture, rightHalf), 0) << mode;
    }
    renderer.releaseGL();
}

TEST_F(MeshRendererTest, FollowsTheCallersStateAndPutsItBack)
{
    Canvas canvas(m_Surface);
    const auto mesh = sheet();
    MeshRenderer renderer(mesh.get());
    // The whole check runs inside one callback, because the next show sets part of the state anew
    // and would hide what a draw left behind.
    canvas.show([&] {
        QOpenGLFunctions* gl = canvas.context()->functions();
        GLuint buffer;
        gl->glGenBuffers(1, &buffer);
        gl->glBindBuffer(GL_ARRAY_BUFFER, buffer);
        // An unusual polygon mode and a bound buffer of the caller's own show whether they are put
        // back rather than set to defaults.
        glPolygonMode(GL_FRONT_AND_BACK, GL_POINT);
        for (GLW::DrawMode mode : visibleModes)
            renderer.draw(mode, GLW::ColorPerVertex, GLW::TextureNone);

        // Drawing with vertex colours can change the current colour, and through GL_COLOR_MATERIAL
        // the material too. Both must be back at the values from Canvas::show, which floats hold
        // exactly.
        GLfloat color[4], material[4];
        glGetFloatv(GL_CURRENT_COLOR, color);
        glGetMaterialfv(GL_FRONT, GL_DIFFUSE, material);
        GLint bound, polygonMode[2], stencilMask;
        glGetIntegerv(GL_ARRAY_BUFFER_BINDING, &bound);
        glGetIntegerv(GL_POLYGON_MODE, polygonMode);
        glGetIntegerv(GL_STENCIL_WRITEMASK, &stencilMask);
        for (const GLfloat* found : {color, material}) {
            EXPECT_EQ(found[0], 1);
            EXPECT_EQ(found[1], 0.5f);
            EXPECT_EQ(found[2], 0.25f);
        }
        EXPECT_EQ(GLuint(bound), buffer);
        EXPECT_EQ(polygonMode[0], GL_POINT);
        EXPECT_NE(stencilMask, 0);
        EXPECT_FALSE(glIsEnabled(GL_VERTEX_ARRAY) || glIsEnabled(GL_COLOR_ARRAY));
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
        // Canvas::show doesn't set the polygon mode, so it must be filled again for the pictures
        // that follow.
        glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
        gl->glDeleteBuffers(1, &buffer);
    });

    const QImage filled = canvas.show(renderer);
    const QImage asLines = canvas.show([&] {
        glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
        renderer.draw(GLW::DrawSmooth, GLW::ColorNone, GLW::TextureNone);
        glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    });
    // Smooth drawing must keep the caller's line mode, and the edges alone light fewer pixels than
    // filled faces.
    EXPECT_LT(litPixels(asLines, all), litPixels(filled, all));
    renderer.releaseGL();
}

// None of these calls, nor the destructor, may need an OpenGL context. The test therefore uses no
// fixture and creates no surface.
TEST(MeshRendererWithoutContext, LivesAndDies)
{
    auto mesh = leftTriangle();
    MeshRenderer renderer(mesh.get());
    EXPECT_EQ(renderer.mesh(), mesh.get());
    EXPECT_EQ(renderer.functions(), nullptr);
    EXPECT_EQ(renderer.hints(), 0x1000);
    renderer.addHints(0x204);
    // Adding hints keeps those already set: 0x1000 with 0x204 gives 0x1204.
    EXPECT_EQ(renderer.hints(), 0x1204);
    renderer.invalidate();
    renderer.update();
    renderer.bind(nullptr);
    EXPECT_EQ(renderer.mesh(), nullptr);
}

} // namespace
