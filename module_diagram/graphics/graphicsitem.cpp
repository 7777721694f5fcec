/*
 * Gives items a rectangle made of position and stored size, reports changes of either to virtual
 * handlers, and shows a frame while the item is selected.
 */
#include "module_diagram/graphics/graphicsitem.h"

#include "module_diagram/graphics/graphicsscene.h"
#include "module_diagram/graphics/graphicssizeable.h"

#include <QPainter>

#include <utility>

namespace zeb::diagram::report::graphics {

GraphicsItem::GraphicsItem(QGraphicsItem* parent)
    : QGraphicsItem(parent)
{
    // Without this flag Qt doesn't report moves to itemChange, and positionChanged would not be
    // called.
    setFlag(ItemSendsGeometryChanges);
}

GraphicsItem::~GraphicsItem()
{
    if (auto* const owner = qobject_cast<GraphicsScene*>(scene()))
        emit owner->itemAboutToBeDeleted(this);
}

void GraphicsItem::setRect(const QRectF& rect)
{
    // Qt needs this call before the bounds change, or its scene index goes stale.
    prepareGeometryChange();
    // Stored before setPos, so that positionChanged already meets the new size.
    const QSizeF oldSize = std::exchange(m_Size, rect.size());
    setPos(rect.topLeft());
    if (rect.size() != oldSize)
        sizeChanged(rect.size());
    if (mp_Frame)
        mp_Frame->follow();
}

void GraphicsItem::setSelected(bool selected)
{
    QGraphicsItem::setSelected(selected);
    // An item outside a scene gets no frame, and deselecting drops the one it has.
    mp_Frame.reset(selected && scene() ? createSizeable() : nullptr);
    if (mp_Frame)
        scene()->addItem(mp_Frame.get());
}

GraphicsFrame* GraphicsItem::createSizeable()
{
    return nullptr;
}

void GraphicsItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    if (m_DebugFlags & DebugGeometry)
        painter->fillRect(boundingRect(), QColor(255, 0, 255, 80));
}

QVariant GraphicsItem::itemChange(GraphicsItemChange change, const QVariant& value)
{
    if (change == ItemPositionHasChanged)
        positionChanged(pos());
    return value;
}

} // namespace zeb::diagram::report::graphics
