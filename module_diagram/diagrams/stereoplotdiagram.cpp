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

bool hasVector(const StereoEntry& entry)
{
    return entry.isVisible && !std::isnan(entry.dip) && !std::isnan(entry.dipDirection);
}

void drawArrowHead(QPainter* painter, const QPointF& tip, double degrees, bool pointsInwards)
{
    const PainterScope scope(painter);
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
    static zeb::main::ComboBoxParameterPanelFactory factory(
        std::list<QString>{"mesial", "distal", "buccal", "lingual"});
    addParameter(field, name, description, defaultText)->setParameterPanelFactory(&factory);
}

void StereoPlotDiagram::updateParameters()
{
    Diagram::updateParameters();
    m_UsesFittingPlanes ? showFittingPlanes(*m_Model) : showRegions(*m_Model);
}

StereoEntries StereoPlotDiagram::findEntries() const
{
    return m_UsesFittingPlanes ? findFittingPlaneEntries(*m_Model)
                               : findRegionEntries(*m_Model, getFirstStep(), getEndStep());
}

/// Counter-clockwise from the right.
double StereoPlotDiagram::getDegrees(const StereoEntry& entry) const
{
    return entry.dipDirection + (m_AlignsTop ? 90 : 0);
}

double StereoPlotDiagram::getLength(double dip)
{
    return Radius - dip / 90 * Radius;
}

QString StereoPlotDiagram::getLabel(const StereoEntry& entry) const
{
    return m_ShowsNames && !m_UsesFittingPlanes ? entry.name : QString();
}

// Layout

void StereoPlotDiagram::calculatePaintBaseValues()
{
    Diagram::calculatePaintBaseValues();
    updateParameters();
    const StereoEntries entries = findEntries();
    calculateMargin(entries);
    calculateTable(entries);
}

/// For the inscriptions, and more where a long name would leave the picture.
void StereoPlotDiagram::calculateMargin(const StereoEntries& entries)
{
    const QFontMetrics metrics(getFont());
    m_Margin = BaseMargin + std::max({metrics.horizontalAdvance(m_Right), metrics.horizontalAdvance(m_Left),
                                      m_Top.isEmpty() && m_Bottom.isEmpty() ? 0 : metrics.height()});
    for (const StereoEntry& entry : entries) {
        if (!hasVector(entry) || getLabel(entry).isEmpty())
            continue;
        const QPointF direction = getDirection(getDegrees(entry));
        const auto [across, along] = std::minmax({std::abs(direction.x()), std::abs(direction.y())});
        const double end = getLength(entry.dip) + TextGap + metrics.horizontalAdvance(entry.name);
        m_Margin = std::max(m_Margin, std::ceil(end * along + metrics.height() * across - Radius));
    }
}

void StereoPlotDiagram::calculateTable(const StereoEntries& entries)
{
    const QFontMetrics metrics(getFont());
    m_TableHeight = m_ShowsAngles ? TableGap + (1 + entries.size()) * (metrics.height() + RowSpacing) : 0;
    double widest = SmallestNameWidth;
    for (const StereoEntry& entry : entries)
        if (entry.isVisible)
            widest = std::max<double>(widest, metrics.horizontalAdvance(entry.name));
    m_NameWidth = std::min(widest, LargestNameWidth) + NamePadding;
}

// Painting

void StereoPlotDiagram::doThePainting(QPainter* painter)
{
    const StereoEntries entries = findEntries();
    const PainterScope scope(painter, QPen(Qt::black));
    painter->translate(m_Margin + Radius, getBottomMargin() + Radius);
    for (const StereoEntry& entry : entries)
        if (hasVector(entry))
            drawVector(painter, entry);
    drawNet(painter);
    drawInscriptions(painter);
    drawRingLabels(painter);
    if (m_ShowsAngles)
        drawTable(painter, entries);
}

void StereoPlotDiagram::drawVector(QPainter* painter, const StereoEntry& entry) const
{
    const PainterScope scope(painter, getLinePen(entry.color));
    const double degrees = getDegrees(entry);
    const QPointF direction = getDirection(degrees);
    const double length = getLength(entry.dip);
    if (toPixel(length) == 0) {
        painter->setBrush(entry.color);
        painter->drawEllipse(QPointF(), DotRadius, DotRadius);
    } else {
        drawPixelLine(painter, {}, length * direction);
        drawArrowHead(painter, length * direction, degrees, entry.isUpward);
    }

    // The name goes on beyond the tip; on the left it ends there, so that it is not upside down.
    const QString label = getLabel(entry);
    const QFontMetrics metrics = painter->fontMetrics();
    const bool isLeft = direction.x() < -1e-9;
    const QPointF below = (isLeft ? -1 : 1) * (metrics.height() / 2) * QPointF(direction.y(), -direction.x());
    const double distance = length + TextGap + (isLeft ? metrics.horizontalAdvance(label) : 0);
    drawUprightText(painter, distance * direction + below, label, isLeft ? degrees + 180 : degrees);
}

void StereoPlotDiagram::drawNet(QPainter* painter) const
{
    const PainterScope scope(painter, getLinePen(m_InnerRingColor));
    for (const double dip : RingDips)
        painter->drawEllipse(QPointF(), getLength(dip), getLength(dip));
    painter->setPen(getLinePen(m_OuterRingColor));
    painter->drawEllipse(QPointF(), Radius, Radius);
    painter->setPen(getLinePen(Qt::black));
    drawPixelLine(painter, {}, m_AlignsTop ? QPointF(0, Radius) : QPointF(Radius, 0));
}

void StereoPlotDiagram::drawInscriptions(QPainter* painter) const
{
    const QFontMetrics metrics = painter->fontMetrics();
    const double half = 0.5 * metrics.height();
    drawUprightText(painter, {Radius + TextGap, -half}, m_Right);
    drawUprightText(painter, {-0.5 * metrics.horizontalAdvance(m_Top), Radius + half}, m_Top);
    drawUprightText(painter, {-Radius - metrics.horizontalAdvance(m_Left) - TextGap, -half}, m_Left);
    drawUprightText(painter, {-0.5 * metrics.horizontalAdvance(m_Bottom), -Radius - half - TextGap}, m_Bottom);
}

void StereoPlotDiagram::drawRingLabels(QPainter* painter) const
{
    const PainterScope scope(painter, m_RingLabelColor);
    const double aside = getLineWidth() + 1;
    for (const double dip : RingDips) {
        const QString label = QString::number(dip) + QChar(0x00b0);
        const double width = painter->fontMetrics().horizontalAdvance(label);
        drawUprightText(painter,
                        m_AlignsTop ? QPointF(aside, toPixel(getLength(dip) + aside))
                                    : QPointF(toPixel(getLength(dip) - width), aside),
                        label);
    }
}

void StereoPlotDiagram::drawTable(QPainter* painter, const StereoEntries& entries) const
{
    const QFontMetrics metrics = painter->fontMetrics();
    double y = -Radius - TableGap - TextGap - metrics.height();
    const auto drawRow = [&](const QString& name, const QColor& color, const QString& dip, const QString& direction) {
        painter->setPen(color);
        drawUprightText(painter, {-Radius, y}, shortenToWidth(name, metrics, m_NameWidth));
        painter->setPen(Qt::black);
        drawUprightText(painter, {-Radius + m_NameWidth, y}, dip);
        drawUprightText(painter, {-Radius + m_NameWidth + DipWidth, y}, direction);
        y -= metrics.height() + RowSpacing;
    };
    drawRow("Name", Qt::black, "Dip", "Dip-Direction");
    for (const StereoEntry& entry : entries)
        if (entry.isVisible)
            drawRow(entry.name, entry.color, Angles::toText(entry.dip), Angles::toText(entry.dipDirection));
}

} // namespace zeb::diagram::diagrams
