/*
 * Lists the savepoints in a table, with a column for each type registered when the widget is made
 * and the name in the last one. The name cell carries the pointer to its savepoint, by which rows
 * are found again, and the type cells carry what a restore is to include. Restoring, deleting and
 * renaming are done through command texts, while history events add, remove and rename the rows.
 * Handlers of these events move to the application thread before they touch the model.
 */
#include "module_history/gui/savepointgui.h"

#include "kernel/gui/confirm.h"
#include "kernel/gui/qflowlayout.h"
#include "kernel/log/logger.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/startbyhand.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_history/commands/deletesavepoint.h"
#include "module_history/commands/renamesavepoint.h"
#include "module_history/commands/restoresavepoint.h"
#include "module_history/historyevents.h"

#include <QHBoxLayout>
#include <QHeaderView>
#include <QRegularExpression>
#include <QStyledItemDelegate>

using zeb::history::HistoryHandler;
using zeb::history::Savepoint;
using zeb::history::SavepointPtr;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::main::Overseer;

namespace zeb::gui::history {

namespace {

typedef std::shared_ptr<const HistoryHandler::Type> TypePtr;

// SavepointRole is set on name cells alone. TypeRole is set on a type cell only when the savepoint
// has that type, and SkippedRole then tells whether a restore leaves it out.
enum Role { SavepointRole = Qt::UserRole + 1, SkippedRole = Qt::UserRole + 2, TypeRole = Qt::UserRole + 3 };

/// The names that the program gives differ in the time alone, which stands near their end: a name that has to be cut
/// begins with it.
class NameDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        // Takes the last time that is followed by a year of four digits and puts it in front: "A
        // 10:20:30 2000" becomes "10:20:30 A 2000". The year is only looked at, not matched, so it
        // stays at the end.
        static const QRegularExpression time("^(.*) (\\d\\d:\\d\\d:\\d\\d)(?= \\d{4}\\b)");
        // Room on both sides of the text: a focus margin of 2 gives 2 * (2 + 1) = 6 pixels.
        const int margin = 2 * (option->widget->style()->pixelMetric(QStyle::PM_FocusFrameHMargin) + 1);
        if (option->fontMetrics.horizontalAdvance(option->text) + margin <= option->rect.width())
            return;
        const QString fromTime = QString(option->text).replace(time, "\\2 \\1");
        if (fromTime != option->text)
            option->textElideMode = Qt::ElideRight;
        option->text = fromTime;
    }
};

QIcon getGreyed(const QIcon& icon)
{
    // The disabled image becomes the normal one of a new icon, since the cell itself has to stay
    // enabled to be clicked again. The size is the largest that the icon offers up to 256 pixels.
    const QSize size = icon.actualSize(QSize(256, 256), QIcon::Normal, QIcon::Off);
    return icon.pixmap(size, QIcon::Disabled, QIcon::Off);
}

void showType(QStandardItem* cell, const TypePtr& type, bool skipped)
{
    // Flag, icon and tool tip are set together so that they cannot disagree. In a listed row this
    // sets off itemChanged(), which ignores cells without a savepoint.
    cell->setData(skipped, SkippedRole);
    cell->setIcon(skipped ? getGreyed(type->getIcon()) : type->getIcon());
    cell->setToolTip(type->getName() +
                     (skipped ? SavepointGUI::tr(", click to enable") : SavepointGUI::tr(", click to disable")));
}

void rename(const Savepoint& savepoint, const QString& name)
{
    Overseer::executeNativeCommand(zeb::commands::history::RenameSavepoint::getCommandString(savepoint, name));
}

/// Commands find the oldest savepoint of a name, so a later one needs another name to be meant.
void makeFindable(const Savepoint& savepoint)
{
    const HistoryHandler* const handler = HistoryHandler::getInstance();
    if (handler->getSavepoint(savepoint.getName()).get() != &savepoint)
        rename(savepoint, handler->findFreeName(savepoint.getName()));
}

} // namespace

SavepointGUI::SavepointGUI(QWidget* parent, Qt::WindowFlags flags)
    : QWidget(parent, flags)
    , m_Model(new QStandardItemModel(this))
{
    // The form comes first, because addTypes() inserts into its layout and sets up the header of
    // its tree.
    buildForm();
    addTypes();

    connect(mp_New, &QPushButton::clicked, this, [this] { createSavepoint(); });
    connect(mp_Restore, &QPushButton::clicked, this, [this] { restoreSavepoint(); });
    connect(mp_Delete, &QPushButton::clicked, this, [this] { deleteSavepoint(); });
    connect(mp_Tree, &QTreeView::activated, this, [this](const QModelIndex& index) { restoreSavepoint(index); });
    connect(mp_Tree, &QTreeView::clicked, this, &SavepointGUI::toggleRestoreType);
    // Before the savepoint is restored: the first click has left out the type under the mouse.
    connect(mp_Tree, &QTreeView::doubleClicked, this, &SavepointGUI::toggleRestoreType);
    connect(mp_Tree->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this] { enableButtons(mp_Tree->selectionModel()->hasSelection()); });
    connect(m_Model, &QStandardItemModel::itemChanged, this, &SavepointGUI::itemChanged);

    // Listening starts before the tree is filled, so that no savepoint is missed in between;
    // savepointAdded() leaves out those that have a row by then.
    zeb::main::listen(this, zeb::events::SAVEPOINT_NEW, &SavepointGUI::savepointAdded);
    zeb::main::listen(this, zeb::events::SAVEPOINT_REMOVE, &SavepointGUI::savepointRemoved);
    zeb::main::listen(this, zeb::events::SAVEPOINT_RENAMED, &SavepointGUI::savepointRenamed);
    fillTree();
}

SavepointGUI::~SavepointGUI()
{
    // Without this an event could still call a method of the destroyed widget.
    EventManager::unregisterAllEventFunctionsOf(this);
}

void SavepointGUI::buildForm()
{
    setObjectName("SavepointGUI");
    setWindowTitle(tr("Savepoints"));
    resize(360, 501);
    setLocale(QLocale(QLocale::English, QLocale::UnitedStates));

    mp_Tree = new QTreeView;
    mp_Tree->setObjectName("tree");
    // Names are edited by the edit key alone, as a double click is taken for restoring.
    mp_Tree->setEditTriggers(QAbstractItemView::EditKeyPressed);
    mp_Tree->setRootIsDecorated(false);
    mp_Tree->setModel(m_Model);
    mp_Tree->setItemDelegate(new NameDelegate(mp_Tree));

    const auto addButton = [](const char* name, const QString& text, QLayout* layout) {
        auto* const button = new QPushButton(text);
        button->setObjectName(name);
        layout->addWidget(button);
        return button;
    };
    auto* const actions = new QHBoxLayout;
    mp_Delete = addButton("btnDelete", tr("Delete"), actions);
    mp_Restore = addButton("btnRestore", tr("Restore"), actions);
    auto* const creation = new QHBoxLayout;
    mp_New = addButton("btnSavepoint", tr("New"), creation);
    enableButtons(false);

    auto* const main = new QVBoxLayout(this);
    main->addWidget(mp_Tree);
    main->addLayout(actions);
    main->addLayout(creation);
    setTabOrder(mp_Tree, mp_New);
}

void SavepointGUI::addTypes()
{
    const HistoryHandler::Types types = HistoryHandler::getInstance()->getRegisteredTypes();
    // The name comes after the types: three types take the columns 0 to 2 and the name column 3,
    // four in all. These columns are not changed later, when further types are registered.
    m_NameColumn = static_cast<int>(types.size());
    m_Model->setColumnCount(m_NameColumn + 1);
    auto* const boxes = new zeb::gui::QFlowLayout;
    // The tree is at 0 and the first row of buttons at 1, so the boxes get between that row and
    // the button for a new savepoint. The cast relies on the QVBoxLayout that buildForm() has set.
    static_cast<QVBoxLayout*>(layout())->insertLayout(2, boxes);

    for (const auto& [typeName, type] : types) {
        // Taken before the next line inserts the type, so the size is the number of the next free
        // column.
        const int column = m_TypeColumns.size();
        m_TypeColumns[typeName] = column;

        auto* const box = new QCheckBox(type->getName());
        box->setChecked(true);
        box->setIcon(type->getIcon());
        // createSavepoint() reads this back, as the text of the box is only the name for display.
        box->setProperty("typeName", typeName);
        boxes->addWidget(box);
        m_TypeCheckBoxes << box;

        auto* const header = new QStandardItem;
        header->setIcon(type->getIcon());
        header->setToolTip(type->getName());
        m_Model->setHorizontalHeaderItem(column, header);
        mp_Tree->header()->setSectionResizeMode(column, QHeaderView::ResizeToContents);
    }
    m_Model->setHorizontalHeaderItem(m_NameColumn, new QStandardItem(tr("Name")));
}

void SavepointGUI::fillTree()
{
    for (const SavepointPtr& savepoint : HistoryHandler::getInstance()->getSavepoints())
        addSavepoint(savepoint.get());
}

void SavepointGUI::addSavepoint(Savepoint* savepoint)
{
    // Every column gets a cell, also where the savepoint has no such type, so that later code can
    // use each cell without a null check.
    QList<QStandardItem*> cells;
    for (int column = 0; column <= m_NameColumn; ++column) {
        cells << new QStandardItem;
        cells.last()->setFlags(Qt::ItemIsSelectable | Qt::ItemIsEnabled);
    }
    cells[m_NameColumn]->setFlags(Qt::ItemIsSelectable | Qt::ItemIsEnabled | Qt::ItemIsEditable);
    cells[m_NameColumn]->setText(savepoint->getName());
    // A bare pointer that owns nothing, so the row has to go when the savepoint is removed.
    cells[m_NameColumn]->setData(QVariant::fromValue(savepoint), SavepointRole);

    const HistoryHandler::Types types = HistoryHandler::getInstance()->getRegisteredTypes();
    for (const QString& typeName : savepoint->getTypes()) {
        const auto type = types.find(typeName);
        if (type == types.end()) {
            // Only this type is left out; the savepoint still gets its row.
            zeb::log::Logger::log(2000, "Type %s is not registered.", qPrintable(typeName));
            continue;
        }
        // A type that came after the columns were made has none.
        if (!m_TypeColumns.contains(typeName))
            continue;
        QStandardItem* const cell = cells[m_TypeColumns[typeName]];
        cell->setData(QVariant::fromValue(type->second), TypeRole);
        showType(cell, type->second, false);
    }
    m_Model->appendRow(cells);
}

void SavepointGUI::savepointAdded(const Event* event)
{
    zeb::util::runOnApplicationThread([this, savepoint = static_cast<Savepoint*>(event->getData())] {
        // Before the event has come, the savepoint may have been removed again, or listed by fillTree().
        const auto savepoints = HistoryHandler::getInstance()->getSavepoints();
        if (std::count(savepoints.begin(), savepoints.end(), SavepointPtr(savepoint)) > 0 && findRow(savepoint) < 0)
            addSavepoint(savepoint);
    });
}

void SavepointGUI::savepointRemoved(const Event* event)
{
    // A savepoint without a row gives -1, for which removeRow() removes nothing. The pointer is
    // only compared, not followed. The event is captured by reference, so the lambda has to be
    // done before this method returns.
    zeb::util::runOnApplicationThread([&] { m_Model->removeRow(findRow(static_cast<Savepoint*>(event->getData()))); });
}

void SavepointGUI::savepointRenamed(const Event* event)
{
    zeb::util::runOnApplicationThread([&] {
        const auto* const savepoint = static_cast<Savepoint*>(event->getData());
        // Setting the text sets off itemChanged(), which stops there because text and name are
        // equal by then.
        if (const int row = findRow(savepoint); row >= 0)
            m_Model->item(row, m_NameColumn)->setText(savepoint->getName());
    });
}

int SavepointGUI::findRow(const Savepoint* savepoint) const
{
    // Compares addresses, since several savepoints can have the same name.
    for (int row = 0; row < m_Model->rowCount(); ++row)
        if (getSavepoint(row) == savepoint)
            return row;
    return -1;
}

QStringList SavepointGUI::withLateTypes(QStringList typeNames) const
{
    // No types at all stand for every type.
    if (typeNames.isEmpty())
        return typeNames;
    // Late types have neither box nor column, so the user cannot leave them out and they are
    // added. With columns for a and b and a later c, a list of a becomes a and c.
    for (const auto& [typeName, type] : HistoryHandler::getInstance()->getRegisteredTypes())
        if (!m_TypeColumns.contains(typeName))
            typeNames << typeName;
    return typeNames;
}

void SavepointGUI::createSavepoint()
{
    // The boxes decide what a new savepoint holds; the cells of a row decide what is restored from
    // an old one.
    QStringList typeNames;
    for (const QCheckBox* box : m_TypeCheckBoxes)
        if (box->isChecked())
            typeNames << box->property("typeName").toString();
    HistoryHandler::getInstance()->executeCreateSavepoint(QString(), withLateTypes(typeNames), nullptr);
}

void SavepointGUI::restoreSavepoint()
{
    // With no current row this turns the buttons off, and the call below returns without doing
    // anything.
    enableButtons(mp_Tree->currentIndex().isValid());
    restoreSavepoint(mp_Tree->currentIndex());
}

void SavepointGUI::deleteSavepoint()
{
    enableButtons(mp_Tree->currentIndex().isValid());
    deleteSavepoint(mp_Tree->currentIndex());
}

void SavepointGUI::restoreSavepoint(const QModelIndex& index)
{
    Savepoint* const savepoint = index.isValid() ? getSavepoint(index.row()) : nullptr;
    if (!savepoint)
        return;
    // Has to come before the name is read for the command, as it may give the savepoint another
    // one.
    makeFindable(*savepoint);
    QStringList types;
    for (int column = 0; column < m_NameColumn; ++column) {
        const QStandardItem* const cell = m_Model->item(index.row(), column);
        // Null where the savepoint holds nothing of this type, so such a column adds nothing to
        // the list.
        const TypePtr type = cell->data(TypeRole).value<TypePtr>();
        if (type && !cell->data(SkippedRole).toBool())
            types << type->getTypeName();
    }
    // The name is quoted because getCommandString() inserts it unchanged, and a comma in it could
    // be taken for the start of the types.
    zeb::main::startByHand(zeb::commands::history::RestoreSavepoint::getCommandString(
        zeb::util::quoteArgument(savepoint->getName()), withLateTypes(types)));
}

void SavepointGUI::deleteSavepoint(const QModelIndex& index)
{
    // Held as a SavepointPtr while the question is open, and looked up again afterwards.
    const SavepointPtr savepoint = index.isValid() ? getSavepoint(index.row()) : nullptr;
    if (!savepoint)
        return;
    if (!confirm(this, tr("Delete Savepoint"), tr("Are you sure you want to delete the selected savepoint?"),
                 QMessageBox::NoButton))
        return;
    // It may have gone while the question was open.
    if (findRow(savepoint.get()) < 0)
        return;
    makeFindable(*savepoint);
    Overseer::executeNativeCommand(
        zeb::commands::history::DeleteSavepoint::getCommandString(zeb::util::quoteArgument(savepoint->getName())));
}

void SavepointGUI::toggleRestoreType(const QModelIndex& index)
{
    enableButtons(index.isValid());
    if (!index.isValid())
        return;
    // Name cells and empty type cells have no TypeRole, so a click on them only updates the
    // buttons.
    QStandardItem* const cell = m_Model->itemFromIndex(index);
    if (const TypePtr type = cell->data(TypeRole).value<TypePtr>())
        showType(cell, type, !cell->data(SkippedRole).toBool());
}

void SavepointGUI::itemChanged(QStandardItem* item)
{
    // Called for changes of any cell, so all but a name that differs from that of its savepoint
    // are passed over. If A is edited to B and refused, the text goes back to A, and the call
    // which that causes ends here.
    Savepoint* const savepoint = item->data(SavepointRole).value<Savepoint*>();
    if (!savepoint || item->column() != m_NameColumn || item->text() == savepoint->getName())
        return;
    rename(*savepoint, item->text());
    // The new one may have been refused.
    item->setText(savepoint->getName());
}

void SavepointGUI::enableButtons(bool enable)
{
    mp_Restore->setEnabled(enable);
    mp_Delete->setEnabled(enable);
}

Savepoint* SavepointGUI::getSavepoint(int row) const
{
    // The row has to exist, as item() gives null otherwise. Callers pass the row of a valid index
    // or one below rowCount().
    return m_Model->item(row, m_NameColumn)->data(SavepointRole).value<Savepoint*>();
}

} // namespace zeb::gui::history
