#pragma once

#include "kernel/main/command/command.h"

namespace zeb::history {
class HistoryHandler;
}
namespace zeb::io {
class ZTarFile;
}

namespace zeb::commands::history {

/// Writes all savepoints into a project archive.
class Save : public zeb::main::Command
{
public:
    Save(zeb::io::ZTarFile* archive, zeb::history::HistoryHandler* handler);
    void execute() override;
    Command* clone() const override;

private:
    zeb::io::ZTarFile* mp_Archive;
    zeb::history::HistoryHandler* mp_Handler;
};

} // namespace zeb::commands::history
