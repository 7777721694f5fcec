#pragma once

#include "module_diagram/report/elements/elementshape.h"

#include <QVector2D>

#include <vector>

namespace zeb::diagram::report {

/// A shape that is given by points on the page. Its box is the one around them, with a margin for the pen.
class ElementPolygon : public ElementShape
{
public:
    int getPointCount() const { return m_Points.size(); }
    QPointF getPoint(int index) const { return m_Points[index].toPointF(); }
    void setPoint(int index, const QPointF& point);
    QPointF getP1() const { return getPoint(0); }
    void setP1(const QPointF& point) { setPoint(0, point); }
    QPointF getP2() const { return getPoint(1); }
    void setP2(const QPointF& point) { setPoint(1, point); }
    /// Between the points and the edges of the box.
    virtual float getMargin() const { return getLineWidth() / 2; }

    using Element::setSize;
    void setWidth(float width) override { setSize(width, getHeight()); }
    void setHeight(float height) override { setSize(getWidth(), height); }
    void setSize(float width, float height) override;
    void adjustSize() override;

protected:
    ElementPolygon(const QString& name, int pointCount);

    /// Moves points along x (0) or y (1) so that the box grows by this much.
    virtual void stretch(std::vector<QVector2D>& points, int axis, float growth) const = 0;

    void moveContent(float dx, float dy) override;
    void strokeChanged() override;
    void initParameters(ElementParameters& parameters) override;
    /// With the attributes of every element.
    void loadPoints(const ReportReader& reader);
    void savePoints(QXmlStreamWriter& writer) const;

private:
    std::vector<QVector2D> m_Points;
};

} // namespace zeb::diagram::report
