#pragma once

#include "kernel/io/ztarfile.h"
#include "kernel/main/command/command.h"

namespace zeb::commands::diagram {

/// Replaces the documents by those of a project archive.
class Load : public zeb::main::Command
{
public:
    explicit Load(zeb::io::ZTarFile* archive);
    void execute() override;

private:
    zeb::io::ZTarFile* mp_Archive;
};

} // namespace zeb::commands::diagram
