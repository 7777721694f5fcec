/*
 * Lets the mouse move and resize a target item through a frame around it. Dragging the frame moves
 * the target; dragging a handle goes to dragHandle(), which resizes the target's box or moves one
 * point of a polygon, and then updateHandles() puts the handles where the result wants them. A
 * drag that would leave the page is refused, judged in the page's coordinates. Two flags break the
 * circles: m_IsPlacingHandles tells the frame's own placing from a drag, and m_IsMoving keeps
 * follow() out while the frame moves its target.
 */
#include "module_diagram/graphics/graphicssizeable.h"

#include "module_diagram/report/elements/elementpolygon.h"

#include <QCursor>
#include <QPainter>
#include <QScopedValueRollback>

namespace zeb::diagram::report::graphics {

namespace {

constexpr qreal FrameZ = 1100;
constexpr qreal HandlePixels = 10;

/// The edges that a handle of a box moves: -1 for the left or top one, 1 for the right or bottom one.
struct BoxHandle
{
    int x;
    int y;
    Qt::CursorShape cursor;

    bool isOnSide() const { return x == 0 || y == 0; }
};

// A handle's number is its place in this table, clockwise from the top left.
constexpr BoxHandle BoxHandles[] = {{-1, -1, Qt::SizeFDiagCursor}, {0, -1, Qt::SizeVerCursor},
                                    {1, -1, Qt::SizeBDiagCursor},  {1, 0, Qt::SizeHorCursor},
                                    {1, 1, Qt::SizeFDiagCursor},   {0, 1, Qt::SizeVerCursor},
                                    {-1, 1, Qt::SizeBDiagCursor},  {-1, 0, Qt::SizeHorCursor}};

void drawHairline(QPainter* painter, const QRectF& rect, const QColor& color)
{
    painter->setPen(QPen(color, 0));
    painter->setBrush(Qt::NoBrush);
    painter->drawRect(rect);
}

} // namespace

/// It keeps its size in pixels, and goes only where the frame puts it.
class GraphicsFrame::Handle : public QGraphicsItem
{
public:
    Handle(GraphicsFrame* frame, int index, const QColor& color)
        : QGraphicsItem(frame)
        , mp_Frame(frame)
        , m_Index(index)
        , m_Color(color)
    {
        // Without ItemSendsGeometryChanges, itemChange() would hear of no drag.
        setFlags(ItemIsMovable | ItemIgnoresTransformations | ItemSendsGeometryChanges);
        setZValue(FrameZ + 1);
    }

    QRectF boundingRect() const override { return {-HandlePixels / 2, -HandlePixels / 2, HandlePixels, HandlePixels}; }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) override
    {
        painter->fillRect(boundingRect(), m_Color);
    }

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override
    {
        if (change != ItemPositionChange || mp_Frame->m_IsPlacingHandles)
            return value;
        mp_Frame->dragHandle(m_Index, value.toPointF());
        mp_Frame->updateHandles();
        // The handle stands where updateHandles() has put it, not under the mouse, so a refused
        // drag leaves it in place.
        return pos();
    }

private:
    GraphicsFrame* mp_Frame;
    int m_Index;
    QColor m_Color;
};

GraphicsFrame::GraphicsFrame(GraphicsItem* target)
    : mp_Target(target)
    , m_Rect(target->boundingRect())
{
    setZValue(FrameZ);
    setPos(target->scenePos());
    setFlags(ItemIsMovable | ItemSendsGeometryChanges);
}

void GraphicsFrame::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    drawHairline(painter, m_Rect, Qt::green);
}

QGraphicsItem* GraphicsFrame::addHandle(const QColor& color)
{
    return m_Handles.emplace_back(new Handle(this, m_Handles.size(), color));
}

void GraphicsFrame::updateHandles()
{
    const QScopedValueRollback placing(m_IsPlacingHandles, true);
    for (std::size_t index = 0; index < m_Handles.size(); ++index)
        m_Handles[index]->setPos(getHandlePlace(index));
}

/// The frame itself stays in place: a handle that is being dragged counts from there.
void GraphicsFrame::follow()
{
    // While the frame is moved, the target goes first and pos() is still the old one. Measured
    // from there, a move by 5 would shift m_Rect by 5, and the new position would add 5 again.
    if (m_IsMoving)
        return;
    prepareGeometryChange();
    m_Rect = mapRectFromItem(mp_Target, mp_Target->boundingRect());
    updateHandles();
}

QVariant GraphicsFrame::itemChange(GraphicsItemChange change, const QVariant& value)
{
    if (change != ItemPositionChange)
        return value;
    // m_Rect begins elsewhere than at zero once the left or top edge was dragged: with it at 5 and
    // the frame at 20, the target goes to 25.
    const QRectF moved(getPage()->mapFromScene(value.toPointF()) + m_Rect.topLeft(), mp_Target->boundingRect().size());
    if (!getPage()->boundingRect().contains(moved))
        return pos();
    const QScopedValueRollback moving(m_IsMoving, true);
    mp_Target->setRect(moved);
    return value;
}

GraphicsSizeable::GraphicsSizeable(GraphicsItem* target)
    : GraphicsFrame(target)
{
    for (const BoxHandle& kind : BoxHandles) {
        const bool isProportional = kind.isOnSide() && target->isProportionalResize();
        QGraphicsItem* const handle = addHandle(isProportional ? Qt::darkBlue : Qt::darkGray);
        handle->setCursor(kind.cursor);
        handle->setToolTip(isProportional ? QObject::tr("Proportional resize") : QObject::tr("Resize"));
    }
    // Only here, not in the base constructor, do the virtual calls reach this class's
    // getHandlePlace().
    updateHandles();
}

QPointF GraphicsSizeable::getHandlePlace(int index) const
{
    const QRectF box = boundingRect();
    return box.center() + QPointF(BoxHandles[index].x * box.width(), BoxHandles[index].y * box.height()) / 2;
}

/// An edge stays where moving it would leave too little.
QRectF GraphicsSizeable::moveEdges(int index, const QPointF& place) const
{
    const BoxHandle& handle = BoxHandles[index];
    QRectF box = boundingRect();
    // Each axis is judged alone: with a least width of 20 and a box from 0 to 100, a left edge
    // dragged to 85 stays, while the top may still move.
    if (handle.x < 0 && box.right() - place.x() >= mp_Target->getMinimumWidth())
        box.setLeft(place.x());
    if (handle.x > 0 && place.x() - box.left() >= mp_Target->getMinimumWidth())
        box.setRight(place.x());
    if (handle.y < 0 && box.bottom() - place.y() >= mp_Target->getMinimumHeight())
        box.setTop(place.y());
    if (handle.y > 0 && place.y() - box.top() >= mp_Target->getMinimumHeight())
        box.setBottom(place.y());
    return box;
}

void GraphicsSizeable::dragHandle(int index, const QPointF& place)
{
    const QRectF old = boundingRect();
    QRectF box = moveEdges(index, place);
    if (box == old)
        return;
    if (BoxHandles[index].isOnSide() && mp_Target->isProportionalResize()) {
        // The other side follows: 100 by 50 pulled to a height of 60 becomes 120 wide, and its
        // left edge stays.
        if (BoxHandles[index].x == 0)
            box.setWidth(float(old.width() / old.height() * box.height()));
        else
            box.setHeight(float(old.height() / old.width() * box.width()));
        // The negation refuses NaN too, which a box without width and height gives by 0 / 0.
        if (!(box.width() >= mp_Target->getMinimumWidth() && box.height() >= mp_Target->getMinimumHeight()))
            return;
    }
    const QRectF onPage = mapRectToItem(getPage(), box);
    if (!getPage()->boundingRect().contains(onPage))
        return;
    // The size goes first, at the old position, since the target may take another than asked; only
    // then is it known where the box must begin. If 70 is asked up to a right edge of 100 and 75
    // is taken, it begins at 25.
    mp_Target->setRect(QRectF(mp_Target->pos(), onPage.size()));
    // Whatever size the target has taken, the edges opposite the handle stay.
    QRectF taken(onPage.topLeft(), mp_Target->boundingRect().size());
    if (BoxHandles[index].x < 0)
        taken.moveRight(onPage.right());
    if (BoxHandles[index].y < 0)
        taken.moveBottom(onPage.bottom());
    mp_Target->setRect(taken);
}

// The target's element must be an ElementPolygon, since the cast does not check.
GraphicsPolygonSizeable::GraphicsPolygonSizeable(GraphicsElement* target)
    : GraphicsFrame(target)
    , mp_Polygon(static_cast<ElementPolygon*>(target->getElement()))
{
    for (int point = 0; point < mp_Polygon->getPointCount(); ++point)
        addHandle(Qt::darkGray);
    updateHandles();
}

void GraphicsPolygonSizeable::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget)
{
    GraphicsFrame::paint(painter, option, widget);
    const qreal margin = mp_Polygon->getMargin();
    drawHairline(painter, boundingRect().adjusted(margin, margin, -margin, -margin), Qt::darkGreen);
}

QPointF GraphicsPolygonSizeable::getHandlePlace(int index) const
{
    return mapFromScene(getPage()->mapToScene(mp_Polygon->getPoint(index)));
}

void GraphicsPolygonSizeable::dragHandle(int index, const QPointF& place)
{
    const QPointF onPage = mapToItem(getPage(), place);
    // A point off the page is dropped, and the handle goes back to the old one.
    if (getPage()->boundingRect().contains(onPage))
        mp_Polygon->setPoint(index, onPage);
}

} // namespace zeb::diagram::report::graphics
