#include "module_history/commands/load.h"

#include "kernel/io/ztarfile.h"
#include "kernel/log/logger.h"
#include "module_history/historyhandler.h"
#include "module_history/savepointentry.h"

using zeb::history::Savepoint;
using zeb::log::Logger;
using namespace zeb::main;

namespace zeb::commands::history {

namespace {

constexpr char Source[] = "commands/load";

} // namespace

Load::Load(zeb::io::ZTarFile* archive)
    : Command(new CommandDescriptor("Load the savepoint data into the project", "historyload"))
    , mp_Archive(archive)
{
}

Command* Load::clone() const
{
    Logger::log(0, Source, __LINE__, "clone", nullptr, "cloning of this command is not allowed");
    return nullptr;
}

/// Ends at the first savepoint that cannot be read: nothing tells where the next one would begin.
void Load::execute()
{
    const std::unique_ptr<QIODevice> entry(mp_Archive->getFile(zeb::history::SavepointEntry));
    if (!entry)
        return;
    QDataStream stream(entry.get());
    stream.setVersion(zeb::history::SavepointStreamVersion);
    qint32 magic = 0;
    qint32 version = 0;
    quint32 count = 0;
    stream >> magic >> version >> count;
    if (magic != zeb::history::SavepointMagic) {
        Logger::log(2000, Source, __LINE__, "execute", nullptr, "Invalid file magic!");
        return;
    }
    if (version != zeb::history::SavepointVersion) {
        Logger::log(2000, Source, __LINE__, "execute", nullptr, "Invalid file version!");
        return;
    }
    updateText("Loading savepoints");
    for (quint32 i = 0; i < count; ++i) {
        Savepoint* const savepoint = Savepoint::load(stream);
        if (!savepoint) {
            Logger::log(2000, Source, __LINE__, "execute", nullptr, "Only %u of %u savepoints could be read.", i,
                        count);
            return;
        }
        zeb::history::HistoryHandler::getInstance()->addSavepoint(savepoint);
        updateProcessed(static_cast<int>(static_cast<float>(i) / static_cast<float>(count) * 100.0f));
    }
}

} // namespace zeb::commands::history
