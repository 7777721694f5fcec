/*
 * Reads and writes the block that assigns matrices to elements by name, and finds the elements for
 * those names. Writing sorts by name first. Reading has two stages: one overload collects the
 * poses by name without knowing any element, and the others look each name up and keep what was
 * found. An ElementFinder passed from block to block carries its answers along.
 */
#include "module_trajectory/io/xmltools.h"

#include "kernel/log/warn.h"

using zeb::log::warn;

namespace zeb::trajectory {

namespace {

const QLatin1String Block("elementmatrices");
const QLatin1String Entry("elementmatrix");

QString readName(const QXmlStreamAttributes& attributes)
{
    // Where an entry has both attributes, this one wins.
    const QLatin1String older("name");
    return attributes.value(attributes.hasAttribute(older) ? older : QLatin1String("referencename")).toString();
}

} // namespace

ElementHandle ElementFinder::find(const QString& name)
{
    // A new name starts as null and stays so when nothing is found. That answer is remembered too,
    // so later calls return null without another search or warning.
    const auto [known, isNew] = m_Known.try_emplace(name);
    // The search uses the new name, if there is one, but the map and the warning use the name from
    // the file. Without a root every name is null.
    if (isNew && mp_Root)
        known->second = mp_Root->findChildWithName(m_NewNames.value(name, name), true);
    if (isNew && !known->second)
        warn(QString("Element (%1) is not part of the given tree").arg(name));
    return known->second;
}

void XMLTools::writeElementMatrices(QXmlStreamWriter* writer, const ElementMatrixMap* matrices)
{
    writer->writeStartElement(Block);
    for (const auto& [name, matrix] : sortByName(*matrices)) {
        writer->writeStartElement(Entry);
        writer->writeAttribute("referencename", name);
        zeb::scene::xml::writeMatrix(*writer, matrix);
        writer->writeEndElement();
    }
    writer->writeEndElement();
}

void XMLTools::writeElementPoses(QXmlStreamWriter* writer, const Poses* poses)
{
    writer->writeStartElement(Block);
    for (const auto& [name, pose] : sortByName(*poses))
        zeb::scene::xml::writePose(*writer, name, pose);
    writer->writeEndElement();
}

XMLTools::NamedPoses XMLTools::readElementMatrices(QXmlStreamReader* reader)
{
    NamedPoses poses;
    // The reader is not moved, so the caller can go on from where it stands.
    if (reader->name() != Block) {
        warn("Could not read elementmatrices (not found)!");
        return poses;
    }
    while (!reader->atEnd()) {
        reader->readNext();
        if (reader->isEndElement() && reader->name() == Block)
            break;
        if (!reader->isStartElement() || reader->name() != Entry)
            continue;
        const QString name = readName(reader->attributes());
        // An entry without a readable pose is left out, and of two entries with the same name the
        // first stays.
        if (const auto pose = zeb::scene::xml::readPose(*reader))
            poses.emplace(name, *pose);
    }
    return poses;
}

ElementMatrixMap XMLTools::readElementMatrices(QXmlStreamReader* reader, const zeb::scene::SceneElement* root)
{
    // This finder lasts for one call, so the next one searches and warns anew.
    ElementFinder elements(root);
    return readElementMatrices(reader, elements);
}

ElementMatrixMap XMLTools::readElementMatrices(QXmlStreamReader* reader, ElementFinder& elements)
{
    ElementMatrixMap matrices;
    for (const auto& [name, pose] : readElementMatrices(reader))
        if (const ElementHandle element = elements.find(name))
            matrices.emplace(element, pose.transform);
    return matrices;
}

// Unlike the matrices, a pose is worked out with the element at hand, which getFor takes, so the
// name must be resolved first.
Poses XMLTools::readElementPoses(QXmlStreamReader* reader, ElementFinder& elements)
{
    Poses poses;
    for (const auto& [name, pose] : readElementMatrices(reader))
        if (const ElementHandle element = elements.find(name))
            poses.emplace(element, pose.getFor(*element));
    return poses;
}

} // namespace zeb::trajectory
