#include "module_diagram/diagrams/diagramtypes.h"

#include "module_diagram/diagrams/areadiagram.h"
#include "module_diagram/diagrams/bardiagram.h"
#include "module_diagram/diagrams/circlediagram.h"
#include "module_diagram/diagrams/decorators/background.h"
#include "module_diagram/diagrams/decorators/diagramlegend.h"
#include "module_diagram/diagrams/decorators/headline.h"
#include "module_diagram/diagrams/decorators/xyaxis.h"
#include "module_diagram/diagrams/hierarchydiagram.h"
#include "module_diagram/diagrams/linediagram.h"
#include "module_diagram/diagrams/stackedbardiagram.h"
#include "module_diagram/diagrams/stereoplotdiagram.h"

namespace zeb::diagram::diagrams {

namespace {

constexpr std::pair<const std::type_info*, const char*> Types[] = {
    {&typeid(BarDiagram), "BarDiagram"},
    {&typeid(StackedBarDiagram), "StackedBarDiagram"},
    {&typeid(LineDiagram), "LineDiagram"},
    {&typeid(AreaDiagram), "AreaDiagram"},
    {&typeid(CircleDiagram), "CircleDiagram"},
    {&typeid(StereoPlotDiagram), "StereoPlotDiagram"},
    {&typeid(HierarchyDiagram), "HierarchyDiagram"},
    {&typeid(Background), "Background"},
    {&typeid(XYAxis), "XYAxis"},
    {&typeid(DiagramLegend), "DiagramLegend"},
    {&typeid(HeadLine), "HeadLine"},
};

} // namespace

QString getDiagramTypeName(const std::type_info* type)
{
    for (const auto& [known, name] : Types)
        if (type && *type == *known)
            return name;
    return {};
}

const std::type_info* getDiagramType(const QString& name)
{
    for (const auto& [type, known] : Types)
        if (name == QLatin1String(known))
            return type;
    return nullptr;
}

} // namespace zeb::diagram::diagrams
