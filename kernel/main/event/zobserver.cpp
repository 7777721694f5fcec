/*
 * Gives the abstract observer class its virtual destructor, defined out of line.
 */
#include "kernel/main/event/zobserver.h"

namespace zeb::util {

ZObserver::~ZObserver() = default;

} // namespace zeb::util
