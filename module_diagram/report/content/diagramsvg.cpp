#include "module_diagram/report/content/diagramsvg.h"

#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <QBuffer>
#include <QSvgGenerator>

namespace zeb::diagram::report {

QByteArray renderSvg(diagrams::Diagram& diagram)
{
    QBuffer svg;
    svg.open(QIODevice::ReadWrite);
    // Without a size or a view box, which would come back in other units: a renderer takes both from the drawing.
    QSvgGenerator generator;
    generator.setOutputDevice(&svg);
    QPainter painter(&generator);
    diagram.draw(&painter);
    painter.end();
    return toXmlText(QString::fromUtf8(svg.data())).toUtf8();
}

} // namespace zeb::diagram::report
