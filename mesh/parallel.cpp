#include "mesh/parallel.h"

#include <tbb/global_control.h>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <future>

namespace zeb::mesh::parallel {
namespace {

using Task = std::function<void(std::size_t)>;

thread_local const std::atomic<bool>* t_StopFlag = nullptr;

void throwIfSet(const std::atomic<bool>* flag)
{
    if (flag && flag->load(std::memory_order_relaxed))
        throw Stopped();
}

#ifdef __SANITIZE_THREAD__
/// The sanitizer cannot see how the pool hands work over, and so could not tell a race from that. Threads it can see.
void runOnAllCores(std::size_t count, const Task& task)
{
    const std::size_t cores = tbb::global_control::active_value(tbb::global_control::max_allowed_parallelism);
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
    const auto unlessStopped = [&, flag = t_StopFlag](std::size_t i) {
        throwIfSet(flag);
        task(i);
    };
    if (count == 1)
        unlessStopped(0);
    else if (count > 1)
        runOnAllCores(count, unlessStopped);
}

StopScope::StopScope(const std::atomic<bool>& flag)
{
    t_StopFlag = &flag;
}

StopScope::~StopScope()
{
    t_StopFlag = nullptr;
}

void throwIfStopped()
{
    throwIfSet(t_StopFlag);
}

} // namespace zeb::mesh::parallel
