/*
 * Paints an element's HTML through a layout kept between paintings, resizes the element, and opens
 * its text on a double click.
 */
#include "module_diagram/graphics/graphicstext.h"

#include <QPainter>

namespace zeb::diagram::report::graphics {

void GraphicsText::paintContent(QPainter* painter)
{
    const QRectF content = getContentRect();
    if (content.isEmpty())
        return;
    if (const QString html = getElement()->getHtml(); html != m_Html) {
        m_Layout.emplace(html);
        m_Html = html;
    }
    m_Layout->paint(painter, content);

    if (getDebugFlags() & DebugGeometry) {
        painter->setPen(QPen(Qt::red, 0));
        painter->setBrush(Qt::NoBrush);
        painter->drawRect(content);
    }
}

void GraphicsText::resizeElement(const QSizeF& size)
{
    ElementText& text = *getElement();
    // Decided before the width is set, as that may alter the height. Without a chosen height,
    // dragging from 80 x 20 to 60 x 20 chooses none.
    const bool isHeightChosen = text.isExplicitHeight() || float(size.height()) != text.getHeight();
    text.setWidth(size.width());
    if (isHeightChosen)
        text.setHeight(std::max(float(size.height()), text.getNeededHeight()));
}

void GraphicsText::mouseDoubleClickEvent(QGraphicsSceneMouseEvent*)
{
    getElement()->editText();
}

} // namespace zeb::diagram::report::graphics
