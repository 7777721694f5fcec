#pragma once

#include "kernel/main/command/command.h"

namespace zeb::io {
class ZTarFile;
}

namespace zeb::commands::indentation {

/// Writes the grid jobs into an archive; fails when one of them could not be written.
class Save : public zeb::main::Command
{
public:
    explicit Save(zeb::io::ZTarFile* archive);
    void execute() override;
    /// Throws.
    Command* clone() const override;

private:
    zeb::io::ZTarFile* mp_Archive;
};

} // namespace zeb::commands::indentation
