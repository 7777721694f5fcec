#include "kernel/gui/scrollarea.h"

#include <QGuiApplication>
#include <QScreen>
#include <QScrollBar>
#include <QVBoxLayout>

namespace zeb::gui {

ScrollArea::ScrollArea(QWidget* parent)
    : QScrollArea(parent)
{
    auto* const content = new QWidget;
    mp_Layout = new QVBoxLayout(content);
    mp_Layout->setContentsMargins(0, 0, 0, 0);
    mp_Layout->addStretch();
    setWidget(content);
    // The area shows what it lies on.
    content->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    setWidgetResizable(true);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

void ScrollArea::append(QWidget* widget)
{
    mp_Layout->insertWidget(mp_Layout->count() - 1, widget);
    if (!focusProxy())
        setFocusProxy(widget);
}

/// The whole content, as long as it fits on half of the screen.
QSize ScrollArea::sizeHint() const
{
    const QSize content = widget()->sizeHint() + QSize(verticalScrollBar()->sizeHint().width(), 0);
    return content.boundedTo(QGuiApplication::primaryScreen()->availableSize() / 2);
}

} // namespace zeb::gui
