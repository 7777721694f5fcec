#pragma once

#include "module_diagram/graphics/graphicspictures.h"

namespace zeb::diagram::report::graphics {

/// In the editor, a double click edits the diagram, as long as the element has one.
class GraphicsSvgDiagram : public GraphicsSvg
{
public:
    using GraphicsSvg::GraphicsSvg;

protected:
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;
};

} // namespace zeb::diagram::report::graphics
