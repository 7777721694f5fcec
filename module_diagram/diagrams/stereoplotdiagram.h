#pragma once

#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/diagrams/placedtext.h"
#include "module_diagram/diagrams/stereoentries.h"

namespace zeb::diagram::diagrams {

/// The orientation of regions, or of fitting planes, against the reference plane: a vector for each, which points in
/// the dip direction and ends on the outer ring for a dip of 0°, in the centre for 90°. Below may stand a table of the
/// angles. It needs a ZebDiagramModel, or a proxy of such.
class StereoPlotDiagram : public Diagram
{
public:
    explicit StereoPlotDiagram(const ModelPtr& model);

    static QString getFittingPlanesParameterName() { return "Use Scene fitting planes"; }

    bool isSingleStep() const override { return true; }
    bool isRadial() const override { return true; }
    /// Also gives the models the select option, colours and texts of what is plotted.
    void updateParameters() override;
    /// Includes updateParameters().
    void calculatePaintBaseValues() override;
    double getContentWidth() const override { return 2 * Radius; }
    double getContentHeight() const override { return 2 * Radius; }
    double getLeftMargin() const override { return m_Margin; }
    double getRightMargin() const override { return m_Margin; }
    double getTopMargin() const override { return m_Margin; }
    double getBottomMargin() const override { return m_Margin + m_TableHeight; }
    double getStepWidth(int) const override { return 2 * Radius; }
    void doThePainting(QPainter* painter) override;

private:
    static constexpr double Radius = 250;
    static constexpr double BaseMargin = 15;

    void addInscriptionParameter(QString& field, const QString& name, const QString& description,
                                 const QString& defaultText);
    StereoEntries findEntries() const;
    void calculateMargin(const StereoEntries& entries);
    void calculateTable(const StereoEntries& entries);
    double getDegrees(const StereoEntry& entry) const;
    static double getLength(double dip);

    // Around the centre of the net
    PlacedTexts placeInscriptions() const;
    PlacedTexts placeRingLabels() const;
    PlacedTexts placeTable(const StereoEntries& entries) const;
    PlacedText placeName(const StereoEntry& entry, double gap) const;
    PlacedTexts placeNames(const StereoEntries& entries, const PlacedTexts& others) const;
    PlacedTexts placeFixedTexts(const StereoEntries& entries) const;
    void drawVector(QPainter* painter, const StereoEntry& entry) const;
    void drawNet(QPainter* painter) const;

    bool m_AlignsTop = false;
    bool m_UsesFittingPlanes = false;
    bool m_ShowsAngles = true;
    bool m_ShowsNames = true;
    QString m_Right, m_Top, m_Left, m_Bottom;
    QColor m_InnerRingColor = Qt::lightGray;
    QColor m_OuterRingColor = Qt::black;
    QColor m_RingLabelColor = Qt::black;

    double m_Margin = BaseMargin;
    /// With its header and its gap to the net.
    double m_TableHeight = 0;
    double m_NameWidth = 0;
};

/// Whether it is a stereo plot of the scene's fitting planes, which belong to no time step.
bool showsFittingPlanes(Diagram& diagram);

} // namespace zeb::diagram::diagrams
