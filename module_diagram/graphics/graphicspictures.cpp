/*
 * Paints images and drawings so that a view need not wait for long ones. GraphicsImage holds a
 * reduced copy between paints and makes it anew only when the source, the size or the selection
 * calls for it. GraphicsSvg goes through stages from paint to paint: it starts a reading, shows a
 * note until that is done, asks once whether the page has layers left, and paints the picture or a
 * refusal. A new drawing starts the stages again; the layers taken go back to the page then, or
 * with the item.
 */
#include "module_diagram/graphics/graphicspictures.h"

#include "module_diagram/graphics/graphicspage.h"
#include "module_diagram/report/content/safesvg.h"
#include "module_diagram/report/elements/elementsvgdiagram.h"

#include <QGraphicsScene>
#include <QPainter>
#include <QTimer>

#include <algorithm>
#include <cmath>

namespace zeb::diagram::report::graphics {

namespace {

constexpr int LookAgainMs = 50;
constexpr double UsualLayers = 1000;
/// In millimetres.
constexpr int NoteHeight = 4;

} // namespace

void GraphicsImage::paintContent(QPainter* painter)
{
    QImage image = getElement()->getImage();
    if (image.isNull()) {
        m_Reduced = QImage();
        return;
    }
    if (getDisplayMode() != DisplayMode::Print) {
        image = reduce(image, painter->device()->logicalDpiX());
        // On its way to less than half, a painter would skip pixels.
        const QSize shown = painter->deviceTransform().mapRect(getContentRect()).size().toSize();
        // With a copy 800 pixels wide and 300 shown, 800 exceeds 600, so it is first smoothed down
        // to 300. This second copy is not kept.
        if (!shown.isEmpty() && image.width() > 2 * shown.width())
            image = image.scaled(shown, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    painter->drawImage(getContentRect(), image);
}

QImage GraphicsImage::reduce(const QImage& image, int dpi)
{
    // Twice the device's pixels, but at least one and no more than the image has: 50 mm at 96 dpi
    // are 189 pixels, so 378.
    const auto toPixels = [dpi](qreal millimetres, qreal most) {
        return int(std::clamp(2 * std::round(millimetres * dpi / 25.4f), 1.0, most));
    };
    const QRectF content = getContentRect();
    const QSize size(toPixels(content.width(), image.width()), toPixels(content.height(), image.height()));
    const bool isOutdated = image.cacheKey() != m_SourceKey || size != m_Reduced.size();
    // A rough copy is replaced at the first paint after the selection ends, even if nothing else
    // has changed.
    if (isOutdated || (m_IsRough && !isSelected())) {
        // The mouse may be changing the size of a selected one. Others must not lose their thin lines.
        m_IsRough = isSelected();
        m_Reduced =
            image.scaled(size, Qt::IgnoreAspectRatio, m_IsRough ? Qt::FastTransformation : Qt::SmoothTransformation);
        m_SourceKey = image.cacheKey();
    }
    return m_Reduced;
}

GraphicsSvg::~GraphicsSvg()
{
    // The parent is still known here, as QGraphicsItem's destructor runs later.
    returnLayers();
}

void GraphicsSvg::paintContent(QPainter* painter)
{
    if (!getElement()->getDrawing() || getContentRect().isEmpty())
        return;
    if (m_Read != getElement()->getDrawing())
        startReading();
    // An undecided optional is not equal to false and goes on. This test must come before the next
    // one, since a refusal has left m_Reading null.
    if (m_IsAffordable == false)
        return paintRefusal(painter);
    if (!m_Reading->isDone) {
        paintNote(painter, QObject::tr("The drawing is being read ..."));
        // The item may be gone by then, so the call holds only the scene and the place; with the
        // scene as context, it is dropped if the scene goes first.
        QTimer::singleShot(LookAgainMs, scene(),
                           [scene = scene(), seen = sceneBoundingRect()] { scene->update(seen); });
        return;
    }
    const Drawing::Picture& picture = m_Reading->picture;
    if (!picture)
        return;
    if (isAffordable(picture->getLayers()))
        return picture->paint(*painter, getContentRect());
    // Nobody will see it, and it takes far more memory than its data.
    m_Reading.reset();
    paintRefusal(painter);
}

void GraphicsSvg::paintRefusal(QPainter* painter) const
{
    paintNote(painter, QObject::tr("This drawing would take too long to show"));
}

Drawing::Use GraphicsSvg::getUse() const
{
    const DisplayMode mode = getDisplayMode();
    return mode == DisplayMode::Print ? Drawing::Paper : mode == DisplayMode::Picture ? Drawing::File : Drawing::View;
}

void GraphicsSvg::startReading()
{
    returnLayers();
    m_Read = getElement()->getDrawing();
    auto* const page = dynamic_cast<GraphicsPage*>(parentItem());
    const bool isAtOnce = getUse() != Drawing::View || (page && page->takeReading(getSvgLength(m_Read->getData())));
    m_Reading = m_Read->startReading(getUse(), isAtOnce);
}

bool GraphicsSvg::isAffordable(double layers)
{
    if (!m_IsAffordable) {
        // Any page has room for a drawing that has no more than the usual ones.
        const double unusual = std::max(layers - UsualLayers, 0.0);
        auto* const page = dynamic_cast<GraphicsPage*>(parentItem());
        m_IsAffordable = !page || page->takeLayers(unusual);
        // Of 1,500 layers 500 are taken, of 800 none. A refusal takes none either, so
        // returnLayers() gives back just what was had.
        m_TakenLayers = page && *m_IsAffordable ? unusual : 0;
    }
    return *m_IsAffordable;
}

void GraphicsSvg::returnLayers()
{
    // A page that goes is no page any more.
    if (auto* const page = dynamic_cast<GraphicsPage*>(parentItem()))
        page->returnLayers(m_TakenLayers);
    m_TakenLayers = 0;
    m_IsAffordable.reset();
}

void GraphicsSvg::paintNote(QPainter* painter, const QString& text) const
{
    QFont font("Arial");
    font.setPixelSize(NoteHeight);
    painter->setFont(font);
    painter->setPen(Qt::darkGray);
    painter->drawText(getContentRect(), Qt::AlignLeft | Qt::AlignTop, text);
}

void GraphicsSvgDiagram::mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event)
{
    auto* const element = static_cast<ElementSvgDiagram*>(getElement());
    const auto* const page = dynamic_cast<const GraphicsPage*>(parentItem());
    if (page && getDisplayMode() == DisplayMode::Edit && element->getDiagram()) {
        // What is left from the element's position to the end of the content: (50, 80) to (200,
        // 280) gives 150 by 200.
        const QPointF room = page->getPage()->getContentRect().bottomRight() - element->getPosition();
        element->editDiagram({room.x(), room.y()});
    } else {
        GraphicsSvg::mouseDoubleClickEvent(event);
    }
}

} // namespace zeb::diagram::report::graphics
