/*
 * Shows the pages of a scene and lets the user zoom and scroll them by wheel, drag and tool. The
 * first page is fitted once, shortly after the view is first shown. Pages are opened on demand:
 * each paint opens at most one that is in sight and large enough, and asks for another paint if
 * more are waiting. Double clicks go to the scene's items directly, so that they arrive even while
 * the view is not interactive.
 */
#include "module_diagram/gui/viewer/sceneview.h"

#include "kernel/log/warn.h"

#include <QGraphicsSceneMouseEvent>
#include <QMouseEvent>
#include <QPointer>
#include <QScrollBar>
#include <QTimer>

#include <cmath>

namespace zeb::diagram::report::gui {

using namespace graphics;
using zeb::log::warn;

namespace {

// The angle that Qt reports for one step of a common wheel.
constexpr float Notch = 120;
constexpr double ZoomPerNotch = 1.125;
// Dragging by 80 pixels thus zooms as much as one notch.
constexpr float WheelUnitsPerPixel = 1.5;
// In units of the scene, so on screen it grows with the zoom.
constexpr qreal FitMargin = 10;
constexpr int FirstZoomDelayMs = 100;
/// Nobody makes out anything on a page that is lower.
constexpr qreal LeastPagePixels = 25;
/// From so many times the proportions of the view on, a page is a strip.
constexpr qreal StripProportion = 2;

// A positive distance moves the content right or down, as if pulled along; the bar itself stops at
// its ends.
void scrollBack(QScrollBar* bar, int pixels)
{
    bar->setValue(bar->value() - pixels);
}

} // namespace

SceneView::SceneView(GraphicsScene* scene, QWidget* parent)
    : QGraphicsView(scene, parent)
    , mp_Scene(scene)
{
    setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
}

void SceneView::zoomBy(float delta)
{
    // A power makes steps add up and cancel out: 120 gives 1.125, 240 about 1.27, and -120 the
    // inverse of 1.125.
    const double factor = std::pow(ZoomPerNotch, double(delta) / Notch);
    scale(factor, factor);
}

GraphicsPage* SceneView::getPageItem() const
{
    // Items come topmost first, so the last one is the page beneath its elements. Between pages
    // the list is empty, and the last page of the scene is taken. Callers must expect null, as
    // there may be no page.
    const QList<QGraphicsItem*> centred = items(width() / 2, height() / 2);
    if (centred.isEmpty())
        return mp_Scene->getPageItems().empty() ? nullptr : mp_Scene->getPageItems().back();
    auto* const page = dynamic_cast<GraphicsPage*>(centred.last());
    if (!page)
        warn("Centered item is not the page.");
    return page;
}

void SceneView::zoomIn()
{
    zoomBy(Notch);
}

void SceneView::zoomOut()
{
    zoomBy(-Notch);
}

void SceneView::zoomToWidth()
{
    fitPage(getPageItem(), Qt::KeepAspectRatioByExpanding);
}

void SceneView::zoomToPage()
{
    fitPage(getPageItem(), Qt::KeepAspectRatio);
}

// KeepAspectRatio takes the smaller of the two scales, so the whole page is seen.
// KeepAspectRatioByExpanding takes the larger, which fills the view and leaves the rest to
// scrolling. A null page changes nothing.
void SceneView::fitPage(const GraphicsPage* page, Qt::AspectRatioMode mode)
{
    if (page)
        fitInView(page->sceneBoundingRect().adjusted(-FitMargin, -FitMargin, FitMargin, FitMargin), mode);
}

void SceneView::openPage(const GraphicsPage* page)
{
    if (!page)
        return;
    const QSizeF size = page->sceneBoundingRect().size();
    // Compares the proportions by products, so no height can divide by zero. In a view of 800 x
    // 600, a page of 3000 x 1000 is a strip (1800000 > 1600000), one of 2000 x 1000 is not. A
    // strip is fitted by its height.
    const bool isStrip = size.width() * height() > StripProportion * size.height() * width();
    fitPage(page, isStrip ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio);
    // Fitting centres the page, but a strip is read from its left end.
    if (isStrip)
        horizontalScrollBar()->setValue(horizontalScrollBar()->minimum());
}

/// The view gets its size only after it was shown, and may be hidden again by then.
void SceneView::showEvent(QShowEvent* event)
{
    QGraphicsView::showEvent(event);
    if (!m_IsFitted)
        QTimer::singleShot(FirstZoomDelayMs, this, &SceneView::showFirstPage);
}

// The order of the tests matters: while hidden, the flag stays unset, so the next show tries
// again. Once it is set, further timers and later shows leave the user's zoom alone.
void SceneView::showFirstPage()
{
    // Qt begins in the middle of all pages.
    if (isVisible() && !std::exchange(m_IsFitted, true) && !mp_Scene->getPageItems().empty())
        openPage(mp_Scene->getPageItems().front());
}

void SceneView::paintEvent(QPaintEvent* event)
{
    // Comes before the painting, so that this paint can already draw the opened page.
    openNextPage();
    QGraphicsView::paintEvent(event);
}

/// One at a time, so that the first one stands at once however many are in view.
void SceneView::openNextPage()
{
    const QRectF seen = mapToScene(viewport()->rect()).boundingRect();
    bool isOneOpened = false;
    for (GraphicsPage* const page : mp_Scene->getPageItems()) {
        const QRectF box = page->sceneBoundingRect();
        // m22 is the vertical scale: a page 800 high is 24 pixels at a zoom of 0.03 and stays
        // closed, but opens at 0.05.
        if (page->isOpen() || !box.intersects(seen) || box.height() * transform().m22() < LeastPagePixels)
            continue;
        // The update brings another paint, which opens this page; the chain ends when none is
        // waiting.
        if (isOneOpened)
            return viewport()->update(mapFromScene(box).boundingRect());
        mp_Scene->openPage(page, seen);
        isOneOpened = true;
    }
}

void SceneView::mousePressEvent(QMouseEvent* event)
{
    QGraphicsView::mousePressEvent(event);
    // The comparison is with exactly one button held. A null m_LastMousePos means that no drag is
    // going on.
    if (event->buttons() == Qt::MiddleButton) {
        m_LastMousePos = event->pos();
        setCursor(Qt::SizeVerCursor);
        event->accept();
    } else if (event->buttons() == Qt::LeftButton) {
        m_LastMousePos = event->pos();
        setCursor(Qt::SizeAllCursor);
    } else if (!m_LastMousePos.isNull()) {
        // A second button ends the drag.
        m_LastMousePos = QPoint();
        unsetCursor();
    }
}

void SceneView::mouseMoveEvent(QMouseEvent* event)
{
    QGraphicsView::mouseMoveEvent(event);
    if (m_LastMousePos.isNull())
        return;
    const QPoint moved = event->pos() - m_LastMousePos;
    if (event->buttons() == Qt::MiddleButton) {
        m_LastMousePos = event->pos();
        // Dragging upwards gives a negative distance, and so zooms in.
        zoomBy(-moved.y() * WheelUnitsPerPixel);
    } else if (event->buttons() == Qt::LeftButton) {
        m_LastMousePos = event->pos();
        scrollBack(horizontalScrollBar(), moved.x());
        scrollBack(verticalScrollBar(), moved.y());
    }
}

void SceneView::mouseReleaseEvent(QMouseEvent* event)
{
    QGraphicsView::mouseReleaseEvent(event);
    if (m_LastMousePos.isNull())
        return;
    unsetCursor();
    m_LastMousePos = QPoint();
}

void SceneView::mouseDoubleClickEvent(QMouseEvent* event)
{
    // The item's handler may delete this view, so the base class is called only if it still
    // exists.
    const QPointer<SceneView> self(this);
    QGraphicsItem* const item = mp_Scene->itemAt(mapToScene(event->pos()), transform());
    // The cast is to this module's GraphicsItem, not to QGraphicsItem; it also fails when there is
    // no item.
    if (dynamic_cast<GraphicsItem*>(item) && sendDoubleClick(item, event))
        event->accept();
    else if (self)
        QGraphicsView::mouseDoubleClickEvent(event);
}

bool SceneView::sendDoubleClick(QGraphicsItem* item, const QMouseEvent* event)
{
    const QPointF position = mapToScene(event->pos());
    QGraphicsSceneMouseEvent click(QEvent::GraphicsSceneMouseDoubleClick);
    click.setButton(event->button());
    click.setButtonDownScenePos(event->button(), position);
    click.setButtons(event->buttons());
    click.setModifiers(event->modifiers());
    click.setScenePos(position);
    click.setScreenPos(event->pos());
    click.setPos(item->mapFromScene(position));
    mp_Scene->sendEvent(item, &click);
    // Events start out accepted, so the click counts as used unless it was ignored. Only the local
    // event is touched here, since the view may be gone.
    return click.isAccepted();
}

void SceneView::wheelEvent(QWheelEvent* event)
{
    // A wheel that tilts, and a touch pad, also tell a sideways delta.
    const QPoint delta = event->angleDelta();
    if (event->modifiers() & Qt::ControlModifier) {
        zoomBy(delta.y());
    } else if (event->modifiers() & Qt::ShiftModifier) {
        // The sum serves whichever axis the turn is reported on.
        scrollBack(horizontalScrollBar(), delta.x() + delta.y());
    } else {
        scrollBack(horizontalScrollBar(), delta.x());
        scrollBack(verticalScrollBar(), delta.y());
    }
    // Keeps the wheel from also moving a widget around the view.
    event->accept();
}

} // namespace zeb::diagram::report::gui
