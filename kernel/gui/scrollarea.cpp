/*
 * Builds scroll areas that look like a part of the window around them. layOutContents() gives an
 * area its inner widget and layout, both for a panel that its caller fills and for ScrollArea,
 * which stacks its widgets above a stretch.
 */
#include "kernel/gui/scrollarea.h"

#include <QGuiApplication>
#include <QScreen>
#include <QScrollBar>
#include <QVBoxLayout>

namespace zeb::gui {

QVBoxLayout* layOutContents(QScrollArea& area)
{
    area.setFrameShape(QFrame::NoFrame);
    area.setFocusPolicy(Qt::NoFocus);
    area.setWidgetResizable(true);
    area.setWidget(new QWidget);
    return new QVBoxLayout(area.widget());
}

QVBoxLayout* createScrollingLayout(QWidget* panel)
{
    auto* const area = new QScrollArea;
    auto* const frame = new QVBoxLayout(panel);
    frame->setContentsMargins(0, 0, 0, 0);
    frame->addWidget(area);
    return layOutContents(*area);
}

ScrollArea::ScrollArea(QWidget* parent)
    : QScrollArea(parent)
    , mp_Layout(layOutContents(*this))
{
    mp_Layout->setContentsMargins(0, 0, 0, 0);
    mp_Layout->addStretch();
    // The area shows what it lies on.
    widget()->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

void ScrollArea::append(QWidget* widget)
{
    // The stretch from the constructor stays last: with two widgets in place count() is 3, and the
    // third goes in at index 2.
    mp_Layout->insertWidget(mp_Layout->count() - 1, widget);
    if (!focusProxy())
        setFocusProxy(widget);
}

/// The whole content, as long as it fits on half of the screen.
QSize ScrollArea::sizeHint() const
{
    // The horizontal bar is off, so the width must leave room for the vertical one beside the
    // content.
    const QSize content = widget()->sizeHint() + QSize(verticalScrollBar()->sizeHint().width(), 0);
    return content.boundedTo(QGuiApplication::primaryScreen()->availableSize() / 2);
}

} // namespace zeb::gui
