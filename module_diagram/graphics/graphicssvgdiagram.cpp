/*
 * Sends a double click to the diagram's editor in edit mode if the element has a diagram, and
 * otherwise to the handling inherited from GraphicsSvg.
 */
#include "module_diagram/graphics/graphicssvgdiagram.h"

#include "module_diagram/report/elements/elementsvgdiagram.h"

namespace zeb::diagram::report::graphics {

void GraphicsSvgDiagram::mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event)
{
    auto* const element = static_cast<ElementSvgDiagram*>(getElement());
    if (getDisplayMode() == DisplayMode::Edit && element->getDiagram())
        element->editDiagram();
    else
        GraphicsSvg::mouseDoubleClickEvent(event);
}

} // namespace zeb::diagram::report::graphics
