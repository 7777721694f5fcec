/*
 * Two fixed tables tie the classes of diagrams and decorators to the names under which they are
 * stored, and the lookups are linear searches through one or both of them. A class is found by its
 * type_info, a name by its exact text; where both tables are searched, the kinds come first. What
 * is not found gives null, 0 or an empty name, so callers need not know beforehand what they hold.
 * A class becomes known to the lookups by its row alone.
 */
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
#include "module_diagram/models/zebdiagrammodel.h"

using zeb::diagram::model::DiagramModel;
using zeb::diagram::model::ZebDiagramModel;

namespace zeb::diagram::diagrams {

namespace {

// For the kinds that show plain numbers. HIERARCHY and STEREOPLOT are left out, since each of them
// belongs to a single row of the table.
constexpr int Values = ZebDiagramModel::AREA | ZebDiagramModel::FACES | ZebDiagramModel::PERIMETER |
                       ZebDiagramModel::PERIMETER_AREA_QUOTIENT;
// For the kinds that show a single step and draw unscaled.
constexpr int WithoutAxis = DiagramHandler::Background | DiagramHandler::DiagramLegend | DiagramHandler::HeadLine;
constexpr int AllDecorations = WithoutAxis | DiagramHandler::XYAxis;

struct Decorator
{
    // Points to an object that lives until the program ends, so nobody owns or deletes it.
    const std::type_info* type;
    const char* name;
    DiagramHandler::Decoration bit;
};

constexpr Decorator Decorators[] = {{&typeid(Background), "Background", DiagramHandler::Background},
                                    {&typeid(XYAxis), "XYAxis", DiagramHandler::XYAxis},
                                    {&typeid(DiagramLegend), "DiagramLegend", DiagramHandler::DiagramLegend},
                                    {&typeid(HeadLine), "HeadLine", DiagramHandler::HeadLine}};

// Turns a constructor, whose address cannot be taken, into a function pointer that a table row can
// hold. Nothing here keeps the new object, so the caller has to take it over.
template <class Kind>
Diagram* create(const DiagramHandler::ModelPtr& model)
{
    return new Kind(model);
}

// Serves the vector of kinds and the array of decorators alike, as std::data() gives a pointer to
// a constant entry for both. The result points into the table and stays valid because both tables
// live until the program ends.
template <class Entries>
auto findEntry(const Entries& entries, const std::type_info* type) -> decltype(std::data(entries))
{
    // Compares the type_info objects and not their addresses, as one class may have several of
    // them across libraries. The null check has to stand before the dereference.
    for (const auto& each : entries)
        if (type && *type == *each.type)
            return &each;
    return nullptr;
}

} // namespace

const std::vector<DiagramKind>& getDiagramKinds()
{
    // Built in the first call and unchanged after it. The texts are translated at that moment, so
    // a translator has to be installed before. A row that ends with its scaling leaves
    // hasColorPerModel false.
    static const std::vector<DiagramKind> kinds = {
        {&typeid(LineDiagram), "LineDiagram", &create<LineDiagram>, QObject::tr("Linediagram"),
         QObject::tr("A line for each model, through the sums of its steps"), "kinds/line", Values, AllDecorations,
         DiagramModel::LARGEST_MODEL_SUM, true},
        {&typeid(BarDiagram), "BarDiagram", &create<BarDiagram>, QObject::tr("Bardiagram"),
         QObject::tr("A bar for each contact region"), "kinds/bar", Values, AllDecorations,
         DiagramModel::LARGEST_VALUE},
        {&typeid(StackedBarDiagram), "StackedBarDiagram", &create<StackedBarDiagram>, QObject::tr("Stackedbardiagram"),
         QObject::tr("The contact regions of each model on top of each other"), "kinds/stacked", Values, AllDecorations,
         DiagramModel::LARGEST_MODEL_SUM},
        {&typeid(CircleDiagram), "CircleDiagram", &create<CircleDiagram>, QObject::tr("Circlediagram"),
         QObject::tr("The shares of the contact regions in one step"), "kinds/circle", Values, WithoutAxis,
         std::nullopt},
        {&typeid(AreaDiagram), "AreaDiagram", &create<AreaDiagram>, QObject::tr("Areadiagram"),
         QObject::tr("The sums of the models on top of each other"), "kinds/area", Values, AllDecorations,
         DiagramModel::LARGEST_SUM, true},
        {&typeid(HierarchyDiagram), "HierarchyDiagram", &create<HierarchyDiagram>, QObject::tr("Hierarchydiagram"),
         QObject::tr("Each contact region, joined to those from which it arose"), "kinds/hierarchy",
         ZebDiagramModel::HIERARCHY, AllDecorations, DiagramModel::LARGEST_VALUE},
        {&typeid(StereoPlotDiagram), "StereoPlotDiagram", &create<StereoPlotDiagram>, QObject::tr("Stereoplotdiagram"),
         QObject::tr("The slopes in one step, against the reference plane"), "kinds/stereoplot",
         ZebDiagramModel::STEREOPLOT, WithoutAxis, std::nullopt}};
    return kinds;
}

const DiagramKind* findDiagramKind(const std::type_info* type)
{
    return findEntry(getDiagramKinds(), type);
}

int getDecoration(const std::type_info* type)
{
    // The class has to match exactly: one derived from a decorator gives 0, which sets no bit in a
    // mask.
    const Decorator* const decorator = findEntry(Decorators, type);
    return decorator ? decorator->bit : 0;
}

QString getDiagramTypeName(const std::type_info* type)
{
    if (const DiagramKind* const kind = findDiagramKind(type))
        return kind->name;
    const Decorator* const decorator = findEntry(Decorators, type);
    return decorator ? decorator->name : QString();
}

// The inverse of getDiagramTypeName(): "XYAxis" leads to the type of XYAxis, "xyaxis" to null.
// Definitions hold these names, so a renamed entry is no longer found from older ones. A name must
// not stand in both tables, or the decorator could not be reached.
const std::type_info* getDiagramType(const QString& name)
{
    for (const DiagramKind& kind : getDiagramKinds())
        if (name == QLatin1String(kind.name))
            return kind.type;
    for (const Decorator& decorator : Decorators)
        if (name == QLatin1String(decorator.name))
            return decorator.type;
    return nullptr;
}

} // namespace zeb::diagram::diagrams
