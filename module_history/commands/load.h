#pragma once

#include "kernel/main/command/command.h"

namespace zeb::io {
class ZTarFile;
}

namespace zeb::commands::history {

/// Adds the savepoints of a project archive to those that are there.
class Load : public zeb::main::Command
{
public:
    explicit Load(zeb::io::ZTarFile* archive);
    void execute() override;
    Command* clone() const override;

private:
    zeb::io::ZTarFile* mp_Archive;
};

} // namespace zeb::commands::history
