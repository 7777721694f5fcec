#pragma once

#include "module_diagram/report/elements/element.h"

class QTextDocument;

namespace zeb::diagram::report {

/// Rich text. A side that is not explicit follows the text and its borders; the text wraps at an explicit width.
class ElementText : public Element
{
public:
    ElementText();
    static Element* create() { return new ElementText; }
    ElementText* clone() const override { return new ElementText(*this); }
    graphics::GraphicsElement* createGraphics() override;

    /// A whole HTML document, or a piece of one.
    QString getText() const { return m_Text; }
    void setText(const QString& text);
    /// CSS declarations for a text that is no whole document.
    QString getStyle() const { return m_Style; }
    void setStyle(const QString& style);
    /// The whole document that text and style make; of a text that would take too long, a line that says so.
    QString getHtml() const;
    /// A new document for reading.
    std::unique_ptr<QTextDocument> getDocument() const;

    /// Runs the rich-text editor on it; whatever shows the element may be gone afterwards.
    void editText();
    /// Takes what the user edited as the text, in place of the style.
    bool saveChanges(const QTextDocument* document);

    void adjustSize() override;
    /// What all lines need with the borders, at the present width.
    float getNeededHeight() const { return measure().height(); }

protected:
    ScriptWrapper* createScriptObject() override;
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;
    void initParameters(ElementParameters& parameters) override;
    void bordersChanged() override { adjustSize(); }

private:
    void setTextWithoutStyle(const QString& text);
    void updateHtmlText();
    QSizeF measure() const;

    QString m_Text;
    QString m_Style;
    /// False until there is something to measure.
    bool m_HasText = false;
    bool m_IsTooMuch = false;
};

} // namespace zeb::diagram::report
