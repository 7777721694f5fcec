#pragma once

#include "module_diagram/report/elements/element.h"

class QSvgRenderer;

namespace zeb::diagram::report {

/// A vector picture, stored inside the report. Its own size is its units taken as millimetres.
class ElementSvg : public Element
{
public:
    ElementSvg();
    ~ElementSvg() override;
    static Element* create() { return new ElementSvg; }
    ElementSvg* clone() const override { return new ElementSvg(*this); }
    graphics::GraphicsElement* createGraphics() override;

    QByteArray getSvgData() const { return m_Data; }
    /// False, and the element is empty, when this is no SVG or reaches outside itself.
    bool setSvgData(const QByteArray& data);
    /// Made when the picture is first drawn, since it is many times larger than the data. Null while the element is
    /// empty.
    QSvgRenderer* getRenderer() const;

    void adjustSize() override;

protected:
    /// For another kind that is stored as such a picture.
    ElementSvg(const QString& name, const QString& tag);
    ElementSvg(const ElementSvg& other);

    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;

private:
    QString m_Tag;
    QByteArray m_Data;
    /// Empty without data.
    QSize m_NaturalSize;
    mutable std::unique_ptr<QSvgRenderer> mp_Renderer;
};

} // namespace zeb::diagram::report
