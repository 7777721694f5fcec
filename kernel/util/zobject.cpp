/*
 * Keeps the named values of objects in a map that is made on the first write. One mutex guards the
 * maps of all objects, and readers get a copy of the value made under it.
 */
#include "kernel/util/zobject.h"

#include <map>
#include <mutex>

namespace zeb::util {

struct ZObject::CustomData
{
    std::map<QString, QVariant> values;
};

namespace {

/// One for all objects: custom data is rare and its accesses are short.
std::mutex& customDataMutex()
{
    // Never destroyed, so that static objects can still use it while the program exits.
    static std::mutex& mutex = *new std::mutex;
    return mutex;
}

} // namespace

void ZObject::setCustomData(const QString& key, const QVariant& value)
{
    const std::lock_guard lock(customDataMutex());
    if (!mp_CustomData)
        mp_CustomData = new CustomData;
    mp_CustomData.load()->values[key] = value;
}

QVariant ZObject::getCustomData(const QString& key) const
{
    const std::lock_guard lock(customDataMutex());
    const CustomData* data = mp_CustomData;
    if (!data)
        return {};
    const auto entry = data->values.find(key);
    return entry == data->values.end() ? QVariant() : entry->second;
}

void ZObject::removeCustomData(const QString& key)
{
    const std::lock_guard lock(customDataMutex());
    if (CustomData* data = mp_CustomData)
        data->values.erase(key);
}

// Takes no lock: it runs from the destructor, when no other thread may use the object any more.
void ZObject::freeCustomData()
{
    delete mp_CustomData.load();
}

} // namespace zeb::util
