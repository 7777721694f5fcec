#pragma once

#include "kernel/main/command/archivecommand.h"

namespace zeb::commands::indentation {

/// Writes the grid jobs into an archive; fails when one of them could not be written.
class Save : public zeb::main::ArchiveCommand
{
public:
    explicit Save(zeb::io::ZTarFile* archive);
    void execute() override;
};

} // namespace zeb::commands::indentation
