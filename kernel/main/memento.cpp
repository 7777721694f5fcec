/*
 * Gives Memento's destructor its one definition, with default behaviour.
 */
#include "kernel/main/memento.h"

namespace zeb::main {

Memento::~Memento() = default;

} // namespace zeb::main
