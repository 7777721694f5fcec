#include "module_diagram/report/script/scriptable.h"

#include "module_diagram/report/storage/loadvisitor.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"
#include "module_diagram/report/storage/savevisitor.h"

#include <QScriptEngine>

namespace zeb::diagram::report {

Scriptable::Scriptable(const Scriptable& other)
    : ScriptableObject(other)
{
    for (const auto& script : other.m_Scripts)
        addScript(script->clone());
}

void Scriptable::executeScripts(QScriptEngine* engine, int level)
{
    QScriptValue self = getScriptValue(engine);
    QScriptContext* const context = engine->pushContext();
    context->setThisObject(self);
    if (!self.property("parent").isValid() && context->parentContext())
        self.setProperty("parent", context->parentContext()->thisObject());

    callChildScripts(engine, level);
    for (const auto& script : m_Scripts) {
        if (script->getExecuteLevel() & level)
            script->eval(engine);
    }
    engine->popContext();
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
