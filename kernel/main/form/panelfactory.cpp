/*
 * Defines the virtual destructor through which factories can be deleted as PanelFactory.
 */
#include "kernel/main/form/panelfactory.h"

namespace zeb::main {

PanelFactory::~PanelFactory() = default;

} // namespace zeb::main
