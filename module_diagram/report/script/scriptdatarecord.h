#pragma once

#include "module_diagram/report/datarecord.h"
#include "module_diagram/report/script/scriptobject.h"

namespace zeb::diagram::report {

class ScriptDataRecord : public ScriptObject<DataRecord>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public slots:
    uint getCount() const { return m_Object->getCount(); }
    /// Undefined for a field that is not there.
    QScriptValue getValue(uint index) const;
    QScriptValue getValue(const QString& field) const;
    bool hasDetailRecords() const { return m_Object->hasDetailRecords(); }
    QScriptValue getDetailRecords() const;

private:
    QScriptValue convert(const QVariant& field) const;
};

class ScriptDataRecords : public ScriptObject<DataRecords>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public slots:
    bool hasNext() const { return m_Object->hasNext(); }
    QScriptValue getNext() { return toValue(hasNext() ? m_Object->getNext() : nullptr); }
    QScriptValue getCurrent() { return toValue(m_Object->getCurrent()); }
};

} // namespace zeb::diagram::report
