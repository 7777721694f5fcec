#include "module_trajectory/io/xmltools.h"

#include "kernel/log/warn.h"
#include "module_scene/io/xmlvalues.h"

using zeb::math::Matrix4;

namespace zeb::trajectory {

namespace {

constexpr zeb::log::Warner warn("xmltools");
const QLatin1String Block("elementmatrices");
const QLatin1String Entry("elementmatrix");

QString readName(const QXmlStreamAttributes& attributes)
{
    const QLatin1String older("name");
    return attributes.value(attributes.hasAttribute(older) ? older : QLatin1String("referencename")).toString();
}

} // namespace

ElementHandle ElementFinder::find(const QString& name)
{
    const auto [known, isNew] = m_Known.try_emplace(name);
    if (isNew && mp_Root)
        known->second = mp_Root->findChildWithName(name, true);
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

XMLTools::NamedMatrices XMLTools::readElementMatrices(QXmlStreamReader* reader)
{
    NamedMatrices matrices;
    if (reader->name() != Block) {
        warn("Could not read elementmatrices (not found)!");
        return matrices;
    }
    QString name;
    Matrix4 matrix;
    while (!reader->atEnd()) {
        reader->readNext();
        if (reader->isEndElement() && reader->name() == Block)
            break;
        if (reader->isEndElement() && reader->name() == Entry)
            matrices.emplace(name, matrix);
        if (!reader->isStartElement())
            continue;
        if (reader->name() == Entry) {
            name = readName(reader->attributes());
            matrix = Matrix4::createIdentity();
        } else if (reader->name() == QLatin1String("column")) {
            zeb::scene::xml::readColumn(reader->attributes(), matrix);
        }
    }
    return matrices;
}

ElementMatrixMap XMLTools::readElementMatrices(QXmlStreamReader* reader, const zeb::scene::SceneElement* root)
{
    ElementFinder elements(root);
    return readElementMatrices(reader, elements);
}

ElementMatrixMap XMLTools::readElementMatrices(QXmlStreamReader* reader, ElementFinder& elements)
{
    ElementMatrixMap matrices;
    for (const auto& [name, matrix] : readElementMatrices(reader))
        if (const ElementHandle element = elements.find(name))
            matrices.emplace(element, matrix);
    return matrices;
}

} // namespace zeb::trajectory
