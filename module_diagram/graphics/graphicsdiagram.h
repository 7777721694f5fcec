#pragma once

#include "module_diagram/graphics/graphicselement.h"
#include "module_diagram/report/elements/elementdiagram.h"

namespace zeb::diagram::report::graphics {

/// In a viewer, a double click goes to a diagram that takes clicks.
class GraphicsDiagram : public GraphicsOf<ElementDiagram>
{
public:
    using GraphicsOf::GraphicsOf;

protected:
    void paintContent(QPainter* painter) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;
};

} // namespace zeb::diagram::report::graphics
