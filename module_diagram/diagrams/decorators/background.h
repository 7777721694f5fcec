/*
 * Declares the decorator that puts a coloured ground, white until a parameter changes it, behind a
 * diagram.
 */
#pragma once

#include "module_diagram/diagrams/decorators/diagramdecorator.h"

namespace zeb::diagram::diagrams {

class Background : public DiagramDecorator
{
public:
    explicit Background(Diagram* inner);

    void doThePainting(QPainter* painter) override;

private:
    QColor m_Color = Qt::white;
};

} // namespace zeb::diagram::diagrams
