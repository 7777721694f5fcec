#pragma once

#include "module_diagram/report/content/svgtexts.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QPen>
#include <QSvgRenderer>
#include <QTransform>

#include <limits>
#include <memory>
#include <vector>

namespace zeb::diagram::report {

/// An SVG that is ready to be painted, on the application thread.
///
/// A renderer goes through the whole picture for each part that is painted, and lays out all its texts anew, which
/// takes seconds where a diagram shows thousands of steps. So of a long one all shapes are noted, and screens and
/// pictures get those that are in sight.
class SvgPicture
{
public:
    /// Stands for one that nobody could wait for: its layers have no end.
    SvgPicture() = default;
    explicit SvgPicture(std::unique_ptr<QSvgRenderer> renderer, SvgTexts texts = {});

    /// Fills the rectangle. On paper, and in files that hold drawings, it is the renderer that paints.
    void paint(QPainter& painter, const QRectF& target) const;

    /// How many sheets as large as the picture could be painted in the time that its shapes take. A few bytes can ask
    /// for hours: what counts is how large the shapes are, not how many.
    double getLayers() const { return m_Layers; }

private:
    class Engine;
    class Device;

    struct Look
    {
        QTransform transform;
        QPen pen;
        QBrush brush;
        double opacity;
        QPainter::RenderHints hints;
        QPainter::CompositionMode composition;
    };
    struct Piece
    {
        int outline;
        QPointF place;
    };
    struct Shape
    {
        /// With its line, in the picture.
        QRectF box;
        int look;
        Qt::FillRule fillRule;
        std::size_t firstPiece, endPiece;
        /// It fills the shape, unless this is negative.
        int image = -1;
    };

    struct Shapes
    {
        std::vector<Shape> all;
        std::vector<Look> looks;
        std::vector<Piece> pieces;
        /// From their first points on. Texts are made of the same few letters, and there may be hundred thousands.
        std::vector<QPainterPath> outlines;
        std::vector<QImage> images;
        /// In pixels: the widest line that does not grow with the picture.
        double fixedLine = 1;
    };

    void paintShapes(QPainter& painter, const QRectF& target) const;
    QPainterPath getPath(const Shape& shape) const;

    std::unique_ptr<QSvgRenderer> mp_Renderer;
    /// Those that the renderer doesn't know.
    SvgTexts m_Texts;
    QRectF m_Box;
    double m_Layers = std::numeric_limits<double>::infinity();
    /// Empty for a short picture.
    Shapes m_Shapes;
};

} // namespace zeb::diagram::report
