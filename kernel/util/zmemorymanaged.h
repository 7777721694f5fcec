#pragma once

#include "kernel/log/logger.h"
#include "kernel/util/zobject.h"

#include <atomic>
#include <cstdint>

namespace zeb::util {

/// A reference count inside the object: 0 at first, also in a copy. ZPointer counts with it, and
/// the thread that releases the last reference deletes the object.
template <class T>
class ZMemoryManaged : public ZObject
{
public:
    ZMemoryManaged() = default;
    ZMemoryManaged(const ZMemoryManaged& other)
        : ZObject(other)
    {
    }
    ZMemoryManaged& operator=(const ZMemoryManaged&) { return *this; }

    ~ZMemoryManaged() override
    {
        if (const std::uint32_t count = m_References.load())
            zeb::log::Logger::log(1000,
                                  "Object %p is still referenced (%d) by a smart-pointer - a double-free corruption "
                                  "will occur!",
                                  static_cast<void*>(this), static_cast<int>(count));
    }

    void addReference() const { ++m_References; }

    /// Adds none when there is none: such an object may be dying on another thread.
    bool tryAddReference() const
    {
        std::uint32_t count = m_References;
        while (count > 0 && !m_References.compare_exchange_weak(count, count + 1)) {
        }
        return count > 0;
    }

    /// The remaining count; the object is gone at 0.
    unsigned int releaseReference() const
    {
        const std::uint32_t remaining = --m_References;
        if (remaining == 0)
            delete this;
        return remaining;
    }

private:
    mutable std::atomic<std::uint32_t> m_References{0};
};

} // namespace zeb::util
