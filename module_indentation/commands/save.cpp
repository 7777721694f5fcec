/*
 * Writes each grid job into a document of its own in the archive and lists their names in an
 * index. begin() gives both kinds of document the same start. The index grows in memory and is
 * added last, after all documents it refers to. Any failure throws before that, so no index with a
 * part of the jobs is added.
 */
#include "module_indentation/commands/save.h"

#include "kernel/exception.h"
#include "kernel/io/temporaryfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/util/md5.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/io/entrynames.h"

#include <QBuffer>
#include <QDateTime>
#include <QXmlStreamWriter>

using namespace zeb::indentation;

namespace zeb::commands::indentation {

namespace {

/// Opens a document with its root, whose attributes and children follow.
void begin(QXmlStreamWriter& writer, const char* type, const char* root, const char* version)
{
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeDTD(QString("<!DOCTYPE %1>").arg(type));
    writer.writeStartElement(root);
    writer.writeAttribute("version", version);
}

// Errors of the device show up in the writer and are reported through the result.
bool writeJob(QIODevice& device, const GridJob& job)
{
    QXmlStreamWriter writer(&device);
    begin(writer, "zebindentationjob", "indentationjob", "0.1");
    job.save(&writer);
    writer.writeEndDocument();
    return !writer.hasError();
}

} // namespace

Save::Save(zeb::io::ZTarFile* archive)
    : ArchiveCommand("Save the indentaion data into the project", "indentationsave", archive)
{
    m_MustFinish = true;
}

void Save::execute()
{
    updateText(QObject::tr("Saving indentation infos"));
    updateProcessed(-1);
    const GridManager::Jobs jobs = GridManager::getInstance()->getGridJobs();
    // Without jobs no index is added, which Load takes for an archive without indentation data.
    if (jobs.empty())
        return;

    QBuffer index;
    // Has to be readable too, because the archive takes its content from the same buffer.
    index.open(QIODevice::ReadWrite);
    QXmlStreamWriter writer(&index);
    begin(writer, "zebindentation", "indentationdata", "0.2");
    // Belongs to the root, so it has to be written before the first job element.
    writer.writeAttribute("count", QString::number(jobs.size()));
    // Jobs of one minute have one name, so each gets a time of its own.
    qint64 time = QDateTime::currentMSecsSinceEpoch();
    for (const JobPointer& job : jobs) {
        // Two jobs named "A" are hashed as "A1000" and "A1001" if the time starts at 1000.
        const QString name = zeb::util::MD5::calc(job->getName() + QString::number(time++)) + ".xml";
        zeb::io::TemporaryFile document;
        // The flush brings buffered data into the temporary file before the archive reads it.
        if (!document.open() || !writeJob(document, *job) || !document.flush() ||
            !mp_Archive->addFile(&document, entries::Folder + name))
            throw zeb::Exception(QObject::tr("The grid job %1 could not be written").arg(job->getName()));
        writer.writeEmptyElement("job");
        writer.writeAttribute("ref", name);
    }
    writer.writeEndDocument();
    if (!mp_Archive->addFile(&index, entries::Index))
        throw zeb::Exception(QObject::tr("The list of grid jobs could not be written"));
}

} // namespace zeb::commands::indentation
