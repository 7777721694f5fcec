/*
 * Runs a ZThread on a new thread whose Runner owns it, and logs what it throws.
 */
#include "kernel/main/threads/zthread.h"

#include "kernel/exception.h"
#include "kernel/log/logger.h"
#include "kernel/main/threads/zqthread.h"

#include <memory>

namespace zeb::util {

namespace {

class Runner : public ZQThread
{
public:
    explicit Runner(ZThread* thread)
        : mp_Thread(thread)
    {
    }

protected:
    void run() override
    {
        // Frees the object on the new thread, after a throw too, so it must come from new and not
        // be used after startAndTerminate().
        const std::unique_ptr<ZThread> thread(mp_Thread);
        try {
            thread->run();
        } catch (...) {
            zeb::log::Logger::log(1000, "Thread failed: %s", qPrintable(zeb::Exception::describeCurrent()));
        }
    }

private:
    ZThread* mp_Thread;
};

} // namespace

ZThread::~ZThread() = default;

void ZThread::startAndTerminate()
{
    (new Runner(this))->start();
}

} // namespace zeb::util
