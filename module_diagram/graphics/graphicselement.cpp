/*
 * Keeps an item and its report element in step both ways, and paints background and borders
 * beneath the content of a subclass. A change of the element arrives as an event and passes
 * through elementChanged to takeGeometry, which sets the item's rectangle. A moved or resized item
 * calls positionChanged or sizeChanged, which write to the element. m_IsPassingChange is set
 * during each transfer and turns back the calls that it sets off, so that the two sides don't
 * drive each other in a loop.
 */
#include "module_diagram/graphics/graphicselement.h"

#include "kernel/main/event/listen.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/graphics/graphicssizeable.h"

#include <QGraphicsSceneContextMenuEvent>
#include <QPainter>
#include <QScopedValueRollback>

namespace zeb::diagram::report::graphics {

GraphicsElement::GraphicsElement(const zeb::util::ZPointer<Element>& element)
    : m_Element(element)
{
    setFlag(ItemIsSelectable);
    setZValue(LowestZ);
    // Overrides in subclasses are not reached from a constructor, and the qualified call makes
    // that plain.
    GraphicsElement::elementChanged();
    zeb::main::listen(this, zeb::events::ELEMENT_CHANGED, &GraphicsElement::onElementChanged, element.get());
}

GraphicsElement::~GraphicsElement()
{
    // The manager must not call a member function of an item that is gone.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

QRectF GraphicsElement::getContentRect() const
{
    return boundingRect().adjusted(m_Element->getBorderLeft(), m_Element->getBorderTop(), -m_Element->getBorderRight(),
                                   -m_Element->getBorderBottom());
}

float GraphicsElement::getMinimumWidth() const
{
    return m_Element->getBorderLeft() + m_Element->getBorderRight();
}

float GraphicsElement::getMinimumHeight() const
{
    return m_Element->getBorderTop() + m_Element->getBorderBottom();
}

void GraphicsElement::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget)
{
    GraphicsItem::paint(painter, option, widget);
    const QColor background = m_Element->getBackgroundColor();
    if (background.isValid() && background.alpha() != 0)
        painter->fillRect(boundingRect(), background);
    painter->save();
    paintBorders(painter);
    paintContent(painter);
    painter->restore();
}

void GraphicsElement::paintBorders(QPainter* painter) const
{
    const auto paintSide = [&](float width, const QPointF& from, const QPointF& to, const QPointF& inwards) {
        // Put this way, the test turns away NaN as well as zero and negative widths.
        if (!(width > 0))
            return;
        const QColor color = m_Element->getBorderColor();
        painter->save();
        painter->setClipRect(boundingRect(), Qt::IntersectClip);
        painter->setPen(QPen(color.isValid() ? color : Qt::black, width, m_Element->getBorderStyle(), Qt::FlatCap));
        // A pen paints half its width on either side of the line, so the line moves inwards by
        // that half: a top border of 4 runs at 2 and covers 0 to 4.
        painter->drawLine(QLineF(from, to).translated(inwards * width / 2));
        painter->restore();
    };
    const QRectF box = boundingRect();
    paintSide(m_Element->getBorderTop(), box.topLeft(), box.topRight(), {0, 1});
    paintSide(m_Element->getBorderRight(), box.topRight(), box.bottomRight(), {-1, 0});
    paintSide(m_Element->getBorderBottom(), box.bottomRight(), box.bottomLeft(), {0, -1});
    paintSide(m_Element->getBorderLeft(), box.bottomLeft(), box.topLeft(), {1, 0});
}

void GraphicsElement::onElementChanged(const zeb::main::Event*)
{
    if (!m_IsPassingChange)
        elementChanged();
}

void GraphicsElement::elementChanged()
{
    takeGeometry();
    update();
}

void GraphicsElement::takeGeometry()
{
    // setRect calls positionChanged and sizeChanged, which return at once under the flag. The
    // rollback restores the former value, so nesting does no harm.
    const QScopedValueRollback passing(m_IsPassingChange, true);
    setRect(QRectF(m_Element->getPosition(), m_Element->getSize()));
}

void GraphicsElement::sizeChanged(const QSizeF& size)
{
    if (m_IsPassingChange)
        return;
    {
        const QScopedValueRollback passing(m_IsPassingChange, true);
        resizeElement(size);
    }
    // Reads the size back, because the element may have taken another: dragged to 100 but held at
    // 120, the item ends up at 120 as well.
    takeGeometry();
}

void GraphicsElement::positionChanged(const QPointF& position)
{
    if (m_IsPassingChange)
        return;
    const QScopedValueRollback passing(m_IsPassingChange, true);
    m_Element->setPosition(position);
}

GraphicsFrame* GraphicsElement::createSizeable()
{
    // Ownership passes to the caller; setSelected keeps the frame in mp_Frame.
    return new GraphicsSizeable(this);
}

void GraphicsElement::contextMenuEvent(QGraphicsSceneContextMenuEvent* event)
{
    // Outside edit mode the event is ignored, so Qt offers it to the items beneath.
    event->setAccepted(getDisplayMode() == DisplayMode::Edit);
    if (event->isAccepted())
        m_Element->showContextMenu(event->screenPos());
}

void GraphicsElement::mouseDoubleClickEvent(QGraphicsSceneMouseEvent*)
{
    if (getDisplayMode() == DisplayMode::Edit)
        m_Element->showEditorPanel();
}

} // namespace zeb::diagram::report::graphics
