/*
 * Draws from Qt's global generator; the bound is exclusive, so the largest int never comes.
 */
#include "kernel/util/random.h"

#include <QRandomGenerator>

#include <limits>

namespace zeb::util {

int Random::random()
{
    return QRandomGenerator::global()->bounded(std::numeric_limits<int>::max());
}

} // namespace zeb::util
