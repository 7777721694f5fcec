/*
 * Writes the groups of several models as nested XML, in the form that
 * XMLCollisionTools::readCollisionGroups takes. The nesting follows the scopes of the Element
 * objects: each opens its tag when it is made and closes it when it is destroyed. Attributes must
 * therefore be added before any child or text is written. For each model the colors come first and
 * then the steps with their groups, all under the shared lock of that model's groups.
 */
#include "module_collision/elements/scenecollision.h"
#include "module_collision/io/xmlcollisiontools.h"

#include <QXmlStreamWriter>

using zeb::scene::CMeshO;
using zeb::scene::SceneVCGModel;

namespace zeb::collision {

namespace {

/// An element, open while it lives.
class Element
{
public:
    // Elements made in one scope are destroyed in reverse order, so inner tags are closed before
    // outer ones. A temporary closes its tag at the end of its statement, which the loops below
    // use for elements without content.
    Element(QXmlStreamWriter& writer, const char* name)
        : m_Writer(writer)
    {
        m_Writer.writeStartElement(name);
    }
    ~Element() { m_Writer.writeEndElement(); }
    // A copy would close the same tag a second time.
    Element(const Element&) = delete;
    Element& operator=(const Element&) = delete;

    Element& text(const char* attribute, const QString& value)
    {
        m_Writer.writeAttribute(attribute, value);
        return *this;
    }
    Element& integer(const char* attribute, qint64 value) { return text(attribute, QString::number(value)); }
    // 17 significant digits are enough to get any double back unchanged, so 18 lose nothing.
    Element& real(const char* attribute, double value) { return text(attribute, QString::number(value, 'g', 18)); }

private:
    QXmlStreamWriter& m_Writer;
};

// Writes nothing for a normal that is neither known nor inverted; when reading, such a group
// simply keeps its initial values.
void writeNormal(QXmlStreamWriter& writer, const CollisionGroup& group)
{
    // Only this element carries the flag.
    if (!group.isNormalKnown() && !group.isNormalInverted())
        return;
    const zeb::math::Vector4 normal = group.getNormal();
    Element element(writer, "normal");
    element.integer("inverted", group.isNormalInverted());
    element.real("x", normal[0]).real("y", normal[1]).real("z", normal[2]).real("h", normal[3]);
}

// Only IDs are stored, and they need not be unique within a step. The reader decides between equal
// ones by shared faces, so it depends on the faces that writeGroup stores.
void writePredecessors(QXmlStreamWriter& writer, const CollisionGroup& group)
{
    if (group.getPreCursors().empty())
        return;
    Element list(writer, "precurors");
    list.integer("count", group.getPreCursors().size());
    for (const CollisionGroup* predecessor : group.getPreCursors())
        Element(writer, "collisiongroup").integer("ref", predecessor->getID());
}

// An index is the item's position in the mesh's array. It leads back to the same item only if the
// mesh has the same order when the file is read. An empty set still gives an element, with a count
// of 0.
template <class Set, class Array>
void writeIndices(QXmlStreamWriter& writer, const char* listName, const char* itemName, const Set& set,
                  const Array& all)
{
    Element list(writer, listName);
    list.integer("count", set.size()).integer("modelCount", all.size());
    for (const auto* item : set)
        Element(writer, itemName).integer("idx", all.indexOf(item));
}

void writeDistances(QXmlStreamWriter& writer, const DistanceField& distances, const CMeshO& mesh)
{
    if (distances.empty())
        return;
    Element list(writer, "distancefield");
    list.integer("count", distances.size()).integer("modelCount", mesh.vert.size());
    for (const auto& [vertex, distance] : distances)
        Element(writer, "vertex").integer("idx", mesh.vert.indexOf(vertex)).real("distance", distance);
}

// All attributes are written before the first child. The attribute "hidden" is left out when the
// model has no drawing.
void writeGroup(QXmlStreamWriter& writer, const CollisionGroup& group, const SceneVCGModel& model)
{
    Element element(writer, "collisiongroup");
    element.integer("id", group.getID()).text("name", group.getName()).text("color", group.getColor().name());
    element.integer("faceadjacencyenabled", group.isFaceAdjacency()).integer("rightaligned", group.isRightAligned());
    element.text("referencename", model.getName());
    // Despite its name, 1 means visible.
    if (const ElementHandle drawing = model.findFirstChildOfType(scene::collision::SceneCollision::TypeName, false))
        element.integer("hidden", drawing->isVisible());

    // The block closes the comment's tag before the next child begins; without it, the normal and
    // all that follows would end up inside the comment.
    if (!group.getCollisionComment().isEmpty()) {
        const Element comment(writer, "comment");
        writer.writeCDATA(group.getCollisionComment());
    }
    const CMeshO& mesh = meshOf(model);
    writeNormal(writer, group);
    writePredecessors(writer, group);
    writeIndices(writer, "faces", "face", group.getFaces(), mesh.face);
    writeDistances(writer, group.getDistanceField(), mesh);
    // Groups that go by face adjacency get no such list, and "faceadjacencyenabled" tells the
    // reader which kind it has.
    if (!group.isFaceAdjacency())
        writeIndices(writer, "vertexadjacency", "vertex", group.getVertexAdjacencySet(), mesh.vert);
}

// Writes one color per step, even when overlay colors are switched off. The reader drops all
// colors if their number differs from the count, so the two must agree.
void writeOverlayColors(QXmlStreamWriter& writer, const CollisionGroups& groups)
{
    Element list(writer, "overlaycolors");
    list.integer("enabled", groups.overlayColorEnabled()).integer("count", groups.getCollisionTimes());
    for (unsigned long t = 0; t < groups.getCollisionTimes(); ++t) {
        Element color(writer, "color");
        color.integer("t", t);
        writer.writeCharacters(groups.getOverlayColorTimeT(t).name());
    }
}

void writeGroups(QXmlStreamWriter& writer, const CollisionGroups& groups)
{
    // Held for the whole element, so the counts written first still fit the colors and steps that
    // follow.
    const std::shared_lock lock(groups.getLock());
    const SceneVCGModel& model = *groups.getSceneElement();
    Element element(writer, "collisiongroups");
    element.text("referencename", model.getName()).integer("groupnamecounter", groups.getGroupNameCounter());
    // Its element is closed on return, so "collisions" becomes its neighbour and not its child.
    writeOverlayColors(writer, groups);

    // Declared after the element of the model, and so closed before it.
    Element steps(writer, "collisions");
    steps.integer("count", groups.getCollisionTimes());
    for (unsigned long t = 0; t < groups.getCollisionTimes(); ++t) {
        const GroupList& list = *groups.getCollisionGroupTimeT(t);
        Element step(writer, "collision");
        step.integer("count", list.size()).integer("t", t);
        for (const CollisionGroup* group : list)
            writeGroup(writer, *group, model);
    }
}

} // namespace

// The writer must be at a place where an element may begin. An empty map gives an element with a
// count of 0.
void XMLCollisionTools::writeCollisionGroups(QXmlStreamWriter* writer, const CollisionGroupsMap& groups)
{
    Element all(*writer, "allcollisiongroups");
    all.integer("count", groups.size());
    for (const auto& [model, ofModel] : groups)
        writeGroups(*writer, *ofModel);
}

} // namespace zeb::collision
