#pragma once

#include "module_diagram/graphics/graphicselement.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementsvg.h"

namespace zeb::diagram::report::graphics {

/// Prints the whole picture; elsewhere it paints a copy with at most twice the device's resolution.
class GraphicsImage : public GraphicsOf<ElementImage>
{
public:
    using GraphicsOf::GraphicsOf;
    bool isProportionalResize() const override { return true; }

protected:
    void paintContent(QPainter* painter) override;

private:
    QImage reduce(const QImage& image, int dpi);

    QImage m_Reduced;
    bool m_IsRough = false;
    qint64 m_SourceKey = 0;
};

class GraphicsSvg : public GraphicsOf<ElementSvg>
{
public:
    using GraphicsOf::GraphicsOf;
    bool isProportionalResize() const override { return true; }

protected:
    void paintContent(QPainter* painter) override;
};

/// In the editor, a double click edits the diagram, as long as the element has one.
class GraphicsSvgDiagram : public GraphicsSvg
{
public:
    using GraphicsSvg::GraphicsSvg;

protected:
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;
};

} // namespace zeb::diagram::report::graphics
