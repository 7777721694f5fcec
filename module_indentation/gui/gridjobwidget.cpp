/*
 * Shows the results of one grid job as a table whose texts are worked out on demand. The view
 * holds the job weakly and the model holds the results weakly, so both are locked at each use and
 * either may be gone by then. updateResults copies the sorted results into the model; painting
 * then asks data, which formats areas and placements in the units of the moment. Activating a row
 * goes through viewResult to the grid manager, and ticked rows go through refine to a refine
 * entry.
 */
#include "module_indentation/gui/gridjobwidget.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/gui/refineentry.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/gui/pathloss.h"

#include <QAction>
#include <QHeaderView>
#include <QRegularExpression>
#include <QStyle>

#include <cmath>

using zeb::indentation::GridJob;
using zeb::log::warn;
using zeb::main::Overseer;
using zeb::scene::_GlobalScene;

namespace zeb::gui::indentation {

namespace {

using ResultEntry = GridJob::GridResultEntry;

// An area grows with the square of a length, so the measuring goes in twice: with a measuring of
// 10, an area of 2 is passed to measureArea as 200.
QString formatArea(double area)
{
    const auto* const units = zeb::util::MeasureSystem::getInstance();
    const double measuring = _GlobalScene()->getMeasuring();
    return QString::number(units->measureArea(area * measuring * measuring)) + " " +
           units->getMeasureQuadricExtension();
}

struct PlacementTexts
{
    QString position;
    QString direction;
    QString selfAngle;
};

/// From the info text, which tells direction, position and self angle with six digits. Where the result has the last
/// two as numbers, these are shown: a position 1 is not to become 0.999999 on its way through a text in scene units.
PlacementTexts describePlacement(const ResultEntry& result)
{
    static const QString Number = "([0-9.e+-]+)";
    static const QString Three = Number + ' ' + Number + ' ' + Number;
    // Captures 1 to 3 are the direction, 4 to 6 the position and 7 the self angle: "0 0 1 || 4 5 6
    // || 0.5" puts (4, 5, 6) into the position.
    static const QRegularExpression Format(Three + " \\|\\| " + Three + " \\|\\| " + Number);
    const QRegularExpressionMatch found = Format.match(result.info);
    // A text of another form is shown whole as the position, with the error in the direction
    // column beside it.
    if (!found.hasMatch())
        return {result.info, GridJobWidget::tr("Parsing error"), {}};

    const auto read = [&found](int i) { return double(found.captured(i).toFloat()); };
    const auto readDirection = [&read](int i) { return std::abs(read(i)) < 0.000001 ? 0 : read(i); };
    const zeb::math::Vector4 position =
        result.position ? *result.position : zeb::math::Vector4(read(4), read(5), read(6), 1);
    // The number in the result counts only where the position is there too, so both come from the
    // same source.
    const double selfAngle = result.position ? result.selfAngle : read(7);
    return {formatLengths(position), formatVector(readDirection(1), readDirection(2), readDirection(3)),
            QString::number(zeb::indentation::toDegrees(selfAngle))};
}

} // namespace

/// Makes its texts when they are shown, since a job may have hundreds of thousands of results.
class GridJobWidget::Model : public QAbstractTableModel
{
public:
    explicit Model(GridJobWidget& table)
        : QAbstractTableModel(&table)
        , m_Table(table)
    {
    }

    // Both vectors change within one reset, since a row number is an index into both. Ticks are
    // dropped, as a row may now stand for another result.
    void setResults(const GridJob::Results& results)
    {
        beginResetModel();
        m_Results.assign(results.begin(), results.end());
        m_IsTicked.assign(results.size(), false);
        endResetModel();
    }

    // Null once nobody owns the result any more. The row is not checked.
    GridJob::Result getResult(int row) const { return m_Results[row].lock(); }

    // Rows count from 0 although the first column shows them from 1: ticks at 1 and 3 give 0 and
    // 2.
    std::vector<int> getTickedRows() const
    {
        std::vector<int> rows;
        for (int row = 0; row < rowCount({}); ++row)
            if (m_IsTicked[row])
                rows.push_back(row);
        return rows;
    }

    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : int(m_Results.size()); }
    // Refine has to stay the last enumerator, as the count is derived from it.
    int columnCount(const QModelIndex&) const override { return Refine + 1; }

    QVariant headerData(int section, Qt::Orientation orientation, int role) const override
    {
        // In the order of the Column enum, since the section is the index.
        const QString titles[] = {tr("#"),           tr("Area"),  tr("Position"), tr("Rotation-Direction"),
                                  tr("Self Rotate"), tr("Refine")};
        return orientation == Qt::Horizontal && role == Qt::DisplayRole ? titles[section] : QVariant();
    }

    Qt::ItemFlags flags(const QModelIndex& index) const override
    {
        // Without this flag the box would be drawn but would take no click.
        return QAbstractTableModel::flags(index).setFlag(Qt::ItemIsUserCheckable, index.column() == Refine);
    }

    QVariant data(const QModelIndex& index, int role) const override
    {
        // Answered before anything is locked, so a tick stays visible even when its result is
        // gone.
        if (role == Qt::CheckStateRole && index.column() == Refine)
            return m_IsTicked[index.row()] ? Qt::Checked : Qt::Unchecked;
        // The result's position belongs to the job's grid.
        const zeb::indentation::JobPointer job = m_Table.m_Job.lock();
        const GridJob::Result result = getResult(index.row());
        // The row of a lost result stays in the table with blank cells until the next
        // updateResults.
        if (!job || !result)
            return {};
        if (role == Qt::ToolTipRole && index.column() == Number)
            return result->info;
        return role == Qt::DisplayRole ? getText(*result, index) : QVariant();
    }

    bool setData(const QModelIndex& index, const QVariant& value, int role) override
    {
        if (role != Qt::CheckStateRole)
            return false;
        m_IsTicked[index.row()] = value == Qt::Checked;
        emit dataChanged(index, index);
        return true;
    }

private:
    static QVariant getText(const ResultEntry& result, const QModelIndex& index)
    {
        // Each placement column parses the info text anew, which is affordable because only cells
        // that the view asks for get here. Refine has no text, just its box.
        switch (index.column()) {
        case Number:
            return QString::number(index.row() + 1);
        case Area:
            return formatArea(result.area);
        case Position:
            return describePlacement(result).position;
        case Direction:
            return describePlacement(result).direction;
        case SelfAngle:
            return describePlacement(result).selfAngle;
        default:
            return {};
        }
    }

    const GridJobWidget& m_Table;
    std::vector<std::weak_ptr<const ResultEntry>> m_Results;
    std::vector<bool> m_IsTicked;
};

// The refresher only repaints: as the model stores no texts, new units show up without a reset,
// and the ticks survive.
GridJobWidget::GridJobWidget(const zeb::indentation::JobPointer& job, QWidget* parent)
    : QTreeView(parent)
    , m_Job(job)
    , mp_Model(new Model(*this))
    , m_Refresher([this] { viewport()->update(); })
{
    setModel(mp_Model);
    setRootIsDecorated(false);
    // Lets the view measure one row in place of all, which matters with very many results.
    setUniformRowHeights(true);
    setSelectionBehavior(SelectRows);
    connect(this, &QTreeView::activated, this, &GridJobWidget::viewResult);
    // With this policy the menu consists of the widget's own actions, so addAction is what puts
    // refine into it.
    setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* const refineAction = new QAction("refine", this);
    connect(refineAction, &QAction::triggered, this, &GridJobWidget::refine);
    addAction(refineAction);

    // Other units, other numbers.
    m_Refresher.follow(
        {events::SETTINGS_CHANGED, events::SCENE_MEASURING_CHANGED, events::SCENE_GLOBALSCALING_CHANGED});
    updateResults();
}

void GridJobWidget::updateResults()
{
    const auto job = m_Job.lock();
    // A job that is gone empties the table.
    mp_Model->setResults(job ? job->getSortedResults() : GridJob::Results());
    // An info text from elsewhere can be of any length.
    constexpr int Widest = 250;
    for (int column = Number; column <= Refine; ++column) {
        // Fitted first and capped afterwards: a column that needs 900 pixels gets 250, one that
        // needs 80 keeps 80.
        resizeColumnToContents(column);
        setColumnWidth(column, std::min(Widest, columnWidth(column)));
    }
}

QSize GridJobWidget::sizeHint() const
{
    // The header's length is the sum of the column widths, so the hint follows updateResults. A
    // width of 600 asks for a height of 400.
    const int width = header()->length() + style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 2 * frameWidth();
    return {width, width * 2 / 3};
}

/// All columns, so that the user need not search for the last one.
QSize GridJobWidget::minimumSizeHint() const
{
    return {sizeHint().width(), QTreeView::minimumSizeHint().height()};
}

void GridJobWidget::viewResult(const QModelIndex& index)
{
    if (_GlobalScene()->isTransformLocked())
        return warn("The models cannot be moved while a calculation is running");
    const auto job = m_Job.lock();
    const GridJob::Result result = mp_Model->getResult(index.row());
    if (!job || !result)
        return warn("No data attached");
    auto& manager = *zeb::indentation::GridManager::getInstance();
    // A path from elsewhere is replaced only if mayReplacePath agrees. While a job is being
    // viewed, going from one result to the next skips that question.
    if (!manager.isViewingJob() && !zeb::gui::trajectory::mayReplacePath(tr("Indentation Results")))
        return;
    // Recorded only after it has worked. The row counts from 0, so the fifth row of job 2 becomes
    // showgridresult(2,4).
    if (manager.viewJobEntry(job, result))
        Overseer::getCommandProcessor()->getMacroRecorder()->add(
            QString("showgridresult(%1,%2)").arg(manager.getNumber(job)).arg(index.row()));
}

void GridJobWidget::refine()
{
    const std::vector<int> rows = mp_Model->getTickedRows();
    if (rows.empty())
        return warn("no selection");
    // The rows refer to the order shown, which is that of getSortedResults and not of getResults.
    if (const auto job = m_Job.lock())
        prepareRefineEntry(job->getName(), rows)->trigger();
}

} // namespace zeb::gui::indentation
