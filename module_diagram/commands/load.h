#pragma once

#include "kernel/main/command/archivecommand.h"

namespace zeb::commands::diagram {

/// Replaces the documents by those of a project archive.
class Load : public zeb::main::ArchiveCommand
{
public:
    explicit Load(zeb::io::ZTarFile* archive);
    void execute() override;
};

} // namespace zeb::commands::diagram
