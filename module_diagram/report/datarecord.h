#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "module_diagram/report/script/scriptableobject.h"

#include <QVariant>

namespace zeb::diagram::report {

class DataRecords;

/// The values that a report shows: a flat list of fields, which scripts read.
class DataRecord : public zeb::util::ZMemoryManaged<DataRecord>, public ScriptableObject
{
public:
    virtual int getCount() const = 0;
    virtual QVariant getValue(unsigned int index) const = 0;
    /// An unknown name asks for the largest index.
    QVariant getValue(const QString& field) const;

    virtual bool hasDetailRecords() const { return false; }
    virtual DataRecords* getDetailRecords() const { return nullptr; }
    /// -1 for an unknown name.
    virtual int getFieldIndex(const QString& field) const;

protected:
    ScriptWrapper* createScriptObject() override;
};

/// A cursor that moves forward over records.
class DataRecords : public zeb::util::ZMemoryManaged<DataRecords>, public ScriptableObject
{
public:
    virtual bool hasNext() = 0;
    /// Also sets mp_Current.
    virtual DataRecord* getNext() = 0;
    /// Moves to the first record when there is no current one yet; null when there is none.
    virtual DataRecord* getCurrent();

protected:
    ScriptWrapper* createScriptObject() override;

    DataRecord* mp_Current = nullptr;
};

} // namespace zeb::diagram::report
