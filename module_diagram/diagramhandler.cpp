#include "module_diagram/diagramhandler.h"

#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "module_diagram/definitionreader.h"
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

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using zeb::diagram::diagrams::Diagram;
using zeb::diagram::model::DiagramModel;

namespace zeb::diagram {

namespace {

constexpr zeb::log::Warner warn("diagramhandler");

/// The area of every region of every model, as bars in the regions' colours.
constexpr char BuiltInTemplate[] = R"(<reporttemplate>
  <diagram version="0.1" from="0" to="0">
    <model scalling="1" sumstepscalling="0" normmax="400" scalerate="1">
      <zebtemplatestub option="1" single="0"/>
    </model>
    <diagramsection name="BarDiagram"><parameterset name="" id="0"/></diagramsection>
    <diagramsection name="XYAxis">
      <parameterset name="XY-axis options" id="0">
        <parameter name="Show Y-axis" value="1"/>
        <parameter name="Enable cross beams" value="1"/>
        <parameter name="Enable axis arrows" value="1"/>
        <parameter name="Cross beam count" value="10"/>
        <parameter name="X-axis color" value="#000000"/>
        <parameter name="Y-axis color" value="#000000"/>
        <parameter name="X-unit color" value="#000000"/>
        <parameter name="Y-unit color" value="#000000"/>
        <parameter name="X-axis inscription" value=""/>
        <parameter name="Y-axis inscription" value=""/>
        <parameter name="X-axis unit" value="steps"/>
        <parameter name="Y-axis unit" value="qmm"/>
        <parameter name="Line width" value="1"/>
      </parameterset>
    </diagramsection>
    <diagramsection name="DiagramLegend">
      <parameterset name="Legend options" id="0"><parameter name="Legend text color" value="#000000"/></parameterset>
    </diagramsection>
  </diagram>
</reporttemplate>)";

constexpr int WithoutAxis = DiagramHandler::Background | DiagramHandler::DiagramLegend | DiagramHandler::HeadLine;
constexpr int AllDecorations = WithoutAxis | DiagramHandler::XYAxis;

struct KindTraits
{
    DiagramHandler::Kind kind;
    Diagram* (*create)(const DiagramHandler::ModelPtr&);
    int decorations;
    /// None for a kind that draws unscaled.
    std::optional<DiagramModel::SumStepScalling> scaling;
};

template <class Kind>
KindTraits describe(int decorations, std::optional<DiagramModel::SumStepScalling> scaling)
{
    return {&typeid(Kind), [](const DiagramHandler::ModelPtr& model) -> Diagram* { return new Kind(model); },
            decorations, scaling};
}

const KindTraits Kinds[] = {describe<diagrams::BarDiagram>(AllDecorations, DiagramModel::LARGEST_VALUE),
                            describe<diagrams::StackedBarDiagram>(AllDecorations, DiagramModel::LARGEST_MODEL_SUM),
                            describe<diagrams::LineDiagram>(AllDecorations, DiagramModel::LARGEST_MODEL_SUM),
                            describe<diagrams::AreaDiagram>(AllDecorations, DiagramModel::LARGEST_SUM),
                            describe<diagrams::CircleDiagram>(WithoutAxis, std::nullopt),
                            describe<diagrams::StereoPlotDiagram>(WithoutAxis, std::nullopt),
                            describe<diagrams::HierarchyDiagram>(AllDecorations, DiagramModel::LARGEST_VALUE)};

const KindTraits* findTraits(DiagramHandler::Kind kind)
{
    for (const KindTraits& traits : Kinds)
        if (kind && *kind == *traits.kind)
            return &traits;
    return nullptr;
}

bool isHierarchy(DiagramHandler::Kind kind)
{
    return kind && *kind == typeid(diagrams::HierarchyDiagram);
}

} // namespace

DiagramHandler* DiagramHandler::getInstance()
{
    static DiagramHandler handler;
    return &handler;
}

DiagramHandler::DiagramPtr DiagramHandler::createDiagramOfType(Kind kind, const ModelPtr& model) const
{
    const KindTraits* const traits = findTraits(kind);
    return DiagramPtr(traits ? traits->create(model) : nullptr);
}

DiagramHandler::DiagramPtr DiagramHandler::decorateDiagram(Kind kind, int decorations, DiagramPtr diagram) const
{
    // The height of a hierarchy's node means nothing.
    const bool hasValues = !isHierarchy(kind);
    if (decorations & XYAxis)
        diagram = std::make_unique<diagrams::XYAxis>(diagram.release(), hasValues, hasValues, true);
    if (decorations & DiagramLegend)
        diagram = std::make_unique<diagrams::DiagramLegend>(diagram.release());
    if (decorations & HeadLine)
        diagram = std::make_unique<diagrams::HeadLine>(diagram.release());
    if (decorations & Background)
        diagram = std::make_unique<diagrams::Background>(diagram.release());
    return diagram;
}

DiagramHandler::DiagramPtr DiagramHandler::createDiagram(Kind kind, int decorations, const ModelPtr& model) const
{
    DiagramPtr diagram = createDiagramOfType(kind, model);
    return diagram ? decorateDiagram(kind, decorations, std::move(diagram)) : nullptr;
}

int DiagramHandler::getDecoration(const std::type_info* decorator) const
{
    for (const auto& [type, bit] : {std::pair{&typeid(diagrams::Background), Background},
                                    {&typeid(diagrams::XYAxis), XYAxis},
                                    {&typeid(diagrams::DiagramLegend), DiagramLegend},
                                    {&typeid(diagrams::HeadLine), HeadLine}})
        if (*decorator == *type)
            return bit;
    return 0;
}

int DiagramHandler::getOptions(Diagram* diagram) const
{
    int decorations = 0;
    for (const std::type_info* type : diagram->getTypes())
        decorations ^= getDecoration(type);
    return decorations;
}

int DiagramHandler::getAvailableOptions(Kind kind) const
{
    if (const KindTraits* const traits = findTraits(kind))
        return traits->decorations;
    warn("DiagramHandler::getAvailableOptions - typeinfo in options not found");
    return -1;
}

void DiagramHandler::alignModelToDiagram(Kind kind, const ModelPtr& model) const
{
    const KindTraits* const traits = findTraits(kind);
    if (!traits)
        return warn("DiagramHandler::alignModelToDiagram - diagram type not known");
    model->setUseScalling(traits->scaling.has_value(), traits->scaling.value_or(DiagramModel::LARGEST_VALUE),
                          DiagramModel::DefaultNormMax);
}

bool DiagramHandler::saveDiagram(Diagram* diagram, QXmlStreamWriter* writer) const
{
    return diagram->save(*writer);
}

DiagramHandler::DiagramPtr DiagramHandler::load(QXmlStreamReader* reader) const
{
    if (reader->readNextStartElement() && reader->name() == "diagram")
        return readDefinition(*reader);
    if (reader->hasError())
        warn("malformed xml");
    return nullptr;
}

DiagramHandler::DiagramPtr DiagramHandler::loadFromString(const QString& definition) const
{
    QXmlStreamReader reader(definition.toUtf8());
    return load(&reader);
}

DiagramHandler::Diagrams DiagramHandler::splitByModel(Diagram* diagram) const
{
    const ModelPtr whole = diagram->getModel();
    Diagrams parts;
    for (const ModelPtr& model : whole->getDiagramModels()) {
        diagram->setModel(model);
        QString definition;
        QXmlStreamWriter writer(&definition);
        diagram->save(writer);
        if (DiagramPtr part = loadFromString(definition))
            parts.push_back(std::move(part));
    }
    return parts;
}

DiagramHandler::Diagrams DiagramHandler::generateFromSettings() const
{
    const QString reportTemplate = zebSettings()->value(TemplateKey, BuiltInTemplate).toString();
    if (reportTemplate.isEmpty()) {
        warn("There is no reporttemplate defined!");
        return {};
    }
    QXmlStreamReader reader(reportTemplate.toUtf8());
    if (!reader.readNextStartElement() || reader.name() != "reporttemplate") {
        warn("Not a valid reporttemplate!");
        return {};
    }
    Diagrams all;
    while (DiagramPtr diagram = load(&reader)) {
        if (!isHierarchy(diagram->getType())) {
            all.push_back(std::move(diagram));
            continue;
        }
        for (DiagramPtr& ofOneModel : splitByModel(diagram.get()))
            all.push_back(std::move(ofOneModel));
    }
    return all;
}

} // namespace zeb::diagram
