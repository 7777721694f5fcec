/*
 * Items for shapes, which differ in how they paint and in how they are resized: lines and
 * triangles replace the default frame with one that has a handle for each of their points.
 */
#pragma once

#include "module_diagram/graphics/graphicssizeable.h"
#include "module_diagram/report/elements/elementdrawing.h"
#include "module_diagram/report/elements/elementline.h"
#include "module_diagram/report/elements/elementtriangle.h"

namespace zeb::diagram::report::graphics {

class GraphicsDrawing : public GraphicsOf<ElementDrawing>
{
public:
    using GraphicsOf::GraphicsOf;
    // Holds for the side handles only; a corner still changes width and height separately.
    bool isProportionalResize() const override { return true; }

protected:
    void paintContent(QPainter* painter) override;
};

class GraphicsLine : public GraphicsOf<ElementLine>
{
public:
    using GraphicsOf::GraphicsOf;

protected:
    GraphicsFrame* createSizeable() override { return new GraphicsPolygonSizeable(this); }
    void paintContent(QPainter* painter) override;
};

class GraphicsTriangle : public GraphicsOf<ElementTriangle>
{
public:
    using GraphicsOf::GraphicsOf;

protected:
    GraphicsFrame* createSizeable() override { return new GraphicsPolygonSizeable(this); }
    void paintContent(QPainter* painter) override;
};

} // namespace zeb::diagram::report::graphics
