/*
 * Sets a centred line of text above the inner diagram. The two margins reserve the room that the
 * painting then uses, so both measure the same text with the diagram's font. An empty text takes
 * no room and paints nothing.
 */
#include "module_diagram/diagrams/decorators/headline.h"

#include "module_diagram/diagrams/painting.h"

namespace zeb::diagram::diagrams {

namespace {

constexpr double Gap = 2;

} // namespace

HeadLine::HeadLine(Diagram* inner)
    : DiagramDecorator(inner, "Headline options")
{
    addParameter(m_Text, "Headline", QObject::tr("The Headline to display on top of the diagram."), QString());
    addColorParameter(m_Color, "Headline text color", QObject::tr("The Headline color."));
}

double HeadLine::getRightMargin() const
{
    // A text 200 wide over a diagram 150 wide adds 50 on the right; a shorter text adds nothing.
    const int lacking = QFontMetrics(getFont()).horizontalAdvance(m_Text) - mp_Inner->getSize().width();
    return mp_Inner->getRightMargin() + std::max(lacking, 0);
}

double HeadLine::getTopMargin() const
{
    return mp_Inner->getTopMargin() + (m_Text.isEmpty() ? 0 : 2 * Gap + QFontMetrics(getFont()).height());
}

void HeadLine::doThePainting(QPainter* painter)
{
    mp_Inner->doThePainting(painter);
    if (m_Text.isEmpty())
        return;
    const QFontMetrics metrics = painter->fontMetrics();
    const QSize below = mp_Inner->getSize();
    const double width = metrics.horizontalAdvance(m_Text);
    // The aim is the middle of the inner diagram, while the limit is the full width with this
    // decorator's margin.
    const double x = moveInside(0.5 * below.width(), width, getSize().width());
    const PainterScope scope(painter, m_Color);
    drawTextOver(painter, {x, below.height() - Gap - 0.5 * metrics.height()}, m_Text);
}

} // namespace zeb::diagram::diagrams
