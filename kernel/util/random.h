#pragma once

namespace zeb::util {

struct Random
{
    /// Never negative; any thread.
    static int random();
};

} // namespace zeb::util
