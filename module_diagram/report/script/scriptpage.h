#pragma once

#include "module_diagram/report/page.h"
#include "module_diagram/report/script/scriptobject.h"

namespace zeb::diagram::report {

class ScriptPage : public ScriptObject<Page>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

    /// Lets scripts write "new ScriptPage(width, height)".
    static void registerScript(QScriptEngine* engine);

public slots:
    QScriptValue clone() const;
    /// The element also becomes the page's property of its id, unless that is taken.
    void add(const QScriptValue& value);
    void remove(const QScriptValue& value);
    QScriptValue getElementById(const QString& id) const { return findById(m_Object->getElements(), id); }
    QScriptValue getElements() const { return toArray(m_Object->getElements()); }
    float pageWidth() const { return m_Object->getPageWidth(); }
    float pageHeight() const { return m_Object->getPageHeight(); }
    void setBackground(const QString& color);
};

} // namespace zeb::diagram::report
