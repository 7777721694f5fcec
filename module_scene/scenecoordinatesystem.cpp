/*
 * Draws three coloured axes, a square grid in the plane z = 0 and number labels along x and y, all
 * from one array of OpenGL lines. On each drawGL() the current matrix gives the zoom,
 * Lines::prepare() rebuilds the array if the unit or the text scale differs from the last call,
 * and Lines::draw() hands it to OpenGL. stepsFor() turns the unit into grid spacing and label
 * step, so lines and numbers rest on the same pair of values. prepare() has to run before draw(),
 * which takes the address of the first vertex.
 */
#include "module_scene/scenecoordinatesystem.h"

#include "module_scene/sceneelementfactory.h"

#include <QObject>

#include <GL/gl.h>

#include <cmath>
#include <vector>

namespace zeb::scene {

namespace {

constexpr float Extent = 1000;
constexpr float GlyphAdvance = 8;

// Signed bytes, passed as GL_BYTE: 127 is full brightness, so 64 comes out at about half. The
// padding fills the colour up to four bytes behind the three floats of a Vertex.
struct Color
{
    GLbyte r, g, b, padding = 0;
};
constexpr Color AxisColors[] = {{64, 16, 16}, {16, 64, 16}, {16, 16, 64}};
constexpr Color TenthLineColor = {17, 17, 17};
constexpr Color LineColor = {34, 34, 34};

using Stroke = std::vector<std::pair<float, float>>;

/// The strokes of the digits, about 6 wide and 10 high around the middle.
const std::vector<Stroke> Digits[10] = {
    {{{-3, 3}, {-1, 5}, {1, 5}, {3, 3}, {3, -3}, {1, -5}, {-1, -5}, {-3, -3}, {-3, 3}}},
    {{{-2, 1}, {2, 5}, {2, -5}}},
    {{{-3, 3}, {-1, 5}, {1, 5}, {3, 3}, {-3, -5}, {5, -5}}},
    {{{-3, 3}, {-1, 5}, {1, 5}, {3, 3}, {3, 1}, {1, 0}, {3, -1}, {3, -3}, {1, -5}, {-1, -5}, {-3, -3}}},
    {{{1, -5}, {1, 5}, {-3, -1}, {2, -1}}},
    {{{3, 5}, {-3, 5}, {-3, -1}, {-1, 1}, {1, 1}, {3, -1}, {3, -3}, {1, -5}, {-1, -5}, {-3, -3}}},
    {{{3, 3}, {1, 5}, {-1, 5}, {-3, 3}, {-3, -3}, {-1, -5}, {1, -5}, {3, -3}, {3, -1}, {1, 1}, {-1, 1}, {-3, -1}}},
    {{{-3, 5}, {3, 5}, {-2, -5}}, {{-1, 1}, {3, 1}}},
    {{{-1, 0},
      {1, 0},
      {3, 1},
      {3, 3},
      {1, 5},
      {-1, 5},
      {-3, 3},
      {-3, 1},
      {-1, 0},
      {-3, -1},
      {-3, -3},
      {-1, -5},
      {1, -5},
      {3, -3},
      {3, -1},
      {1, 0}}},
    {{{-3, -3}, {-1, -5}, {2, -5}, {3, -3}, {3, 3}, {1, 5}, {-1, 5}, {-3, 3}, {-3, 1}, {-1, -1}, {1, -1}, {3, 1}}},
};

} // namespace

/// All lines as OpenGL takes them; made anew only when the unit or the zoom has changed.
class SceneCoordinateSystem::Lines
{
public:
    void prepare(double unit, float textScale)
    {
        if (unit == m_Unit && textScale == m_TextScale)
            return;
        m_Unit = unit;
        m_TextScale = textScale;
        m_Vertices.clear();
        const Steps steps = stepsFor(unit);
        addAxes();
        addGrid(steps);
        // From this index on the array holds text, which draw() renders in a second call with
        // smoothing.
        m_LabelsBegin = m_Vertices.size();
        addLabels(steps);
    }

    void draw() const
    {
        // Keeps the pointers set below from outlasting this call; they lead into m_Vertices and go
        // stale when prepare() fills it anew.
        glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
        glEnableClientState(GL_VERTEX_ARRAY);
        glEnableClientState(GL_COLOR_ARRAY);
        glVertexPointer(3, GL_FLOAT, sizeof(Vertex), &m_Vertices.front().x);
        glColorPointer(3, GL_BYTE, sizeof(Vertex), &m_Vertices.front().color);
        glDrawArrays(GL_LINES, 0, m_LabelsBegin);
        // Stays on at the end of this method; the glPopAttrib() in drawGL() takes it back.
        glEnable(GL_LINE_SMOOTH);
        glDrawArrays(GL_LINES, m_LabelsBegin, m_Vertices.size() - m_LabelsBegin);
        glPopClientAttrib();
    }

private:
    struct Vertex
    {
        float x, y, z;
        Color color;
    };

    void addLine(const Color& color, float x1, float y1, float z1, float x2, float y2, float z2)
    {
        m_Vertices.push_back({x1, y1, z1, color});
        m_Vertices.push_back({x2, y2, z2, color});
    }

    void addAxes()
    {
        addLine(AxisColors[0], -Extent, 0, 0, Extent, 0, 0);
        addLine(AxisColors[1], 0, -Extent, 0, 0, Extent, 0);
        addLine(AxisColors[2], 0, 0, -Extent, 0, 0, Extent);
    }

    void addGrid(const Steps& steps)
    {
        int index = 0;
        for (double distance = 0; distance <= Extent; distance += steps.grid) {
            // With a spacing of 10 the lines at 0, 100, 200 and so on get TenthLineColor, and
            // addLabels() puts its numbers at the same places.
            const Color& color = index++ % 10 == 0 ? TenthLineColor : LineColor;
            for (const float position : {float(distance), float(-distance)}) {
                addLine(color, position, -Extent, 0, position, Extent, 0);
                addLine(color, -Extent, position, 0, Extent, position, 0);
            }
        }
    }

    void addLabels(const Steps& steps)
    {
        int count = 0;
        // Two labels are ten grid steps apart. For a unit of 25 the steps are 2.5 and 0.1, so the
        // label at position 25 has count 10 and reads 10 * 0.1 = 1.
        for (double position = 0; position <= Extent; position += 10 * steps.grid, count += 10) {
            const QString text = QString::number(count * steps.label, 'g', 6);
            addText(AxisColors[0], text, position, 0);
            addText(AxisColors[1], text, 0, position);
        }
    }

    /// Characters that are no digits leave a gap.
    void addText(const Color& color, const QString& text, float x, float y)
    {
        float column = 6;
        for (const QChar character : text) {
            // A stroke of n points becomes n - 1 separate lines, as GL_LINES takes vertices in
            // pairs: the digit 1 has three points and gives two lines. The scale applies only to
            // the offset within the text, so x and y stay an anchor in scene units.
            if (character >= '0' && character <= '9')
                for (const Stroke& stroke : Digits[character.unicode() - '0'])
                    for (std::size_t i = 1; i < stroke.size(); ++i)
                        addLine(color, x + (column + stroke[i - 1].first) * m_TextScale,
                                y + (8 + stroke[i - 1].second) * m_TextScale, 0,
                                x + (column + stroke[i].first) * m_TextScale, y + (8 + stroke[i].second) * m_TextScale,
                                0);
            column += GlyphAdvance;
        }
    }

    // The text scale is computed from a length and so is not negative; the first prepare()
    // therefore finds a difference and builds the lines.
    double m_Unit = -1;
    float m_TextScale = -1;
    std::vector<Vertex> m_Vertices;
    std::size_t m_LabelsBegin = 0;
};

const QString SceneCoordinateSystem::TypeName = "Coordinatesystem";
// Runs during static initialisation and reads TypeName, so it has to stay below it: the statics
// here are initialised in the order of their definitions.
const bool SceneCoordinateSystem::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, createElement);

SceneCoordinateSystem::SceneCoordinateSystem()
    : SceneElement(QObject::tr("Coordinatesystem"))
    , mp_Lines(new Lines)
{
    m_AParentNode = true;
    m_ViewOrientationEnabled = false;
    m_Transformable = false;
    m_Reparentable = false;
}

SceneCoordinateSystem::~SceneCoordinateSystem() = default;

SceneElement* SceneCoordinateSystem::createElement()
{
    return new SceneCoordinateSystem;
}

void SceneCoordinateSystem::initializeGL() {}

SceneCoordinateSystem::Steps SceneCoordinateSystem::stepsFor(double unit)
{
    Steps steps;
    const float scale = unit;
    // Zero, negative and NaN units, and those too large for the float arithmetic below, keep the
    // default steps. The negated comparison is what catches NaN.
    if (!std::isfinite(scale * 10) || !(unit > zeb::math::NumericTraits<double>::Epsilon))
        return steps;
    steps.grid = 10 * scale;
    const auto divide = [&steps](float divisor) {
        steps.grid /= divisor;
        steps.label /= divisor;
    };
    // Grid and label are divided by the same number, so their ratio remains the unit. A unit of 25
    // gives a grid of 250, then 2.5 with label 0.1; a unit of 0.005 gives 0.05, then 5 with label
    // 1000.
    if (steps.grid > 100)
        do
            divide(100);
        while (steps.grid >= 100);
    else if (steps.grid < 0.1f)
        do
            divide(0.01f);
        while (steps.grid < 1);
    return steps;
}

void SceneCoordinateSystem::drawGL()
{
    // Labels keep their size on the screen.
    double modelView[16];
    glGetDoublev(GL_MODELVIEW_MATRIX, modelView);
    // The first matrix column is the image of the x axis, so its length is the scale along x.
    // Dividing by it cancels the zoom: at zoom 2 the text scale is 0.2, and a digit 10 high
    // measures 10 * 0.2 * 2 = 4, the same as at zoom 1.
    const double zoom = zeb::math::Vector3(modelView[0], modelView[1], modelView[2]).length();

    glPushAttrib(GL_ALL_ATTRIB_BITS);
    glDisable(GL_LIGHTING);
    glEnable(GL_COLOR_MATERIAL);
    mp_Lines->prepare(m_Unit, 0.4 / zoom);
    mp_Lines->draw();
    glPopAttrib();
}

} // namespace zeb::scene
