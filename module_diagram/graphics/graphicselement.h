#pragma once

#include "module_diagram/graphics/graphicsitem.h"
#include "module_diagram/report/elements/element.h"

namespace zeb::main {
class Event;
}

namespace zeb::diagram::report::graphics {

/// Shows an element, and keeps it alive. The item follows the element, and moving or resizing it changes the element.
class GraphicsElement : public GraphicsItem
{
public:
    static constexpr qreal LowestZ = 30;

    /// Stands at the element's position.
    explicit GraphicsElement(const zeb::util::ZPointer<Element>& element);
    ~GraphicsElement() override;

    Element* getElement() const { return m_Element.get(); }
    /// The box without the borders.
    QRectF getContentRect() const;

    float getMinimumWidth() const override;
    float getMinimumHeight() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

protected:
    /// Over background and borders; the painter is restored afterwards.
    virtual void paintContent(QPainter*) {}
    virtual void elementChanged();
    /// What dragging a handle does to the element, which may take another size than this one.
    virtual void resizeElement(const QSizeF& size) { getElement()->setSize(size); }

    void sizeChanged(const QSizeF& size) override;
    void positionChanged(const QPointF& position) override;
    GraphicsFrame* createSizeable() override;
    void contextMenuEvent(QGraphicsSceneContextMenuEvent* event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;

private:
    void onElementChanged(const zeb::main::Event*);
    void takeGeometry();
    void paintBorders(QPainter* painter) const;

    zeb::util::ZPointer<Element> m_Element;
    /// A change is on its way from the element to the item or back, and must not return.
    bool m_IsPassingChange = false;
};

/// The item of one kind of element.
template <class Kind>
class GraphicsOf : public GraphicsElement
{
public:
    explicit GraphicsOf(const zeb::util::ZPointer<Kind>& element)
        : GraphicsElement(element)
    {
    }

    Kind* getElement() const { return static_cast<Kind*>(GraphicsElement::getElement()); }
};

} // namespace zeb::diagram::report::graphics
