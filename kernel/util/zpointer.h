#pragma once

#include "kernel/util/zobject.h"

#include <functional>
#include <type_traits>
#include <utility>

namespace zeb::util {

/// A counted handle. Handles compare by the address of their target and serve as map keys.
///
/// Never make one of "this" in a constructor: the count is 0 there, and the object would die with
/// the temporary handle.
template <class T>
class ZPointer : public ZObject
{
public:
    ZPointer() = default;
    ZPointer(T* target)
        : mp_Target(target)
    {
        if (mp_Target)
            mp_Target->addReference();
    }
    ZPointer(const ZPointer& other)
        : ZPointer(other.mp_Target)
    {
    }
    /// From a handle of a derived type.
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    ZPointer(const ZPointer<U>& other)
        : ZPointer(static_cast<T*>(other.get()))
    {
    }
    ~ZPointer() override
    {
        if (mp_Target)
            mp_Target->releaseReference();
    }

    /// Takes the new target before it releases the old one, which may hold the last reference to it.
    ZPointer& operator=(const ZPointer& other)
    {
        ZPointer copy(other);
        std::swap(mp_Target, copy.mp_Target);
        return *this;
    }

    T* get() const { return mp_Target; }
    T* operator->() const { return mp_Target; }
    T& operator*() const { return *mp_Target; }
    explicit operator bool() const { return mp_Target != nullptr; }

    bool operator==(const ZPointer& other) const { return mp_Target == other.mp_Target; }
    bool operator!=(const ZPointer& other) const { return mp_Target != other.mp_Target; }
    bool operator<(const ZPointer& other) const { return std::less<T*>()(mp_Target, other.mp_Target); }

private:
    T* mp_Target = nullptr;
};

} // namespace zeb::util
