/*
 * Writes colour models as XML and makes up random colours; the base class writes the enclosing
 * element, and saveSection() fills it.
 */
#include "module_diagram/models/modelcolor.h"

#include "kernel/util/random.h"

namespace zeb::diagram::model {

bool ModelColor::save(QXmlStreamWriter* writer) const
{
    writer->writeStartElement("modelcolor");
    const bool isSaved = saveSection(writer);
    writer->writeEndElement();
    return isSaved;
}

QBrush RandomModelColor::getColor(int, int) const
{
    // Separate statements fix the order of the draws, which C++ leaves open among the arguments of
    // one call.
    const int blue = zeb::util::Random::random() % 256;
    const int green = zeb::util::Random::random() % 256;
    const int red = zeb::util::Random::random() % 256;
    return QColor(red, green, blue);
}

bool SingleModelColor::saveSection(QXmlStreamWriter* writer) const
{
    writer->writeEmptyElement("singlemodelcolor");
    writer->writeAttribute("color", m_Color.name());
    return true;
}

} // namespace zeb::diagram::model
