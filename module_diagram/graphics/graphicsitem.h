#pragma once

#include <QGraphicsItem>

#include <memory>

namespace zeb::diagram::report::graphics {

class GraphicsFrame;

/// A picture is what a view shows of a page, without the frame that sets it off from the others.
enum class DisplayMode { Print = 1, View, Edit, Picture };

/// An item of a report, one unit a millimetre. Application thread.
class GraphicsItem : public QGraphicsItem
{
public:
    /// The debug flag that makes items show their boxes.
    static constexpr int DebugGeometry = 2;

    explicit GraphicsItem(QGraphicsItem* parent = nullptr);
    /// Lets a GraphicsScene signal itemAboutToBeDeleted.
    ~GraphicsItem() override;

    DisplayMode getDisplayMode() const { return m_DisplayMode; }
    virtual void setDisplayMode(DisplayMode mode) { m_DisplayMode = mode; }
    int getDebugFlags() const { return m_DebugFlags; }
    virtual void setDebugFlags(int flags) { m_DebugFlags = flags; }

    /// Moves and resizes the item, and the resize frame with it; the rectangle is in the parent's coordinates.
    void setRect(const QRectF& rect);
    void setRect(float x, float y, float width, float height) { setRect(QRectF(x, y, width, height)); }
    /// What a resize must leave.
    virtual float getMinimumWidth() const { return 0; }
    virtual float getMinimumHeight() const { return 0; }
    /// Whether the side handles of its frame keep the proportions.
    virtual bool isProportionalResize() const { return false; }

    /// Qt's selection, and with it a new resize frame, which stands in the scene without a parent.
    void setSelected(bool selected);

    QRectF boundingRect() const override { return QRectF(QPointF(), m_Size); }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override;
    virtual void sizeChanged(const QSizeF&) {}
    virtual void positionChanged(const QPointF&) {}
    /// The resize frame, or null.
    virtual GraphicsFrame* createSizeable();

private:
    DisplayMode m_DisplayMode = DisplayMode::View;
    int m_DebugFlags = 0;
    QSizeF m_Size{0, 0};
    std::unique_ptr<GraphicsFrame> mp_Frame;
};

/// The items of one class, in the same order.
template <class Item>
QList<Item*> ofKind(const QList<QGraphicsItem*>& items)
{
    QList<Item*> found;
    for (QGraphicsItem* const item : items) {
        if (auto* const wanted = dynamic_cast<Item*>(item))
            found << wanted;
    }
    return found;
}

} // namespace zeb::diagram::report::graphics
