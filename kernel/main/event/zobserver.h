#pragma once

#include "kernel/util/zmemorymanaged.h"

namespace zeb::util {

class ZObserver : public ZMemoryManaged<ZObserver>
{
public:
    ~ZObserver() override;

    /// Comes on the thread that informs.
    virtual void update(void* data, void* observed) = 0;
};

} // namespace zeb::util
