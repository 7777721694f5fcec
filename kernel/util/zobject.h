#pragma once

#include <QString>
#include <QVariant>

#include <memory>

namespace zeb::util {

/// Root of the object model; carries named values that other modules attach. The values are not
/// copied with the object.
class ZObject
{
public:
    ZObject();
    ZObject(const ZObject&);
    ZObject& operator=(const ZObject&);
    virtual ~ZObject();

    void setCustomData(const QString& key, const QVariant& value);
    /// Invalid when absent.
    QVariant getCustomData(const QString& key) const;
    void removeCustomData(const QString& key);

private:
    struct CustomData;
    mutable std::unique_ptr<CustomData> mp_CustomData;
};

} // namespace zeb::util
