/*
 * Draws many round markers as textured squares that are turned towards the viewer. The constructor
 * works out the corner offsets from the current camera and sets the OpenGL state, add() collects
 * vertices, and draw() sends them off whenever the array is full and once more at the end.
 * createTexture() must have run before, or the squares have no disc to show.
 */
#include "module_indentation/elements/markerdrawing.h"

#include "module_scene/view/scenedrawer.h"

#include <QImage>
#include <QPainter>

#include <cmath>

namespace zeb::scene::indentation {

namespace {

/// So many vertices stay in the processor's cache until they are drawn.
constexpr std::size_t MostVertices = 1 << 14;

/// In the directions of the view's x and y axes.
constexpr int CornerSigns[4][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};

// 0 means not made yet; OpenGL does not give this name to a texture.
GLuint s_Texture = 0;

// Transparent outside the disc, and shaded from white to grey so that the vertex colour can tint
// it. Only greys will do: on little-endian machines the image has blue first in memory, while the
// upload announces red first, which makes no difference as long as the two are equal.
QImage paintDisc()
{
    QImage image(512, 512, QImage::Format_ARGB32_Premultiplied);
    image.fill(0);
    const double radius = image.width() / 2.0;
    QRadialGradient shading(radius, radius, radius);
    shading.setColorAt(0, Qt::white);
    shading.setColorAt(1, QColor(187, 187, 187));
    QPainter painter(&image);
    painter.setPen(Qt::NoPen);
    painter.setBrush(shading);
    painter.drawEllipse(image.rect());
    return image;
}

} // namespace

MarkerDrawing::MarkerDrawing(double radius)
{
    const SceneDrawer::Matrix& camera = *SceneDrawer::getCurrentTransform();
    // Some frames have the zoom in their camera, and markers grow with it anyway.
    const double scale = std::hypot(camera(0, 0), camera(0, 1), camera(0, 2));
    // The first two camera rows, divided by their scale, are the view's x and y axes in scene
    // directions. With a zoom of 2 the first row may be (2, 0, 0); a radius of 1 then gives 1 / 2
    // * 2 = 1 along x, so the zoom is not applied twice.
    for (int corner = 0; corner < 4; ++corner)
        for (int axis = 0; axis < 3; ++axis)
            m_Corners[corner][axis] = float(
                radius / scale * (CornerSigns[corner][0] * camera(0, axis) + CornerSigns[corner][1] * camera(1, axis)));
    m_Vertices.reserve(MostVertices);

    glDisable(GL_LIGHTING);
    glDisable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    // The colours of the disc are already multiplied by their alpha, so the source factor is one.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_TEXTURE_2D);
    glBindTexture(GL_TEXTURE_2D, s_Texture);
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
}

MarkerDrawing::~MarkerDrawing()
{
    // The members are destroyed after this body, so the state set by the constructor still holds
    // for the last markers.
    draw();
}

void MarkerDrawing::add(const zeb::math::Vector4& center, const Color& color)
{
    // The limit of 16384 is a multiple of four, so it is met exactly after 4096 markers and the
    // reserved memory never has to grow.
    if (m_Vertices.size() == MostVertices)
        draw();
    if (m_Vertices.empty())
        m_First = center;
    // Subtracted before narrowing to float: near 1000000 a float moves in steps of 0.0625, which
    // would make neighbouring markers jump.
    const zeb::math::Vector4 way = center - m_First;
    for (int corner = 0; corner < 4; ++corner) {
        const auto& offset = m_Corners[corner];
        m_Vertices.push_back({{float(CornerSigns[corner][0] > 0), float(CornerSigns[corner][1] > 0)},
                              {color[0], color[1], color[2], 255},
                              {float(way[0]) + offset[0], float(way[1]) + offset[1], float(way[2]) + offset[2]}});
    }
}

void MarkerDrawing::draw()
{
    if (m_Vertices.empty())
        return;
    const MatrixScope matrix;
    // Adds back the centre that add() has subtracted from every vertex.
    moveTo(m_First);
    glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
    glInterleavedArrays(GL_T2F_C4UB_V3F, sizeof(Vertex), m_Vertices.data());
    glDrawArrays(GL_QUADS, 0, GLsizei(m_Vertices.size()));
    glPopClientAttrib();
    // Emptying the array also makes the next add() choose a new reference centre; the memory is
    // kept.
    m_Vertices.clear();
}

void MarkerDrawing::createTexture()
{
    if (s_Texture != 0)
        return;
    const AttributeScope state(GL_TEXTURE_BIT);
    const QImage disc = paintDisc();
    glGenTextures(1, &s_Texture);
    glBindTexture(GL_TEXTURE_2D, s_Texture);
    // Most markers are a few pixels wide.
    glTexParameteri(GL_TEXTURE_2D, GL_GENERATE_MIPMAP, GL_TRUE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Comes after the mipmap setting, because it is this upload that makes OpenGL build the
    // smaller levels.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, disc.width(), disc.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 disc.constBits());
}

} // namespace zeb::scene::indentation
