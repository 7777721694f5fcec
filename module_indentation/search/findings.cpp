/*
 * Collects findings from several threads under a mutex and, with a limit, drops the worst one for
 * each better one that comes. Equal areas are decided by the order of the attempts, so the outcome
 * does not depend on which thread was first.
 */
#include "module_indentation/search/findings.h"

#include <algorithm>

namespace zeb::indentation {

namespace {

bool isBetter(const Finding& a, const Finding& b)
{
    return a.area > b.area || (a.area == b.area && a.attempt < b.attempt);
}

} // namespace

Findings::Findings(std::optional<std::size_t> limit)
    : m_Limit(limit)
{
}

void Findings::add(const std::vector<Finding>& found)
{
    // With a limit of 0 the loop would look at the front of an empty heap.
    if (found.empty() || m_Limit == 0u)
        return;
    const std::lock_guard lock(m_Mutex);
    for (const Finding& finding : found) {
        // With a limit of 2 and the areas 5 and 3 held, a finding of 4 replaces the 3 on top, and
        // one of 2 is skipped.
        if (m_Limit && m_Found.size() == *m_Limit) {
            if (!isBetter(finding, m_Found.front()))
                continue;
            std::pop_heap(m_Found.begin(), m_Found.end(), &isBetter);
            m_Found.pop_back();
        }
        m_Found.push_back(finding);
        if (m_Limit)
            std::push_heap(m_Found.begin(), m_Found.end(), &isBetter);
    }
}

std::size_t Findings::count() const
{
    const std::lock_guard lock(m_Mutex);
    return m_Found.size();
}

std::vector<Finding> Findings::inOrder() const
{
    std::vector<Finding> found;
    {
        const std::lock_guard lock(m_Mutex);
        // Copied under the lock and sorted after it, so that add() waits no longer than needed.
        found = m_Found;
    }
    std::sort(found.begin(), found.end(), [](const Finding& a, const Finding& b) { return a.attempt < b.attempt; });
    return found;
}

} // namespace zeb::indentation
