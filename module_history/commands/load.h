#pragma once

#include "kernel/main/command/archivecommand.h"

namespace zeb::commands::history {

/// Adds the savepoints of a project archive to those that are there.
class Load : public zeb::main::ArchiveCommand
{
public:
    explicit Load(zeb::io::ZTarFile* archive);
    void execute() override;
};

} // namespace zeb::commands::history
