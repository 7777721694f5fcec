#pragma once

#include "module_diagram/diagrams/decorators/diagramdecorator.h"

namespace zeb::diagram::diagrams {

/// To the right of the diagram, in columns as high as that: each pair of colour and text that it shows, once.
class DiagramLegend : public DiagramDecorator
{
public:
    explicit DiagramLegend(Diagram* inner);

    void calculatePaintBaseValues() override;
    double getRightMargin() const override;
    double getTopMargin() const override;
    void doThePainting(QPainter* painter) override;

private:
    struct Entry
    {
        QColor color;
        QString text;
    };

    void collectEntries();
    int getHeight() const;
    int getRowsPerColumn() const;
    double getColumnWidth() const;

    QColor m_TextColor = Qt::black;
    std::vector<Entry> m_Entries;
    int m_TextWidth = 0;
};

} // namespace zeb::diagram::diagrams
