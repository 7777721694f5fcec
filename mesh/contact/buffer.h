#pragma once

#include "mesh/memory.h"

#include <map>
#include <memory>
#include <mutex>
#include <vector>

namespace zeb::mesh::contact {

/// Keeps the large arrays of one search for the next: to touch memory for the first time costs more than the search
/// itself. Any number of threads may borrow at once. It holds no more than they ever needed together of each size.
class Workshop
{
public:
    using Block = memory::Scratch<std::byte>;

    /// The block has at least this size, and any content.
    Block borrow(std::size_t bytes);
    void giveBack(Block block) noexcept;

private:
    struct Shelf
    {
        std::size_t made = 0;
        std::vector<Block> spare; // has room for all that were made
    };

    std::mutex m_Mutex;
    std::map<std::size_t, Shelf> m_Shelves; // by the size of their blocks
};

/// An array without initial values for work of any size. A small one comes from the heap, and takes no lock.
template <class T>
class Buffer
{
    static_assert(std::is_trivially_destructible_v<T>);

public:
    Buffer(std::size_t size, Workshop& workshop)
        : m_Workshop(workshop)
        , m_Size(size)
        , m_Large(size * sizeof(T) >= LargeBytes ? workshop.borrow(size * sizeof(T)) : Workshop::Block(0))
        , mp_Small(m_Large.begin() ? nullptr : new T[size])
        , mp_Data(mp_Small ? mp_Small.get() : reinterpret_cast<T*>(m_Large.begin()))
    {
    }
    Buffer(Buffer&&) = default;
    ~Buffer()
    {
        if (m_Large.begin())
            m_Workshop.giveBack(std::move(m_Large));
    }

    T& operator[](std::size_t i) { return mp_Data[i]; }
    const T& operator[](std::size_t i) const { return mp_Data[i]; }
    T* begin() { return mp_Data; }
    const T* begin() const { return mp_Data; }
    T* end() { return mp_Data + m_Size; }
    const T* end() const { return mp_Data + m_Size; }
    std::size_t size() const { return m_Size; }
    Workshop& workshop() const { return m_Workshop; }

private:
    static constexpr std::size_t LargeBytes = 64 << 10;

    Workshop& m_Workshop;
    std::size_t m_Size;
    Workshop::Block m_Large;
    std::unique_ptr<T[]> mp_Small;
    T* mp_Data;
};

/// Has the system provide a large stretch of the heap on all cores at once, in huge pages where they fit.
void warmUp(std::byte* begin, std::size_t bytes);

/// For an empty list that is to be a result, and so cannot be borrowed.
template <class Vector>
void reserveWarm(Vector& list, std::size_t size)
{
    list.reserve(size);
    warmUp(reinterpret_cast<std::byte*>(list.data()), size * sizeof(typename Vector::value_type));
}

} // namespace zeb::mesh::contact
