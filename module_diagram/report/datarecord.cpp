#include "module_diagram/report/datarecord.h"

#include "module_diagram/report/channels.h"

namespace zeb::diagram::report {

QVariant DataRecord::getValue(const QString& field) const
{
    return getValue(static_cast<unsigned int>(getFieldIndex(field)));
}

int DataRecord::getFieldIndex(const QString&) const
{
    warnInReport("Method 'getFieldIndex' is not imeplemented for this type of record");
    return -1;
}

DataRecord* DataRecords::getCurrent()
{
    if (!mp_Current && hasNext())
        mp_Current = getNext();
    return mp_Current;
}

} // namespace zeb::diagram::report
