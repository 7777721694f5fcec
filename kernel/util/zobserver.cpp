/*
 * Gives the destructor its single definition, which does nothing special.
 */
#include "kernel/util/zobserver.h"

namespace zeb::util {

ZObserver::~ZObserver() = default;

} // namespace zeb::util
