#pragma once

#include <deque>

namespace zeb::collision {

/// A deque that stays cut open where it was last erased. Erasing there again takes constant time, so a range of time
/// steps can go one by one, each with its event, whatever the length of the list.
template <class T>
class GapDeque
{
public:
    std::size_t size() const { return m_Before.size() + m_Behind.size(); }
    bool empty() const { return size() == 0; }

    T& operator[](std::size_t i) { return i < m_Before.size() ? m_Before[i] : m_Behind[i - m_Before.size()]; }
    const T& operator[](std::size_t i) const { return const_cast<GapDeque&>(*this)[i]; }
    /// Throws std::out_of_range.
    const T& at(std::size_t i) const { return i < m_Before.size() ? m_Before[i] : m_Behind.at(i - m_Before.size()); }
    T& back() { return (*this)[size() - 1]; }

    void push_back(T value) { m_Behind.push_back(std::move(value)); }
    void pop_back() { (m_Behind.empty() ? m_Before : m_Behind).pop_back(); }

    void erase(std::size_t i)
    {
        if (i + 1 == size())
            return pop_back();
        for (; m_Before.size() > i; m_Before.pop_back())
            m_Behind.push_front(std::move(m_Before.back()));
        for (; m_Before.size() < i; m_Behind.pop_front())
            m_Before.push_back(std::move(m_Behind.front()));
        m_Behind.pop_front();
    }

private:
    std::deque<T> m_Before;
    std::deque<T> m_Behind;
};

} // namespace zeb::collision
