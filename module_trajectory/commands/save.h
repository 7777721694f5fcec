#pragma once

#include "kernel/main/command/archivecommand.h"

namespace zeb::commands::trajectory {

/// Writes the results into an archive; fails when the entry could not be written.
class Save : public zeb::main::ArchiveCommand
{
public:
    explicit Save(zeb::io::ZTarFile* archive);
    void execute() override;
};

} // namespace zeb::commands::trajectory
