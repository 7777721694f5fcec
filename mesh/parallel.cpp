#include "mesh/parallel.h"

#include <tbb/global_control.h>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <future>

namespace zeb::mesh::parallel {
namespace {

using Task = std::function<void(std::size_t)>;

thread_local const StopQuestion* t_IsStopped = nullptr;

#ifdef __SANITIZE_THREAD__
/// The sanitizer cannot see how the pool hands work over, and so could not tell a race from that. Threads it can see.
void runOnAllCores(std::size_t count, const Task& task)
{
    const std::size_t cores = threadCount();
    std::vector<std::future<void>> threads;
    for (std::size_t first = 0; first < std::min(count, cores); ++first) {
        threads.push_back(std::async(std::launch::async, [&, first] {
            for (std::size_t i = first; i < count; i += cores)
                task(i);
        }));
    }
    for (std::future<void>& thread : threads)
        thread.get();
}
#else
/// A caller that is itself work of the pool may be cancelled; its loops here still run to their end.
void runOnAllCores(std::size_t count, const Task& task)
{
    tbb::task_group_context context(tbb::task_group_context::isolated);
    tbb::this_task_arena::isolate([&] { tbb::parallel_for(std::size_t(0), count, task, context); });
}
#endif

} // namespace

void run(std::size_t count, const Task& task)
{
    const auto unlessStopped = [&, isStopped = t_IsStopped](std::size_t i) {
        const StopScope sameQuestion(isStopped);
        throwIfStopped();
        task(i);
    };
    if (count == 1)
        unlessStopped(0);
    else if (count > 1)
        runOnAllCores(count, unlessStopped);
}

std::size_t threadCount()
{
    return tbb::global_control::active_value(tbb::global_control::max_allowed_parallelism);
}

StopScope::StopScope(const StopQuestion* isStopped)
    : m_Outer(std::exchange(t_IsStopped, isStopped))
{
}

StopScope::~StopScope()
{
    t_IsStopped = m_Outer;
}

void throwIfStopped()
{
    if (t_IsStopped && (*t_IsStopped)())
        throw Stopped();
}

} // namespace zeb::mesh::parallel
