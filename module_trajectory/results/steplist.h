#pragma once

#include <boost/iterator/iterator_facade.hpp>

#include <algorithm>
#include <deque>
#include <memory>

namespace zeb::trajectory {

/// One value for each time step. A list never changes and its copies share the values, so any thread may keep one
/// for as long as it likes, at no cost.
///
/// A shortened list shares the values too, and looks past one gap in them. So deleting a range step by step takes
/// no longer for a long list than for a short one, even while copies of the lists in between are kept.
template <class T>
class StepList
{
public:
    class const_iterator : public boost::iterator_facade<const_iterator, const T, std::random_access_iterator_tag>
    {
    public:
        const_iterator() = default;
        const_iterator(const StepList* list, std::size_t index)
            : mp_List(list)
            , m_Index(index)
        {
        }

    private:
        friend class boost::iterator_core_access;
        const T& dereference() const { return (*mp_List)[m_Index]; }
        bool equal(const const_iterator& other) const { return m_Index == other.m_Index; }
        void increment() { ++m_Index; }
        void decrement() { --m_Index; }
        void advance(std::ptrdiff_t by) { m_Index += by; }
        std::ptrdiff_t distance_to(const const_iterator& other) const { return other.m_Index - m_Index; }

        const StepList* mp_List = nullptr;
        std::size_t m_Index = 0;
    };
    using value_type = T;

    StepList() = default;
    StepList(std::deque<T> values)
        : m_Size(values.size())
        , mp_Values(std::make_shared<const std::deque<T>>(std::move(values)))
    {
    }
    // Declared so that there is no move, which would leave a size without values behind.
    StepList(const StepList&) = default;
    StepList& operator=(const StepList&) = default;

    std::size_t size() const { return m_Size; }
    bool empty() const { return m_Size == 0; }
    const T& operator[](std::size_t i) const { return (*mp_Values)[i < m_GapBegin ? i : i + m_GapSize]; }
    const T& front() const { return (*this)[0]; }
    const T& back() const { return (*this)[m_Size - 1]; }
    const_iterator begin() const { return {this, 0}; }
    const_iterator end() const { return {this, m_Size}; }

    bool operator==(const StepList& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }
    bool operator!=(const StepList& other) const { return !(*this == other); }

    /// The first so many values, or all.
    StepList cutTo(std::size_t size) const
    {
        StepList result = *this;
        result.m_Size = std::min(size, m_Size);
        return result.empty() ? StepList() : result;
    }

    /// The same list when there is no such index.
    StepList without(std::size_t index) const
    {
        if (index >= m_Size)
            return *this;
        if (m_GapSize > 0 && index != m_GapBegin && index + 1 != m_GapBegin)
            return StepList(std::deque<T>(begin(), end())).without(index);
        StepList result = *this;
        result.m_GapBegin = index;
        ++result.m_GapSize;
        return result.cutTo(m_Size - 1);
    }

private:
    std::size_t m_Size = 0;
    std::size_t m_GapBegin = 0;
    std::size_t m_GapSize = 0;
    std::shared_ptr<const std::deque<T>> mp_Values;
};

} // namespace zeb::trajectory
