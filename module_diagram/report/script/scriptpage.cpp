#include "module_diagram/report/script/scriptpage.h"

namespace zeb::diagram::report {

namespace {

QScriptValue constructor(QScriptContext* context, QScriptEngine* engine)
{
    if (!context->isCalledAsConstructor()) {
        warnInScript("ScriptPage ctor not called as constructor!");
        return engine->nullValue();
    }
    const auto getLength = [context](int index, float missing) {
        return index < context->argumentCount() ? float(context->argument(index).toNumber()) : missing;
    };
    const zeb::util::ZPointer<Page> page = new Page(getLength(0, 210), getLength(1, 297));
    return page->getScriptValue(engine);
}

} // namespace

void ScriptPage::registerScript(QScriptEngine* engine)
{
    registerConstructor(engine, staticMetaObject, &constructor);
}

QScriptValue ScriptPage::clone() const
{
    QScriptValue copy = toValue(m_Object->clone());
    copy.setProperty("parent", toValue(m_Object.get()).property("parent"));
    return copy;
}

void ScriptPage::add(const QScriptValue& value)
{
    Element* const element = ScriptObject<Element>::fromValue(value);
    if (!element)
        return;
    m_Object->addElement(element);
    QScriptValue page = toValue(m_Object.get());
    for (const char* const name : {"parent", "page"})
        toValue(element).setProperty(name, page);
    if (const QString id = element->getId(); !id.isEmpty() && !page.property(id).isValid())
        page.setProperty(id, toValue(element));
}

void ScriptPage::remove(const QScriptValue& value)
{
    if (const Element* const element = ScriptObject<Element>::fromValue(value))
        m_Object->removeElement(element);
}

void ScriptPage::setBackground(const QString& color)
{
    if (QColor::isValidColor(color))
        m_Object->setBackgroundColor(QColor(color));
}

ScriptWrapper* Page::createScriptObject()
{
    return new ScriptPage(this);
}

} // namespace zeb::diagram::report
