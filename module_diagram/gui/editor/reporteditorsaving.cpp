/*
 * Stores the report as a document of the project or as a file, and decides whether the window may
 * go. Both ways to save end in saveTo, which brings text and form in step and then picks the
 * target from the source. Closing the window and leaving the project both ask mayClose, which
 * saves through saveToProject. Dialogs run event loops in which the editor can be deleted or
 * abandoned, so a QPointer is tested after them, and before m_IsAbandoned, which is a member.
 */
#include "module_diagram/gui/editor/reporteditor.h"

#include "kernel/gui/zfiledialog.h"
#include "kernel/io/replacementfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/event.h"
#include "module_diagram/gui/editor/elementpanel.h"
#include "module_diagram/gui/editor/formcode.h"
#include "module_diagram/gui/editor/waitcursor.h"
#include "module_diagram/report/storage/documentmanager.h"

#include <QInputDialog>
#include <QMessageBox>

using zeb::log::warn;
using zeb::main::Event;

namespace zeb::diagram::report::gui {

namespace {

/// Empty when the user cancels.
QString askForName(const QString& title)
{
    QInputDialog dialog;
    dialog.setWindowTitle(title);
    dialog.setLabelText(ReportEditor::tr("Name"));
    // Its own width cuts the title.
    dialog.resize(400, dialog.sizeHint().height());
    // A name of nothing but blanks is trimmed to an empty one and so counts as a cancel.
    return dialog.exec() == QDialog::Accepted ? dialog.textValue().trimmed() : QString();
}

/// Empty when the user gives up.
QString askForDocumentName()
{
    for (;;) {
        const QString name = askForName(ReportEditor::tr("Save document as"));
        if (name.isEmpty() || !DocumentManager::getInstance()->exists(name))
            return name;
        // "No" goes round the loop and asks for another name, "Yes" returns this one, and "Cancel"
        // returns an empty one.
        const int answer =
            QMessageBox::question(nullptr, ReportEditor::tr("Save document"),
                                  ReportEditor::tr("A document with name '%1' already exists. Overwrite?").arg(name),
                                  QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel, QMessageBox::No);
        if (answer != QMessageBox::No)
            return answer == QMessageBox::Yes ? name : QString();
    }
}

/// Empty when the user cancels.
QString askForFile(const QString& title, QFileDialog::AcceptMode mode)
{
    return zeb::util::ZFileDialog(mode, title, {ReportEditor::tr("Report Files (*.reportx)")}).askForFile();
}

} // namespace

void ReportEditor::loadFile()
{
    const QPointer<ReportEditor> self(this);
    const QString path = askForFile(tr("Load Report File"), QFileDialog::AcceptOpen);
    if (self && !path.isEmpty())
        loadFromFile(path);
}

bool ReportEditor::saveToProject()
{
    // This also takes a report that came from a file: its source is a path, for which saveTo asks
    // for a file.
    if (!getSource().isEmpty())
        return saveFile();
    const QPointer<ReportEditor> self(this);
    const QString name = askForDocumentName();
    return self && !name.isEmpty() && saveTo(DocumentManager::SourcePrefix + name);
}

bool ReportEditor::saveFile()
{
    return saveTo(getSource());
}

bool ReportEditor::saveTo(QString source)
{
    const QPointer<ReportEditor> self(this);
    // The order counts: confirmFormat may show a question, and m_IsAbandoned can be read only
    // while the editor still exists.
    if (!confirmFormat() || !self || m_IsAbandoned)
        return false;
    if (!(DocumentManager::findName(source) ? storeAsDocument(source) : storeAsFile()))
        return false;
    // Code that cannot be read was not stored, so the text stays modified and closing will ask
    // about it again.
    mp_CodeEdit->document()->setModified(!mp_Code->isValid());
    if (!mp_Code->isValid())
        warn(tr("The code cannot be read, and was not stored: the report is stored as it was before."));
    return true;
}

/// Brings text and form in step, as far as the text allows it.
bool ReportEditor::confirmFormat()
{
    // Input that is still pending in the element panel or in the code is taken first, so that it
    // is judged and stored too.
    ElementPanel::takeTypedValue();
    mp_Code->takeTypedText();
    if (mp_Code->isValid()) {
        // Only after the code was read: with unreadable code the form is older than the text, and
        // writing it back would replace what was typed.
        mp_Code->updateText();
        if (mp_Code->conforms())
            return true;
    }
    return QMessageBox::question(nullptr, tr("Save Report"),
                                 tr("The report has an invalid format. Are you sure you want to continue?")) ==
           QMessageBox::Yes;
}

bool ReportEditor::storeAsDocument(const QString& source)
{
    // The lambda ends the wait cursor before a message box can appear. The name may be
    // dereferenced because saveTo has already found one in this source.
    const auto store = [&] {
        const auto waiting = showWaitCursor();
        return DocumentManager::getInstance()->save(*getForm(), *DocumentManager::findName(source));
    };
    if (!store()) {
        QMessageBox::warning(nullptr, tr("Save Report"), tr("Could not store the document in the project."));
        return false;
    }
    // An editor on the document that was replaced keeps its text, but no longer its name.
    if (ReportEditor* const other = find(source); other && other != this)
        other->setSource({});
    // After the search above, which could otherwise return this editor and miss the other one.
    setSource(source);
    return true;
}

bool ReportEditor::storeAsFile()
{
    const QPointer<ReportEditor> self(this);
    const QString path = askForFile(tr("Save Report File"), QFileDialog::AcceptSave);
    if (!self || path.isEmpty())
        return false;
    const QByteArray text = mp_CodeEdit->getText().toUtf8();
    // A write that stores fewer bytes than the text has counts as a failure.
    const auto writeText = [&text](QIODevice& file) { return file.write(text) == text.size(); };
    // Readable code is written just as it stands in the editor; otherwise the form, as it was last
    // read, is written instead. The source of the editor is left as it was.
    if (mp_Code->isValid() ? zeb::io::replaceFile(path, writeText) : getForm()->saveToFile(path))
        return true;
    QMessageBox::warning(nullptr, tr("Save Report"), tr("Could not save the file in the selected folder."));
    return false;
}

bool ReportEditor::mayClose()
{
    if (m_IsAbandoned)
        return true;
    // A value still being typed in the panel has to reach the report before the test for unsaved
    // work.
    ElementPanel::takeTypedValue();
    if (!hasUnsavedWork())
        return true;
    // Several may ask one after the other, each about a document with the same text.
    comeForward();
    const QPointer<ReportEditor> self(this);
    const int answer =
        QMessageBox::question(nullptr, "Close editor", "Document has been changed, save changes?",
                              QMessageBox::Yes | QMessageBox::Discard | QMessageBox::Cancel, QMessageBox::Cancel);
    // An editor that is gone or abandoned has nothing left to hold back, so the answer no longer
    // matters.
    if (!self || m_IsAbandoned || answer == QMessageBox::Discard)
        return true;
    const bool isStored = answer == QMessageBox::Yes && saveToProject();
    // Saving may show dialogs too, hence the second test. "Cancel" and a failed save keep the
    // window, and so does code that cannot be read, because its text would be lost.
    return !self || m_IsAbandoned || (isStored && mp_Code->isValid());
}

void ReportEditor::closeEvent(QCloseEvent* event)
{
    event->setAccepted(mayClose());
}

/// After the first that stays, the others need not ask.
void ReportEditor::projectLeaving(const Event* event)
{
    // The flag belongs to the event and is shared by those who receive it. The reference stays
    // good even if this editor is deleted while it asks.
    bool& mayGo = *static_cast<bool*>(event->getData());
    mayGo = mayGo && (isClosed() || mayClose());
}

} // namespace zeb::diagram::report::gui
