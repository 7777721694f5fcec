/*
 * Arranges items from left to right at their preferred sizes and starts a new row where the next
 * would pass the right edge. One routine, place(), serves both questions: heightForWidth() runs it
 * without moving anything, and setGeometry() runs it to move the items, so the height promised
 * matches the rows made. The layout owns its items until takeAt() hands one over.
 */
#include "kernel/gui/qflowlayout.h"

#include <QStyle>
#include <QWidget>

#include <algorithm>

namespace zeb::gui {

QFlowLayout::QFlowLayout(int margin, int horizontalSpacing, int verticalSpacing)
    : m_HorizontalSpacing(horizontalSpacing)
    , m_VerticalSpacing(verticalSpacing)
{
    if (margin >= 0)
        setContentsMargins(margin, margin, margin, margin);
}

QFlowLayout::~QFlowLayout()
{
    qDeleteAll(m_Items);
}

void QFlowLayout::addItem(QLayoutItem* item)
{
    m_Items.append(item);
}

int QFlowLayout::count() const
{
    return m_Items.size();
}

QLayoutItem* QFlowLayout::itemAt(int index) const
{
    // value() gives null for an index out of range, which is how Qt finds the end of a layout.
    return m_Items.value(index);
}

QLayoutItem* QFlowLayout::takeAt(int index)
{
    return index >= 0 && index < m_Items.size() ? m_Items.takeAt(index) : nullptr;
}

Qt::Orientations QFlowLayout::expandingDirections() const
{
    return {};
}

bool QFlowLayout::hasHeightForWidth() const
{
    return true;
}

int QFlowLayout::heightForWidth(int width) const
{
    return place({0, 0, width, 0}, false);
}

QSize QFlowLayout::minimumSize() const
{
    QSize size;
    // Rows can shrink to a single item, so the widest and the tallest item set the limit, not
    // their sum.
    for (const QLayoutItem* item : m_Items)
        size = size.expandedTo(item->minimumSize());
    const QMargins margins = contentsMargins();
    return size + QSize(margins.left() + margins.right(), margins.top() + margins.bottom());
}

QSize QFlowLayout::sizeHint() const
{
    return minimumSize();
}

void QFlowLayout::setGeometry(const QRect& rect)
{
    QLayout::setGeometry(rect);
    place(rect, true);
}

int QFlowLayout::getSpacing(int wanted, QStyle::PixelMetric metric) const
{
    if (wanted >= 0)
        return wanted;
    const QWidget* const widget = parentWidget();
    // A style may answer with a negative number, which counts as no gap.
    return widget ? std::max(0, widget->style()->pixelMetric(metric, nullptr, widget)) : 0;
}

/// Returns the height that the items need.
int QFlowLayout::place(const QRect& rect, bool apply) const
{
    const int horizontalSpacing = getSpacing(m_HorizontalSpacing, QStyle::PM_LayoutHorizontalSpacing);
    const int verticalSpacing = getSpacing(m_VerticalSpacing, QStyle::PM_LayoutVerticalSpacing);
    const QMargins margins = contentsMargins();
    const QRect area = rect.marginsRemoved(margins);

    int x = area.left();
    int y = area.top();
    int lineHeight = 0;
    for (QLayoutItem* item : m_Items) {
        if (item->isEmpty())
            continue;
        const QSize size = item->sizeHint();
        // The first item of a row stays there even if it is too wide, or it would leave an empty
        // row. With 100 pixels, a gap of 6 and items 40 wide, the third would span 92 to 132 and
        // moves down.
        if (x > area.left() && x + size.width() > area.right() + 1) {
            x = area.left();
            y += lineHeight + verticalSpacing;
            lineHeight = 0;
        }
        if (apply)
            item->setGeometry({{x, y}, size});
        x += size.width() + horizontalSpacing;
        lineHeight = std::max(lineHeight, size.height());
    }
    // Both margins are included: two rows of 20 with a gap of 6 and margins of 5 need 5 + 20 + 6 +
    // 20 + 5 = 56.
    return y + lineHeight - rect.top() + margins.bottom();
}

} // namespace zeb::gui
