/*
 * Fills the whole area with one colour and only then lets the inner diagram paint, as the fill
 * would otherwise cover it.
 */
#include "module_diagram/diagrams/decorators/background.h"

namespace zeb::diagram::diagrams {

Background::Background(Diagram* inner)
    : DiagramDecorator(inner, "Background options")
{
    addColorParameter(m_Color, "Background color", QObject::tr("The background color of the diagram"));
}

void Background::doThePainting(QPainter* painter)
{
    // An invalid colour or Qt::transparent leaves the ground unpainted.
    if (m_Color.isValid() && m_Color != Qt::transparent)
        painter->fillRect(QRect(QPoint(), getSize()), m_Color);
    mp_Inner->doThePainting(painter);
}

} // namespace zeb::diagram::diagrams
