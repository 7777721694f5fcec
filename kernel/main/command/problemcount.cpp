/*
 * Keeps a process-wide list of living counters. A noted problem raises those whose activity scope
 * the calling thread is inside, so nested counters may both count it.
 */
#include "kernel/main/command/problemcount.h"

#include <list>
#include <mutex>

namespace zeb::main {

namespace {

struct Counts
{
    std::mutex mutex;
    std::list<ProblemCount*> list;
};

/// Never destroyed: destructors of static objects log too.
Counts& counts()
{
    static Counts& instance = *new Counts;
    return instance;
}

} // namespace

ProblemCount::ProblemCount()
    : m_Activity(Activity::CommandRun, this)
{
    const std::lock_guard lock(counts().mutex);
    counts().list.push_back(this);
}

ProblemCount::~ProblemCount()
{
    // Leaving the list under the lock keeps note() from reaching a counter that is half destroyed.
    const std::lock_guard lock(counts().mutex);
    counts().list.remove(this);
}

void ProblemCount::note()
{
    const std::lock_guard lock(counts().mutex);
    for (ProblemCount* const count : counts().list)
        if (Activity::isInside(Activity::CommandRun, count))
            ++count->m_Count;
}

} // namespace zeb::main
