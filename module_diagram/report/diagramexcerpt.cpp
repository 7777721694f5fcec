#include "module_diagram/report/diagramexcerpt.h"

#include "module_diagram/diagrams/stereoplotdiagram.h"
#include "module_diagram/report/content/diagramsvg.h"

#include <algorithm>

namespace zeb::diagram::report {

DiagramExcerpt DiagramExcerpt::take(diagrams::Diagram& diagram, int firstStep, int endStep)
{
    diagram.setRangeLimit(firstStep, endStep);
    diagram.calculatePaintBaseValues();

    DiagramExcerpt excerpt;
    excerpt.firstStep = firstStep;
    for (int step = firstStep; step < endStep; ++step)
        excerpt.values.push_back(diagram.getValues(step));
    excerpt.listsItsValues = *diagram.getType() == typeid(diagrams::StereoPlotDiagram);
    if (!excerpt.isEmpty())
        excerpt.svg = renderSvg(diagram);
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
