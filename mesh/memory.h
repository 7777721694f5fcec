#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

/// Memory straight from the system, for data that grows with the mesh.
///
/// It starts zeroed, lies in huge pages where it is large, and is returned at once when it is released.
/// A block of any size costs whole pages.
namespace zeb::mesh::memory {

void* allocate(std::size_t bytes);
void release(void* block, std::size_t bytes) noexcept;

/// Like realloc, but moves pages instead of bytes, so that both sizes are never held at once.
void* resized(void* block, std::size_t oldBytes, std::size_t newBytes);

/// A zeroed array of fixed size for the time of one calculation.
template <class T>
class Scratch
{
    static_assert(std::is_trivially_destructible_v<T>);

public:
    explicit Scratch(std::size_t size)
        : m_Data(static_cast<T*>(allocate(size * sizeof(T))))
        , m_Size(size)
    {
    }
    ~Scratch() { release(m_Data, m_Size * sizeof(T)); }
    Scratch(Scratch&& other) noexcept
        : m_Data(std::exchange(other.m_Data, nullptr))
        , m_Size(other.m_Size)
    {
    }
    Scratch& operator=(Scratch&& other) noexcept
    {
        std::swap(m_Data, other.m_Data);
        std::swap(m_Size, other.m_Size);
        return *this;
    }

    T& operator[](std::size_t i) { return m_Data[i]; }
    const T& operator[](std::size_t i) const { return m_Data[i]; }
    T* begin() { return m_Data; }
    const T* begin() const { return m_Data; }
    T* end() { return m_Data + m_Size; }
    const T* end() const { return m_Data + m_Size; }
    std::size_t size() const { return m_Size; }

private:
    T* m_Data;
    std::size_t m_Size;
};

} // namespace zeb::mesh::memory
