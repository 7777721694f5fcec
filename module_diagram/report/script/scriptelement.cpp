#include "module_diagram/report/script/scriptelement.h"

#include "module_diagram/report/elements/elementfactory.h"

#include <QTextDocument>

namespace zeb::diagram::report {

namespace {

/// A plain element is a group.
QScriptValue constructor(QScriptContext* context, QScriptEngine* engine)
{
    if (!context->isCalledAsConstructor()) {
        warnInReport("ctor not called as constructor!");
        return engine->nullValue();
    }
    const QMetaObject* const type = context->callee().toQMetaObject();
    if (!type)
        return engine->nullValue();
    const QString tag = type == &ScriptText::staticMetaObject ? "text" : "group";
    return ElementFactory::getInstance()->createElement(tag)->getScriptValue(engine);
}

} // namespace

ScriptText::ScriptText(ElementText* text)
    : ScriptElement(text)
    , mp_Text(text)
{
}

QString ScriptText::getText() const
{
    return mp_Text->getDocument()->toHtml();
}

ScriptWrapper* Element::createScriptObject()
{
    return new ScriptElement(this);
}

ScriptWrapper* ElementText::createScriptObject()
{
    return new ScriptText(this);
}

void ElementFactory::registerScriptConstructors(QScriptEngine* engine)
{
    for (const QMetaObject* const type : {&ScriptElement::staticMetaObject, &ScriptText::staticMetaObject})
        registerConstructor(engine, *type, &constructor).setProperty("className", type->className());
}

} // namespace zeb::diagram::report
