/*
 * Draws a polyline over the surface of its reference element and keeps it in projects. A line is
 * either built complete from points and length, or made empty by createElement() and then filled
 * by loadFrom(), one XML element per call. Colour and width may change later through setters,
 * which announce the change.
 */
#include "module_fittingtools/scenefittingline.h"

#include "module_fittingtools/gui/scenefittinglinegui.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/io/xmlvalues.h"

using namespace zeb::fittingtools;

namespace zeb::scene::fittingtools {

namespace {

// Significant digits, not decimals: with 'g', 12.3456789 is written as 12.3457.
constexpr int Digits = 6;

/// A line on a surface is partly hidden by it. Shrinking the view towards the eye brings the line a little nearer and
/// leaves its pixels where they are.
void drawOverSurface(const Polyline& points)
{
    constexpr double Nearer = 0.997;
    glMatrixMode(GL_PROJECTION);
    glPushMatrix();
    // The factor reaches the eye coordinates before the projection does. A point at (2, 0, -10)
    // becomes (1.994, 0, -9.97): x / z is still -0.2, but the depth is smaller.
    glScaled(Nearer, Nearer, Nearer);
    glBegin(GL_LINE_STRIP);
    for (const Point& point : points)
        glVertex3dv(point.v);
    glEnd();
    glPopMatrix();
    // Callers go on with model transformations, so the matrix mode goes back only after the
    // projection has been popped.
    glMatrixMode(GL_MODELVIEW);
}

} // namespace

const QString SceneFittingLine::TypeName = "SceneFittingLine";
// Has to stay below TypeName: statics of one source file are initialised in the order of their
// definitions, and this one reads the name.
const SceneElementFactory::Register SceneFittingLine::m_Register(TypeName, &createElement);

SceneFittingLine::SceneFittingLine(SceneElement* reference, Polyline points, double length, const QString& name)
    : FittedElement(reference, name)
    , m_Points(std::move(points))
    , m_Length(length)
{
    m_Serializable = true;
    m_HasCustomGUI = true;
    m_Reparentable = false;
}

SceneFittingLine::~SceneFittingLine()
{
    // While this body runs, the members still exist and virtual calls still reach this class; in a
    // base destructor neither would hold.
    announceDeletion();
}

SceneElement* SceneFittingLine::createElement()
{
    return new SceneFittingLine(nullptr, {}, 0, QString());
}

QString SceneFittingLine::getCustomTitle()
{
    return QCoreApplication::translate("SceneFittingLine", "%1 [Fitting Line]").arg(getName());
}

QWidget* SceneFittingLine::createCustomGUI()
{
    return (new zeb::gui::fittingtools::SceneFittingLineGUI(this))->getDockWidget();
}

void SceneFittingLine::setLineColor(const QColor& color)
{
    if (!color.isValid())
        return;
    m_LineColor = color;
    triggerPropertyChange();
}

void SceneFittingLine::setLineWidth(double width)
{
    m_LineWidth = width;
    triggerPropertyChange();
}

void SceneFittingLine::drawOnReference()
{
    // A project may hold a width that OpenGL refuses.
    useLineWidth(getLineWidth() > 0 ? getLineWidth() : 1);
    setDrawingColor(getLineColor());
    drawOverSurface(m_Points);
}

void SceneFittingLine::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    // Attributes go to the element opened last, so colour, length and width must be written before
    // saveReference() opens the next one.
    writer->writeEmptyElement("line");
    xml::writeColor(*writer, getLineColor());
    writer->writeAttribute("length", QString::number(m_Length, 'g', Digits));
    writer->writeAttribute("width", QString::number(getLineWidth(), 'g', Digits));
    saveReference(*writer);
    writer->writeStartElement("linesegments");
    for (const Point& point : m_Points) {
        writer->writeEmptyElement("point");
        xml::writePoint(*writer, point, Digits);
    }
    writer->writeEndElement();
}

void SceneFittingLine::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                                std::atomic<bool>& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    if (reader->name() == "line") {
        const QXmlStreamAttributes attributes = reader->attributes();
        m_Length = xml::toSingle(attributes.value("length"));
        m_LineWidth = xml::toSingle(attributes.value("width"));
        m_LineColor = xml::readColor(attributes);
    } else if (reader->name() == "linesegments") {
        const auto readPoint = [this](const QXmlStreamAttributes& point) {
            // Points are appended, so the element has to start without any, as createElement()
            // leaves it.
            m_Points.emplace_back(xml::toSingle(point.value("x")), xml::toSingle(point.value("y")),
                                  xml::toSingle(point.value("z")));
        };
        xml::readList(*reader, "point", readPoint, abort);
    } else if (reader->name() == "reference") {
        loadReference(*reader, *scene);
    }
}

} // namespace zeb::scene::fittingtools
