#pragma once

namespace zeb::main {
class Command;
}

namespace zeb::commands::diagram {

/// Makes a report like the command of the menu, but one that the user has not asked for: it opens behind the window in
/// use.
zeb::main::Command* createUnaskedReport();

} // namespace zeb::commands::diagram
