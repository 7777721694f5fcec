#include "module_trajectory/io/xmltools.h"

#include "kernel/log/warn.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using zeb::math::Matrix4;

namespace zeb::trajectory {

namespace {

constexpr zeb::log::Warner warn("xmltools");
const QLatin1String Block("elementmatrices");
const QLatin1String Entry("elementmatrix");
const QLatin1String Column("column");
const QLatin1String Rows[] = {QLatin1String("x"), QLatin1String("y"), QLatin1String("z"), QLatin1String("h")};

void readColumn(const QXmlStreamAttributes& attributes, Matrix4& matrix)
{
    const int column = attributes.value(QLatin1String("c")).toInt();
    if (column < 0 || column > 3)
        return;
    for (unsigned row = 0; row < 4; ++row)
        matrix(row, column) = XMLTools::toNumber(attributes.value(Rows[row]));
}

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

QString XMLTools::fromNumber(double number)
{
    // Qt drops the sign of a zero.
    return number == 0 && std::signbit(number) ? "-0" : QString::number(number, 'g', 18);
}

double XMLTools::toNumber(const QStringRef& text)
{
    const double number = text.toDouble();
    return std::isfinite(number) ? number : 0;
}

void XMLTools::writeElementMatrices(QXmlStreamWriter* writer, const ElementMatrixMap* matrices)
{
    writer->writeStartElement(Block);
    for (const auto& [name, matrix] : sortByName(*matrices)) {
        writer->writeStartElement(Entry);
        writer->writeAttribute("referencename", name);
        for (unsigned column = 0; column < 4; ++column) {
            writer->writeStartElement(Column);
            writer->writeAttribute("c", QString::number(column));
            for (unsigned row = 0; row < 4; ++row)
                writer->writeAttribute(Rows[row], fromNumber(matrix(row, column)));
            writer->writeEndElement();
        }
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
        } else if (reader->name() == Column) {
            readColumn(reader->attributes(), matrix);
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
