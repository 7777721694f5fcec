/*
 * Declares a two-point polygon with an optional arrow at either end, whose margin depends on line
 * width and arrow size.
 */
#pragma once

#include "module_diagram/report/elements/elementpolygon.h"

namespace zeb::diagram::report {

/// A line from P1 to P2, which may end in arrows. Resizing moves P2.
class ElementLine : public ElementPolygon
{
public:
    // These numbers are stored in reports, so existing ones must keep their meaning. The fixed
    // underlying type lets a loaded int be cast without leaving the enum's range.
    enum LINEENDS : int { NONE, ARROW };

    ElementLine();
    static Element* create() { return new ElementLine; }
    ElementLine* clone() const override { return new ElementLine(*this); }
    graphics::GraphicsElement* createGraphics() override;

    float getArrowSize() const { return m_ArrowSize; }
    void setArrowSize(float size);
    LINEENDS getLineEndP1() const { return m_EndP1; }
    // Needs no strokeChanged(), because getMargin() does not look at the ends and the box stays
    // right.
    void setLineEndP1(LINEENDS end) { change(m_EndP1, end); }
    LINEENDS getLineEndP2() const { return m_EndP2; }
    void setLineEndP2(LINEENDS end) { change(m_EndP2, end); }
    /// Has room for arrows, also without any.
    float getMargin() const override { return (getLineWidth() + m_ArrowSize) / 2; }

protected:
    void stretch(std::vector<QVector2D>& points, int axis, float growth) const override;
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;
    void initParameters(ElementParameters& parameters) override;

private:
    float m_ArrowSize = 10;
    LINEENDS m_EndP1 = NONE;
    LINEENDS m_EndP2 = NONE;
};

} // namespace zeb::diagram::report
