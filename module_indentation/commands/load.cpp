/*
 * Reads the index entry of an archive and hands the grid jobs it leads to over to the GridManager.
 * The jobs stand either in the index itself or in one document each; both ways end in readJobs(),
 * which collects them in m_Jobs. Problems on the way clear m_IsComplete instead of throwing, so
 * that execute() can install what was readable and fail afterwards.
 */
#include "module_indentation/commands/load.h"

#include "kernel/exception.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "module_indentation/io/entrynames.h"

#include <QXmlStreamReader>

using namespace zeb::indentation;
using zeb::log::logError;
using zeb::log::warn;

namespace zeb::commands::indentation {

namespace {

/// Goes to the start of the root. A document with another root counts as damaged.
bool enter(QXmlStreamReader& document, const char* root)
{
    // Without any start element the reader has raised an error of its own, so the last line covers
    // that case too.
    if (document.readNextStartElement() && document.name() != QLatin1String(root))
        document.raiseError(QObject::tr("The element %1 is missing").arg(root));
    return !document.hasError();
}

} // namespace

Load::Load(zeb::io::ZTarFile* archive, zeb::scene::SceneElement* root)
    : ArchiveCommand("Save the indentaion data into the project", "indentationload", archive)
    , m_Root(root)
{
}

void Load::execute()
{
    updateText("Loading indentation infos");
    updateProcessed(-1);
    // An archive without an index is no failure: the present jobs stay and nothing is thrown.
    const std::unique_ptr<QIODevice> index(mp_Archive->getFile(entries::Index));
    if (!index)
        return;
    // The present jobs are cleared only after the version was recognised. A damaged index still
    // replaces them, as check() just marks the loss.
    if (readIndex(*index)) {
        GridManager::getInstance()->clearGridJobs();
        GridManager::getInstance()->addGridJobs(m_Jobs);
    }
    if (!m_IsComplete)
        throw zeb::Exception(QObject::tr("Only a part of the grid jobs was loaded"));
}

bool Load::readIndex(QIODevice& device)
{
    QXmlStreamReader index(&device);
    if (enter(index, "indentationdata")) {
        const QString version = index.attributes().value("version").toString();
        if (version != "0.1" && version != "0.2") {
            logError(QString("Read of version %1 not yet implemented").arg(version));
            m_IsComplete = false;
            return false;
        }
        zeb::log::Logger::log(3000, "Indentation version %s found.", qPrintable(version));
        // In 0.1 the index holds the jobs themselves, in 0.2 it refers to a document for each.
        version == "0.1" ? readJobs(index) : readReferences(index);
    }
    check(index, entries::Index);
    return true;
}

void Load::readReferences(QXmlStreamReader& index)
{
    // A missing or unreadable count gives 0. Then done <= count is false from the start, which
    // also keeps the division from meeting a zero. With a count of 4 the first element shows 25.
    const unsigned count = index.attributes().value("count").toUInt();
    for (unsigned done = 1; index.readNextStartElement(); ++done) {
        if (index.name() == QLatin1String("job"))
            readDocument(index.attributes().value("ref").toString());
        // Moves to the end of the element. Otherwise the next call would meet that end, return
        // false and finish the loop after one entry.
        index.skipCurrentElement();
        if (done <= count)
            updateProcessed(int(100ull * done / count));
    }
}

void Load::readDocument(const QString& name)
{
    const std::unique_ptr<QIODevice> device(mp_Archive->getFile(entries::Folder + name));
    if (!device) {
        warn(QString("Indentation file %1 was not found!").arg(name));
        m_IsComplete = false;
        return;
    }
    QXmlStreamReader document(device.get());
    if (enter(document, "indentationjob")) {
        if (document.attributes().value("version") == QLatin1String("0.1")) {
            readJobs(document);
        } else {
            warn("Version of indentationjob is not supported!");
            m_IsComplete = false;
        }
    }
    check(document, name);
}

void Load::readJobs(QXmlStreamReader& reader)
{
    while (reader.readNextStartElement()) {
        if (reader.name() != QLatin1String("job")) {
            reader.skipCurrentElement();
            continue;
        }
        // A job that gives null is counted as lost, and reading goes on with the next one.
        if (const JobPointer job = GridJob::load(&reader, m_Root.get()))
            m_Jobs.push_back(job);
        else
            m_IsComplete = false;
    }
}

void Load::check(const QXmlStreamReader& reader, const QString& entry)
{
    // The loops above end in the same way at the end of an element and at an error, so the two are
    // told apart here.
    if (!reader.hasError())
        return;
    warn(QObject::tr("The entry %1 is damaged in line %2: %3")
             .arg(entry, QString::number(reader.lineNumber()), reader.errorString()));
    m_IsComplete = false;
}

} // namespace zeb::commands::indentation
