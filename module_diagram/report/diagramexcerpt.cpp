#include "module_diagram/report/diagramexcerpt.h"

#include "module_diagram/diagrams/stereoplotdiagram.h"
#include "module_diagram/report/content/diagramsvg.h"

#include <algorithm>

#include <zlib.h>

namespace zeb::diagram::report {

namespace {

/// As gzip, which SVG renderers read too. In a long report the pictures would outweigh all else.
QByteArray compress(QByteArray svg)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        return svg;
    QByteArray compressed(int(deflateBound(&stream, svg.size())), Qt::Uninitialized);
    stream.next_in = reinterpret_cast<Bytef*>(svg.data());
    stream.avail_in = svg.size();
    stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
    stream.avail_out = compressed.size();
    deflate(&stream, Z_FINISH);
    compressed.resize(int(stream.total_out));
    compressed.squeeze();
    deflateEnd(&stream);
    return compressed;
}

} // namespace

DiagramExcerpt DiagramExcerpt::take(diagrams::Diagram& diagram, int firstStep, int endStep)
{
    diagram.setRangeLimit(firstStep, endStep);
    diagram.calculatePaintBaseValues();

    DiagramExcerpt excerpt;
    excerpt.firstStep = firstStep;
    excerpt.isTimeless = diagrams::showsFittingPlanes(diagram);
    if (const auto texts = diagram.getModel()->getModelInfoText())
        excerpt.model = texts->getModelName();
    for (int step = firstStep; step < endStep; ++step)
        excerpt.values.push_back(diagram.getValues(step));
    excerpt.listsItsValues = *diagram.getType() == typeid(diagrams::StereoPlotDiagram);
    if (!excerpt.isEmpty())
        excerpt.svg = compress(renderSvg(diagram));
    return excerpt;
}

bool DiagramExcerpt::isEmpty() const
{
    return std::all_of(values.begin(), values.end(), [](const auto& ofStep) { return ofStep.empty(); });
}

bool DiagramExcerpt::isUniform() const
{
    return std::all_of(values.begin(), values.end(),
                       [this](const auto& ofStep) { return ofStep.size() == values.front().size(); });
}

} // namespace zeb::diagram::report
