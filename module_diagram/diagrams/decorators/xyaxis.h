#pragma once

#include "module_diagram/diagrams/decorators/diagramdecorator.h"

namespace zeb::diagram::diagrams {

/// Axes with step numbers, cross beams with unscaled values, arrows with units, and inscriptions.
class XYAxis : public DiagramDecorator
{
public:
    /// The flags are also the defaults of their parameters.
    XYAxis(Diagram* inner, bool showYAxis, bool crossBeams, bool axisArrows);

    static QString getParameterSetName() { return "XY-axis options"; }
    static QString getXAxisUnitParameterName() { return "X-axis unit"; }
    static QString getYAxisUnitParameterName() { return "Y-axis unit"; }
    /// The user's present unit in place of a unit of area or length, where the select option measures that.
    static QString getPresentUnit(const QString& unit, int option);

    void updateParameters() override;
    void calculatePaintBaseValues() override;
    double getLeftMargin() const override;
    double getRightMargin() const override;
    double getTopMargin() const override;
    double getBottomMargin() const override;
    void doThePainting(QPainter* painter) override;

private:
    float getLargestValue() const;
    int getSelectOption() const;
    void calculateBeamLabels();
    double getInscriptionHeight(const QString& inscription) const;
    double getXInscriptionTop() const;
    double getLackingRoom(const QString& inscription, double room) const;
    double getUnitWidth(const QString& unit) const;

    void drawCrossBeams(QPainter* painter, const QRectF& content) const;
    void drawSteps(QPainter* painter) const;
    void drawAxes(QPainter* painter, const QRectF& content) const;
    void drawInscriptions(QPainter* painter) const;
    void drawArrows(QPainter* painter, const QRectF& content) const;

    bool m_ShowsYAxis;
    bool m_ShowsCrossBeams;
    bool m_ShowsArrows;
    int m_EnteredBeamCount = 10;
    /// The last entered one that was above 0.
    int m_BeamCount = m_EnteredBeamCount;
    QColor m_XAxisColor = Qt::red;
    QColor m_YAxisColor = Qt::blue;
    QColor m_XUnitColor = Qt::black;
    QColor m_YUnitColor = Qt::black;
    QString m_XInscription, m_YInscription;
    QString m_XUnit, m_EnteredYUnit;
    QFont m_UnitFont;

    /// Follows the units, as the values do.
    QString m_YUnit;
    /// From the x axis up; none without cross beams.
    QStringList m_BeamLabels;
    double m_LabelWidth = 0;
    /// Where the axes cross.
    QPointF m_Crossing{13, 13};
};

} // namespace zeb::diagram::diagrams
