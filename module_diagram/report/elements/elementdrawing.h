#pragma once

#include "module_diagram/report/elements/elementshape.h"

namespace zeb::diagram::report {

/// A rectangle or an ellipse that fills its box.
class ElementDrawing : public ElementShape
{
public:
    enum TYPE { RECTANGLE, ELLIPSE };

    ElementDrawing(TYPE type, const QString& name);
    static Element* createRectangle() { return new ElementDrawing(RECTANGLE, "Rectangle"); }
    static Element* createEllipse() { return new ElementDrawing(ELLIPSE, "Ellipse"); }
    ElementDrawing* clone() const override { return new ElementDrawing(*this); }
    graphics::GraphicsElement* createGraphics() override;

    TYPE getDrawingType() const { return m_Type; }

protected:
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;
    void initParameters(ElementParameters& parameters) override;

private:
    TYPE m_Type;
};

} // namespace zeb::diagram::report
