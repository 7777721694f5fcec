#pragma once

#include "kernel/util/zmemorymanaged.h"

#include <memory>

namespace zeb::util {

class ZObserver;

/// Informs the observers attached to it; does not own them. Derive from it first, so that
/// "observed" is the object's own address.
class ZObservedClass : public ZMemoryManaged<ZObservedClass>
{
public:
    ZObservedClass();
    ZObservedClass(const ZObservedClass&) = delete;
    ZObservedClass& operator=(const ZObservedClass&) = delete;
    ~ZObservedClass() override;

    virtual void attachObserver(ZObserver* observer);
    /// Returns only when the observer is not being informed on another thread, unless the caller
    /// is itself part of that.
    virtual void detachObserver(ZObserver* observer);
    /// Calls update(data, this) at once, over a snapshot. Observers may detach, re-attach and
    /// delete themselves and others meanwhile, even the last handle to this object, which ends it.
    virtual void informObservers(void* data);
    virtual bool isAttached(ZObserver* observer);

private:
    struct Private;
    std::shared_ptr<Private> mp_Observers;
};

} // namespace zeb::util
