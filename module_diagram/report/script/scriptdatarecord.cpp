#include "module_diagram/report/script/scriptdatarecord.h"

namespace zeb::diagram::report {

QScriptValue ScriptDataRecord::getValue(uint index) const
{
    return convert(index < getCount() ? m_Object->getValue(index) : QVariant());
}

QScriptValue ScriptDataRecord::getValue(const QString& field) const
{
    return convert(m_Object->getValue(field));
}

QScriptValue ScriptDataRecord::getDetailRecords() const
{
    DataRecords* const details = m_Object->getDetailRecords();
    return details ? toValue(details) : engine()->undefinedValue();
}

QScriptValue ScriptDataRecord::convert(const QVariant& field) const
{
    const QScriptValue value = field.isValid() ? engine()->toScriptValue(field) : QScriptValue();
    return value.isValid() ? value : engine()->undefinedValue();
}

ScriptWrapper* DataRecord::createScriptObject()
{
    return new ScriptDataRecord(this);
}

ScriptWrapper* DataRecords::createScriptObject()
{
    return new ScriptDataRecords(this);
}

} // namespace zeb::diagram::report
