#include "module_diagram/report/script/scriptform.h"

#include "kernel/main/threads/workerdelegate.h"
#include "module_diagram/report/elements/elementfactory.h"
#include "module_diagram/report/script/prototypeextensions.h"
#include "module_diagram/report/script/scriptpage.h"

namespace zeb::diagram::report {

void ScriptForm::add(const QScriptValue& value)
{
    Page* const page = ScriptPage::fromValue(value);
    if (!page)
        return;
    m_Object->addPage(page);
    for (const char* const name : {"parent", "form"})
        toValue(page).setProperty(name, toValue(m_Object.get()));
    page->executeScripts(engine(), Script::AFTER_ADD);
}

void ScriptForm::remove(const QScriptValue& value)
{
    if (const Page* const page = ScriptPage::fromValue(value))
        m_Object->removePage(page);
}

QScriptValue ScriptForm::getPage(int index) const
{
    if (index < 0 || index >= getPageCount())
        return engine()->undefinedValue();
    return toValue(m_Object->getPages()[index].get());
}

ScriptWrapper* Form::createScriptObject()
{
    return new ScriptForm(this);
}

ScriptWrapper* Defaults::createScriptObject()
{
    return new ScriptDefaults(this);
}

void Form::executeScripts()
{
    zeb::util::runOnApplicationThread([this] {
        QScriptEngine engine;
        ElementFactory::registerScriptConstructors(&engine);
        ScriptPage::registerScript(&engine);
        registerPrototypeExtensions(&engine);
        Scriptable::executeScripts(&engine, Script::AFTER_LOAD);
    });
}

void Form::callChildScripts(QScriptEngine* engine, int level)
{
    // Their scripts may add and remove pages.
    const auto pages = m_Pages;
    for (const auto& page : pages) {
        QScriptValue value = page->getScriptValue(engine);
        if (!value.property("form").isValid())
            value.setProperty("form", getScriptValue(engine));
        page->executeScripts(engine, level);
    }
}

} // namespace zeb::diagram::report
