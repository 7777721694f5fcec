/*
 * Draws axes, grid and number labels from line arrays that are kept between frames. stepsFor()
 * turns the unit into a grid distance and the length it stands for, and labelsFor() picks the
 * labels that fit at the present text size. Lines puts both together and rebuilds only what a new
 * unit or zoom has made stale. The arrays are read straight from main memory while drawing.
 */
#include "module_scene/elements/scenecoordinatesystem.h"

#include "module_scene/gl/glscopes.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QObject>

#include <cmath>
#include <vector>

namespace zeb::scene {

namespace {

constexpr float Extent = 1000;
// From the middle of one character to the next, in the units of the strokes. Drawing and the test
// for room both use it, so they must agree on it.
constexpr float GlyphAdvance = 8;

struct Color
{
    // Signed bytes, which OpenGL reads with 127 as full brightness, so 64 is about half. The
    // padding brings a colour to four bytes and a vertex to 16.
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

/// Coloured lines as OpenGL takes them.
class LineArray
{
public:
    void clear() { m_Vertices.clear(); }
    void add(const Color& color, float x1, float y1, float z1, float x2, float y2, float z2)
    {
        m_Vertices.push_back({x1, y1, z1, color});
        m_Vertices.push_back({x2, y2, z2, color});
    }

    // Needs at least one vertex, since front() of an empty vector is undefined. The stride skips
    // from vertex to vertex because positions and colours lie interleaved. Pushing the client
    // state first keeps the enabled arrays from affecting later drawing.
    void draw() const
    {
        glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
        glEnableClientState(GL_VERTEX_ARRAY);
        glEnableClientState(GL_COLOR_ARRAY);
        glVertexPointer(3, GL_FLOAT, sizeof(Vertex), &m_Vertices.front().x);
        glColorPointer(3, GL_BYTE, sizeof(Vertex), &m_Vertices.front().color);
        glDrawArrays(GL_LINES, 0, m_Vertices.size());
        glPopClientAttrib();
    }

private:
    struct Vertex
    {
        float x, y, z;
        Color color;
    };

    std::vector<Vertex> m_Vertices;
};

/// The more a line tells, the later it comes: it covers the others.
void addGridAndAxes(LineArray& lines, float step)
{
    // The step must be positive, or the inner loop would not end. Index 0 is left out, as the axes
    // lie there. With a step of 10 the first pass draws the lines at 10 to 90, 110 to 190 and so
    // on, the second those at 100, 200 up to 1000, on both sides of zero.
    for (const bool tenths : {false, true}) {
        const Color& color = tenths ? TenthLineColor : LineColor;
        int index = 0;
        for (double distance = 0; distance <= Extent; distance += step, ++index)
            if (index > 0 && (index % 10 == 0) == tenths)
                for (const float position : {float(distance), float(-distance)}) {
                    lines.add(color, position, -Extent, 0, position, Extent, 0);
                    lines.add(color, -Extent, position, 0, Extent, position, 0);
                }
    }
    lines.add(AxisColors[2], 0, 0, -Extent, 0, 0, Extent);
    lines.add(AxisColors[1], 0, -Extent, 0, 0, Extent, 0);
    lines.add(AxisColors[0], -Extent, 0, 0, Extent, 0, 0);
}

/// Characters that are no digits leave a gap.
void addText(LineArray& lines, const Color& color, const QString& text, float x, float y, float scale)
{
    // Strokes reach down to -3 across and -5 upwards, so with the offsets 6 and 8 the text begins
    // 3 units clear of both axes.
    float column = 6;
    for (const QChar character : text) {
        if (character >= '0' && character <= '9')
            for (const Stroke& stroke : Digits[character.unicode() - '0'])
                for (std::size_t i = 1; i < stroke.size(); ++i) {
                    const auto [x1, y1] = stroke[i - 1];
                    const auto [x2, y2] = stroke[i];
                    lines.add(color, x + (column + x1) * scale, y + (8 + y1) * scale, 0, x + (column + x2) * scale,
                              y + (8 + y2) * scale, 0);
                }
        column += GlyphAdvance;
    }
}

} // namespace

/// The grid is made anew only when the unit has changed, the labels also after a zoom.
class SceneCoordinateSystem::Lines
{
public:
    void draw(double unit, float textScale)
    {
        const Steps steps = stepsFor(unit);
        // The members start at -1, which no positive unit or text scale equals, so the first call
        // builds both arrays. The new values are stored only after both tests, since the second
        // one still needs the old unit.
        if (unit != m_Unit) {
            m_Grid.clear();
            addGridAndAxes(m_Grid, steps.grid);
        }
        if (unit != m_Unit || textScale != m_TextScale) {
            m_Labels.clear();
            for (const auto& [position, text] : labelsFor(steps, textScale)) {
                addText(m_Labels, AxisColors[1], text, 0, position, textScale);
                addText(m_Labels, AxisColors[0], text, position, 0, textScale);
            }
        }
        m_Unit = unit;
        m_TextScale = textScale;

        m_Grid.draw();
        m_Labels.draw();
    }

private:
    double m_Unit = -1;
    float m_TextScale = -1;
    LineArray m_Grid;
    LineArray m_Labels;
};

const QString SceneCoordinateSystem::TypeName = "Coordinatesystem";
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

// Placed here, where Lines is complete, so that the unique_ptr can delete it.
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
    // Keeps the loops below finite: infinity would never fall under 100, and zero would never grow
    // to 1. The negated comparison also catches NaN, for which every ordering test is false.
    if (!std::isfinite(scale * 10) || !(unit > zeb::math::NumericTraits<double>::Epsilon))
        return steps;
    steps.grid = 10 * scale;
    const auto divide = [&steps](float divisor) {
        steps.grid /= divisor;
        steps.label /= divisor;
    };
    // Moves by factors of 100 so that the labels stay plain decimal numbers, and treats both
    // values alike so that label times unit remains the grid distance. A unit of 25.4 gives 254,
    // then 2.54 with label 0.1; a unit of 0.005 gives 0.05, then 5 with label 1000. The result
    // lies between 0.1 and 100.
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

std::vector<SceneCoordinateSystem::Label> SceneCoordinateSystem::labelsFor(const Steps& steps, float textScale)
{
    const double distance = 10 * steps.grid;
    for (const int stride : {1, 2, 5, 10, 20, 50, 100, 200, 500, 1000}) {
        // Room is counted in characters, and the 1 added below is the gap between texts. With a
        // grid of 10 and a text scale of 4, stride 1 has room for 3.125, too little for "100" and
        // its gap. Stride 2 has 6.25, enough even for "1000", so 0, 200 up to 1000 are labelled.
        const double room = stride * distance / (GlyphAdvance * textScale);
        std::vector<Label> labels;
        bool allFit = true;
        for (int i = 0; allFit && i * distance <= Extent; i += stride) {
            labels.push_back({float(i * distance), QString::number(10 * i * steps.label, 'g', 6)});
            allFit = labels.back().text.size() + 1 <= room;
        }
        if (allFit)
            return labels;
    }
    // Reached when no stride leaves enough room; the origin is still labelled.
    return {{0, "0"}};
}

void SceneCoordinateSystem::drawGL()
{
    // Labels keep their size on the screen.
    const ModelView& view = getModelView();
    // The length of the first column is the scaling of the x axis. Dividing by it cancels the
    // zoom: at zoom 2 the text scale is 0.2, and a digit 10 units high comes out as 4, as at any
    // other zoom.
    const double zoom = zeb::math::Vector3(view[0], view[1], view[2]).length();

    const AttributeScope state;
    usePlainColors();
    // Depth cannot order lines of one plane, and nothing is drawn before the root.
    if (!getParentSceneElement())
        glDepthFunc(GL_ALWAYS);
    mp_Lines->draw(m_Unit, 0.4 / zoom);
}

} // namespace zeb::scene
