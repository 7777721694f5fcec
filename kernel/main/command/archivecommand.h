#pragma once

#include "kernel/main/command/command.h"

namespace zeb::io {
class ZTarFile;
}

namespace zeb::main {

/// Writes what a module keeps into the open archive of a project, or reads it back.
///
/// It fails when an entry could not be written or read whole; that keeps the user from saving over the good file.
class ArchiveCommand : public Command
{
public:
    /// Throws: the archive is open for one run only.
    Command* clone() const override;

protected:
    ArchiveCommand(const QString& description, const QString& name, zeb::io::ZTarFile* archive);

    zeb::io::ZTarFile* const mp_Archive;
};

} // namespace zeb::main
