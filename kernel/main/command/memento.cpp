/*
 * Defines the destructor out of line, which gives the vtable one home.
 */
#include "kernel/main/command/memento.h"

namespace zeb::main {

Memento::~Memento() = default;

} // namespace zeb::main
