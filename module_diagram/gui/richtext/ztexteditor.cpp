/*
 * Builds a window around a text edit, with tool bars for saving, editing and formatting. Text is
 * loaded by setText(), and fileSave() hands out a copy of it. The modified flag of the document
 * ties the parts together: it enables Save, marks the title and makes askToSave() ask before the
 * text is cleared or the window closes. exec() shows the window and waits in an event loop, which
 * the signal finish or the destruction of the window ends.
 */
#include "module_diagram/gui/richtext/ztexteditor.h"

#include "module_diagram/gui/icon.h"
#include "module_diagram/gui/richtext/textformattools.h"
#include "module_diagram/report/content/safetextdocument.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QDockWidget>
#include <QListWidget>
#include <QMessageBox>
#include <QMimeData>
#include <QPointer>
#include <QTextDocumentFragment>
#include <QTextEdit>
#include <QToolBar>

using zeb::diagram::getIcon;
using zeb::diagram::report::SafeTextDocument;

namespace zeb::gui::diagram {

namespace {

// Works on a SafeTextDocument that it owns, and offers only HTML and plain text to the clipboard
// and to drags.
class SafeTextEdit : public QTextEdit
{
public:
    SafeTextEdit()
    {
        setDocument(new SafeTextDocument(this));
        // Or the document would get the font of the desktop.
        setFont(document()->defaultFont());
    }

protected:
    /// Qt also offers an office format, for which it reads the files of the pictures.
    QMimeData* createMimeDataFromSelection() const override
    {
        const QTextDocumentFragment selection = textCursor().selection();
        auto* const data = new QMimeData;
        data->setHtml(selection.toHtml("utf-8"));
        data->setText(selection.toPlainText());
        return data;
    }
};

/// The action is disabled until the signal says otherwise.
template <class Sender>
void enableBy(QAction* action, const Sender* sender, void (Sender::*signal)(bool))
{
    action->setEnabled(false);
    QObject::connect(sender, signal, action, &QAction::setEnabled);
}

} // namespace

ZTextEditor::ZTextEditor(QWidget* parent)
    : QMainWindow(parent)
    , mp_TextEdit(new SafeTextEdit)
{
    // Qt shows the placeholder as a mark while the window counts as modified, and hides it
    // otherwise.
    setWindowTitle("rAzidir [*]");
    setCentralWidget(mp_TextEdit);
    createFileTools();
    createEditTools();
    addToolBarBreak();
    mp_FormatTools = new TextFormatTools(this, mp_TextEdit);
    // The text edit has to keep this document: Save and the title are connected to the document
    // itself, and would not follow another one.
    connect(getDocument(), &QTextDocument::modificationChanged, this, &QWidget::setWindowModified);
    resize(sizeHint().expandedTo(QSize(760, 420)));
    mp_TextEdit->setFocus();
}

ZTextEditor::~ZTextEditor() = default;

void ZTextEditor::createFileTools()
{
    QToolBar* const bar = addToolBar(tr("File"));
    bar->addAction(getIcon("filenew"), tr("New"), this, &ZTextEditor::fileNew);
    enableBy(bar->addAction(getIcon("filesave"), tr("Save"), this, &ZTextEditor::fileSave), getDocument(),
             &QTextDocument::modificationChanged);
    bar->addAction(getIcon("fileclose"), tr("Close"), this, &QWidget::close);
}

void ZTextEditor::createEditTools()
{
    QToolBar* const bar = addToolBar(tr("Edit"));
    const auto add = [&](const char* icon, const QString& text, void (QTextEdit::*slot)()) {
        return bar->addAction(getIcon(icon), text, mp_TextEdit, slot);
    };
    enableBy(add("editcut", tr("Cut selection"), &QTextEdit::cut), mp_TextEdit, &QTextEdit::copyAvailable);
    enableBy(add("editcopy", tr("Copy selection"), &QTextEdit::copy), mp_TextEdit, &QTextEdit::copyAvailable);
    QAction* const paste = add("editpaste", tr("Paste selection"), &QTextEdit::paste);
    // The clipboard outlives the editor, so the action is the context, with which the connection
    // ends.
    connect(QApplication::clipboard(), &QClipboard::dataChanged, paste,
            [paste] { paste->setEnabled(!QApplication::clipboard()->text().isEmpty()); });
    bar->addAction(getIcon("editdelete"), tr("Delete selection"), this, &ZTextEditor::textDelete);
    bar->addSeparator();
    enableBy(add("undo", tr("Undo"), &QTextEdit::undo), mp_TextEdit, &QTextEdit::undoAvailable);
    enableBy(add("redo", tr("Redo"), &QTextEdit::redo), mp_TextEdit, &QTextEdit::redoAvailable);
}

void ZTextEditor::setText(const QString& html)
{
    // The text edit would lay out whatever it gets at once.
    SafeTextDocument checked;
    checked.setText(html);
    mp_TextEdit->setHtml(checked.toHtml());
    // The old cursor has kept the format of the old text.
    mp_TextEdit->setTextCursor(QTextCursor(getDocument()));
    // Only changes from here on count, so closing an untouched text raises no question.
    getDocument()->setModified(false);
    mp_FormatTools->showFormatAtCursor();
}

QTextDocument* ZTextEditor::getDocument() const
{
    return mp_TextEdit->document();
}

void ZTextEditor::fileNew()
{
    // A refused save counts as a no too, and the text stays.
    if (askToSave())
        mp_TextEdit->clear();
}

bool ZTextEditor::fileSave()
{
    SafeTextDocument copy;
    copy.setHtml(getDocument()->toHtml());
    // Without a callback the answer is yes. If the callback refuses, the signal is not sent;
    // otherwise a receiver can still refuse by setting the flag, for which it must be connected
    // directly.
    bool ok = !mp_SaveCallback || (*mp_SaveCallback)(&copy);
    if (ok)
        emit saveChanges(ok, &copy);
    // A refused text stays modified, so that Save remains enabled and closing asks again.
    getDocument()->setModified(!ok);
    return ok;
}

bool ZTextEditor::askToSave()
{
    if (!getDocument()->isModified())
        return true;
    const auto answer = QMessageBox::warning(this, tr("Save changes?"),
                                             tr("The document has been modified.\nDo you want to save your changes?"),
                                             QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel);
    // Save lets the caller go on only if it succeeds. Cancel, or closing the box, stops the
    // caller.
    return answer == QMessageBox::Save ? fileSave() : answer == QMessageBox::Discard;
}

void ZTextEditor::textDelete()
{
    getSelectionOrWord(*mp_TextEdit).removeSelectedText();
}

void ZTextEditor::closeEvent(QCloseEvent* event)
{
    // After a Cancel no finish is sent, so the loop in exec() goes on.
    event->setAccepted(askToSave());
    if (event->isAccepted())
        emit finish();
}

void ZTextEditor::exec()
{
    // Both are read before the calls below change them: setWindowModality() also sets
    // WA_ShowModal.
    const bool deletesOnClose = testAttribute(Qt::WA_DeleteOnClose);
    const bool wasModal = testAttribute(Qt::WA_ShowModal);
    // Has to come before show(), since changing the flags hides the window.
    setWindowFlags(Qt::Dialog);
    setWindowModality(Qt::ApplicationModal);
    // Closing must not delete the window while this method still needs it. The end of the method
    // makes up for that.
    setAttribute(Qt::WA_DeleteOnClose, false);
    show();

    // The window may be deleted while the loop runs. Then destroyed ends the loop, and no member
    // may be touched any more.
    const QPointer<ZTextEditor> self(this);
    QEventLoop loop;
    connect(this, &ZTextEditor::finish, &loop, &QEventLoop::quit);
    connect(this, &QObject::destroyed, &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::DialogExec);
    if (!self)
        return;
    // finishEditor() ends the loop without closing the window.
    hide();
    setAttribute(Qt::WA_ShowModal, wasModal);
    // An editor with WA_DeleteOnClose therefore has to be made with new, and must not be used
    // after exec().
    if (deletesOnClose)
        delete this;
}

void ZTextEditor::setPlaceholders(const QStringList& names)
{
    // The pointer is cleared along with the dock, so that an empty list of names leaves none
    // dangling.
    delete std::exchange(mp_PlaceholderDock, nullptr);
    if (names.isEmpty())
        return;
    auto* const list = new QListWidget;
    list->addItems(names);
    connect(list, &QListWidget::itemActivated, this,
            [this](const QListWidgetItem* item) { mp_TextEdit->insertPlainText('{' + item->text() + '}'); });
    mp_PlaceholderDock = new QDockWidget(tr("Placeholders"), this);
    mp_PlaceholderDock->setWidget(list);
    addDockWidget(Qt::LeftDockWidgetArea, mp_PlaceholderDock);
}

void ZTextEditor::addCustomAction(QAction* action)
{
    // Made with the first action, so a window without custom actions shows no empty bar.
    if (!mp_CustomToolBar) {
        addToolBarBreak();
        mp_CustomToolBar = addToolBar(tr("Custom Actions"));
    }
    action->setParent(this);
    mp_CustomToolBar->addAction(action);
}

QAction* ZTextEditor::addCustomAction(const QString& text, const QIcon& icon)
{
    auto* const action = new QAction(icon, text);
    addCustomAction(action);
    return action;
}

} // namespace zeb::gui::diagram
