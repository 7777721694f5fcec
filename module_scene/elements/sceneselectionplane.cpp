#include "module_scene/elements/sceneselectionplane.h"

#include "module_scene/gl/shapes.h"
#include "module_scene/model/scenevcgmodel.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <algorithm>
#include <cmath>

namespace zeb::scene {

namespace {

/// In single precision, so that a point of the plane stays on it after a turn.
double project(const SceneElement::Vector& point, const SceneElement::Vector& normal)
{
    return static_cast<float>(point.dot(normal));
}

} // namespace

const QString SceneSelectionPlane::TypeName = "SceneSelectionPlane";
const SceneElementFactory::Register SceneSelectionPlane::m_Register(SceneSelectionPlane::TypeName,
                                                                    &SceneSelectionPlane::createElement);

SceneSelectionPlane::SceneSelectionPlane(const QString& name)
    : SceneElement(name)
{
    m_Serializable = true;
    m_HasScalingFactor = true;
    m_ViewOrientationEnabled = false;
}

SceneElement* SceneSelectionPlane::createElement()
{
    return new SceneSelectionPlane(QString());
}

void SceneSelectionPlane::setPlaneBase(const Vector& base)
{
    Matrix transform = getTransformMatrix();
    for (unsigned row = 0; row < 4; ++row)
        transform(row, 3) = base[row];
    replaceTransform(transform);
    setChanged(CHANGED_TRANSFORM);
}

SceneElement::Vector SceneSelectionPlane::getPlaneNormal() const
{
    return (getTransformMatrix() * Vector(0, 0, 1, 0)).normalized();
}

void SceneSelectionPlane::setPlaneNormal(const Vector& normal)
{
    const float cosine = std::clamp(normal[2], -1.0, 1.0);
    const Vector axis = Vector(normal[1], -normal[0], 0, 0).normalized();
    const Matrix rotation = Matrix::createRotation(axis, std::acos(cosine));
    Matrix transform = getTransformMatrix();
    for (unsigned i = 0; i < 12; ++i)
        transform[i] = rotation[i];
    replaceTransform(transform);
    setChanged(CHANGED_TRANSFORM);
}

SceneSelectionPlane::Plane SceneSelectionPlane::getPlane() const
{
    const Vector normal = getPlaneNormal();
    return {project(getPlaneBase(), normal), normal};
}

FaceIndices SceneSelectionPlane::getFacesAbove() const
{
    const auto parent = getParentSceneElement();
    if (!parent)
        return {};
    const Vector base = getPlaneBase();
    const Vector normal = getPlaneNormal();
    return findFaces(
        *parent, [](const SceneVCGModel&) { return true; },
        [=](const Vector& point) { return project(point - base, normal) >= 0; });
}

void SceneSelectionPlane::drawGL()
{
    drawPlane(m_Color, m_Color.lighter(120));
}

void SceneSelectionPlane::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const bool& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    writer->writeEmptyElement("planeColor");
    writer->writeAttribute("r", QString::number(m_Color.red()));
    writer->writeAttribute("g", QString::number(m_Color.green()));
    writer->writeAttribute("b", QString::number(m_Color.blue()));
}

void SceneSelectionPlane::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene, bool& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    if (reader->name() != QLatin1String("planeColor"))
        return;
    const QXmlStreamAttributes color = reader->attributes();
    m_Color = QColor(color.value("r").toInt(), color.value("g").toInt(), color.value("b").toInt());
}

} // namespace zeb::scene
