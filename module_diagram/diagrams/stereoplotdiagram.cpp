/*
 * Plots each direction as a vector in a net of rings, with inscriptions, ring labels, names and an
 * optional table. calculatePaintBaseValues has to run before doThePainting: it sets up the models
 * and derives the table height, the name width and the margin that painting relies on. Both fetch
 * the entries anew and place names through the same functions, so the margin is measured on the
 * layout that is drawn. The placing functions work around the centre of the net, with y growing
 * upwards.
 */
#include "module_diagram/diagrams/stereoplotdiagram.h"

#include "kernel/main/form/parameterpanelfactory.h"
#include "module_diagram/diagrams/painting.h"
#include "module_diagram/util/angles.h"

#include <QtMath>

using zeb::util::diagram::Angles;

namespace zeb::diagram::diagrams {

namespace {

/// Between a text and its ring or vector.
constexpr double TextGap = 5;
/// A name that would cover a text moves on in the direction of its vector, so far and in such steps.
constexpr double LargestNameGap = 80;
constexpr double NameGapStep = 3;
constexpr double RowSpacing = 2;
constexpr double TableGap = 10;
constexpr double SmallestNameWidth = 70;
constexpr double LargestNameWidth = 187.5;
constexpr double NamePadding = 5;
constexpr double DipWidth = 40;
constexpr double DotRadius = 2;

/// The dips of the inner rings.
constexpr double RingDips[] = {67.5, 45, 22.5};

QPointF getDirection(double degrees)
{
    return {std::cos(qDegreesToRadians(degrees)), std::sin(qDegreesToRadians(degrees))};
}

// Angles that are NaN would spoil every coordinate computed from them, so such an entry gets
// neither vector nor name.
bool hasVector(const StereoEntry& entry)
{
    return entry.isVisible && !std::isnan(entry.dip) && !std::isnan(entry.dipDirection);
}

void drawArrowHead(QPainter* painter, const QPointF& tip, double degrees, bool pointsInwards)
{
    const PainterScope scope(painter);
    // The head is drawn at the origin along the positive x axis, so the painter is first moved to
    // the tip and then turned. In the other order the tip itself would be swung around the centre.
    // Half a turn makes the head point back to the centre.
    painter->translate(tip);
    painter->rotate(pointsInwards ? degrees + 180 : degrees);
    painter->drawLine(-2, 2, 1, 0);
    painter->drawLine(-2, -2, 1, 0);
}

} // namespace

StereoPlotDiagram::StereoPlotDiagram(const ModelPtr& model)
    : Diagram(model, "Stereoplot options")
{
    addParameter(m_AlignsTop, "Align Top", QObject::tr("Align reference vector to PI/2"), "0");
    // The name comes from a function because showsFittingPlanes finds the parameter by the same
    // name.
    addParameter(m_UsesFittingPlanes, getFittingPlanesParameterName(),
                 QObject::tr("use scene fitting planes instead of timesteps"), "0");
    addParameter(m_ShowsAngles, "Show angles", QObject::tr("Show angles"), "1");
    addInscriptionParameter(m_Right, "Right", QObject::tr("Right (2 PI) inscription"), "buccal");
    addInscriptionParameter(m_Top, "Top", QObject::tr("Top (PI/2) inscription"), "mesial");
    addInscriptionParameter(m_Left, "Left", QObject::tr("Left (PI) inscription"), "lingual");
    addInscriptionParameter(m_Bottom, "Bottom", QObject::tr("Bottom (1 1/2 PI) inscription"), "distal");
    addColorParameter(m_InnerRingColor, "Inner ring color", QObject::tr("The color for the inner stereoplot rings"));
    addColorParameter(m_OuterRingColor, "Outer ring color", QObject::tr("The color for the outer stereoplot ring"));
    addColorParameter(m_RingLabelColor, "Ring description color", QObject::tr("The color for the ring description"));
    addParameter(m_ShowsNames, "Show collision group names", QObject::tr("Show collision group names"), "1");
    addLineWidthParameter();
}

void StereoPlotDiagram::addInscriptionParameter(QString& field, const QString& name, const QString& description,
                                                const QString& defaultText)
{
    // Static because its address is handed to the parameters: one factory, made at the first call,
    // serves all inscriptions of all plots.
    static zeb::main::ComboBoxParameterPanelFactory factory(
        std::list<QString>{"mesial", "distal", "buccal", "lingual"});
    addParameter(field, name, description, defaultText)->setParameterPanelFactory(&factory);
}

void StereoPlotDiagram::updateParameters()
{
    // The base class goes first, because the choice below depends on m_UsesFittingPlanes.
    Diagram::updateParameters();
    m_UsesFittingPlanes ? showFittingPlanes(*m_Model) : showRegions(*m_Model);
}

StereoEntries StereoPlotDiagram::findEntries() const
{
    // The range of steps counts for regions only.
    return m_UsesFittingPlanes ? findFittingPlaneEntries(*m_Model)
                               : findRegionEntries(*m_Model, getFirstStep(), getEndStep());
}

/// Counter-clockwise from the right.
double StereoPlotDiagram::getDegrees(const StereoEntry& entry) const
{
    // The quarter turn matches the reference line in drawNet: with it, a dip direction of 30 is
    // drawn at 120.
    return entry.dipDirection + (m_AlignsTop ? 90 : 0);
}

double StereoPlotDiagram::getLength(double dip)
{
    // Linear in the dip: 0 gives 250, 45 gives 125 and 90 gives 0.
    return Radius - dip / 90 * Radius;
}

// Layout

void StereoPlotDiagram::calculatePaintBaseValues()
{
    Diagram::calculatePaintBaseValues();
    updateParameters();
    const StereoEntries entries = findEntries();
    // Has to come before calculateMargin, which places the table cells too and needs the new
    // m_NameWidth for them.
    calculateTable(entries);
    calculateMargin(entries);
}

/// For the inscriptions, and more where a long name would leave the picture.
void StereoPlotDiagram::calculateMargin(const StereoEntries& entries)
{
    const QFontMetrics metrics(getFont());
    // One margin serves all sides, so the largest need counts. Side texts 40 and 45 wide and a
    // font height of 15 give 15 + 45 = 60.
    m_Margin = BaseMargin + std::max({metrics.horizontalAdvance(m_Right), metrics.horizontalAdvance(m_Left),
                                      m_Top.isEmpty() && m_Bottom.isEmpty() ? 0 : metrics.height()});
    // Names are turned, so the corners of their outlines are measured. A corner at x = 300.4 needs
    // ceil(300.4 + 1 - 250) = 52.
    for (const PlacedText& name : placeNames(entries, placeFixedTexts(entries)))
        for (const QPointF& corner : name.getOutline(metrics))
            m_Margin = std::max(m_Margin, std::ceil(std::max(std::abs(corner.x()), std::abs(corner.y())) + 1 - Radius));
}

void StereoPlotDiagram::calculateTable(const StereoEntries& entries)
{
    const QFontMetrics metrics(getFont());
    // The extra row is the header. Three entries at a font height of 15 take 10 + 4 * 17 = 78.
    m_TableHeight = m_ShowsAngles ? TableGap + (1 + entries.size()) * (metrics.height() + RowSpacing) : 0;
    double widest = SmallestNameWidth;
    for (const StereoEntry& entry : entries)
        if (entry.isVisible)
            widest = std::max<double>(widest, metrics.horizontalAdvance(entry.name));
    // The column is thus between 75 and 192.5 wide, padding included.
    m_NameWidth = std::min(widest, LargestNameWidth) + NamePadding;
}

PlacedTexts StereoPlotDiagram::placeInscriptions() const
{
    const QFontMetrics metrics(getFont());
    const double half = 0.5 * metrics.height();
    // The side texts are lowered by half their height to centre them on the horizontal axis. The
    // left one also moves out by its own width: 40 wide, it runs from -295 to -255.
    return {{m_Right, {Radius + TextGap, -half}},
            {m_Top, {-0.5 * metrics.horizontalAdvance(m_Top), Radius + half}},
            {m_Left, {-Radius - metrics.horizontalAdvance(m_Left) - TextGap, -half}},
            {m_Bottom, {-0.5 * metrics.horizontalAdvance(m_Bottom), -Radius - half - TextGap}}};
}

PlacedTexts StereoPlotDiagram::placeRingLabels() const
{
    const QFontMetrics metrics(getFont());
    const double aside = getLineWidth() + 1;
    PlacedTexts labels;
    for (const double dip : RingDips) {
        const QString label = QString::number(dip) + QChar(0x00b0);
        // The labels keep to the reference line of drawNet: beside it and just above their ring
        // when it points up, otherwise along it and ending at the ring. For a dip of 45 and a line
        // width of 1, that is (2, 127) in the first case.
        const QPointF start = m_AlignsTop ? QPointF(aside, toPixel(getLength(dip) + aside))
                                          : QPointF(toPixel(getLength(dip) - metrics.horizontalAdvance(label)), aside);
        labels.push_back({label, start, m_RingLabelColor});
    }
    return labels;
}

PlacedTexts StereoPlotDiagram::placeTable(const StereoEntries& entries) const
{
    const QFontMetrics metrics(getFont());
    PlacedTexts cells;
    // The first row lies below the net, and each further row is reached by subtracting, since y
    // grows upwards.
    double y = -Radius - TableGap - TextGap - metrics.height();
    const auto addRow = [&](const QString& name, const QColor& color, const QString& dip, const QString& direction) {
        cells.push_back({shortenToWidth(name, metrics, m_NameWidth), {-Radius, y}, toTextColor(color)});
        cells.push_back({dip, {-Radius + m_NameWidth, y}});
        cells.push_back({direction, {-Radius + m_NameWidth + DipWidth, y}});
        y -= metrics.height() + RowSpacing;
    };
    addRow("Name", Qt::black, "Dip", "Dip-Direction");
    // Entries without angles still get a row; only hidden ones are passed over.
    for (const StereoEntry& entry : entries)
        if (entry.isVisible)
            addRow(entry.name, entry.color, Angles::toText(entry.dip), Angles::toText(entry.dipDirection));
    return cells;
}

PlacedTexts StereoPlotDiagram::placeFixedTexts(const StereoEntries& entries) const
{
    // These texts have fixed places, and placeNames has to fit the names around them.
    PlacedTexts texts = placeInscriptions() + placeRingLabels();
    return m_ShowsAngles ? texts + placeTable(entries) : texts;
}

/// A name goes on beyond the tip of its vector; on the left it ends there, so that it is not upside down.
PlacedText StereoPlotDiagram::placeName(const StereoEntry& entry, double gap) const
{
    const QFontMetrics metrics(getFont());
    const double degrees = getDegrees(entry);
    const QPointF direction = getDirection(degrees);
    // The cosine of 270 degrees comes out as a tiny negative number. The tolerance keeps vertical
    // vectors from being taken for left ones.
    const bool isLeft = direction.x() < -1e-9;
    // At right angles to the vector, by half the text height, so that the vector's line runs
    // through the middle of the name. The sign flips on the left because the text is turned by 180
    // degrees there.
    const QPointF below = (isLeft ? -1 : 1) * (metrics.height() / 2) * QPointF(direction.y(), -direction.x());
    // On the left the text starts at its far end. At 180 degrees, with a dip of 0, a gap of 5 and
    // a width of 60, it starts 315 from the centre and ends at 255.
    const double distance = getLength(entry.dip) + gap + (isLeft ? metrics.horizontalAdvance(entry.name) : 0);
    return {entry.name, distance * direction + below, toTextColor(entry.color), isLeft ? degrees + 180 : degrees};
}

/// A name that finds no room is left out; the table has it.
PlacedTexts StereoPlotDiagram::placeNames(const StereoEntries& entries, const PlacedTexts& others) const
{
    if (!m_ShowsNames || m_UsesFittingPlanes)
        return {};
    TextRoom room(getFont(), others);
    PlacedTexts names;
    // The gaps tried are 5, 8, 11 and so on up to 80, and the first place that is accepted ends
    // the search. Without a vector there is no try at all.
    for (const StereoEntry& entry : entries)
        for (double gap = TextGap; hasVector(entry) && gap <= LargestNameGap; gap += NameGapStep)
            if (const PlacedText name = placeName(entry, gap); room.take(name)) {
                names.push_back(name);
                break;
            }
    return names;
}

// Painting

void StereoPlotDiagram::doThePainting(QPainter* painter)
{
    const StereoEntries entries = findEntries();
    const PainterScope scope(painter, QPen(Qt::black));
    // Moves the origin to the centre of the net. The bottom margin contains the table height,
    // which leaves room for the table below.
    painter->translate(m_Margin + Radius, getBottomMargin() + Radius);
    for (const StereoEntry& entry : entries)
        if (hasVector(entry))
            drawVector(painter, entry);
    // The net goes over the vectors, and the texts come last so that no line crosses them out.
    drawNet(painter);
    const PlacedTexts fixed = placeFixedTexts(entries);
    for (const PlacedText& text : placeNames(entries, fixed) + fixed)
        text.draw(painter);
}

void StereoPlotDiagram::drawVector(QPainter* painter, const StereoEntry& entry) const
{
    const PainterScope scope(painter, getLinePen(entry.color));
    const double degrees = getDegrees(entry);
    const QPointF direction = getDirection(degrees);
    const double length = getLength(entry.dip);
    // A dip of 90 has length 0, where line and arrow head would show no direction, so a dot stands
    // for it.
    if (toPixel(length) == 0) {
        painter->setBrush(entry.color);
        painter->drawEllipse(QPointF(), DotRadius, DotRadius);
    } else {
        drawPixelLine(painter, {}, length * direction);
        drawArrowHead(painter, length * direction, degrees, entry.isUpward);
    }
}

void StereoPlotDiagram::drawNet(QPainter* painter) const
{
    const PainterScope scope(painter, getLinePen(m_InnerRingColor));
    // The radii are 62.5, 125 and 187.5, from the steepest dip outwards.
    for (const double dip : RingDips)
        painter->drawEllipse(QPointF(), getLength(dip), getLength(dip));
    painter->setPen(getLinePen(m_OuterRingColor));
    painter->drawEllipse(QPointF(), Radius, Radius);
    painter->setPen(getLinePen(Qt::black));
    // Marks the dip direction 0, so it has to turn with m_AlignsTop just as getDegrees does.
    drawPixelLine(painter, {}, m_AlignsTop ? QPointF(0, Radius) : QPointF(Radius, 0));
}

bool showsFittingPlanes(Diagram& diagram)
{
    // Goes by the parameter and not by the type, so a diagram that lacks the parameter simply
    // gives false.
    auto* const parameter = diagram.findParameter(StereoPlotDiagram::getFittingPlanesParameterName());
    return parameter && parameter->toString() == "1";
}

} // namespace zeb::diagram::diagrams
