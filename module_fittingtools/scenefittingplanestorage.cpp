// How fitting planes are kept in a project.

#include "module_fittingtools/scenefittingplane.h"
#include "module_scene/io/xmlvalues.h"

using namespace zeb::fittingtools;

namespace zeb::scene::fittingtools {

namespace {

// Significant digits for 'g'. Sixteen write 0.1 as 0.1, where seventeen would give
// 0.10000000000000001; in return, a double may come back with a different last bit.
constexpr int Digits = 16;

// A triangle is one element with nine attributes, and the row chosen here tells its corners apart.
// Writing and reading share the table.
const xml::Axes CornerNames[] = {{"x0", "y0", "z0"}, {"x1", "y1", "z1"}, {"x2", "y2", "z2"}};

// Pairs each attribute with its field, so that saveFrame() and loadFrom() cannot disagree about
// names. The order is also that of the attributes in the project.
constexpr std::pair<const char*, double PlaneFrame::*> Extents[] = {
    {"xmax", &PlaneFrame::xMax}, {"ymax", &PlaneFrame::yMax}, {"xmin", &PlaneFrame::xMin}, {"ymin", &PlaneFrame::yMin}};

void writeTriangles(QXmlStreamWriter& writer, const Triangles& triangles, const std::atomic<bool>& abort)
{
    writer.writeStartElement("triangles");
    for (const auto& triangle : triangles) {
        // An abort leaves out the remaining triangles, but the end tag below is still written, so
        // the XML stays well formed.
        if (abort)
            break;
        writer.writeEmptyElement("triangle");
        for (int corner = 0; corner < 3; ++corner)
            xml::writePoint(writer, triangle.p[corner], Digits, CornerNames[corner]);
    }
    writer.writeEndElement();
}

Triangles readTriangles(QXmlStreamReader& reader, const std::atomic<bool>& abort)
{
    Triangles triangles;
    const auto read = [&](const QXmlStreamAttributes& attributes) {
        // The reference holds only until the next emplace_back() may move the triangles, so it is
        // used within this one call.
        auto& triangle = triangles.emplace_back();
        for (int corner = 0; corner < 3; ++corner)
            triangle.p[corner] = xml::readPoint(attributes, CornerNames[corner]);
    };
    xml::readList(reader, "triangle", read, abort);
    return triangles;
}

} // namespace

// The base class writes its part first. Elements opened here are closed before the next begins, so
// loadFrom() meets them as siblings, told apart by their tags.
void SceneFittingPlane::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    saveLooks(*writer);
    saveFrame(*writer);
    saveReference(*writer);
    writeTriangles(*writer, m_Area, abort);
}

void SceneFittingPlane::saveLooks(QXmlStreamWriter& writer) const
{
    // Adds to the element opened last, so each call has to follow its writeEmptyElement()
    // directly. A hidden grid with a visible area gives plane="0" and area="1".
    const auto writeFlag = [&](const char* name, bool flag) { writer.writeAttribute(name, flag ? "1" : "0"); };
    writer.writeEmptyElement("areaColor");
    xml::writeColor(writer, getAreaColor());
    writer.writeEmptyElement("planeColor");
    xml::writeColor(writer, getPlaneColor());
    writer.writeEmptyElement("visibleParts");
    writeFlag("plane", m_PlaneVisible);
    writeFlag("area", m_AreaVisible);
    writer.writeEmptyElement("inverted");
    writeFlag("bool", m_Inverted);
    writer.writeEmptyElement("rightaligned");
    writeFlag("bool", m_RightAligned);
}

// The fitted normal itself is not written. After loading, getPlaneNormal() derives it from the
// orientation, so axis and angle must both be kept.
void SceneFittingPlane::saveFrame(QXmlStreamWriter& writer) const
{
    writer.writeEmptyElement("planeBase");
    xml::writePoint(writer, toPoint(m_Base), Digits);
    writer.writeEmptyElement("planeCenter");
    xml::writePoint(writer, m_Frame.center, Digits);
    // These still belong to planeCenter, which stays open for attributes until planeOrientation
    // begins.
    for (const auto& [name, extent] : Extents)
        writer.writeAttribute(name, QString::number(m_Frame.*extent, 'g', Digits));
    writer.writeEmptyElement("planeOrientation");
    xml::writePoint(writer, m_Frame.orientation.axis, Digits);
    writer.writeAttribute("degree", QString::number(m_Frame.orientation.degree, 'g', Digits));
}

// Handles the one element at which the reader stands and is called again for the next. Tags it
// does not know are passed over, and fields without an element keep their defaults.
void SceneFittingPlane::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                                 std::atomic<bool>& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    // A copy, because name() only refers to text inside the reader, which reading on may replace.
    const QString tag = reader->name().toString();
    const QXmlStreamAttributes attributes = reader->attributes();
    // An absent attribute, or a word such as "true", converts to 0 and so reads as false.
    const auto readFlag = [&](const char* name) { return attributes.value(name).toInt() != 0; };
    if (tag == "areaColor") {
        // Loading stores straight into the fields, bypassing the setters, so it announces no
        // property change.
        m_AreaColor = xml::readColor(attributes);
    } else if (tag == "planeColor") {
        m_PlaneColor = xml::readColor(attributes);
    } else if (tag == "visibleParts") {
        m_PlaneVisible = readFlag("plane");
        m_AreaVisible = readFlag("area");
    } else if (tag == "inverted") {
        m_Inverted = readFlag("bool");
    } else if (tag == "rightaligned") {
        m_RightAligned = readFlag("bool");
    } else if (tag == "planeBase") {
        m_Base = toPosition(xml::readPoint(attributes));
    } else if (tag == "planeCenter") {
        m_Frame.center = xml::readPoint(attributes);
        for (const auto& [name, extent] : Extents)
            m_Frame.*extent = attributes.value(name).toDouble();
    } else if (tag == "planeOrientation") {
        m_Frame.orientation = Orientation::fromAxis(xml::readPoint(attributes), xml::readNumber(attributes, "degree"));
    } else if (tag == "reference") {
        loadReference(*reader, *scene);
    } else if (tag == "triangles") {
        // Goes through setArea(), because the corners that are drawn have to be rebuilt together
        // with the triangles.
        setArea(readTriangles(*reader, abort));
    }
}

} // namespace zeb::scene::fittingtools
