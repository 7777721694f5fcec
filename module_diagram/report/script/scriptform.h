#pragma once

#include "module_diagram/report/form.h"
#include "module_diagram/report/script/scriptobject.h"

namespace zeb::diagram::report {

class ScriptForm : public ScriptObject<Form>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public slots:
    /// Runs the page's "afterAdd" scripts.
    void add(const QScriptValue& value);
    void remove(const QScriptValue& value);
    int getPageCount() const { return m_Object->getPages().size(); }
    QScriptValue getPage(int index) const;
    QScriptValue dataRecord() const { return toValue(m_Object->getDataRecord()); }
    QScriptValue defaults() const { return toValue(m_Object->hasDefaults() ? m_Object->getDefaults() : nullptr); }
};

class ScriptDefaults : public ScriptObject<Defaults>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public slots:
    QScriptValue getElementById(const QString& id) const { return findById(m_Object->getElements(), id); }
    QScriptValue getElements() const { return toArray(m_Object->getElements()); }
};

} // namespace zeb::diagram::report
