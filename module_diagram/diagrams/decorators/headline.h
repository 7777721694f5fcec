#pragma once

#include "module_diagram/diagrams/decorators/diagramdecorator.h"

namespace zeb::diagram::diagrams {

/// A line of text above the diagram, which grows wider if that is what it takes.
class HeadLine : public DiagramDecorator
{
public:
    explicit HeadLine(Diagram* inner);

    double getRightMargin() const override;
    double getTopMargin() const override;
    void doThePainting(QPainter* painter) override;

private:
    QString m_Text;
    QColor m_Color = Qt::black;
};

} // namespace zeb::diagram::diagrams
