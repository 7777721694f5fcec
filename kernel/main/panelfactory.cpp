#include "kernel/main/panelfactory.h"

namespace zeb::main {

PanelFactory::~PanelFactory() = default;

} // namespace zeb::main
