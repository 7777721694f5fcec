#pragma once

#include "kernel/main/command/archivecommand.h"

namespace zeb::commands::diagram {

/// Writes all documents, and their list, into a project archive.
class Save : public zeb::main::ArchiveCommand
{
public:
    explicit Save(zeb::io::ZTarFile* archive);
    void execute() override;
};

} // namespace zeb::commands::diagram
