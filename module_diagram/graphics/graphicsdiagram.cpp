#include "module_diagram/graphics/graphicsdiagram.h"

#include "module_diagram/diagrams/diagram.h"

#include <QGraphicsSceneMouseEvent>

namespace zeb::diagram::report::graphics {

void GraphicsDiagram::paintContent(QPainter* painter)
{
    diagrams::Diagram* const diagram = getElement()->getDiagram();
    if (!diagram)
        return;
    // Only the steps in the window are drawn: a long path has thousands.
    if (getDisplayMode() != DisplayMode::Print)
        painter->setClipRect(painter->worldTransform().inverted().mapRect(QRectF(painter->window())),
                             Qt::IntersectClip);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->translate(0, getElement()->getHeight());
    const auto picture = getElement()->getPicture();
    if (getDisplayMode() == DisplayMode::View || !picture)
        return diagram->draw(painter);
    // Without it, a picture has the size that it was painted with on a screen.
    painter->scale(qreal(picture->logicalDpiX()) / painter->device()->logicalDpiX(),
                   qreal(picture->logicalDpiY()) / painter->device()->logicalDpiY());
    painter->drawPicture(0, 0, *picture);
}

void GraphicsDiagram::mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event)
{
    diagrams::Diagram* const diagram = getElement()->getDiagram();
    if (getDisplayMode() != DisplayMode::View || !diagram || !diagram->isClickable())
        return GraphicsElement::mouseDoubleClickEvent(event);
    event->accept();
    diagram->clicked(qRound(event->pos().x()), int(getElement()->getHeight() - qRound(event->pos().y())));
}

} // namespace zeb::diagram::report::graphics
