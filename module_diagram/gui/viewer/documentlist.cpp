/*
 * Lists the names in the document store as a flat tree view and turns what the user does to a row
 * into a call on the store. A row holds its name twice: as its text, which can be edited, and
 * under StoredNameRole, which is the name passed to the store. When the store tells of a change,
 * updateList() compares both with the store's names and replaces only the rows that no longer fit.
 * An edited text goes the other way, through itemChanged() to the store, and is put back when the
 * store refuses it.
 */
#include "module_diagram/gui/viewer/documentlist.h"

#include "kernel/gui/confirm.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/report/storage/documentmanager.h"

#include <QContextMenuEvent>
#include <QTimer>

namespace zeb::gui::diagram {

namespace {

using zeb::diagram::getIcon;
using Store = zeb::diagram::report::DocumentManager;

/// The name under which the document is stored, whatever the user types.
constexpr int StoredNameRole = Qt::UserRole + 10;

// An invalid index has no data and gives an empty name; updateList() makes use of that beyond the
// last row.
QString getStoredName(const QModelIndex& index)
{
    return index.data(StoredNameRole).toString();
}

} // namespace

DocumentManager::DocumentManager(QWidget* parent)
    : QTreeView(parent)
    , mp_Model(new QStandardItemModel(this))
    , mp_Menu(new QMenu(this))
{
    setRootIsDecorated(false);
    setHeaderHidden(true);
    // With the edit key as the only trigger, a double click is free to show the document.
    setEditTriggers(EditKeyPressed);
    setModel(mp_Model);
    updateList();

    connect(mp_Model, &QStandardItemModel::itemChanged, this, &DocumentManager::itemChanged);
    // Queued also on this thread: an item that is being renamed must not go while it tells so.
    connect(Store::getInstance(), &Store::changed, this, &DocumentManager::updateList, Qt::QueuedConnection);
    connect(this, &QTreeView::doubleClicked, this, &DocumentManager::editDocument);

    addMenuEntry("document", tr("Show"), &DocumentManager::showSelectedDocument);
    addMenuEntry("edit", tr("Edit"), &DocumentManager::editSelectedDocument);
    addMenuEntry("editclear", tr("Rename"), &DocumentManager::renameSelectedDocument);
    addMenuEntry("editdelete", tr("Delete"), &DocumentManager::deleteSelectedDocuments);
}

void DocumentManager::addMenuEntry(const QString& icon, const QString& text, void (DocumentManager::*slot)())
{
    mp_Menu->addAction(getIcon(icon), text, this, slot);
}

// The position only decides whether there is a menu; its entries act on the selection.
void DocumentManager::contextMenuEvent(QContextMenuEvent* event)
{
    if (indexAt(event->pos()).isValid())
        mp_Menu->popup(event->globalPos());
}

void DocumentManager::updateList()
{
    const QStringList names = Store::getInstance()->getNames();
    // One that was just renamed gets a new row.
    const QString chosen = currentIndex().data().toString();
    // Runs backwards, so that a removal does not shift the rows still to be checked. A row whose
    // text differs from its stored name was renamed, and goes too.
    for (int row = mp_Model->rowCount() - 1; row >= 0; --row) {
        const QString shown = mp_Model->item(row)->text();
        if (shown != getStoredName(mp_Model->index(row, 0)) || !names.contains(shown))
            mp_Model->removeRow(row);
    }
    // The rows left must be in the order of the names. With rows A, C and names A, B, C, B is
    // inserted at 1, and C then fits at 2.
    for (int row = 0; row < names.size(); ++row) {
        if (getStoredName(mp_Model->index(row, 0)) == names[row])
            continue;
        auto* const item = new QStandardItem(getIcon("document"), names[row]);
        item->setData(names[row], StoredNameRole);
        mp_Model->insertRow(row, item);
    }
    // If the chosen name is gone, indexOf() gives -1 and so an invalid index, which leaves no row
    // current instead of a neighbour.
    if (const QModelIndex index = mp_Model->index(names.indexOf(chosen), 0); index != currentIndex())
        setCurrentIndex(index);
}

void DocumentManager::itemChanged(QStandardItem* item)
{
    const QString stored = getStoredName(item->index());
    // After a successful rename the row keeps its old stored name, by which updateList() finds it.
    if (item->text() == stored || Store::getInstance()->rename(stored, item->text()))
        return;
    const QString reason = item->text().trimmed().isEmpty()
                               ? tr("A document needs a name.")
                               : tr("A document with that name already exists. Renameing was aborted.");
    // This calls itemChanged() again, which returns at once because text and stored name are
    // equal.
    item->setText(stored);
    // Once the item's editor has closed: it would hand in its text again when it loses the focus.
    QTimer::singleShot(0, this, [this, reason] { QMessageBox::warning(this, tr("Document rename"), reason); });
}

void DocumentManager::editDocument(const QModelIndex& index)
{
    Store::getInstance()->show(getStoredName(index));
}

void DocumentManager::showSelectedDocument()
{
    if (!selectedIndexes().isEmpty())
        editDocument(selectedIndexes().first());
}

void DocumentManager::editSelectedDocument()
{
    if (!selectedIndexes().isEmpty())
        Store::getInstance()->edit(getStoredName(selectedIndexes().first()));
}

void DocumentManager::renameSelectedDocument()
{
    // Opens the item's editor; what is typed arrives in itemChanged().
    if (!selectedIndexes().isEmpty())
        edit(selectedIndexes().first());
}

void DocumentManager::deleteSelectedDocuments()
{
    // The list may be rebuilt while the question is open.
    QStringList names;
    for (const QModelIndex& index : selectedIndexes())
        names << getStoredName(index);
    if (!zeb::gui::confirm(this, tr("Delete document"), tr("Are you sure you want delete the selected document(s)?")))
        return;
    for (const QString& name : names)
        Store::getInstance()->remove(name);
}

} // namespace zeb::gui::diagram
