/*
 * Reads the savepoint entry of a project archive and adds its savepoints to HistoryHandler one by
 * one. A header of magic number, version and count comes first and has to fit before a savepoint
 * is read. Each problem ends in fail(), which throws, and the savepoints added up to then stay in
 * the handler.
 */
#include "module_history/commands/load.h"

#include "kernel/exception.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "module_history/historyhandler.h"
#include "module_history/savepointentry.h"

using zeb::history::Savepoint;
using zeb::log::Logger;
using namespace zeb::main;

namespace zeb::commands::history {

namespace {

/// A warning alone would let the next save drop the savepoints that were not read.
[[noreturn]] void fail(const QString& reason, zeb::log::Place place = zeb::log::Place())
{
    zeb::log::warn(reason, place);
    throw zeb::Exception("The savepoints of the project were not loaded completely", place);
}

} // namespace

Load::Load(zeb::io::ZTarFile* archive)
    : ArchiveCommand("Load the savepoint data into the project", "historyload", archive)
{
}

/// Ends at the first savepoint that cannot be read: nothing tells where the next one would begin.
void Load::execute()
{
    const std::unique_ptr<QIODevice> entry(mp_Archive->getFile(zeb::history::SavepointEntry));
    // An archive without this entry is no error: there is just nothing to add.
    if (!entry)
        return;
    QDataStream stream(entry.get());
    stream.setVersion(zeb::history::SavepointStreamVersion);
    qint32 magic = 0;
    qint32 version = 0;
    quint32 count = 0;
    stream >> magic >> version >> count;
    if (magic != zeb::history::SavepointMagic)
        fail("Invalid file magic!");
    if (version != zeb::history::SavepointVersion)
        fail("Invalid file version!");
    // A stream that ends early yields zeros, so a missing count would pass for an empty list
    // without this check.
    if (stream.status() != QDataStream::Ok)
        fail("The list of savepoints is cut off.");
    updateText("Loading savepoints");
    for (quint32 i = 0; i < count; ++i) {
        Savepoint* const savepoint = Savepoint::load(stream);
        if (!savepoint)
            fail(QString("Only %1 of %2 savepoints could be read.").arg(i).arg(count));
        zeb::history::HistoryHandler::getInstance()->addSavepoint(savepoint);
        // Percent of the savepoints before this one: with 4 in all the steps are 0, 25, 50 and 75.
        updateProcessed(static_cast<int>(static_cast<float>(i) / static_cast<float>(count) * 100.0f));
    }
}

} // namespace zeb::commands::history
