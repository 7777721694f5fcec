#pragma once

#include "kernel/main/command/command.h"

namespace zeb::commands::diagram {

/// For developers, and so not registered: opens windows with sample diagrams.
///
/// Usage 0 shows fixed numbers, 1 to 12 the contacts of the first two models, 13 a definition from a file and 14 a
/// template from a file.
class ShowDiagram : public zeb::main::Command
{
public:
    static Command* create();

    ShowDiagram();

    void execute() override;
};

} // namespace zeb::commands::diagram
