/*
 * Lists the colours and texts of a diagram in columns at its right side. calculatePaintBaseValues
 * collects the entries and measures the widest text; the margins and the painting use both, so it
 * has to run before them. Rows are counted from the top, and the number that fits the height
 * decides how many columns are needed.
 */
#include "module_diagram/diagrams/decorators/diagramlegend.h"

#include "module_diagram/diagrams/painting.h"

#include <set>

using zeb::diagram::model::DiagramModel;

namespace zeb::diagram::diagrams {

namespace {

/// Before a column, and above a row.
constexpr int Gap = 5;
constexpr int BoxWidth = 40;
constexpr int BoxHeight = 20;
constexpr int RowHeight = Gap + BoxHeight;
constexpr int TextGap = 2;
constexpr int RightGap = 10;

} // namespace

DiagramLegend::DiagramLegend(Diagram* inner)
    : DiagramDecorator(inner, "Legend options")
{
    addColorParameter(m_TextColor, "Legend text color", QObject::tr("The text color of the diagram legend"));
}

// Rebuilds the list in the order in which the pairs first turn up: one candidate for each model
// where sums are shown, otherwise one for each value in the range.
void DiagramLegend::collectEntries()
{
    m_Entries.clear();
    std::set<std::pair<QRgb, QString>> known;
    const std::vector<DiagramModel*> models = m_Model->getPlainModels();
    const auto add = [&](const DiagramModel& model, int step, int subStep) {
        const auto texts = model.getModelInfoText();
        // Only with several plain models does a text need the model's name to tell entries apart.
        const QString owner = models.size() > 1 && texts ? texts->getModelName() : QString();
        const Entry entry{model.getColor(step, subStep).color(), joinNames(owner, model.getText(step, subStep))};
        // QColor::rgb leaves out alpha, so colours that differ only in opacity share an entry if
        // their texts are equal.
        if (known.emplace(entry.color.rgb(), entry.text).second)
            m_Entries.push_back(entry);
    };
    if (getValueMode() == LINE_SUMS || getValueMode() == TOTAL_SUM) {
        // The curve of a model without values has a name only where that is not a group's.
        for (const DiagramModel* model : models)
            if (const int step = model->findFirstFilledStep();
                model->getMaxBaseValue() > 0 || !model->getText(step, 0).isEmpty())
                add(*model, step, 0);
        return;
    }
    // Fitting planes need no time steps.
    const int endStep = std::max(getEndStep(), getFirstStep() + int(isSingleStep()));
    // A single-step diagram looks at one step even if its range is empty, since the end is then at
    // least the first step plus 1.
    for (int step = getFirstStep(); step < endStep; ++step)
        for (const DiagramModel* model : models)
            for (int i = 0, count = model->getValueCountForStep(step); i < count; ++i)
                add(*model, step, i);
}

void DiagramLegend::calculatePaintBaseValues()
{
    DiagramDecorator::calculatePaintBaseValues();
    // Comes after the base call and before the measuring, which goes through the new entries.
    collectEntries();
    const QFontMetrics metrics(getFont());
    m_TextWidth = 0;
    for (const Entry& entry : m_Entries)
        m_TextWidth = std::max(m_TextWidth, metrics.horizontalAdvance(entry.text));
}

/// Beside a diagram that is lower than that, there is still one row.
int DiagramLegend::getHeight() const
{
    return std::max(mp_Inner->getSize().height(), m_Entries.empty() ? 0 : RowHeight);
}

int DiagramLegend::getRowsPerColumn() const
{
    // A height of 110 holds 110 / 25 = 4 rows. The lower limit of 1 keeps the divisions by this
    // number valid.
    return std::max(getHeight() / RowHeight, 1);
}

double DiagramLegend::getColumnWidth() const
{
    return Gap + BoxWidth + TextGap + m_TextWidth;
}

double DiagramLegend::getRightMargin() const
{
    // Divided as double, so that a started column counts in full: 9 entries in 4 rows make 3
    // columns, not 2.
    const double columns = std::ceil(double(m_Entries.size()) / getRowsPerColumn());
    return mp_Inner->getRightMargin() + columns * getColumnWidth() + RightGap;
}

double DiagramLegend::getTopMargin() const
{
    // Adds something only if the inner diagram is lower than one row: 15 pixels high, it gets 25 -
    // 15 = 10 more.
    return mp_Inner->getTopMargin() + (getHeight() - mp_Inner->getSize().height());
}

void DiagramLegend::doThePainting(QPainter* painter)
{
    mp_Inner->doThePainting(painter);
    const QFontMetrics metrics = painter->fontMetrics();
    const int rows = getRowsPerColumn();
    for (int i = 0; i < int(m_Entries.size()); ++i) {
        // With 4 rows, entry 5 falls into column 5 / 4 = 1 and row 5 % 4 = 1. At a height of 110
        // its box starts at y = 110 - 2 * 25 = 60, counted upwards. The integer division has to
        // come before the multiplication by the width.
        QRectF box(mp_Inner->getSize().width() + Gap + i / rows * getColumnWidth(),
                   getHeight() - (i % rows + 1) * RowHeight, BoxWidth, BoxHeight);
        box.moveTopLeft(liftOffEdge(box.topLeft()));
        painter->drawRect(box);
        painter->fillRect(box, m_Entries[i].color);
        const PainterScope scope(painter, m_TextColor);
        drawUprightText(painter, {box.right() + TextGap, box.y() - Gap + metrics.height()}, m_Entries[i].text);
    }
}

} // namespace zeb::diagram::diagrams
