/*
 * Draws a lamp and switches on an OpenGL spot light in the lamp's own frame. The element's number
 * selects the light, and drawGL() leaves the light state set for whatever is drawn next. Colour
 * and angle are written to XML by saveTo() and read back by loadFrom(), one element per call.
 */
#include "module_scene/elements/lightsource.h"

#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/shapes.h"
#include "module_scene/gui/lightsourcegui.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QCoreApplication>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <cmath>

namespace zeb::scene {

namespace {

// Names the attributes for both saving and loading, in the order of m_DiffuseColor.
constexpr const char* Channels[] = {"r", "g", "b", "a"};

/// A cone that opens where the light shines, with a ball in its colour.
void drawLamp(const float* color)
{
    const AttributeScope state;
    constexpr int Sides = 24;
    glDisable(GL_LIGHTING);
    glBegin(GL_TRIANGLE_FAN);
    glColor3f(0.2f, 0.6f, 0.3f);
    glVertex3f(0, 0, 2.5f);
    glColor3f(0.4f, 0.8f, 0.5f);
    // The last step, i = 24, repeats the first rim point and so closes the cone. Its tip is at z =
    // 2.5, its rim of radius 2 at z = -2.5.
    for (int i = 0; i <= Sides; ++i)
        glVertex3d(2 * std::sin(2 * M_PI * i / Sides), 2 * std::cos(2 * M_PI * i / Sides), -2.5);
    glEnd();

    const MatrixScope matrix;
    glColor4fv(color);
    // Moved before it is scaled, so that the offset stays 0.5 instead of being halved.
    moveTo({0, 0, -0.5, 1});
    scaleBy(0.5);
    drawUnitSphere();
}

} // namespace

// Must stay above m_Registered, which uses it: statics of one file are initialised in the order of
// their definitions.
const QString LightSource::TypeName = "Lightsource";
const bool LightSource::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &LightSource::createElement);

LightSource::LightSource()
    : NumberedElement(QCoreApplication::translate("LightSource", "Lightsource"))
{
    m_BoundingSphereDiameter = 10;
    m_BoundingBox = zeb::math::Box4({0, 0, 0, 1}, {5, 5, 5, 0});
    m_Intersectable = true;
    m_AParentNode = true;
    m_HasCustomGUI = true;
    m_Serializable = true;
    m_ViewOrientationEnabled = false;
    m_Modifier = true;
}

SceneElement* LightSource::createElement()
{
    return new LightSource;
}

void LightSource::drawGL()
{
    drawLamp(m_DiffuseColor);
    // Without a number the lamp is still drawn but gives no light; -1 would select GL_LIGHT0
    // below.
    if (getNumber() < 0)
        return;

    const GLenum light = GL_LIGHT1 + getNumber();
    // The 1 at the end makes it a place rather than a direction. OpenGL transforms both by the
    // current model view matrix, so the light follows the lamp.
    const GLfloat position[] = {0, 0, -1, 1};
    const GLfloat direction[] = {0, 0, -1};
    glDisable(GL_LIGHT0);
    glEnable(light);
    glEnable(GL_LIGHTING);
    // Lets glColor calls keep setting the colour of surfaces while lighting is on.
    glEnable(GL_COLOR_MATERIAL);
    glLightfv(light, GL_POSITION, position);
    glLightfv(light, GL_SPOT_DIRECTION, direction);
    // Measured from the axis to the edge of the cone, so 90 lights the whole half space in front.
    glLightf(light, GL_SPOT_CUTOFF, m_SpreadAngle);
    glLightfv(light, GL_DIFFUSE, m_DiffuseColor);
}

QWidget* LightSource::createCustomGUI()
{
    return (new zeb::gui::LightSourceGUI(this))->getDockWidget();
}

void LightSource::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    // The attributes must follow at once, before anything else is written.
    writer->writeEmptyElement("diffuse");
    for (int i = 0; i < 4; ++i)
        writer->writeAttribute(Channels[i], QString::number(m_DiffuseColor[i]));
    writer->writeTextElement("spreadangle", QString::number(m_SpreadAngle));
}

void LightSource::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene, std::atomic<bool>& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    if (reader->name() == QLatin1String("diffuse")) {
        // A missing attribute reads as 0.
        for (int i = 0; i < 4; ++i)
            m_DiffuseColor[i] = reader->attributes().value(Channels[i]).toFloat();
    } else if (reader->name() == QLatin1String("spreadangle")) {
        m_SpreadAngle = reader->readElementText().toFloat();
    }
}

} // namespace zeb::scene
