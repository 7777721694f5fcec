#include "module_collision/groups/hues.h"

#include <boost/random/mersenne_twister.hpp>
#include <boost/random/uniform_int_distribution.hpp>

#include <mutex>

namespace zeb::collision {

QColor nextRandomColor()
{
    static std::mutex mutex;
    static boost::random::mt19937 generator;
    const std::lock_guard guard(mutex);
    // Boost's distribution gives the same numbers everywhere; that of the standard library need not.
    return QColor::fromHsv(boost::random::uniform_int_distribution<int>(0, 359)(generator), 255, 255, 255);
}

} // namespace zeb::collision
