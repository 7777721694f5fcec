#pragma once

namespace zeb::util {

class ZThread
{
public:
    virtual ~ZThread();
    virtual void run() = 0;
    /// Returns at once; the object deletes itself after run().
    void startAndTerminate();
};

} // namespace zeb::util
