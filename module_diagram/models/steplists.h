#pragma once

#include <deque>

namespace zeb::diagram::model {

/// A list for each step; at first the empty one of step 0.
template <class T>
class StepLists
{
public:
    void addStep() { m_Steps.emplace_back(); }
    /// Throws std::out_of_range for a step that was not added.
    void clearStep(int step) { m_Steps.at(step).clear(); }
    void clear() { m_Steps.assign(1, {}); }

protected:
    void add(int step, const T& entry) { m_Steps.at(step).push_back(entry); }
    T get(std::size_t step, std::size_t subStep, const T& otherwise) const
    {
        return step < m_Steps.size() && subStep < m_Steps[step].size() ? m_Steps[step][subStep] : otherwise;
    }

private:
    std::deque<std::deque<T>> m_Steps = std::deque<std::deque<T>>(1);
};

} // namespace zeb::diagram::model
