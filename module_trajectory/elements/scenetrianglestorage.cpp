// How a triangle is kept in project files and savepoints.

#include "module_scene/io/place.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/scenetriangle.h"
#include "module_trajectory/io/xmltools.h"

using zeb::trajectory::XMLTools;

namespace zeb::scene::trajectory {

namespace {

// Attribute names by matrix row, for reading and writing alike: row 0 is x, row 3 is h. Another
// order would make stored corners load with swapped coordinates.
constexpr char Rows[] = {'x', 'y', 'z', 'h'};

// Starts from the corners it is given, so a corner that the list does not name keeps its value.
SceneTriangle::Corners readCorners(QXmlStreamReader& reader, SceneTriangle::Corners corners)
{
    xml::readList(reader, "point", [&corners](const QXmlStreamAttributes& attributes) {
        const int corner = attributes.value("idx").toInt();
        // An idx of 3 or -1 fails the condition at once, and that point is skipped.
        for (unsigned row = 0; row < 4 && corner >= 0 && corner < 3; ++row)
            corners(row, corner) = xml::toNumber(attributes.value(QString(Rows[row])));
    });
    return corners;
}

SceneElement::Matrix readAssignedTransform(QXmlStreamReader& reader)
{
    SceneElement::Matrix matrix;
    xml::readList(reader, "entry", [&](const QXmlStreamAttributes& attributes) {
        // A negative number becomes a huge unsigned one, so -1 fails the check below just as 4
        // does.
        const unsigned column = attributes.value("col").toInt();
        const unsigned row = attributes.value("row").toInt();
        // Read before the range check, so that the reader gets past the text of a skipped entry,
        // too.
        const QString text = reader.readElementText();
        if (column < 4 && row < 4)
            matrix(row, column) = xml::toSingle(&text);
    });
    return matrix;
}

} // namespace

void SceneTriangle::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    // One copy, so that the three corners written belong together.
    const Corners corners = m_Points.get();
    writer->writeStartElement("points");
    for (unsigned corner = 0; corner < 3; ++corner) {
        writer->writeEmptyElement("point");
        writer->writeAttribute("idx", QString::number(corner));
        for (unsigned row = 0; row < 4; ++row)
            writer->writeAttribute(QString(Rows[row]), xml::fromNumber(corners(row, corner)));
    }
    writer->writeEndElement();
    // QString::number() keeps six significant digits by default: 12.345678 is stored as 12.3457.
    writer->writeTextElement("boundingspherediameter", QString::number(getBoundingSphereDiameter()));
    const Poses poses = getElementMatrices();
    XMLTools::writeElementPoses(writer, &poses);
}

void SceneTriangle::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                             std::atomic<bool>& abort)
{
    // Copied, because the name in the reader changes as soon as a branch reads on.
    const QString tag = reader->name().toString();
    if (tag == "boundingspherediameter") {
        const QString text = reader->readElementText();
        m_BoundingSphereDiameter = xml::toSingle(&text);
    } else if (tag == "points") {
        m_Points = readCorners(*reader, m_Points.get());
    } else if (tag == "elementmatrices") {
        readElementMatrices(*reader, *scene);
    } else if (tag == "assignedtransform") {
        const Matrix transform = readAssignedTransform(*reader);
        // Checked before anything is stored, so a refused transform leaves the triangle's members
        // as they were.
        if (!isPlace(transform))
            throw PlaceRefused(*this);
        m_AssignedTransform = transform;
        // Drops the poses recorded so far, including those from an elementmatrices tag that came
        // earlier in the file.
        m_ElementMatrices = RecordedPoses();
    } else {
        SceneElement::loadFrom(reader, archive, scene, abort);
        // Taken after the base class has read its tag, since that may change the transform.
        m_FollowedPlace = getCompleteTransformMatrix();
    }
}

void SceneTriangle::readElementMatrices(QXmlStreamReader& reader, Scene& scene)
{
    const XMLTools::NamedPoses poses = XMLTools::readElementMatrices(&reader);
    // All poses are checked before the first is assigned, so a single bad one refuses the whole
    // list. An empty list passes.
    if (!std::all_of(poses.begin(), poses.end(), [](const auto& named) { return isPlace(named.second); }))
        throw PlaceRefused(*this);
    // The cast in the callback relies on getting back the element passed here, which is this
    // triangle.
    assignPoses(poses, scene, *this, [](SceneElement& triangle, const SceneElement& model, const Pose& pose) {
        static_cast<SceneTriangle&>(triangle).recordFirst(model, pose);
    });
}

} // namespace zeb::scene::trajectory
