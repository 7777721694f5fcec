#include "module_diagram/report/script/scriptable.h"

#include "module_diagram/report/storage/loadvisitor.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"
#include "module_diagram/report/storage/savevisitor.h"

namespace zeb::diagram::report {

Scriptable::Scriptable(const Scriptable& other)
    : ScriptableObject(other)
{
    for (const auto& script : other.m_Scripts)
        addScript(script->clone());
}

void Scriptable::loadScript(ReportReader& reader, LoadVisitor* visitor)
{
    const qint64 start = reader.characterOffset();
    Script* const script = Script::load(reader);
    if (!script)
        return;
    addScript(script);
    if (visitor)
        visitor->informLoaded(script, start, reader.characterOffset());
}

bool Scriptable::saveScripts(QXmlStreamWriter& writer, SaveVisitor* visitor) const
{
    for (const auto& script : m_Scripts) {
        const quint64 start = getWritePosition(writer);
        if (!script->save(writer))
            return false;
        if (visitor)
            visitor->informSaved(script.get(), start, getWritePosition(writer));
    }
    return true;
}

} // namespace zeb::diagram::report
