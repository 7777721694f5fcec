/*
 * Turns the values of an excerpt into rows of text elements that have sizes but no places yet. A
 * uniform excerpt goes through createTable(), which measures the cells and splits rows that are
 * too wide; any other goes through createLines(), which wraps a line and halves it while it is too
 * high. In both ways each piece of a split step begins with the step number again, so it can be
 * read alone.
 */
#include "module_diagram/report/valuerows.h"

#include "module_diagram/diagrams/painting.h"

#include <algorithm>
#include <numeric>

using zeb::diagram::diagrams::DiagramValue;
using zeb::diagram::diagrams::toTextColor;
using zeb::util::ZPointer;

namespace zeb::diagram::report {

namespace {

constexpr float CellGap = 1;

using Rows = std::vector<ValueRows::Row>;

ZPointer<ElementText> createCell(const QString& text, const QString& style = {})
{
    const ZPointer<ElementText> cell = new ElementText;
    cell->setStyle(style);
    cell->setText(text);
    cell->useExplicitSize(true);
    return cell;
}

Rows createCells(const DiagramExcerpt& excerpt)
{
    Rows rows;
    int step = excerpt.firstStep;
    for (const auto& values : excerpt.values) {
        ValueRows::Row& row = rows.emplace_back();
        row.push_back(createCell(QString::number(step++)));
        for (const DiagramValue& value : values)
            row.push_back(
                createCell(QString::number(value.value), QString("color:%1;").arg(toTextColor(value.color).name())));
    }
    return rows;
}

/// Into rows of at most so many values, each of which begins with a copy of the first cell.
Rows splitRows(const Rows& rows, std::size_t valuesPerRow)
{
    Rows pieces;
    for (const ValueRows::Row& row : rows) {
        for (std::size_t first = 1; first < row.size(); first += valuesPerRow) {
            ValueRows::Row& piece = pieces.emplace_back();
            // The first piece takes the step cell itself, the others a clone, so that each piece
            // has a cell of its own to be placed.
            piece.push_back(first == 1 ? row[0] : row[0]->clone());
            piece.insert(piece.end(), row.begin() + first, row.begin() + std::min(first + valuesPerRow, row.size()));
        }
    }
    return pieces;
}

Rows createTable(const DiagramExcerpt& excerpt, float room)
{
    const Rows rows = createCells(excerpt);
    std::vector<float> columns;
    for (const ValueRows::Row& row : rows)
        widenColumns(columns, row, CellGap);
    // Every column includes a gap, but nothing stands behind the last one, so its gap may reach
    // past the room.
    room += CellGap;
    if (std::accumulate(columns.begin(), columns.end(), 0.f) <= room)
        return rows;
    const float widest = *std::max_element(columns.begin() + 1, columns.end());
    // All pieces share the width of the widest value column. With a room of 101 including the gap,
    // 11 for the step and 30 for the widest value, (101 - 11) / 30 gives 3 values. The lower limit
    // of 1 keeps splitRows() from advancing by 0 without end.
    return splitRows(rows, std::max(1, int((room - columns[0]) / widest)));
}

/// A line that is too wide wraps. When it is then too high, its halves go on separate lines.
void addLines(Rows& rows, int step, const QStringList& values, const QSizeF& room)
{
    const ZPointer<ElementText> line = new ElementText;
    line->setText(QString::number(step) + " : " + values.join(", "));
    if (line->getWidth() > room.width())
        line->setWidth(room.width());
    if (line->getHeight() <= room.height() || values.size() < 2) {
        rows.push_back({line});
        return;
    }
    const int half = values.size() / 2;
    // Five values split into two and three; the recursion ends at the latest with a single value.
    addLines(rows, step, values.mid(0, half), room);
    addLines(rows, step, values.mid(half), room);
}

Rows createLines(const DiagramExcerpt& excerpt, const QSizeF& room)
{
    Rows rows;
    int step = excerpt.firstStep;
    for (const auto& values : excerpt.values) {
        QStringList texts;
        for (const DiagramValue& value : values)
            texts
                << QString("<span style=\"color:%1;\">%2</span>").arg(toTextColor(value.color).name()).arg(value.value);
        // A step without values still gets a line, with 0 as its text.
        addLines(rows, step++, texts.isEmpty() ? QStringList("0") : texts, room);
    }
    return rows;
}

} // namespace

ValueRows::ValueRows(const DiagramExcerpt& excerpt, const QSizeF& room)
    : rows(excerpt.isUniform() ? createTable(excerpt, room.width()) : createLines(excerpt, room))
    , gap(excerpt.isUniform() ? CellGap : 0)
{
}

void widenColumns(std::vector<float>& columns, const ValueRows::Row& row, float gap)
{
    columns.resize(std::max(columns.size(), row.size()));
    for (std::size_t i = 0; i < row.size(); ++i)
        columns[i] = std::max(columns[i], row[i]->getWidth() + gap);
}

} // namespace zeb::diagram::report
