#pragma once

#include "module_diagram/report/elements/element.h"

namespace zeb::diagram::report {

/// An element that is drawn with a pen. The pen's colour loses its alpha in the XML.
class ElementShape : public Element
{
public:
    float getLineWidth() const { return m_LineWidth; }
    void setLineWidth(float width);
    QColor getLineColor() const { return m_LineColor; }
    void setLineColor(const QColor& color) { change(m_LineColor, color); }
    /// A line has nothing to fill.
    QColor getFillColor() const { return m_FillColor; }
    void setFillColor(const QColor& color) { change(m_FillColor, color); }

protected:
    using Element::Element;

    /// Reports that the pen has another width.
    virtual void strokeChanged() { informChanged(); }

    void loadPen(const ReportReader& reader);
    void loadFill(const ReportReader& reader);
    void saveLineWidth(QXmlStreamWriter& writer) const;
    void saveLineColor(QXmlStreamWriter& writer) const;
    void savePenAndFill(QXmlStreamWriter& writer) const;
    void addPenParameters(ElementParameters& parameters);
    void addFillParameter(ElementParameters& parameters);

private:
    float m_LineWidth = 0.4f;
    QColor m_LineColor = Qt::black;
    QColor m_FillColor = Qt::transparent;
};

} // namespace zeb::diagram::report
