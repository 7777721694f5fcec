#pragma once

#include "mesh/memory.h"

#include <memory>

namespace zeb::mesh::contact {

/// An array without initial values for work of any size. A small one comes from the heap, which needs no system call;
/// a large one lies in huge pages, which are much quicker to touch for the first time.
template <class T>
class Buffer
{
public:
    explicit Buffer(std::size_t size)
        : m_Size(size)
        , m_Large(size * sizeof(T) >= LargeBytes ? size : 0)
        , mp_Small(m_Large.size() ? nullptr : new T[size])
        , mp_Data(mp_Small ? mp_Small.get() : m_Large.begin())
    {
    }

    T& operator[](std::size_t i) { return mp_Data[i]; }
    const T& operator[](std::size_t i) const { return mp_Data[i]; }
    T* begin() { return mp_Data; }
    const T* begin() const { return mp_Data; }
    T* end() { return mp_Data + m_Size; }
    const T* end() const { return mp_Data + m_Size; }
    std::size_t size() const { return m_Size; }

private:
    static constexpr std::size_t LargeBytes = 2 << 20;

    std::size_t m_Size;
    memory::Scratch<T> m_Large;
    std::unique_ptr<T[]> mp_Small;
    T* mp_Data;
};

} // namespace zeb::mesh::contact
