#pragma once

namespace zeb::main {

/// Whether the program is stopping what still runs, since it ends. Nobody needs to hear of it then.
bool isProgramEnding();

} // namespace zeb::main
