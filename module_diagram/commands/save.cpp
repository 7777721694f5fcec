/*
 * Writes the documents of the shared DocumentManager into a project archive, one entry for each,
 * and an XML list that maps their names to those entries. Save::execute() builds the list in
 * memory while it adds the documents, and adds the list itself last. require() turns a failed
 * write into an exception, so a failure on the way ends the run before the list is added.
 */
#include "module_diagram/commands/save.h"

#include "kernel/exception.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "module_diagram/commands/documententries.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <QBuffer>

using namespace zeb::diagram::report;
using namespace zeb::main;
using zeb::log::warn;

namespace zeb::commands::diagram {

namespace {

void require(bool isWritten, zeb::log::Place place = zeb::log::Place())
{
    if (!isWritten)
        throw zeb::Exception("The documents could not be written into the project file", place);
}

} // namespace

Save::Save(zeb::io::ZTarFile* archive)
    : ArchiveCommand("Save the documents into the project", "diagramsave", archive)
{
    m_MustFinish = true;
}

void Save::execute()
{
    updateText("Saving documents");
    updateProcessed(-1);

    QBuffer list;
    list.open(QIODevice::ReadWrite);
    QXmlStreamWriter writer(&list);
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeDTD("<!DOCTYPE zebdocuments>");
    writer.writeStartElement("documents");
    writer.writeAttribute("version", "0.1");

    const DocumentManager* const manager = DocumentManager::getInstance();
    int count = 0;
    for (const QString& name : manager->getNames()) {
        const std::optional<Document> document = manager->getDocument(name);
        if (!document) {
            warn(QString("Document with name %1 was not found!").arg(name));
            continue;
        }
        // The number goes up only for documents that were found: with A, B and C listed and B
        // gone, A becomes doc_1.bin and C doc_2.bin.
        const QString entry = QString("doc_%1.bin").arg(++count);
        QBuffer container;
        container.open(QIODevice::ReadWrite);
        require(document->save(&container) && mp_Archive->addFile(&container, DocumentFolder + entry));
        // The attributes must follow directly, as the writer adds them to the element opened last.
        writer.writeEmptyElement("document");
        writeText(writer, "name", name);
        writer.writeAttribute("ref", entry);
    }
    writer.writeEndDocument();
    require(!writer.hasError() && mp_Archive->addFile(&list, DocumentListEntry));
}

} // namespace zeb::commands::diagram
