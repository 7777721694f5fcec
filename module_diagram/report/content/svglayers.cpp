/*
 * Renders an SVG into a paint device that keeps only a running sum of areas and line lengths, as a
 * measure of painting time. The painter hands each shape to the engine, which maps its bounds
 * through the current transform, cuts them to the imagined square and adds a share of it. The
 * device owns the engine, so the sum has to be read while the device lives.
 */
#include "module_diagram/report/content/svglayers.h"

#include <QPaintEngine>
#include <QPainter>
#include <QPainterPath>
#include <QSvgRenderer>

#include <algorithm>

namespace zeb::diagram::report {

namespace {

/// Of the picture that is thought of, in pixels.
constexpr int Side = 1000;
/// Edges that are slanted, round or translucent take longer than a plain sheet.
constexpr double LayersOfShape = 3;
/// For a line as long as the picture is wide: it costs far more than the few pixels that it covers.
constexpr double LayersOfLine = 10;

/// Draws nothing, and adds up how much there would be to draw.
class LayerEngine : public QPaintEngine
{
public:
    LayerEngine()
        : QPaintEngine(AllFeatures)
    {
    }

    // A painter stays inactive, and passes nothing on, when this returns false.
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    // Nothing to note: transform, pen and brush are read from the painter's state at the moment of
    // each draw.
    void updateState(const QPaintEngineState&) override {}
    Type type() const override { return User; }

    void drawPath(const QPainterPath& path) override { addShape(path.controlPointRect(), true); }
    void drawPolygon(const QPointF* points, int count, PolygonDrawMode mode) override
    {
        addShape(QPolygonF(QVector<QPointF>(points, points + count)).boundingRect(), mode != PolylineMode);
    }
    void drawPixmap(const QRectF& bounds, const QPixmap&, const QRectF&) override { add(map(bounds)); }
    void drawImage(const QRectF& bounds, const QImage&, const QRectF&, Qt::ImageConversionFlags) override
    {
        add(map(bounds));
    }
    void drawTextItem(const QPointF& start, const QTextItem& item) override
    {
        // The start lies on the baseline, so the box reaches up by the ascent and down by the
        // descent.
        add(map({start.x(), start.y() - item.ascent(), item.width(), item.ascent() + item.descent()}));
    }

    double getLayers() const { return m_Layers; }

private:
    QRectF map(const QRectF& bounds) const { return state->transform().mapRect(bounds); }
    static QRectF cut(const QRectF& bounds) { return bounds & QRectF(0, 0, Side, Side); }
    // A box of 500 by 500 pixels adds 250000 / 1000000 * 3 = 0.75; what lies outside the square
    // adds nothing.
    void add(const QRectF& bounds)
    {
        const QRectF seen = cut(bounds);
        m_Layers += seen.width() * seen.height() / (Side * Side) * LayersOfShape;
    }
    void addShape(const QRectF& shape, bool hasInside)
    {
        const QRectF bounds = map(shape);
        if (hasInside && state->brush().style() != Qt::NoBrush)
            add(bounds);
        if (state->pen().style() == Qt::NoPen)
            return;
        // At least half a pixel on each side, since a rectangle without height has an empty
        // intersection: a level line would count for nothing. Across the whole square it adds 1000
        // / 1000 * 10 = 10.
        const double margin = std::max(map({0, 0, state->pen().widthF(), 0}).width(), 1.0) / 2;
        const QRectF seen = cut(bounds.adjusted(-margin, -margin, margin, margin));
        m_Layers += std::max(seen.width(), seen.height()) / Side * LayersOfLine;
    }

    double m_Layers = 0;
};

class LayerDevice : public QPaintDevice
{
public:
    QPaintEngine* paintEngine() const override { return &m_Engine; }
    double getLayers() const { return m_Engine.getLayers(); }

protected:
    int metric(PaintDeviceMetric metric) const override
    {
        switch (metric) {
        case PdmWidth:
        case PdmHeight:
            return Side;
        case PdmDepth:
            return 32;
        case PdmDevicePixelRatio:
            return 1;
        case PdmDpiX:
        case PdmDpiY:
        case PdmPhysicalDpiX:
        case PdmPhysicalDpiY:
            return 96;
        default:
            return QPaintDevice::metric(metric);
        }
    }

private:
    // Mutable, since paintEngine() is const but has to hand out an engine that counts.
    mutable LayerEngine m_Engine;
};

} // namespace

double countSvgLayers(QSvgRenderer& renderer)
{
    LayerDevice device;
    QPainter painter(&device);
    renderer.render(&painter, QRectF(0, 0, Side, Side));
    painter.end();
    return device.getLayers();
}

} // namespace zeb::diagram::report
