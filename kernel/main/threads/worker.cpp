#include "kernel/main/threads/worker.h"

#include "kernel/main/threads/waitpoint.h"

#include <utility>

namespace zeb::util {

Worker::Worker(bool wait)
    : m_Wait(wait)
{
}

Worker::~Worker() = default;

void Worker::setWait(bool wait)
{
    m_Wait = wait;
}

void Worker::wait()
{
    // When the program stops the worker may still be running: then it is never freed.
    if (!zeb::main::WaitPoint::waitFor([this] { return m_Done; }))
        return;
    const std::exception_ptr failure = std::exchange(m_Failure, nullptr);
    if (!m_Keep)
        delete this;
    if (failure)
        std::rethrow_exception(failure);
}

void Worker::setDontDeleteMySelf(bool keep)
{
    m_Keep = keep;
}

} // namespace zeb::util
