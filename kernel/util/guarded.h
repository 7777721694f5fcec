#pragma once

#include <mutex>
#include <utility>

namespace zeb::util {

/// A value that any thread may read and change; readers get a copy, never a half-changed one.
template <class T>
class Guarded
{
public:
    explicit Guarded(T value = T())
        : m_Value(std::move(value))
    {
    }

    T get() const
    {
        const std::lock_guard guard(m_Mutex);
        return m_Value;
    }

    /// Returns the former value, which so ends without the lock.
    T exchange(T value)
    {
        const std::lock_guard guard(m_Mutex);
        std::swap(m_Value, value);
        return value;
    }

    Guarded& operator=(T value)
    {
        exchange(std::move(value));
        return *this;
    }

    /// Calls the function with the value while no other thread can reach it. The function fires no
    /// event, does not wait and drops no last handle.
    template <class Function>
    auto with(const Function& function)
    {
        const std::lock_guard guard(m_Mutex);
        return function(m_Value);
    }
    template <class Function>
    auto with(const Function& function) const
    {
        const std::lock_guard guard(m_Mutex);
        return function(m_Value);
    }

private:
    mutable std::mutex m_Mutex;
    T m_Value;
};

} // namespace zeb::util
