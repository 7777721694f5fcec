/*
 * Plays an SVG once into a recording engine, then paints it either from the recorded shapes or
 * through the renderer. The constructor renders into a device whose engine stores outlines, looks
 * and boxes and adds up the layers; a picture of few shapes then drops the record and keeps the
 * sum. Painting on a raster engine uses the record where there is one, and skips shapes that are
 * out of sight or too small to see. Other targets get the renderer's output, with the separate
 * texts on top.
 */
#include "module_diagram/report/content/svgpicture.h"

#include <QPaintEngine>
#include <QSvgRenderer>

#include <algorithm>
#include <map>

namespace zeb::diagram::report {

namespace {

/// Edges that are slanted, round or translucent take longer than a plain sheet.
constexpr double LayersOfShape = 3;
/// For a line as long as the picture: it costs far more than the few pixels that it covers.
constexpr double LayersOfLine = 10;
/// A renderer paints so many in a few milliseconds.
constexpr std::size_t FewShapes = 1000;
/// Smaller shapes leave no trace on a screen.
constexpr double LeastPixels = 0.1;

double widthOf(const QPen& pen)
{
    // Qt draws a pen of width 0 one pixel wide, so only a missing pen counts as no line.
    return pen.style() == Qt::NoPen ? 0 : std::max(pen.widthF(), 1.0);
}

bool isFixed(const QPen& pen)
{
    return pen.isCosmetic() || pen.widthF() == 0;
}

QRectF widen(const QRectF& box, double margin)
{
    return box.adjusted(-margin, -margin, margin, margin);
}

// A curve takes three elements. The two that follow its first one match no branch when the loop
// reaches them, so they are not added twice. A curve must therefore never be split between two
// lists.
QPainterPath join(const std::vector<QPainterPath::Element>& elements)
{
    QPainterPath path;
    for (std::size_t i = 0; i < elements.size(); ++i) {
        if (elements[i].isMoveTo())
            path.moveTo(elements[i]);
        else if (elements[i].isLineTo())
            path.lineTo(elements[i]);
        else if (elements[i].isCurveTo())
            path.cubicTo(elements[i], elements[i + 1], elements[i + 2]);
    }
    return path;
}

} // namespace

/// Draws nothing, and notes what it is asked for.
class SvgPicture::Engine : public QPaintEngine
{
public:
    explicit Engine(SvgPicture& picture)
        : QPaintEngine(AllFeatures)
        , m_Picture(picture)
        , m_Shapes(picture.m_Shapes)
    {
    }

    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    Type type() const override { return User; }
    void updateState(const QPaintEngineState&) override { m_IsNewLook = true; }

    void drawPath(const QPainterPath& path) override { add(path, state->brush().style() != Qt::NoBrush); }
    void drawPolygon(const QPointF* points, int count, PolygonDrawMode mode) override
    {
        QPainterPath path;
        path.addPolygon(QPolygonF(QVector<QPointF>(points, points + count)));
        if (mode == WindingMode)
            path.setFillRule(Qt::WindingFill);
        if (mode != PolylineMode)
            path.closeSubpath();
        add(path, mode != PolylineMode && state->brush().style() != Qt::NoBrush);
    }
    void drawPixmap(const QRectF& box, const QPixmap& pixmap, const QRectF& part) override
    {
        drawImage(box, pixmap.toImage(), part, Qt::AutoColor);
    }
    void drawImage(const QRectF& box, const QImage& image, const QRectF& part, Qt::ImageConversionFlags) override
    {
        QPainterPath path;
        path.addRect(box);
        add(path, true);
        // The shape must have been added before: its rectangle says where the image goes, and the
        // index is the place that the next line fills.
        m_Shapes.all.back().image = int(m_Shapes.images.size());
        m_Shapes.images.push_back(part == image.rect() ? image : image.copy(part.toAlignedRect()));
    }

private:
    void add(const QPainterPath& path, bool isFilled)
    {
        // First of all, since the shape refers to the last look, and there is none before the
        // first call.
        takeLook(isFilled);
        const Look& look = m_Shapes.looks.back();
        const QRectF inside = look.transform.mapRect(path.controlPointRect());
        double line = widthOf(look.pen);
        // Such a line keeps its pixels however large the picture is painted, so its width is not
        // mapped but remembered for paintShapes(), which looks that much further around the clip.
        if (isFixed(look.pen))
            m_Shapes.fixedLine = std::max(m_Shapes.fixedLine, line);
        else
            line = look.transform.mapRect(QRectF(0, 0, line, line)).width();
        // The corner of two lines may jut out.
        const bool hasCorners = look.pen.joinStyle() == Qt::MiterJoin || look.pen.joinStyle() == Qt::SvgMiterJoin;
        // Wider than needed rather than too narrow, as a shape outside its box would vanish at the
        // edge of the clip. A line of 2 with a miter limit of 4 gets a margin of 8.
        const QRectF box = widen(inside, line * (hasCorners ? std::max(look.pen.miterLimit(), 1.0) : 1));
        const std::size_t firstPiece = m_Shapes.pieces.size();
        for (int start = 0; start < path.elementCount();)
            start = addPiece(path, start);
        m_Shapes.all.push_back(
            {box, int(m_Shapes.looks.size()) - 1, path.fillRule(), firstPiece, m_Shapes.pieces.size()});
        countLayers(inside, line, isFilled);
    }

    /// Returns where the next one begins.
    int addPiece(const QPainterPath& path, int start)
    {
        // Points are stored relative to the first one. A letter at (10, 20) and the same one at
        // (50, 20) give equal content, and so share one outline with two places.
        const QPointF place = path.elementAt(start);
        std::vector<QPainterPath::Element> elements;
        QByteArray content;
        int end = start;
        do {
            // Rounded, since the same letter further on differs in the last digits.
            const QPainterPath::Element element = path.elementAt(end);
            const float fromPlace[] = {float(element.x - place.x()), float(element.y - place.y())};
            elements.push_back({fromPlace[0], fromPlace[1], element.type});
            content.append(reinterpret_cast<const char*>(fromPlace), sizeof fromPlace).append(char(element.type));
        } while (++end < path.elementCount() && !path.elementAt(end).isMoveTo());

        // The index is that of the outline to be added next; it holds only because both containers
        // grow together.
        const auto [known, isNew] = m_Known.try_emplace(content, int(m_Shapes.outlines.size()));
        if (isNew)
            m_Shapes.outlines.push_back(join(elements));
        m_Shapes.pieces.push_back({known->second, place});
        return end;
    }

    void takeLook(bool isFilled)
    {
        // The flag is cleared on each call, so several state changes between two shapes make one
        // look. Whether the shape is filled counts as well, since an open line drops the brush
        // that the state still has.
        if (!std::exchange(m_IsNewLook, false) && isFilled == m_IsFilled)
            return;
        m_IsFilled = isFilled;
        m_Shapes.looks.push_back({state->transform(), state->pen(), isFilled ? state->brush() : QBrush(),
                                  state->opacity(), state->renderHints(), state->compositionMode()});
    }

    // In a picture of 200 by 100, a filled box of 100 by 50 adds 5000 / 20000 * 3 = 0.75, and a
    // line across the whole width adds 200 / 200 * 10 = 10. The line is widened before it is cut,
    // since a flat rectangle would have an empty intersection.
    void countLayers(const QRectF& inside, double line, bool isFilled)
    {
        const QSizeF all = m_Picture.m_Box.size();
        const QRectF filled = inside & m_Picture.m_Box;
        const QRectF drawn = widen(inside, line / 2) & m_Picture.m_Box;
        if (isFilled)
            m_Picture.m_Layers += filled.width() * filled.height() / (all.width() * all.height()) * LayersOfShape;
        if (line > 0)
            m_Picture.m_Layers +=
                std::max(drawn.width(), drawn.height()) / std::max(all.width(), all.height()) * LayersOfLine;
    }

    SvgPicture& m_Picture;
    Shapes& m_Shapes;
    std::map<QByteArray, int> m_Known;
    bool m_IsNewLook = true;
    bool m_IsFilled = false;
};

class SvgPicture::Device : public QPaintDevice
{
public:
    // Rounding may turn a tiny side into 0, hence at least one pixel each way.
    explicit Device(SvgPicture& picture)
        : m_Size(picture.m_Box.size().toSize().expandedTo({1, 1}))
        , m_Engine(picture)
    {
    }

    QPaintEngine* paintEngine() const override { return &m_Engine; }

protected:
    int metric(PaintDeviceMetric metric) const override
    {
        switch (metric) {
        case PdmWidth:
            return m_Size.width();
        case PdmHeight:
            return m_Size.height();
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
    const QSize m_Size;
    mutable Engine m_Engine;
};

// The renderer must not be null. It is moved into its member before the box is read from it, which
// relies on the order in which the members are declared.
SvgPicture::SvgPicture(std::unique_ptr<QSvgRenderer> renderer, SvgTexts texts)
    : mp_Renderer(std::move(renderer))
    , m_Texts(std::move(texts))
    , m_Box(QPointF(), mp_Renderer->viewBoxF().size())
    , m_Layers(0)
{
    // The renderer would take all of the device in place of an empty rectangle.
    if (m_Box.isEmpty())
        return;
    Device device(*this);
    QPainter painter(&device);
    mp_Renderer->render(&painter, m_Box);
    painter.end();
    // Only the shapes go; the layers counted on the way remain.
    if (m_Shapes.all.size() <= FewShapes)
        m_Shapes = {};
}

void SvgPicture::paint(QPainter& painter, const QRectF& target) const
{
    // Also keeps a default-constructed picture, which has no renderer, from reaching the calls
    // below.
    if (m_Box.isEmpty() || target.isEmpty())
        return;
    if (!m_Shapes.all.empty() && painter.paintEngine()->type() == QPaintEngine::Raster)
        return paintShapes(painter, target);
    mp_Renderer->render(&painter, target);
    painter.save();
    // The last step applies to the points first. With a view box that starts at x = 10 and is 200
    // wide, painted 400 wide, a text at x = 60 lands (60 - 10) * 2 = 100 from the left edge.
    painter.translate(target.topLeft());
    painter.scale(target.width() / m_Box.width(), target.height() / m_Box.height());
    painter.translate(-mp_Renderer->viewBoxF().topLeft());
    m_Texts.paint(painter);
    painter.restore();
}

// All pieces go into one path, since the fill rule has to see them together: the hole in a letter
// is a piece of its own.
QPainterPath SvgPicture::getPath(const Shape& shape) const
{
    QPainterPath path;
    path.setFillRule(shape.fillRule);
    for (std::size_t i = shape.firstPiece; i < shape.endPiece; ++i)
        path.addPath(m_Shapes.outlines[m_Shapes.pieces[i].outline].translated(m_Shapes.pieces[i].place));
    return path;
}

void SvgPicture::paintShapes(QPainter& painter, const QRectF& target) const
{
    QTransform toTarget = QTransform::fromTranslate(target.x(), target.y());
    toTarget.scale(target.width() / m_Box.width(), target.height() / m_Box.height());
    // From the picture to the target, then through whatever transform the painter already had.
    // Looks hold complete transforms from the recording, so they are set in place of the
    // painter's, not on top of it.
    const QTransform toDevice = toTarget * painter.worldTransform();
    const QRectF clip =
        painter.hasClipping() ? painter.worldTransform().mapRect(painter.clipBoundingRect()) : QRectF(painter.window());
    const QRectF seen = widen(clip, m_Shapes.fixedLine);

    painter.save();
    const double opacity = painter.opacity();
    int used = -1;
    // In the order of recording, since later shapes cover earlier ones.
    for (const Shape& shape : m_Shapes.all) {
        const QRectF box = toDevice.mapRect(shape.box);
        if (!box.intersects(seen) || std::max(box.width(), box.height()) < LeastPixels)
            continue;
        const Look& look = m_Shapes.looks[shape.look];
        // Neighbours often share a look, so the painter is set up only when it changes; -1 matches
        // none, which makes the first visible shape set it.
        if (std::exchange(used, shape.look) != shape.look) {
            painter.setTransform(look.transform * toDevice);
            painter.setPen(look.pen);
            painter.setBrush(look.brush);
            painter.setOpacity(opacity * look.opacity);
            // Hints are only added by the next call, so those of the look before must be switched
            // off first.
            painter.setRenderHints(painter.renderHints(), false);
            painter.setRenderHints(look.hints);
            painter.setCompositionMode(look.composition);
        }
        if (shape.image < 0)
            painter.drawPath(getPath(shape));
        else
            painter.drawImage(getPath(shape).boundingRect(), m_Shapes.images[shape.image]);
    }
    painter.restore();
}

} // namespace zeb::diagram::report
