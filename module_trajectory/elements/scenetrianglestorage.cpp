// How a triangle is kept in project files and savepoints.

#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/scenetriangle.h"
#include "module_trajectory/io/xmltools.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using zeb::trajectory::XMLTools;

namespace zeb::scene::trajectory {

namespace {

constexpr char Rows[] = {'x', 'y', 'z', 'h'};

/// 0 for what is no finite number in single precision.
double toSingle(const QStringRef& text)
{
    const float number = text.toFloat();
    return std::isfinite(number) ? number : 0;
}

/// Calls read() at each item of that name, up to the end of the list at whose start the reader stands.
template <class Read>
void readItems(QXmlStreamReader& reader, const char* item, const Read& read)
{
    const QString list = reader.name().toString();
    while (!reader.atEnd() && !(reader.readNext() == QXmlStreamReader::EndElement && reader.name() == list))
        if (reader.isStartElement() && reader.name() == item)
            read(reader.attributes());
}

SceneTriangle::Corners readCorners(QXmlStreamReader& reader, SceneTriangle::Corners corners)
{
    readItems(reader, "point", [&corners](const QXmlStreamAttributes& attributes) {
        const int corner = attributes.value("idx").toInt();
        for (unsigned row = 0; row < 4 && corner >= 0 && corner < 3; ++row)
            corners(row, corner) = toSingle(attributes.value(QString(Rows[row])));
    });
    return corners;
}

SceneElement::Matrix readAssignedTransform(QXmlStreamReader& reader)
{
    SceneElement::Matrix matrix;
    readItems(reader, "entry", [&](const QXmlStreamAttributes& attributes) {
        const unsigned column = attributes.value("col").toInt();
        const unsigned row = attributes.value("row").toInt();
        const QString text = reader.readElementText();
        if (column < 4 && row < 4)
            matrix(row, column) = toSingle(&text);
    });
    return matrix;
}

} // namespace

void SceneTriangle::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const bool& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    const Corners corners = m_Points.get();
    writer->writeStartElement("points");
    for (unsigned corner = 0; corner < 3; ++corner) {
        writer->writeEmptyElement("point");
        writer->writeAttribute("idx", QString::number(corner));
        for (unsigned row = 0; row < 4; ++row)
            writer->writeAttribute(QString(Rows[row]), QString::number(corners(row, corner)));
    }
    writer->writeEndElement();
    writer->writeTextElement("boundingspherediameter", QString::number(getBoundingSphereDiameter()));
    const Poses poses = getElementMatrices();
    XMLTools::writeElementMatrices(writer, &poses);
}

void SceneTriangle::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene, bool& abort)
{
    const QString tag = reader->name().toString();
    if (tag == "boundingspherediameter") {
        const QString text = reader->readElementText();
        m_BoundingSphereDiameter = toSingle(&text);
    } else if (tag == "points") {
        m_Points = readCorners(*reader, m_Points.get());
    } else if (tag == "elementmatrices") {
        readElementMatrices(*reader, *scene);
    } else if (tag == "assignedtransform") {
        m_AssignedTransform = readAssignedTransform(*reader);
        m_ElementMatrices = RecordedPoses();
    } else {
        SceneElement::loadFrom(reader, archive, scene, abort);
        m_FollowedPlace = getCompleteTransformMatrix();
    }
}

void SceneTriangle::readElementMatrices(QXmlStreamReader& reader, Scene& scene)
{
    for (const auto& [name, pose] : XMLTools::readElementMatrices(&reader)) {
        const auto recordPose = [self = getWeakHandle(), pose = pose](SceneElement* model, void*) {
            if (const auto triangle = self.lock())
                static_cast<SceneTriangle&>(*triangle).recordFirst(*model, pose);
        };
        if (const auto model = scene.getSceneElement(name))
            recordFirst(*model, pose);
        else
            scene.registerInitFunctionForElementName(name, recordPose, nullptr);
    }
}

} // namespace zeb::scene::trajectory
