/*
 * Surrounds a diagram with axes, labelled beams, step numbers, units and inscriptions.
 * calculatePaintBaseValues chooses the y unit, writes and measures the beam labels, and derives
 * from them the point where the axes cross. Margins and painting build on that point, so it must
 * be up to date before the size is asked for or anything is drawn. Painting puts beams and step
 * marks at the back, then the inner diagram with the crossing as its origin, and axes,
 * inscriptions and arrows on top.
 */
#include "module_diagram/diagrams/decorators/xyaxis.h"

#include "module_diagram/diagrams/painting.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_scene/tree/measuresystem.h"

#include <QRegularExpression>

using zeb::diagram::model::ZebDiagramModel;

namespace zeb::diagram::diagrams {

namespace {

/// Between texts and their axis, and around the whole.
constexpr double Spacing = 10;
// How far a beam sticks out to the left of the y axis.
constexpr double BeamOverhang = 3;
constexpr double TickLength = 3;
constexpr double InscriptionGap = 2;
constexpr double XLabelGap = 5;
constexpr double YLabelGap = 10;
// Shaft and head together; the head takes the outer half.
constexpr double ArrowLength = 18;
constexpr double ArrowWidth = 5;
constexpr double XUnitGap = 2;
/// From the y axis.
constexpr double YUnitGap = 6 + 0.5 * ArrowWidth;
constexpr int UnitFontPixels = 8;

/// Labels have two decimals, or enough for two digits of the interval, so that those of small areas are right too.
double getRoundingFactor(double interval)
{
    // For an interval of 0.02, log10 is about -1.7 and its floor -2, so the factor is 10^3 and
    // labels get three decimals. The test for above 0 also keeps zero away from the logarithm.
    return interval > 0 && interval < 0.1 ? std::pow(10, 1 - std::floor(std::log10(interval))) : 100;
}

/// One way to write a unit, in both systems.
struct Spelling
{
    // Spellings may occur in several pairs, and the first pair that fits wins. A metric "mm"
    // therefore turns into "inch", not "in".
    QString metric;
    QString imperial;
};

/// The program's own ones come first.
const std::map<int, std::vector<Spelling>> Spellings = {
    {ZebDiagramModel::AREA,
     {{"qmm", "sq in"},
      {"mm²", "in²"},
      {"mm²", "inch²"},
      {"mm2", "in2"},
      {"mm^2", "in^2"},
      {"sq mm", "sq in"},
      {"sq mm", "sq inch"},
      {"sq. mm", "sq. in."},
      {"sq. mm", "sq. in"},
      {"square millimetres", "square inches"},
      {"square millimeters", "square inches"}}},
    {ZebDiagramModel::PERIMETER,
     {{"mm", "inch"}, {"mm", "in"}, {"mm", "inches"}, {"millimetres", "inches"}, {"millimeters", "inches"}}},
    {ZebDiagramModel::PERIMETER_AREA_QUOTIENT,
     {{"1/mm", "1/inch"}, {"1/mm", "1/in"}, {"mm⁻¹", "in⁻¹"}, {"mm^-1", "in^-1"}, {"mm/mm²", "in/in²"}}}};

/// Goes on from the end of an axis, in a direction of length 1.
void drawArrow(QPainter* painter, const QPointF& start, const QPointF& direction)
{
    // From (0, 0) in direction (0, 1), the line runs to (0, 18) and the head from y = 9 to the
    // tip. Its base is 5 wide, because side is the direction turned by a quarter and scaled to
    // half the width. A direction of another length would scale the whole arrow.
    const QPointF tip = start + ArrowLength * direction;
    const QPointF base = start + 0.5 * ArrowLength * direction;
    const QPointF side = 0.5 * ArrowWidth * QPointF(-direction.y(), direction.x());
    drawPixelLine(painter, start, tip);
    painter->drawPolygon(QPolygonF({base + side, tip, base - side}));
}

} // namespace

XYAxis::XYAxis(Diagram* inner, bool showYAxis, bool crossBeams, bool axisArrows)
    : DiagramDecorator(inner, getParameterSetName())
    , m_ShowsYAxis(showYAxis)
    , m_ShowsCrossBeams(crossBeams)
    , m_ShowsArrows(axisArrows)
{
    m_UnitFont.setPixelSize(UnitFontPixels);
    m_UnitFont.setItalic(true);

    // The defaults are the texts "1" and "0" of the constructor's flags, so parameters and fields
    // agree from the start.
    addParameter(m_ShowsYAxis, "Show Y-axis", QObject::tr("Show Y-axis"), QString::number(showYAxis));
    addParameter(m_ShowsCrossBeams, "Enable cross beams", QObject::tr("Show cross beams in the diagram"),
                 QString::number(crossBeams));
    addParameter(m_ShowsArrows, "Enable axis arrows", QObject::tr("Show axis arrows in the diagram"),
                 QString::number(axisArrows));
    addParameter(m_EnteredBeamCount, "Cross beam count", QObject::tr("The number of cross beams"), "10");
    addColorParameter(m_XAxisColor, "X-axis color", QObject::tr("The color for the X-axis"));
    addColorParameter(m_YAxisColor, "Y-axis color", QObject::tr("The color for the Y-axis"));
    addColorParameter(m_XUnitColor, "X-unit color", QObject::tr("The color for the X-unit text"));
    addColorParameter(m_YUnitColor, "Y-unit color", QObject::tr("The color for the Y-unit text"));
    addParameter(m_XInscription, "X-axis inscription", QObject::tr("X-axis inscription"), QString());
    addParameter(m_YInscription, "Y-axis inscription", QObject::tr("Y-axis inscription"), QString());
    addParameter(m_XUnit, getXAxisUnitParameterName(), QObject::tr("X-axis unit"), "X");
    addParameter(m_EnteredYUnit, getYAxisUnitParameterName(), QObject::tr("Y-axis unit"), "Y");
    addLineWidthParameter();
}

// Translates a unit into the measure system in use and keeps the brackets around it. With
// PERIMETER and an imperial system, "[mm]" is compared as "mm" and comes back as "[inch]". A unit
// that is already right, one that is not in the table, or an option without spellings comes back
// unchanged.
QString XYAxis::getPresentUnit(const QString& unit, int option)
{
    const auto spellings = Spellings.find(option);
    if (spellings == Spellings.end())
        return unit;
    static const QRegularExpression brackets(R"(^[\s\[(]+|[\s\])]+$)");
    const QString bare = QString(unit).remove(brackets);
    // The system counts as metric if converting 1 yields 1 again.
    const bool isMetric = zeb::util::MeasureSystem::getInstance()->measure(1) == 1;
    for (const Spelling& each : spellings->second) {
        const QString& present = isMetric ? each.metric : each.imperial;
        if (bare.compare(present, Qt::CaseInsensitive) == 0)
            return unit;
        // The replacement searches for the bare text as it was typed, so a different case, such as
        // "MM", is found too.
        if (bare.compare(isMetric ? each.imperial : each.metric, Qt::CaseInsensitive) == 0)
            return QString(unit).replace(bare, present);
    }
    return unit;
}

void XYAxis::updateParameters()
{
    DiagramDecorator::updateParameters();
    // Zero or a negative number leaves the previous count in force.
    if (m_EnteredBeamCount > 0)
        m_BeamCount = m_EnteredBeamCount;
}

// Layout

float XYAxis::getLargestValue() const
{
    // Follows the way getValues groups the data: single values, one sum over the whole model, or
    // one sum for each plain model.
    if (getValueMode() == EACH_VALUE)
        return m_Model->getMaxBaseValue();
    return getValueMode() == TOTAL_SUM ? m_Model->getMaxBaseSum() : m_Model->getMaxModelBaseSum();
}

/// What the first plain model measures; 0 when it shows no contacts.
int XYAxis::getSelectOption() const
{
    const std::vector<model::DiagramModel*> models = m_Model->getPlainModels();
    const auto* const first = models.empty() ? nullptr : dynamic_cast<const ZebDiagramModel*>(models.front());
    return first ? first->getSelectOption() : 0;
}

void XYAxis::calculateBeamLabels()
{
    // Emptied before the early return: without labels, drawCrossBeams draws nothing, and the
    // layout reserves no label width.
    m_BeamLabels.clear();
    m_LabelWidth = 0;
    if (!m_ShowsCrossBeams)
        return;
    const QFontMetrics metrics(getFont());
    // At most one beam for each pixel of height. This may be 0 for an empty content; then only the
    // label "0" is made and the loop with its division by beams is not entered.
    const int beams = std::min(m_BeamCount, toPixel(getContentHeight()));
    const double largest = getLargestValue();
    const double factor = getRoundingFactor(largest / std::max(beams, 1));
    m_BeamLabels << "0";
    // With a largest value of 12 and 10 beams the factor is 100, and beam 1 gets 0.1 * 12 * 100 =
    // 120, divided by 100, so "1.2". The last beam stands for the largest value itself.
    for (int i = 1; i <= beams; ++i)
        m_BeamLabels << QString::number(std::round(double(i) / beams * largest * factor) / factor);
    for (const QString& label : m_BeamLabels)
        m_LabelWidth = std::max<double>(m_LabelWidth, metrics.horizontalAdvance(label));
    if (getUnitWidth(m_YUnit) + YUnitGap > m_LabelWidth)
        m_LabelWidth = getUnitWidth(m_YUnit);
}

void XYAxis::calculatePaintBaseValues()
{
    // The order matters: the number of labels depends on the content height, and the label width
    // takes the y unit into account.
    DiagramDecorator::calculatePaintBaseValues();
    m_YUnit = getPresentUnit(m_EnteredYUnit, getSelectOption());
    calculateBeamLabels();
    // Without cross beams, nothing else makes room for the unit.
    const double unitRoom = m_ShowsYAxis && m_ShowsArrows ? getUnitWidth(m_YUnit) + YUnitGap : 0;
    // With labels 30 wide, a narrow unit, a font height of 12 and no inscriptions, the axes cross
    // at x = 30 + 10 + 10 = 50 and y = 12 + 10 + 5 = 27.
    m_Crossing = {std::max(m_LabelWidth + Spacing + YLabelGap, unitRoom) + getInscriptionHeight(m_YInscription),
                  QFontMetrics(getFont()).height() + Spacing + XLabelGap + getInscriptionHeight(m_XInscription)};
}

/// With its gap; 0 for an empty one.
double XYAxis::getInscriptionHeight(const QString& inscription) const
{
    return inscription.isEmpty() ? 0 : QFontMetrics(getFont()).height() + InscriptionGap;
}

/// The y inscription stays above it.
double XYAxis::getXInscriptionTop() const
{
    return 2 * getInscriptionHeight(m_XInscription);
}

double XYAxis::getLackingRoom(const QString& inscription, double room) const
{
    // Whole pixels by which the text is longer than the room: 120 in a room of 100 gives 20. A
    // text that fits gives 0, not a negative margin.
    return std::max(0.0, std::ceil(QFontMetrics(getFont()).horizontalAdvance(inscription) - room));
}

/// Italics lean beyond their advance.
double XYAxis::getUnitWidth(const QString& unit) const
{
    const QFontMetrics metrics(m_UnitFont);
    return std::max(metrics.horizontalAdvance(unit), metrics.tightBoundingRect(unit).right());
}

double XYAxis::getLeftMargin() const
{
    double margin = mp_Inner->getLeftMargin() + m_Crossing.x();
    if (m_ShowsYAxis)
        margin += m_LabelWidth;
    if (m_ShowsYAxis && !m_YInscription.isEmpty())
        margin += InscriptionGap + getInscriptionHeight(m_YInscription) + getUnitWidth(m_YUnit);
    return margin;
}

double XYAxis::getRightMargin() const
{
    const double margin =
        mp_Inner->getRightMargin() + Spacing + (m_ShowsArrows ? std::max(getUnitWidth(m_XUnit), ArrowLength) : 0);
    // The inscription may use the full width. With 60 on the left, 100 of content and 28 here, a
    // text 200 wide needs 200 - 188 = 12 more. As this calls getLeftMargin, that one must not ask
    // for the right margin, or the calls would never end.
    return margin + getLackingRoom(m_XInscription, getLeftMargin() + getContentWidth() + margin);
}

// The y inscription is turned by 90 degrees, so its length has to fit the height, less the strip
// at the bottom that is kept for the x inscription. getBottomMargin must not depend on this margin
// in turn.
double XYAxis::getTopMargin() const
{
    const double margin = mp_Inner->getTopMargin() + Spacing + (m_ShowsArrows ? ArrowLength : 0);
    return margin +
           getLackingRoom(m_YInscription, getBottomMargin() + getContentHeight() + margin - getXInscriptionTop());
}

double XYAxis::getBottomMargin() const
{
    return mp_Inner->getBottomMargin() + m_Crossing.y() +
           (m_XInscription.isEmpty() ? 0 : InscriptionGap + getInscriptionHeight(m_XInscription));
}

// Painting. With y up, what a QRectF calls its top is its lower edge.

void XYAxis::doThePainting(QPainter* painter)
{
    const QRectF content(m_Crossing, QSizeF(getContentWidth(), getContentHeight()));
    {
        // The step marks share the pale beam pen; without beams they use the pen that the painter
        // already has.
        const PainterScope scope(painter, m_ShowsCrossBeams ? getLinePen(Qt::lightGray) : painter->pen());
        drawCrossBeams(painter, content);
        drawSteps(painter);
    }
    mp_Inner->setOrigin(m_Crossing);
    mp_Inner->doThePainting(painter);
    // Drawn after the inner diagram, so that its shapes do not cover the axes.
    drawAxes(painter, content);
    drawInscriptions(painter);
    if (m_ShowsArrows)
        drawArrows(painter, content);
}

void XYAxis::drawCrossBeams(QPainter* painter, const QRectF& content) const
{
    const QFontMetrics metrics = painter->fontMetrics();
    // There is one label more than there are intervals: 11 labels over a height of 200 are 20
    // apart. The lower limit of 1 avoids a division by zero if there is only the label "0".
    const double interval = content.height() / std::max(m_BeamLabels.size() - 1, 1);
    // Minus infinity lets the first label pass. With beams 4 apart and an ascent of 9, the labels
    // at 0, 12 and 24 are written and those between are left out, though their lines are drawn.
    double lastLabelled = -std::numeric_limits<double>::infinity();
    for (int i = 0; i < m_BeamLabels.size(); ++i) {
        const double y = content.y() + i * interval;
        // The label "0" gets no beam, because the x axis runs there.
        if (i > 0)
            drawPixelLine(painter, {content.left() - BeamOverhang, y}, {content.right(), y});
        // Of labels that would cover each other, the lower stays.
        if (y - lastLabelled < metrics.ascent())
            continue;
        lastLabelled = y;
        // The position is the middle of the text, so half its width is taken off. All labels thus
        // end 10 left of the axis, whatever their length.
        const double x = content.left() - 0.5 * metrics.horizontalAdvance(m_BeamLabels[i]) - Spacing;
        const PainterScope scope(painter, m_YUnitColor);
        drawTextOver(painter, {x, y - metrics.height() / 1.5}, m_BeamLabels[i]);
    }
}

void XYAxis::drawSteps(QPainter* painter) const
{
    const VisibleSpan visible(painter);
    const double y = m_Crossing.y();
    const double numberY = y - painter->fontMetrics().height() - XLabelGap;
    double x = m_Crossing.x();
    for (int step = getFirstStep(); step < getEndStep(); ++step) {
        const double width = getStepWidth(step);
        // Has to come before the check for visibility: a skipped step still moves the following
        // ones to the right.
        x += width;
        if (!visible.touches(x - width, width))
            continue;
        // The mark stands at the end of the step and the number under its middle: a step from 100
        // to 130 has its mark at 130 and its number at 115.
        drawPixelLine(painter, {x, y}, {x, y - TickLength});
        const PainterScope scope(painter, m_XUnitColor);
        drawTextOver(painter, {x - 0.5 * width, numberY}, QString::number(step));
    }
}

void XYAxis::drawAxes(QPainter* painter, const QRectF& content) const
{
    const PainterScope scope(painter, getLinePen(m_YAxisColor));
    if (m_ShowsYAxis) {
        drawPixelLine(painter, content.topLeft(), content.bottomLeft());
        // The y axis is repeated at the right end of the content.
        drawPixelLine(painter, content.topRight(), content.bottomRight());
    }
    painter->setPen(getLinePen(m_XAxisColor));
    drawPixelLine(painter, content.topLeft(), content.topRight());
}

void XYAxis::drawInscriptions(QPainter* painter) const
{
    const QFontMetrics metrics = painter->fontMetrics();
    const QPointF middle = m_Crossing + 0.5 * QPointF(getContentWidth(), getContentHeight());
    if (!m_XInscription.isEmpty()) {
        const double width = metrics.horizontalAdvance(m_XInscription);
        const double x = moveInside(middle.x(), width, getSize().width());
        drawTextOver(painter, {x, InscriptionGap + 0.5 * metrics.height()}, m_XInscription);
    }
    if (!m_YInscription.isEmpty()) {
        // After the turn, the width of the text extends along y. The position is its middle, so
        // half the width is added to the top of the x inscription: with a strip of 28 and a text
        // of 80, the middle lies at 68 or higher.
        const double width = metrics.horizontalAdvance(m_YInscription);
        const double y =
            std::max(moveInside(middle.y(), width, getSize().height()), getXInscriptionTop() + 0.5 * width);
        drawTextOver(painter, {0.5 * metrics.height() + Spacing, y}, m_YInscription, 90);
    }
}

void XYAxis::drawArrows(QPainter* painter, const QRectF& content) const
{
    // Read before the font changes; afterwards it would be the height of the smaller unit font.
    const double textHeight = painter->fontMetrics().height();
    const PainterScope scope(painter);
    painter->setBrush(Qt::black);
    painter->setFont(m_UnitFont);
    if (m_ShowsYAxis) {
        drawArrow(painter, content.bottomLeft(), {0, 1});
        // Starts left of the arrow by the gap and the unit's own width, so a longer unit grows to
        // the left and stays clear of the head.
        drawUprightText(painter, content.bottomLeft() + QPointF(-YUnitGap - getUnitWidth(m_YUnit), 0.5 * ArrowLength),
                        m_YUnit);
    }
    drawArrow(painter, content.topRight(), {1, 0});
    drawUprightText(painter, content.topRight() + QPointF(0.5 * ArrowLength, -XUnitGap - textHeight), m_XUnit);
}

} // namespace zeb::diagram::diagrams
