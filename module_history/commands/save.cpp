/*
 * Writes the savepoints of a handler into a project archive, by way of a temporary file. The
 * stream begins with magic number, version and count, followed by the savepoints in the order of
 * the handler. Load reads the same sequence, so a change here needs the same change there.
 */
#include "module_history/commands/save.h"

#include "kernel/exception.h"
#include "kernel/io/temporaryfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/logger.h"
#include "module_history/historyhandler.h"
#include "module_history/savepointentry.h"

using zeb::log::Logger;
using namespace zeb::main;

namespace zeb::commands::history {

namespace {

bool writeSavepoints(QIODevice* device, const std::deque<zeb::history::SavepointPtr>& savepoints)
{
    QDataStream stream(device);
    stream.setVersion(zeb::history::SavepointStreamVersion);
    stream << zeb::history::SavepointMagic << zeb::history::SavepointVersion << static_cast<qint32>(savepoints.size());
    for (const zeb::history::SavepointPtr& savepoint : savepoints)
        savepoint->save(stream);
    return stream.status() == QDataStream::Ok;
}

} // namespace

Save::Save(zeb::io::ZTarFile* archive, zeb::history::HistoryHandler* handler)
    : ArchiveCommand("Save the savepoints", "historysave", archive)
    , mp_Handler(handler)
{
    m_MustFinish = true;
}

/// An entry that cannot be written makes the archive incomplete, which shows when it is closed.
void Save::execute()
{
    zeb::io::TemporaryFile file;
    if (!file.open())
        Logger::log(2000, "Couldn't open tempoary file");
    // Nothing is streamed into a file that did not open, and flush() counts too, since a full disk
    // may show only when the buffer is written out. After a failure the file is closed, so that
    // addFile() does not get an open file with half a list.
    const bool written = file.isOpen() && writeSavepoints(&file, mp_Handler->getSavepoints()) && file.flush();
    if (!written)
        file.close();
    if (!mp_Archive->addFile(&file, zeb::history::SavepointEntry))
        throw zeb::Exception("The savepoints could not be written into the project file");
}

} // namespace zeb::commands::history
