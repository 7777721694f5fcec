#pragma once

#include "module_diagram/graphics/graphicselement.h"
#include "module_diagram/report/content/drawing.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementsvg.h"

#include <optional>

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

/// A long drawing comes into a view a moment after its page. One that would take too long to paint is a line of text.
class GraphicsSvg : public GraphicsOf<ElementSvg>
{
public:
    using GraphicsOf::GraphicsOf;
    ~GraphicsSvg() override;
    bool isProportionalResize() const override { return true; }

protected:
    void paintContent(QPainter* painter) override;

private:
    Drawing::Use getUse() const;
    void startReading();
    /// Asks the page, once.
    bool isAffordable(double layers);
    void returnLayers();
    void paintRefusal(QPainter* painter) const;
    void paintNote(QPainter* painter, const QString& text) const;

    /// Null until the present drawing was first painted.
    std::shared_ptr<const Drawing::Reading> m_Reading;
    std::shared_ptr<Drawing> m_Read;
    std::optional<bool> m_IsAffordable;
    double m_TakenLayers = 0;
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
