/*
 * Turns a piece of HTML with a style, or a whole HTML document, into a text box that measures
 * itself. Changes of text or style end in updateHtmlText, which lets adjustSize measure the result
 * of getHtml and store it for the sides that are not explicit. Loading also charges the text to
 * the reader's budget; a text beyond it is kept, but a short notice is shown and measured in its
 * place.
 */
#include "module_diagram/report/elements/elementtext.h"

#include "module_diagram/graphics/graphicstext.h"
#include "module_diagram/gui/richtext/htmlparameterpanel.h"
#include "module_diagram/gui/richtext/ztexteditor.h"
#include "module_diagram/report/content/textlayout.h"
#include "module_diagram/report/elements/elementparameters.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

using zeb::gui::diagram::HTMLParameterPanel;
using zeb::gui::diagram::ZTextEditor;

namespace zeb::diagram::report {

ElementText::ElementText()
    : Element("Text")
{
}

graphics::GraphicsElement* ElementText::createGraphics()
{
    return new graphics::GraphicsText(this);
}

void ElementText::setText(const QString& text)
{
    m_Text = text;
    // Only loading sets this mark; a text set later is shown whatever its length.
    m_IsTooMuch = false;
    updateHtmlText();
}

void ElementText::setStyle(const QString& style)
{
    // An equal style would only repeat the measuring.
    if (style == m_Style)
        return;
    m_Style = style;
    updateHtmlText();
}

/// A box with a height of its own grows when it would cut off what the user has written.
void ElementText::setTextWithoutStyle(const QString& text)
{
    // Cleared directly and not through setStyle, so that the text is measured once, in setText.
    m_Style.clear();
    setText(text);
    // Comes after setText, because the needed height is that of the new text. A box of height 20
    // whose text needs 35 becomes 35; one of height 50 stays.
    setHeight(std::max(getHeight(), getNeededHeight()));
}

void ElementText::updateHtmlText()
{
    m_HasText = true;
    adjustSize();
}

QString ElementText::getHtml() const
{
    // Replaces just what is shown. Saving writes the text itself, so nothing is lost.
    if (m_IsTooMuch)
        return QObject::tr("This text would take too long to show");
    // A whole document brings its own styles, so the style member has no effect on it.
    if (m_Text.startsWith("<html>", Qt::CaseInsensitive) || m_Text.startsWith("<!DOCTYPE"))
        return m_Text;
    // The style lands inside a quoted attribute; without the escaping, a quote in it would end the
    // attribute early.
    const QString style = m_Style.isEmpty() ? "font: 10pt Arial;" : m_Style.toHtmlEscaped();
    return "<html><div style=\"" + style + "\">" + m_Text + "</div></html>";
}

std::unique_ptr<QTextDocument> ElementText::getDocument() const
{
    auto document = std::make_unique<SafeTextDocument>();
    document->setHtml(getHtml());
    return document;
}

void ElementText::editText()
{
    // The callback holds this pointer too, so the element outlives the editor even if it is
    // removed from its page meanwhile.
    const zeb::util::ZPointer<ElementText> self(this);
    ZTextEditor editor;
    editor.addSaveCallback(
        new ZTextEditor::SaveCallback([self](const QTextDocument* edited) { return self->saveChanges(edited); }));
    editor.setText(getDocument()->toHtml());
    editor.exec();
}

bool ElementText::saveChanges(const QTextDocument* document)
{
    setTextWithoutStyle(document->toHtml());
    return true;
}

void ElementText::adjustSize()
{
    // Before the first text there is nothing to measure. With both sides explicit, measuring could
    // not change anything.
    if (m_HasText && !isExplicitSize())
        storeContentSize(measure());
    Element::adjustSize();
}

QSizeF ElementText::measure() const
{
    const QSizeF borders(getBorderLeft() + getBorderRight(), getBorderTop() + getBorderBottom());
    // The text gets the width between the borders: 50 wide with borders of 5 and 5 leaves 40.
    // Borders wider than the box leave 0, not a negative number, because -1 stands for a width
    // that is not fixed.
    const float room = isExplicitWidth() ? std::max(0.0, getWidth() - borders.width()) : -1;
    return TextLayout(getHtml()).measure(room) + borders;
}

bool ElementText::loadInternal(ReportReader& reader)
{
    loadDefaultAttributes(reader);
    if (reader.has("style"))
        m_Style = reader.getText("style");
    const std::optional<QString> content = reader.readContent();
    if (!content)
        return false;
    m_Text = *content;
    // Must be decided before updateHtmlText, which would otherwise lay out the very text that is
    // too much.
    m_IsTooMuch = !reader.spend(estimateTextWork(m_Text));
    updateHtmlText();
    return true;
}

bool ElementText::saveInternal(QXmlStreamWriter& writer) const
{
    writer.writeStartElement("text");
    saveDefaultAttributes(writer);
    if (!m_Style.isEmpty())
        writeText(writer, "style", m_Style);
    writeContent(writer, m_Text);
    writer.writeEndElement();
    return true;
}

void ElementText::initParameters(ElementParameters& parameters)
{
    Element::initParameters(parameters);
    parameters.setPanelFactory(
        parameters.add("Others", "text", &ElementText::getText, &ElementText::setTextWithoutStyle),
        std::make_unique<SimpleParameterPanelFactory<HTMLParameterPanel>>());
}

} // namespace zeb::diagram::report
