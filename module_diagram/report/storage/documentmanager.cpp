/*
 * Keeps the open project's reports in one guarded map and turns a name or a source string into a
 * parsed form or a window. The map is changed inside callbacks given to m_Documents.with(), while
 * warnings, change marks and signals come after them, so a slot may call back into the manager.
 * show(), showBehind() and edit() differ only in the function they hand to open(), which checks
 * the document and moves to the application thread. Project events arrive through listeners set in
 * the constructor: saving and loading are answered with commands that get the archive, and a new
 * project empties the map.
 */
#include "module_diagram/report/storage/documentmanager.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/eventanswer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_diagram/commands/load.h"
#include "module_diagram/commands/save.h"
#include "module_diagram/gui/editor/reporteditor.h"
#include "module_diagram/gui/viewer/reportviewer.h"
#include "module_project/projectevents.h"
#include "module_project/unsavedchanges.h"

#include <QBuffer>

using namespace zeb::events;
using namespace zeb::main;
using zeb::log::warn;
using zeb::util::ZPointer;

namespace zeb::diagram::report {

namespace {

zeb::io::ZTarFile* getArchive(const Event* event)
{
    // Nothing checks the type of the event's data, so this may be used only for events that carry
    // the project archive, here PROJECT_SAVING and PROJECT_LOADING.
    return static_cast<zeb::io::ZTarFile*>(event->getData());
}

QString notFound(const QString& name)
{
    return DocumentManager::tr("A document with name %1 was not found.").arg(name);
}

void openViewer(const QString& source)
{
    (new gui::ReportViewer(source))->showAsDocument();
}

void openViewerBehind(const QString& source)
{
    (new gui::ReportViewer(source))->showAsDocument(gui::ReportWindow::Place::Behind);
    // The dereference relies on open(), which passes SourcePrefix + name; for a path, findName()
    // would return nothing.
    Overseer::getOutputConsole()->appendText(
        DocumentManager::tr("'%1' is ready, in a window behind the others.").arg(*DocumentManager::findName(source)));
}

void openEditor(const QString& source)
{
    // A source has at most one editor found and reused here, whereas the viewer functions make a
    // new window on each call.
    if (gui::ReportEditor* const open = gui::ReportEditor::find(source))
        open->comeForward();
    else
        (new gui::ReportEditor(source))->showAsDocument();
}

} // namespace

DocumentManager* DocumentManager::mp_THIS = nullptr;

DocumentManager* DocumentManager::getInstance()
{
    // The first call must be over before other threads ask for the manager, since the test and the
    // creation are separate steps.
    if (!mp_THIS)
        mp_THIS = new DocumentManager;
    return mp_THIS;
}

void DocumentManager::recycle()
{
    delete mp_THIS;
    // With null here, a call that open() has posted and that runs late finds no manager and does
    // nothing.
    mp_THIS = nullptr;
}

DocumentManager::DocumentManager()
{
    listen(this, PROJECT_SAVING, &DocumentManager::projectSave);
    listen(this, PROJECT_LOADING, &DocumentManager::projectLoad);
    listen(this, PROJECT_NEW, &DocumentManager::projectNew);
}

DocumentManager::~DocumentManager()
{
    // The listeners were registered with this object, so they must go before it does, or a later
    // project event would reach a deleted manager.
    EventManager::unregisterAllEventFunctionsOf(this);
}

std::optional<QString> DocumentManager::findName(const QString& source)
{
    return source.startsWith(SourcePrefix) ? std::optional(source.mid(SourcePrefix.size())) : std::nullopt;
}

QStringList DocumentManager::getNames() const
{
    QStringList names;
    for (const auto& entry : m_Documents.get())
        names << entry.first;
    return names;
}

bool DocumentManager::exists(const QString& name) const
{
    return getDocument(name).has_value();
}

std::optional<Document> DocumentManager::getDocument(const QString& name) const
{
    // The copy is made inside the callback. The iterator must not leave it, because another thread
    // may erase the entry right afterwards.
    return m_Documents.with([&](const Documents& documents) {
        const auto found = documents.find(name);
        return found == documents.end() ? std::nullopt : std::optional(found->second);
    });
}

QString DocumentManager::addDocument(const QString& name, const Document& document)
{
    QString used = name;
    m_Documents.with([&](Documents& documents) {
        // try_emplace() leaves a taken name alone, so testing and inserting are one step and no
        // thread can take the name in between. With "Rack" and "Rack_1" stored, adding "Rack"
        // tries these two and ends with "Rack_2".
        for (int number = 1; !documents.try_emplace(used, document).second; ++number)
            used = QString("%1_%2").arg(name, QString::number(number));
    });
    if (used != name)
        warn(QString("A document with name %1 already exists.").arg(name));
    emit changed();
    return used;
}

void DocumentManager::remove(const QString& name)
{
    // An unknown name ends here, without a signal and without marking the project as changed.
    if (m_Documents.with([&](Documents& documents) { return documents.erase(name); }) == 0)
        return;
    zeb::project::markChangedBesideScene();
    emit changed();
}

bool DocumentManager::rename(const QString& oldName, const QString& newName)
{
    if (newName.trimmed().isEmpty()) {
        warn(tr("A document needs a name."));
        return false;
    }
    bool isKnown = false;
    // The copy under the new name goes in before the old entry is erased, so a taken name loses
    // nothing; inserting into a std::map leaves the iterator old valid. Renaming a document to its
    // own name counts as taken and returns false. Only an unknown old name is warned about.
    const bool isRenamed = m_Documents.with([&](Documents& documents) {
        const auto old = documents.find(oldName);
        isKnown = old != documents.end();
        if (!isKnown || !documents.try_emplace(newName, old->second).second)
            return false;
        documents.erase(old);
        return true;
    });
    if (!isKnown)
        warn(notFound(oldName));
    if (!isRenamed)
        return false;
    zeb::project::markChangedBesideScene();
    // Whoever holds the old name learns the new one before changed() makes others read the list
    // again.
    emit renamed(oldName, newName);
    emit changed();
    return true;
}

void DocumentManager::clear()
{
    m_Documents = Documents();
    emit changed();
}

bool DocumentManager::save(const Form& form, const QString& name)
{
    QBuffer xml;
    xml.open(QIODevice::ReadWrite);
    Document document(name);
    // The form is written and compressed before the map is touched, so a failure in either step
    // keeps the stored version.
    if (!form.save(&xml, nullptr) || !document.setData(xml.data())) {
        warn(tr("The document %1 could not be stored.").arg(name));
        return false;
    }
    // The second value is true only for a new key. Replacing data leaves the names as they were,
    // so changed() is then left out and only saved() is emitted.
    const bool isNew =
        m_Documents.with([&](Documents& documents) { return documents.insert_or_assign(name, document).second; });
    zeb::project::markChangedBesideScene();
    if (isNew)
        emit changed();
    emit saved(name);
    return true;
}

ZPointer<Form> DocumentManager::loadForm(const QString& name)
{
    const std::optional<Document> document = getDocument(name);
    if (!document)
        return {};
    if (document->getType() != Document::Type::Form) {
        warn(tr("Document is not a form."));
        return {};
    }
    // This test must come before getData(), which is empty for damaged data too. Only the order
    // tells a document without data, which is removed, from a damaged one, which is kept with a
    // warning.
    if (!document->hasData()) {
        remove(name);
        return {};
    }
    const QByteArray xml = document->getData();
    if (xml.isEmpty()) {
        warn(tr("The document %1 is damaged or too large, and cannot be opened.").arg(name));
        return {};
    }
    const ZPointer<Form> form(new Form);
    // A form that could not be read completely is not handed out; the caller gets null instead.
    return form->loadDocument(xml) ? form : ZPointer<Form>();
}

ZPointer<Form> DocumentManager::loadSource(const QString& source)
{
    if (const auto name = findName(source))
        return getInstance()->loadForm(*name);
    const ZPointer<Form> form = new Form;
    return !source.isEmpty() && form->loadFromFile(source) ? form : ZPointer<Form>();
}

void DocumentManager::show(const QString& name)
{
    open(name, &openViewer);
}

void DocumentManager::showBehind(const QString& name)
{
    open(name, &openViewerBehind);
}

void DocumentManager::edit(const QString& name)
{
    open(name, &openEditor);
}

void DocumentManager::open(const QString& name, void (*openWindow)(const QString&))
{
    const std::optional<Document> document = getDocument(name);
    if (!document)
        warn(notFound(name));
    else if (QThread::currentThread() != Overseer::getApplicationThread())
        zeb::util::postToApplicationThread([name, openWindow] {
            // The program may have ended meanwhile.
            if (mp_THIS)
                mp_THIS->open(name, openWindow);
        });
    else if (document->getType() != Document::Type::Form)
        warn(tr("No editor found for unknown document type."));
    else
        openWindow(SourcePrefix + name);
}

void DocumentManager::projectSave(const Event* event)
{
    answerEvent(event, new zeb::commands::diagram::Save(getArchive(event)));
}

void DocumentManager::projectLoad(const Event* event)
{
    answerEvent(event, new zeb::commands::diagram::Load(getArchive(event)));
}

void DocumentManager::projectNew(const Event*)
{
    clear();
}

} // namespace zeb::diagram::report
