#pragma once

#include "module_diagram/report/diagramexcerpt.h"
#include "module_diagram/report/elements/elementtext.h"

namespace zeb::diagram::report {

/// The values of an excerpt as texts without a place, in rows that begin with their step. When all steps have as many
/// values, they are the cells of a table, and else each row is one line of text.
struct ValueRows
{
    using Row = std::vector<zeb::util::ZPointer<ElementText>>;

    /// A row that would be larger than the room is split.
    ValueRows(const DiagramExcerpt& excerpt, const QSizeF& room);

    std::vector<Row> rows;
    /// Behind each text of a row.
    float gap;
};

/// Makes each column wide enough for the row and the gap behind each text.
void widenColumns(std::vector<float>& columns, const ValueRows::Row& row, float gap);

} // namespace zeb::diagram::report
