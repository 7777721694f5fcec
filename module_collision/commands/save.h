#pragma once

#include "kernel/main/command/command.h"

#include <functional>

namespace zeb::collision {
class Handler;
}
namespace zeb::io {
class ZTarFile;
}

namespace zeb::commands::collision {

/// Writes the contacts of the scene into an archive; fails when an entry could not be written.
class Save : public zeb::main::Command
{
public:
    Save(zeb::io::ZTarFile* archive, const zeb::collision::Handler& handler);
    void execute() override;
    /// Throws.
    Command* clone() const override;

private:
    void addEntry(const QString& name, const std::function<void(QDataStream&)>& write);

    zeb::io::ZTarFile* mp_Archive;
    const zeb::collision::Handler& m_Handler;
};

} // namespace zeb::commands::collision
