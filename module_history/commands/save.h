#pragma once

#include "kernel/main/command/archivecommand.h"

namespace zeb::history {
class HistoryHandler;
}

namespace zeb::commands::history {

/// Writes all savepoints into a project archive.
class Save : public zeb::main::ArchiveCommand
{
public:
    Save(zeb::io::ZTarFile* archive, zeb::history::HistoryHandler* handler);
    void execute() override;

private:
    zeb::history::HistoryHandler* mp_Handler;
};

} // namespace zeb::commands::history
