#pragma once

#include "kernel/io/ztarfile.h"
#include "kernel/main/command/command.h"

namespace zeb::commands::diagram {

/// Writes all documents, and their list, into a project archive.
class Save : public zeb::main::Command
{
public:
    explicit Save(zeb::io::ZTarFile* archive);
    void execute() override;

private:
    zeb::io::ZTarFile* mp_Archive;
};

} // namespace zeb::commands::diagram
