/*
 * Replaces the documents in the shared DocumentManager by those packed in a project archive.
 * Load::execute() empties the manager, then walks the list entry and hands each element that has a
 * reference to loadDocument(), which reads the entry it points to and adds the result under the
 * listed name. A document that cannot be read does not stop the walk; the shortfall is raised as
 * an exception at the end.
 */
#include "module_diagram/commands/load.h"

#include "kernel/exception.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/logger.h"
#include "module_diagram/commands/documententries.h"
#include "module_diagram/report/storage/documentmanager.h"

#include <QXmlStreamReader>

using namespace zeb::diagram::report;
using namespace zeb::main;
using zeb::log::Logger;

namespace zeb::commands::diagram {

namespace {

bool loadDocument(zeb::io::ZTarFile& archive, const QString& name, const QString& reference)
{
    const std::unique_ptr<QIODevice> entry(archive.getFile(DocumentFolder + reference));
    if (!entry) {
        Logger::log(1000, "Document with name '%s' referenced in project file was not found!", qPrintable(name));
        return false;
    }
    const std::optional<Document> document = Document::load(entry.get());
    if (!document)
        return false;
    DocumentManager::getInstance()->addDocument(name, *document);
    Logger::log(4000, "Document '%s' loaded", qPrintable(name));
    return true;
}

} // namespace

Load::Load(zeb::io::ZTarFile* archive)
    : ArchiveCommand("Load the document from a project file", "diagramload", archive)
{
}

void Load::execute()
{
    DocumentManager::getInstance()->clear();
    const std::unique_ptr<QIODevice> list(mp_Archive->getFile(DocumentListEntry));
    // An archive without the list leaves the manager empty and counts as success, not as an
    // incomplete load.
    if (!list)
        return;
    updateText("Loading documents");
    updateProcessed(-1);

    bool isComplete = true;
    QXmlStreamReader reader(list.get());
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement || reader.name() != "document")
            continue;
        const QString reference = reader.attributes().value("ref").toString();
        // With &= the call is made even after an earlier failure; && would skip the remaining
        // documents. An element with an empty reference is passed over and does not count as
        // missing.
        if (!reference.isEmpty())
            isComplete &= loadDocument(*mp_Archive, reader.attributes().value("name").toString(), reference);
    }
    // The project loads all the same, but the next save must not overwrite the file that has the rest.
    if (!isComplete || reader.hasError())
        throw zeb::Exception("The documents of the project were not loaded completely");
}

} // namespace zeb::commands::diagram
