/*
 * Keeps one child item for each shown element of a page, and paints the sheet that lies under
 * them. Opening, an event of the page, a new mode and new debug flags all lead to
 * updateElementItems(), which matches the children with the model and does nothing while the page
 * is closed. Qt paints a parent before its children, so paint() first refills the reading budget
 * that they draw on through takeReading(). The budget of layers is not refilled there: a share
 * that was taken stays taken until it is given back.
 */
#include "module_diagram/graphics/graphicspage.h"

#include "kernel/main/event/listen.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/report/elements/elementgroup.h"

#include <QPainter>
#include <QStyleOptionGraphicsItem>

#include <algorithm>
#include <cmath>
#include <utility>

namespace zeb::diagram::report::graphics {

namespace {

constexpr qreal PageZ = 10;
constexpr qreal GridStep = 10;
constexpr qreal LeastGridPixels = 3;
/// A dash and its gap together.
constexpr qreal DashPeriod = 6;
/// To read so much takes no longer than to paint the page around it.
constexpr qint64 BytesReadAtOnce = 1 << 18;

// Rounds towards minus infinity, also below zero: with a step of 10, 27 gives 20 and -3 gives -10.
qreal roundDown(qreal value, qreal step)
{
    return std::floor(value / step) * step;
}

} // namespace

GraphicsPage::GraphicsPage(const zeb::util::ZPointer<Page>& page, DisplayMode mode)
    : m_Page(page)
{
    // Without this flag exposedRect would be the whole item, and each repaint would draw the full
    // grid.
    setFlag(ItemUsesExtendedStyleOption);
    setZValue(PageZ);
    GraphicsItem::setDisplayMode(mode);
    onPageChanged(nullptr);
    zeb::main::listen(this, zeb::events::PAGE_CHANGED, &GraphicsPage::onPageChanged, page.get());
}

GraphicsPage::~GraphicsPage()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

// Depth first, a group before its members: A, G(B, C), D comes out as A, G, B, C, D. Outside the
// edit mode a hidden group takes its members with it, even visible ones.
void GraphicsPage::collectShown(const ElementList& elements, std::vector<Element*>& shown) const
{
    for (const auto& element : elements) {
        if (!element->isVisible() && getDisplayMode() != DisplayMode::Edit)
            continue;
        shown.push_back(element.get());
        if (element->isGroup())
            collectShown(static_cast<const ElementGroup&>(*element).getElements(), shown);
    }
}

void GraphicsPage::open()
{
    if (!std::exchange(m_IsOpen, true))
        updateElementItems();
}

void GraphicsPage::close()
{
    qDeleteAll(getElementItems());
    m_IsOpen = false;
}

void GraphicsPage::updateElementItems()
{
    if (!m_IsOpen)
        return;
    QMultiHash<const Element*, GraphicsElement*> unused;
    for (GraphicsElement* const item : getElementItems())
        unused.insert(item->getElement(), item);

    std::vector<Element*> shown;
    collectShown(m_Page->getElements(), shown);
    qreal z = GraphicsElement::LowestZ;
    for (Element* const element : shown) {
        GraphicsElement* item = unused.take(element);
        if (!item)
            item = element->createGraphics();
        if (!item)
            continue;
        item->setDisplayMode(getDisplayMode());
        item->setDebugFlags(getDebugFlags());
        item->setZValue(z++);
        item->setParentItem(this);
    }
    qDeleteAll(unused);
}

bool GraphicsPage::takeLayers(double layers)
{
    if (layers > m_LayersLeft)
        return false;
    m_LayersLeft -= layers;
    return true;
}

bool GraphicsPage::takeReading(qint64 bytes)
{
    // Of the 262,144 bytes, a drawing of 200,000 leaves 62,144; then one of 100,000 is refused,
    // but one of 60,000 still passes.
    if (bytes > m_BytesLeft)
        return false;
    m_BytesLeft -= bytes;
    return true;
}

void GraphicsPage::setDisplayMode(DisplayMode mode)
{
    GraphicsItem::setDisplayMode(mode);
    updateElementItems();
}

void GraphicsPage::setDebugFlags(int flags)
{
    GraphicsItem::setDebugFlags(flags);
    updateElementItems();
}

void GraphicsPage::onPageChanged(const zeb::main::Event*)
{
    // pos() keeps the place that the scene gave the sheet; only the size comes from the page.
    setRect(QRectF(pos(), m_Page->getPageSize()));
    updateElementItems();
    update();
}

void GraphicsPage::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget*)
{
    m_BytesLeft = BytesReadAtOnce;
    if (getDisplayMode() == DisplayMode::Print) {
        drawBackgroundImage(painter);
        return;
    }
    painter->save();
    painter->setClipRect(boundingRect(), Qt::IntersectClip);
    painter->fillRect(boundingRect(), Qt::white);
    drawBackgroundImage(painter);
    if (getDisplayMode() == DisplayMode::Edit)
        drawGrid(painter, option->exposedRect & boundingRect());
    if (getDisplayMode() != DisplayMode::Picture) {
        painter->setPen(QPen(Qt::black, 1));
        painter->setBrush(Qt::NoBrush);
        painter->drawRect(boundingRect());
    }
    if (getDisplayMode() == DisplayMode::Edit)
        drawMargins(painter);
    painter->restore();
}

void GraphicsPage::drawBackgroundImage(QPainter* painter) const
{
    const QImage image = m_Page->getBackgroundImage();
    if (image.isNull())
        return;
    const QSizeF page = m_Page->getPageSize();
    // A narrower image keeps one unit a pixel and stands centred at the top: 100 pixels on a width
    // of 210 begin at 55. Others are scaled to the page's width and centred in height, so a tall
    // one begins at a negative y.
    if (page.width() > image.width()) {
        painter->drawImage(QRectF(QPointF((page.width() - image.width()) / 2, 0), image.size()), image);
        return;
    }
    const qreal height = page.width() * image.height() / image.width();
    painter->drawImage(QRectF(0, (page.height() - height) / 2, page.width(), height), image);
}

void GraphicsPage::drawGrid(QPainter* painter, const QRectF& exposed) const
{
    const qreal pixelsPerUnit = QStyleOptionGraphicsItem::levelOfDetailFromTransform(painter->worldTransform());
    if (GridStep * pixelsPerUnit < LeastGridPixels)
        return;
    // Wherever a piece of a line is exposed, its dashes are those of the whole line.
    const QPointF start(roundDown(exposed.left(), DashPeriod), roundDown(exposed.top(), DashPeriod));
    // A line just past the exposed edge still reaches into it with half its width.
    const QPointF end = exposed.bottomRight() + QPointF(1, 1);
    painter->setPen(QPen(Qt::gray, 1, Qt::DashLine));
    for (qreal x = roundDown(exposed.left(), GridStep); x <= end.x(); x += GridStep)
        painter->drawLine(QLineF(x, start.y(), x, end.y()));
    for (qreal y = roundDown(exposed.top(), GridStep); y <= end.y(); y += GridStep)
        painter->drawLine(QLineF(start.x(), y, end.x(), y));
}

void GraphicsPage::drawMargins(QPainter* painter) const
{
    QPainterPath band;
    band.addRect(boundingRect());
    // The path's default odd-even rule leaves out what both rectangles cover, so only the margins
    // are tinted.
    band.addRect(m_Page->getContentRect() & boundingRect());
    painter->fillPath(band, QColor(180, 180, 180, 180));
}

} // namespace zeb::diagram::report::graphics
