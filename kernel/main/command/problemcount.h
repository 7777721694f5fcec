#pragma once

#include "kernel/main/threads/activity.h"

#include <atomic>

namespace zeb::main {

/// Counts the warnings, errors and refusals of the command runs that this thread starts while this lives. What happens
/// beside them is not theirs.
class ProblemCount
{
public:
    ProblemCount();
    ~ProblemCount();

    /// The calling thread has logged or refused something.
    static void note();

    unsigned get() const { return m_Count; }

private:
    const Activity::Scope m_Activity;
    std::atomic<unsigned> m_Count{0};
};

} // namespace zeb::main
