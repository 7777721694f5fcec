#pragma once

#include "module_diagram/report/elements/element.h"

namespace zeb::diagram::report {

class Drawing;

/// A vector picture, stored inside the report. Its own size is its units taken as millimetres.
class ElementSvg : public Element
{
public:
    ElementSvg();
    static Element* create() { return new ElementSvg; }
    ElementSvg* clone() const override { return new ElementSvg(*this); }
    graphics::GraphicsElement* createGraphics() override;

    QByteArray getSvgData() const;
    /// False, and the element is empty, when this is no SVG.
    bool setSvgData(const QByteArray& data);
    /// Null while the element is empty.
    const std::shared_ptr<Drawing>& getDrawing() const { return m_Drawing; }

    void adjustSize() override;

protected:
    /// For another kind that is stored as such a picture.
    ElementSvg(const QString& name, const QString& tag);
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;

private:
    QString m_Tag;
    std::shared_ptr<Drawing> m_Drawing;
};

} // namespace zeb::diagram::report
