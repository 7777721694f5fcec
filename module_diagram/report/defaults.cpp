#include "module_diagram/report/defaults.h"

#include "module_diagram/report/channels.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"
#include "module_diagram/report/storage/savevisitor.h"

namespace zeb::diagram::report {

Defaults::Defaults(const Defaults& other)
    : ZMemoryManaged(other)
    , Scriptable(other)
    , m_Elements(other.m_Elements.clone())
{
}

Defaults* Defaults::load(ReportReader& reader, LoadVisitor* visitor)
{
    auto* const defaults = new Defaults;
    const auto add = [defaults](Element* element) { defaults->addElement(element); };
    reader.readChildren([&] { return loadElement(reader, visitor, add); },
                        [] { warnInReport("Wrong stack size, tag must be on level 1"); });
    return defaults;
}

bool Defaults::save(QXmlStreamWriter& writer, SaveVisitor* visitor) const
{
    if (m_Elements.empty())
        return true;
    const quint64 start = getWritePosition(writer);
    writer.writeStartElement("defaults");
    if (!m_Elements.save(writer, visitor))
        return false;
    writer.writeEndElement();
    if (visitor)
        visitor->informSaved(this, start, getWritePosition(writer));
    return true;
}

} // namespace zeb::diagram::report
