#include "module_scene/elements/clippingplane.h"

#include "kernel/log/warn.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/shapes.h"
#include "module_scene/gui/clippingplanegui.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QCoreApplication>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <typeinfo>

using zeb::log::warn;

namespace zeb::scene {

namespace {

constexpr int PlaneCount = 6;

/// Of the plane z = 0 of a frame, for points that are given outside of it. Their dot product with the equation is
/// positive on the side to which the frame's z axis points.
SceneElement::Vector getEquationOfPlane(const SceneElement::Matrix& frame)
{
    const auto column = [&frame](unsigned i) { return SceneElement::Vector(frame(0, i), frame(1, i), frame(2, i), 0); };
    SceneElement::Vector equation = column(0).cross(column(1)).normalized();
    if (equation.dot(column(2)) < 0)
        equation = -equation; // The frame is mirrored.
    equation[3] = -equation.dot(column(3));
    return equation;
}

void collectModels(const SceneElement& parent, ClippingPlane::Models& models)
{
    for (const auto& child : parent.getChilds()) {
        if (typeid(*child) == typeid(SceneVCGModel))
            models.emplace_back(static_cast<SceneVCGModel*>(child.get()));
        collectModels(*child, models);
    }
}

QColor getCapColor(const SceneVCGModel& model)
{
    const QColor color = model.getClippingColor();
    if (color.isValid())
        return color;
    warn(QString("Invalid clipping color of model %1").arg(model.getName()));
    return Qt::red;
}

} // namespace

const QString ClippingPlane::TypeName = "ClippingPlane";
const bool ClippingPlane::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &ClippingPlane::createElement);

ClippingPlane::ClippingPlane()
    : NumberedElement(QCoreApplication::translate("ClippingPlane", "ClippingPlane"))
{
    m_AParentNode = true;
    m_Modifier = true;
    m_Serializable = true;
    m_HasCustomGUI = true;
    m_ViewOrientationEnabled = false;
}

ClippingPlane::~ClippingPlane()
{
    announceDeletion();
}

SceneElement* ClippingPlane::createElement()
{
    return new ClippingPlane;
}

void ClippingPlane::setColoringEnabled(bool enable)
{
    if (m_ColoringEnabled.exchange(enable) != enable)
        setChanged(CHANGED_PROPERTY);
}

ClippingPlane::Models ClippingPlane::getClippedModels() const
{
    Models models;
    collectModels(*this, models);
    return models;
}

void ClippingPlane::draw()
{
    {
        const MatrixScope matrix;
        multiplyModelView(getTransformMatrix());
        drawGL();
    }
    if (m_ColoringEnabled)
        glDrawClippedPlane();
}

void ClippingPlane::drawGL()
{
    if (getNumber() < 0)
        return warn("Plane number not set!");
    if (isVisible())
        drawPlane(QColor::fromRgbF(0.9, 0, 0), Qt::red);
    enableClipping();
}

/// In the plane's own frame. OpenGL gets the equation as it is before the eye: it would invert the frame in single
/// precision.
void ClippingPlane::enableClipping() const
{
    const Vector equation = getEquationOfPlane(getModelView());
    const MatrixScope matrix;
    setModelView(Matrix::createIdentity());
    glEnable(GL_CLIP_PLANE0 + getNumber());
    glClipPlane(GL_CLIP_PLANE0 + getNumber(), equation.data());
}

void ClippingPlane::enableClippingInScene() const
{
    if (getNumber() < 0)
        return;
    const MatrixScope matrix;
    multiplyModelView(getTransformMatrix());
    enableClipping();
}

void ClippingPlane::glDrawClippedPlane()
{
    if (getNumber() < 0)
        return;
    for (const auto& model : getClippedModels())
        if (model->isVisible() && crossesBoxOf(*model))
            glDrawCap(*model);
}

SceneElement::Vector ClippingPlane::getEquation() const
{
    return getEquationOfPlane(getTransformMatrix());
}

bool ClippingPlane::crossesBoxOf(const SceneVCGModel& model) const
{
    const Vector equation = getEquation();
    const zeb::math::Box4 box = model.getBoundingBox(false).transformed(model.getCompleteTransformMatrix());
    bool isAbove = false, isBelow = false;
    for (unsigned corner = 0; corner < 8; ++corner) {
        const double height = equation.dot(box.getVertex(corner));
        isAbove = isAbove || height >= 0;
        isBelow = isBelow || height <= 0;
    }
    return isAbove && isBelow;
}

/// The plane's own frame, moved within the plane to the middle of the model. The plane may have been put where its
/// height alone fits.
SceneElement::Matrix ClippingPlane::getFrameAt(const SceneVCGModel& model) const
{
    const Vector equation = getEquation();
    const Vector middle = model.getCompleteTransformMatrix() * model.getBoundingBox(false).getCenter();
    const double height = equation.dot(middle);
    Matrix frame = getTransformMatrix();
    for (unsigned row = 0; row < 3; ++row)
        frame(row, 3) = middle[row] - height * equation[row];
    return frame;
}

/// The stencil counts the back faces of the model less its front faces at every pixel. Where it does
/// not end at 0 one looks through the cut into the model.
///
/// Only this plane cuts meanwhile: through a slice between two planes one would see no face at all.
void ClippingPlane::markCut(SceneVCGModel& model) const
{
    const AttributeScope state(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT);
    for (int number = 0; number < PlaneCount; ++number)
        glDisable(GL_CLIP_PLANE0 + number);
    enableClippingInScene();
    glDisable(GL_DEPTH_TEST);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glClear(GL_STENCIL_BUFFER_BIT);
    glStencilFunc(GL_ALWAYS, 0, 0);

    // A calculation moves it meanwhile.
    const Pose pose = getPose(model);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    glCullFace(GL_FRONT);
    model.drawAt(pose);
    glStencilOp(GL_KEEP, GL_KEEP, GL_DECR);
    glCullFace(GL_BACK);
    model.drawAt(pose);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
}

void ClippingPlane::glDrawCap(SceneVCGModel& model) const
{
    const AttributeScope state;
    glEnable(GL_CULL_FACE);
    glEnable(GL_STENCIL_TEST);
    glDisable(GL_LIGHTING);
    markCut(model);

    // All other planes above the model cut the cap as they cut the model.
    for (const SceneElement* above = &model; above; above = above->getParentSceneElement().get())
        if (const auto* const plane = dynamic_cast<const ClippingPlane*>(above); plane && plane != this)
            plane->enableClippingInScene();
    glDisable(GL_CLIP_PLANE0 + getNumber());
    glStencilFunc(GL_NOTEQUAL, 0, ~0u);
    glCullFace(GL_BACK);
    // In front of the grids that lie in the same plane.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(-2, -8);
    const MatrixScope matrix;
    multiplyModelView(getFrameAt(model));
    setDrawingColor(getCapColor(model));
    constexpr int Extent = 10000;
    glBegin(GL_QUADS);
    glVertex2i(Extent, -Extent);
    glVertex2i(-Extent, -Extent);
    glVertex2i(-Extent, Extent);
    glVertex2i(Extent, Extent);
    glEnd();
}

QWidget* ClippingPlane::createCustomGUI()
{
    return (new zeb::gui::ClippingPlaneGUI(this))->getDockWidget();
}

void ClippingPlane::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    writer->writeTextElement("coloringEnabled", QString::number(isColoringEnabled()));
}

void ClippingPlane::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                             std::atomic<bool>& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    if (reader->name() == QLatin1String("coloringEnabled"))
        m_ColoringEnabled = reader->readElementText().toInt() != 0;
}

} // namespace zeb::scene
