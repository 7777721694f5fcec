#pragma once

#include "module_diagram/report/elements/element.h"

#include <QImage>

namespace zeb::diagram::report {

/// A raster picture, stored as PNG inside the report. Its own size is that of its resolution.
class ElementImage : public Element
{
public:
    ElementImage();
    static Element* create() { return new ElementImage; }
    ElementImage* clone() const override { return new ElementImage(*this); }
    graphics::GraphicsElement* createGraphics() override;

    QImage getImage() const { return m_Image; }
    void setImage(const QImage& image);

    void adjustSize() override;
    bool isStorable() const override { return !m_Image.isNull() || !m_Stored.isEmpty(); }

protected:
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;

private:
    void loadSource(const ReportReader& reader, const QString& path);
    void loadEmbedded(ReportReader& reader, const QString& base64);

    QImage m_Image;
    /// The image as PNG, empty until it is first needed: encoding a photograph takes seconds. Without an image, what
    /// was stored but cannot be shown here: another machine may have the memory for it.
    mutable QByteArray m_Stored;
};

} // namespace zeb::diagram::report
