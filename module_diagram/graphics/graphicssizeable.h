#pragma once

#include "module_diagram/graphics/graphicselement.h"

#include <vector>

namespace zeb::diagram::report {
class ElementPolygon;
}

namespace zeb::diagram::report::graphics {

/// The frame over a selected item, which stands on a page. Dragging it moves the item, and its handles change the
/// item; every step is written at once, and one that would leave the page is refused.
class GraphicsFrame : public QGraphicsItem
{
public:
    QRectF boundingRect() const override { return m_Rect; }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    /// Fits it round the target, which has changed.
    void follow();

protected:
    explicit GraphicsFrame(GraphicsItem* target);

    /// Handles are numbered in the order in which they are added.
    QGraphicsItem* addHandle(const QColor& color);
    /// Where a handle belongs, in the frame's coordinates.
    virtual QPointF getHandlePlace(int index) const = 0;
    /// Changes the target as far as that is allowed, and so the frame.
    virtual void dragHandle(int index, const QPointF& place) = 0;
    void updateHandles();

    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override;
    const QGraphicsItem* getPage() const { return mp_Target->parentItem(); }

    GraphicsItem* mp_Target;

private:
    class Handle;

    QRectF m_Rect;
    std::vector<QGraphicsItem*> m_Handles;
    bool m_IsPlacingHandles = false;
    /// The target comes along, and is not followed.
    bool m_IsMoving = false;
};

/// Eight handles, clockwise from the top left corner.
class GraphicsSizeable : public GraphicsFrame
{
public:
    explicit GraphicsSizeable(GraphicsItem* target);

protected:
    QPointF getHandlePlace(int index) const override;
    void dragHandle(int index, const QPointF& place) override;

private:
    QRectF moveEdges(int index, const QPointF& place) const;
};

/// A handle on each point.
class GraphicsPolygonSizeable : public GraphicsFrame
{
public:
    /// The item shows an ElementPolygon.
    explicit GraphicsPolygonSizeable(GraphicsElement* target);

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

protected:
    QPointF getHandlePlace(int index) const override;
    void dragHandle(int index, const QPointF& place) override;

private:
    ElementPolygon* mp_Polygon;
};

} // namespace zeb::diagram::report::graphics
