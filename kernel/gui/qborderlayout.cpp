/*
 * Puts one widget at the top and one at the bottom, each at its own height over the full width,
 * and one into the space between. The map holds at most one item per position, and an index counts
 * the occupied places in the order of their keys: north, south, center. The layout owns its items,
 * though not the widgets in them, until takeAt() hands one to the caller. Hidden items take
 * neither room nor gap.
 */
#include "kernel/gui/qborderlayout.h"

#include <QWidget>

#include <algorithm>
#include <iterator>

namespace zeb::gui {

QBorderLayout::QBorderLayout(QWidget* parent, int margin, int spacing)
    : QLayout(parent)
{
    setContentsMargins(margin, margin, margin, margin);
    setSpacing(spacing);
}

QBorderLayout::~QBorderLayout()
{
    for (const auto& item : m_Items)
        delete item.second;
}

/// A widget that had the place before leaves the layout.
void QBorderLayout::addWidget(QWidget* widget, Position position)
{
    // Comes first, because it also takes the widget out of a layout it is already in, which may be
    // this one.
    addChildWidget(widget);
    QLayoutItem*& place = m_Items[position];
    delete place;
    place = new QWidgetItem(widget);
    invalidate();
}

void QBorderLayout::addItem(QLayoutItem* item)
{
    // An item added through the general interface names no position, so it takes the center and
    // replaces what was there.
    QLayoutItem*& place = m_Items[Center];
    delete place;
    place = item;
}

int QBorderLayout::count() const
{
    return static_cast<int>(m_Items.size());
}

QLayoutItem* QBorderLayout::itemAt(int index) const
{
    return index >= 0 && index < count() ? std::next(m_Items.begin(), index)->second : nullptr;
}

QLayoutItem* QBorderLayout::takeAt(int index)
{
    QLayoutItem* const item = itemAt(index);
    if (item)
        m_Items.erase(std::next(m_Items.begin(), index));
    return item;
}

QSize QBorderLayout::minimumSize() const
{
    return stack(&QLayoutItem::minimumSize);
}

QSize QBorderLayout::sizeHint() const
{
    return stack(&QLayoutItem::sizeHint);
}

void QBorderLayout::setGeometry(const QRect& rect)
{
    QLayout::setGeometry(rect);
    QRect rest = rect.marginsRemoved(contentsMargins());
    // spacing() may be negative when neither the layout nor the style sets one; that counts as no
    // gap.
    const int gap = std::max(0, spacing());
    if (QLayoutItem* const north = getVisible(North)) {
        const int height = getHeight(north, rest.width());
        north->setGeometry({rest.topLeft(), QSize(rest.width(), height)});
        rest.setTop(rest.top() + height + gap);
    }
    if (QLayoutItem* const south = getVisible(South)) {
        const int height = getHeight(south, rest.width());
        // bottom() is the last row inside a QRect, hence the 1. In rows 0 to 99 a height of 20
        // starts at 80, and with a gap of 6 the center ends at row 73.
        south->setGeometry({rest.left(), rest.bottom() + 1 - height, rest.width(), height});
        rest.setBottom(rest.bottom() - height - gap);
    }
    if (QLayoutItem* const center = getVisible(Center))
        center->setGeometry(rest);
}

QLayoutItem* QBorderLayout::getVisible(Position position) const
{
    const auto item = m_Items.find(position);
    return item == m_Items.end() || item->second->isEmpty() ? nullptr : item->second;
}

int QBorderLayout::getHeight(const QLayoutItem* item, int width)
{
    return item->hasHeightForWidth() ? item->heightForWidth(width) : item->sizeHint().height();
}

QSize QBorderLayout::stack(QSize (QLayoutItem::*getSize)() const) const
{
    QSize size;
    int gap = 0;
    for (const Position position : {North, Center, South}) {
        const QLayoutItem* const item = getVisible(position);
        if (!item)
            continue;
        const QSize needed = (item->*getSize)();
        size = {std::max(size.width(), needed.width()), size.height() + gap + needed.height()};
        gap = std::max(0, spacing());
    }
    const QMargins margins = contentsMargins();
    return size + QSize(margins.left() + margins.right(), margins.top() + margins.bottom());
}

} // namespace zeb::gui
