/*
 * Helpers that let a test set up a diagram and look at its output as XML, as pixels or as a record
 * of what was drawn. Picture is paint device and paint engine in one: its constructor lays the
 * diagram out, opens a painter on itself and calls draw, and the texts, filled paths and lines
 * that reach the engine become entries in its public lists. Entries keep the order of painting,
 * with y growing upwards from the lower edge.
 */
#pragma once

#include "module_diagram/diagrams/diagram.h"

#include <QImage>
#include <QPaintEngine>
#include <QPainterPath>

#include <gtest/gtest.h>

/// For looking at what a diagram paints.
namespace zeb::diagram::fixtures {

/// Gives the parameter of that name a value, as a dialog does.
inline void setParameter(diagrams::Diagram& diagram, const QString& name, const QString& value)
{
    for (zeb::main::ParameterSet* set : diagram.getParameterSets())
        for (zeb::main::AbstractParameter* parameter : set->getParameterList())
            if (parameter->getParameterName() == name)
                parameter->castString(value);
    diagram.updateParameters();
}

inline QString definitionOf(const diagrams::Diagram& diagram)
{
    QString text;
    QXmlStreamWriter writer(&text);
    EXPECT_TRUE(diagram.save(writer));
    return text;
}

inline QImage pictureOf(diagrams::Diagram& diagram)
{
    QImage image(diagram.getSize(), QImage::Format_ARGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    // The diagram paints upwards from its origin into negative y, so the origin goes to the lower
    // edge: in an image 100 high, y -30 lands in row 70.
    painter.translate(0, image.height());
    diagram.draw(&painter);
    return image;
}

/// Lays a diagram out and keeps what it then paints, in its own coordinates.
class Picture : private QPaintDevice, private QPaintEngine
{
public:
    struct Text
    {
        QString text;
        /// Around the letters themselves.
        QRectF box;
        QColor color;
    };
    struct Shape
    {
        QPolygonF outline;
        QColor color;
        QRectF box() const { return outline.boundingRect(); }
    };

    explicit Picture(diagrams::Diagram& diagram, const QRect& clip = {})
        : QPaintEngine(AllFeatures)
    {
        diagram.calculatePaintBaseValues();
        size = diagram.getSize();
        QPainter painter(this);
        painter.scale(1, -1);
        // The clip is given in the picture's coordinates and has to be flipped like the painter: y
        // from 20 to 60 becomes -60 to -20.
        if (!clip.isNull())
            painter.setClipRect(QTransform::fromScale(1, -1).mapRect(clip));
        diagram.draw(&painter);
    }

    QStringList getTexts() const
    {
        QStringList all;
        for (const Text& text : texts)
            all << text.text;
        return all;
    }

    /// No text leaves the picture, and none touches another.
    testing::AssertionResult isLegible() const
    {
        // Each text is compared with the ones before it, so a pair is tested once; one unit of
        // overhang at the edges is tolerated.
        for (auto text = texts.begin(); text != texts.end(); ++text) {
            if (!QRectF(QPointF(), size).adjusted(-1, -1, 1, 1).contains(text->box))
                return testing::AssertionFailure() << "cut: " << text->text.toStdString();
            for (auto other = texts.begin(); other != text; ++other)
                if (other->box.intersects(text->box))
                    return testing::AssertionFailure()
                           << text->text.toStdString() << " covers " << other->text.toStdString();
        }
        return testing::AssertionSuccess();
    }

    QSize size;
    std::vector<Text> texts;
    /// The filled ones.
    std::vector<Shape> shapes;
    std::vector<std::pair<QLineF, QColor>> lines;

private:
    QPaintEngine* paintEngine() const override { return const_cast<Picture*>(this); }
    int metric(PaintDeviceMetric which) const override
    {
        // A fixed 96 dots per inch keeps text sizes independent of the screen; width and height
        // also answer 96, so the true extent is in size.
        return which == PdmDevicePixelRatio ? 1 : which == PdmDevicePixelRatioScaled ? devicePixelRatioFScale() : 96;
    }
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    Type type() const override { return User; }
    // Nothing has to be remembered here, as the drawing functions ask the painter for its pen,
    // brush and transform.
    void updateState(const QPaintEngineState&) override {}
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}

    void drawPath(const QPainterPath& path) override
    {
        if (const QBrush brush = painter()->brush(); brush.style() != Qt::NoBrush && brush.color().alpha() > 0)
            shapes.push_back({path.toFillPolygon(painter()->transform()), brush.color()});
    }
    void drawLines(const QLineF* drawn, int) override
    {
        lines.emplace_back(painter()->transform().map(*drawn), painter()->pen().color());
    }
    void drawTextItem(const QPointF& start, const QTextItem& item) override
    {
        const QTransform placement = painter()->transform();
        // The constructor's flip makes the determinant of upright text negative. m11 is about 0
        // for text turned by a quarter, which is allowed, but -1 for text on its head.
        EXPECT_TRUE(placement.determinant() < 0 && placement.m11() > -1e-6) << "mirrored or upside down";
        const QRectF box = QFontMetricsF(item.font()).tightBoundingRect(item.text()).translated(start);
        texts.push_back({item.text(), placement.mapRect(box), painter()->pen().color()});
    }
};

} // namespace zeb::diagram::fixtures
