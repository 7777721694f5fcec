/*
 * Keeps a plane as nothing but the element's transform: the translation is its base, and the
 * turned z axis its normal. Base, normal and constant are worked out from the matrix at each call,
 * so they cannot disagree with it. Only the colour is stored and saved besides.
 */
#include "module_scene/elements/planeelement.h"

#include "module_scene/gl/shapes.h"
#include "module_scene/io/xmlvalues.h"

namespace zeb::scene {

PlaneElement::PlaneElement(const QString& name, const QColor& color)
    : SceneElement(name)
    , m_Color(color)
{
    m_Serializable = true;
    m_HasScalingFactor = true;
    m_ViewOrientationEnabled = false;
}

double PlaneElement::project(const Vector& point, const Vector& normal)
{
    // The cast rounds away the last digits of the double, where a turn leaves its errors.
    return static_cast<float>(point.dot(normal));
}

void PlaneElement::setPlaneBase(const Vector& base)
{
    Matrix transform = getTransformMatrix();
    // Replaces the last column alone, so the turn is kept. The fourth row is written too, so base
    // must be a point with 1 as its fourth value.
    for (unsigned row = 0; row < 4; ++row)
        transform(row, 3) = base[row];
    replaceTransform(transform);
    setChanged(CHANGED_TRANSFORM);
}

SceneElement::Vector PlaneElement::getPlaneNormal() const
{
    // The 0 in fourth place makes this a direction, which the translation does not touch;
    // normalizing takes out any scaling.
    return (getTransformMatrix() * Vector(0, 0, 1, 0)).normalized();
}

PlaneElement::Plane PlaneElement::getPlane() const
{
    const Vector normal = getPlaneNormal();
    return {project(getPlaneBase(), normal), normal};
}

void PlaneElement::drawGL()
{
    drawPlane(m_Color, m_Color.lighter(120));
}

void PlaneElement::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    writer->writeEmptyElement("planeColor");
    xml::writeColor(*writer, m_Color);
}

void PlaneElement::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                            std::atomic<bool>& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    if (reader->name() == "planeColor")
        m_Color = xml::readColor(reader->attributes());
}

} // namespace zeb::scene
