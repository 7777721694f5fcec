#include "module_diagram/graphics/graphicspictures.h"

#include "module_diagram/graphics/graphicspage.h"
#include "module_diagram/report/elements/elementsvgdiagram.h"

#include <QPainter>
#include <QSvgRenderer>

#include <algorithm>
#include <cmath>

namespace zeb::diagram::report::graphics {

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
        if (!shown.isEmpty() && image.width() > 2 * shown.width())
            image = image.scaled(shown, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    painter->drawImage(getContentRect(), image);
}

QImage GraphicsImage::reduce(const QImage& image, int dpi)
{
    const auto toPixels = [dpi](qreal millimetres, qreal most) {
        return int(std::clamp(2 * std::round(millimetres * dpi / 25.4f), 1.0, most));
    };
    const QRectF content = getContentRect();
    const QSize size(toPixels(content.width(), image.width()), toPixels(content.height(), image.height()));
    const bool isOutdated = image.cacheKey() != m_SourceKey || size != m_Reduced.size();
    if (isOutdated || (m_IsRough && !isSelected())) {
        // The mouse may be changing the size of a selected one. Others must not lose their thin lines.
        m_IsRough = isSelected();
        m_Reduced =
            image.scaled(size, Qt::IgnoreAspectRatio, m_IsRough ? Qt::FastTransformation : Qt::SmoothTransformation);
        m_SourceKey = image.cacheKey();
    }
    return m_Reduced;
}

void GraphicsSvg::paintContent(QPainter* painter)
{
    // For an empty rectangle, the renderer would fill the whole device.
    QSvgRenderer* const renderer = getElement()->getRenderer();
    if (renderer && !getContentRect().isEmpty())
        renderer->render(painter, getContentRect());
}

void GraphicsSvgDiagram::mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event)
{
    auto* const element = static_cast<ElementSvgDiagram*>(getElement());
    const auto* const page = dynamic_cast<const GraphicsPage*>(parentItem());
    if (page && getDisplayMode() == DisplayMode::Edit && element->getDiagram()) {
        const QPointF room = page->getPage()->getContentRect().bottomRight() - element->getPosition();
        element->editDiagram({room.x(), room.y()});
    } else {
        GraphicsSvg::mouseDoubleClickEvent(event);
    }
}

} // namespace zeb::diagram::report::graphics
