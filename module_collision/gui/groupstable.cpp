/*
 * Shows rows of collision groups in a table and turns clicks, keys and typed names into edits of
 * those groups. The nested Model holds copies of the rows. setRows() overwrites them in place when
 * the groups and their order are the same; otherwise it resets the model and restores the
 * selection afterwards. Names go through setData(), flags through toggleFlag() and colours through
 * cellDoubleClicked() to the functions of useredits.h. A flag or a colour is not written into the
 * model here: the table emits edited(), and the cell follows with the next setRows().
 */
#include "module_collision/gui/groupstable.h"

#include "module_collision/gui/useredits.h"

#include <QHeaderView>
#include <QPainter>
#include <QStyledItemDelegate>

#include <unordered_map>

using zeb::collision::CollisionGroup;

namespace zeb::gui::collision {

namespace {

/// A swatch, which the selection does not cover as it would a background.
class ColorDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        // The base class paints first, so that the swatch lies on top of the selection.
        QStyledItemDelegate::paint(painter, option, index);
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(QColor(0, 0, 0, 60));
        painter->setBrush(index.data(Qt::BackgroundRole).value<QBrush>());
        // The half pixels put the thin border on the pixel grid. A cell of 30 by 20 gets a swatch
        // of 21 by 11.
        painter->drawRoundedRect(QRectF(option.rect).adjusted(4.5, 4.5, -4.5, -4.5), 3, 3);
        painter->restore();
    }

protected:
    // Without this, the base class would fill the whole cell with the group's colour. Only the
    // option loses its brush; paint() asks the index for the colour again.
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        option->backgroundBrush = QBrush();
    }
};

QVariant getText(const GroupRow& row, int column)
{
    switch (column) {
    case GroupsTable::ModelName:
        return row.modelName;
    case GroupsTable::Name:
        return row.name;
    case GroupsTable::Triangles:
        return QString::number(row.triangles);
    // The first additional column is number OwnColumns, so it reads text 0, the next one text 1.
    // The flags and the colour also end up here with a negative place, for which value() returns
    // an empty text.
    default:
        return row.additionalTexts.value(column - GroupsTable::OwnColumns);
    }
}

} // namespace

class GroupsTable::Model : public QAbstractTableModel
{
public:
    Model(const AdditionalColumns& columns, GroupsTable* table)
        : QAbstractTableModel(table)
        , m_Titles{GroupsTable::tr("Model"),    GroupsTable::tr("Name"),          GroupsTable::tr("Triangles"),
                   GroupsTable::tr("Inverted"), GroupsTable::tr("Right aligned"), GroupsTable::tr("Color")}
    {
        for (const auto& column : columns) {
            // The size before the title is appended is the number of the new column, so the tool
            // tip has to be stored first. The first additional column gets key 6.
            m_ToolTips[m_Titles.size()] = column.toolTip;
            m_Titles << column.title;
        }
    }

    const std::vector<GroupRow>& getRows() const { return m_Rows; }
    // An invalid index, as when no cell is current, gives a default GroupRef.
    GroupRef getGroup(const QModelIndex& index) const { return index.isValid() ? m_Rows[index.row()].ref : GroupRef(); }

    /// False when the rows are of other groups than before, or in another order.
    bool updateInPlace(const std::vector<GroupRow>& rows)
    {
        const auto isSameGroup = [](const GroupRow& a, const GroupRow& b) { return a.ref == b.ref; };
        // With both ends given, std::equal also answers false when the number of rows differs, so
        // the loop below may use one row number for both lists.
        if (!std::equal(rows.begin(), rows.end(), m_Rows.begin(), m_Rows.end(), isSameGroup))
            return false;
        // Only those that differ, since a name that is being typed is overwritten.
        for (int row = 0; row < rowCount({}); ++row)
            if (!(std::exchange(m_Rows[row], rows[row]) == rows[row]))
                emit dataChanged(index(row, 0), index(row, m_Titles.size() - 1));
        return true;
    }

    // The reset makes the view drop its selection, its current cell and an open editor. Whoever
    // wants to keep the selection has to read it before, as setRows() does.
    void replace(std::vector<GroupRow> rows)
    {
        beginResetModel();
        m_Rows = std::move(rows);
        endResetModel();
    }

    // A table has no children, so a valid parent has neither rows nor columns.
    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : int(m_Rows.size()); }
    int columnCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : m_Titles.size(); }

    QVariant headerData(int section, Qt::Orientation orientation, int role) const override
    {
        if (orientation == Qt::Horizontal && role == Qt::ToolTipRole)
            return m_ToolTips.value(section);
        return orientation == Qt::Horizontal && role == Qt::DisplayRole ? m_Titles.value(section) : QVariant();
    }

    Qt::ItemFlags flags(const QModelIndex& index) const override
    {
        // Only names open an editor. The flags are not made checkable for the user, so the
        // delegate leaves them alone and toggleFlag() is what switches them.
        return QAbstractTableModel::flags(index).setFlag(Qt::ItemIsEditable, index.column() == Name);
    }

    QVariant data(const QModelIndex& index, int role) const override
    {
        // There is no check of the range: the index must be a valid one of this model.
        const GroupRow& row = m_Rows[index.row()];
        const int column = index.column();
        // The editor starts with the same text as the cell shows.
        if (role == Qt::DisplayRole || role == Qt::EditRole)
            return getText(row, column);
        if (role == Qt::CheckStateRole && (column == Inverted || column == RightAligned))
            return (column == Inverted ? row.isInverted : row.isRightAligned) ? Qt::Checked : Qt::Unchecked;
        if (role == Qt::BackgroundRole && column == Color)
            return QBrush(row.color);
        if (role == Qt::TextAlignmentRole && column == Triangles)
            return int(Qt::AlignRight | Qt::AlignVCenter);
        return {};
    }

    /// The rows get their new order later, when the editor has let go of its cell.
    bool setData(const QModelIndex& index, const QVariant& value, int role) override
    {
        GroupRow& row = m_Rows[index.row()];
        // An unchanged name ends here, so leaving the editor without typing does not mark the
        // project as changed.
        if (role != Qt::EditRole || value.toString() == row.name)
            return false;
        // Stored before the edit is announced, so that rows which arrive with the new name equal
        // this one and cause no dataChanged().
        row.name = value.toString();
        // The reference is copied because renameGroup() fires an event. If a listener replaced the
        // rows, one into m_Rows would dangle.
        renameGroup(GroupRef(row.ref), value.toString());
        return true;
    }

private:
    QStringList m_Titles;
    QHash<int, QString> m_ToolTips;
    std::vector<GroupRow> m_Rows;
};

GroupsTable::GroupsTable(const AdditionalColumns& columns)
    : mp_Model(new Model(columns, this))
{
    // Comes before the connections below, since setModel() gives the view a new selection model.
    // Later resets keep that one, and the connections with it.
    setModel(mp_Model);
    setItemDelegateForColumn(Color, new ColorDelegate(this));
    setSelectionBehavior(SelectRows);
    setContextMenuPolicy(Qt::CustomContextMenu);
    setTabKeyNavigation(false);
    setWordWrap(false);
    setHorizontalScrollMode(ScrollPerPixel);
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 8);
    horizontalHeader()->setHighlightSections(false);
    horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    // The model is still empty, so the titles alone decide the widths. The two columns of names
    // then get room for text that is to come.
    resizeColumnsToContents();
    setColumnWidth(ModelName, 17 * fontMetrics().averageCharWidth());
    setColumnWidth(Name, 9 * fontMetrics().averageCharWidth());
    for (int column = OwnColumns; column < mp_Model->columnCount({}); ++column)
        setColumnWidth(column, std::max(columnWidth(column), 8 * fontMetrics().averageCharWidth()));
    // Measured before the last section is stretched; afterwards the length of the header would
    // depend on the width of the view.
    m_FullWidth = horizontalHeader()->length() + style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 2 * frameWidth();
    horizontalHeader()->setStretchLastSection(true);

    connect(this, &QTableView::clicked, this, [this](const QModelIndex& index) {
        cellClicked(index);
        // On such a desktop the same click activates the cell.
        if (!style()->styleHint(QStyle::SH_ItemView_ActivateItemOnSingleClick, nullptr, this))
            toggleFlag(index);
    });
    connect(this, &QTableView::activated, this, [this](const QModelIndex& index) {
        cellClicked(index);
        toggleFlag(index);
    });
    connect(this, &QTableView::doubleClicked, this, &GroupsTable::cellDoubleClicked);
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this, &GroupsTable::selectedGroupsChanged);
    // Covers the arrow keys, which move the current cell without a click. An index that is no
    // longer valid is not announced.
    connect(selectionModel(), &QItemSelectionModel::currentChanged, this, [this](const QModelIndex& index) {
        if (index.isValid())
            emit groupChosen(mp_Model->getGroup(index));
    });
}

// Tries the update in place first, because it leaves the selection, the scroll position and an
// open editor as they are.
void GroupsTable::setRows(std::vector<GroupRow> rows)
{
    if (mp_Model->updateInPlace(rows))
        return;
    // Both are read before replace(), whose reset clears them.
    const GroupRefs selected = getSelectedGroups();
    const GroupRef current = mp_Model->getGroup(currentIndex());
    mp_Model->replace(std::move(rows));
    // With nothing selected, the current cell is not restored either.
    if (!selected.empty())
        restoreSelection(selected, current);
}

void GroupsTable::restoreSelection(const GroupRefs& selected, const GroupRef& current)
{
    // Finds a row's group without going through the whole selection for each row. The full
    // reference is compared as well, so the same address alone is not enough.
    std::unordered_map<const CollisionGroup*, GroupRef> byGroup;
    for (const GroupRef& ref : selected)
        byGroup[ref.group] = ref;

    // Collected first and applied in one call, so that selectedGroupsChanged() comes once and not
    // row by row.
    QItemSelection selection;
    for (int row = 0; row < mp_Model->rowCount({}); ++row) {
        const QModelIndex index = mp_Model->index(row, Name);
        const GroupRef ref = mp_Model->getGroup(index);
        if (const auto found = byGroup.find(ref.group); found != byGroup.end() && found->second == ref)
            selection.select(index, index);
        // NoUpdate moves the current cell without touching the selection. The move itself is still
        // announced through groupChosen().
        if (ref == current)
            selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
    }
    // Rows widens the cells of the name column to full rows.
    selectionModel()->select(selection, QItemSelectionModel::Select | QItemSelectionModel::Rows);
}

std::vector<int> GroupsTable::getSelectedRows() const
{
    // The set drops rows that occur in several ranges and sorts the rest: ranges 4 to 5 and 1 to 1
    // give 1, 4, 5. The order from the top down rests on this.
    std::set<int> rows;
    for (const QItemSelectionRange& range : selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row)
            rows.insert(row);
    return {rows.begin(), rows.end()};
}

GroupRefs GroupsTable::getSelectedGroups() const
{
    GroupRefs selected;
    for (const int row : getSelectedRows())
        selected.push_back(mp_Model->getRows()[row].ref);
    return selected;
}

bool GroupsTable::selectGroup(const CollisionGroup* group)
{
    const auto& rows = mp_Model->getRows();
    const auto found = std::find_if(rows.begin(), rows.end(), [=](const auto& row) { return row.ref.group == group; });
    if (found == rows.end())
        return false;
    const QModelIndex index = mp_Model->index(int(found - rows.begin()), Name);
    // The selection has to be in place before cellClicked(), which highlights whatever is selected
    // then. If the row was not the current one, groupChosen() is emitted here and once more by
    // cellClicked().
    selectionModel()->setCurrentIndex(index, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    scrollTo(index);
    cellClicked(index);
    return true;
}

double GroupsTable::getArea() const
{
    double area = 0;
    for (const GroupRow& row : mp_Model->getRows())
        area += row.area;
    return area;
}

double GroupsTable::getAreaOfSelected() const
{
    double area = 0;
    for (const int row : getSelectedRows())
        area += mp_Model->getRows()[row].area;
    return area;
}

QSize GroupsTable::sizeHint() const
{
    // Three rows on top of the two of the minimum, so five rows are visible at the preferred
    // height.
    return {m_FullWidth, minimumSizeHint().height() + 3 * verticalHeader()->defaultSectionSize()};
}

QSize GroupsTable::minimumSizeHint() const
{
    const int twoRows = horizontalHeader()->sizeHint().height() + 2 * verticalHeader()->defaultSectionSize();
    return {QTableView::minimumSizeHint().width(), twoRows + 2 * frameWidth()};
}

void GroupsTable::cellClicked(const QModelIndex& index)
{
    if (!index.isValid())
        return;
    emit groupChosen(mp_Model->getGroup(index));
    // Highlights the whole selection, so a click with Ctrl or Shift keeps the other selected
    // groups highlighted.
    highlightOnly(getSelectedGroups());
}

void GroupsTable::cellDoubleClicked(const QModelIndex& index)
{
    if (index.column() != Color)
        return;
    // A copy: the rows may change while the dialog is open.
    const GroupRow row = mp_Model->getRows()[index.row()];
    recolorGroup(row.ref, row.color);
    // Comes after a cancelled dialog too, since recolorGroup() does not report whether a colour
    // was chosen.
    emit edited();
}

void GroupsTable::toggleFlag(const QModelIndex& index)
{
    if (index.column() != Inverted && index.column() != RightAligned)
        return;
    const auto setFlag = index.column() == Inverted ? &invertGroup : &alignGroupRight;
    // The new value is the opposite of what the cell shows: an unchecked cell passes true.
    setFlag(mp_Model->getGroup(index), index.data(Qt::CheckStateRole) != Qt::Checked);
    emit edited();
}

} // namespace zeb::gui::collision
