#pragma once

#include <QString>
#include <QVariant>

#include <atomic>

namespace zeb::util {

/// Root of the object model; carries named values that other modules attach, from any thread. The
/// values are not copied with the object.
class ZObject
{
public:
    ZObject() = default;
    ZObject(const ZObject&) {}
    ZObject& operator=(const ZObject&) { return *this; }
    virtual ~ZObject()
    {
        if (mp_CustomData.load(std::memory_order_relaxed))
            freeCustomData();
    }

    void setCustomData(const QString& key, const QVariant& value);
    /// Invalid when absent.
    QVariant getCustomData(const QString& key) const;
    void removeCustomData(const QString& key);

private:
    struct CustomData;

    void freeCustomData();

    /// Made with the first value: most objects, counted handles above all, never have one.
    std::atomic<CustomData*> mp_CustomData{nullptr};
};

} // namespace zeb::util
