#pragma once

#include "kernel/main/command/archivecommand.h"

#include <functional>

namespace zeb::collision {
class Handler;
}

namespace zeb::commands::collision {

/// Writes the contacts of the scene into an archive; fails when an entry could not be written.
class Save : public zeb::main::ArchiveCommand
{
public:
    Save(zeb::io::ZTarFile* archive, const zeb::collision::Handler& handler);
    void execute() override;

private:
    void addEntry(const QString& name, const std::function<void(QDataStream&)>& write);

    const zeb::collision::Handler& m_Handler;
};

} // namespace zeb::commands::collision
