/*
 * Creates diagrams, wraps them in decorators, and turns them into XML and back. New ones pass
 * through createDiagram, which makes the bare diagram for its kind and has decorateDiagram put the
 * layers around it. Stored ones pass through load, which hands an element "diagram" to
 * readDefinition; generateFromSettings calls it repeatedly on one reader to walk through the
 * report template. splitByModel copies a diagram by saving it and loading the text again.
 */
#include "module_diagram/diagramhandler.h"

#include "kernel/log/warn.h"
#include "module_diagram/definitionreader.h"
#include "module_diagram/diagrams/decorators/background.h"
#include "module_diagram/diagrams/decorators/diagramlegend.h"
#include "module_diagram/diagrams/decorators/headline.h"
#include "module_diagram/diagrams/decorators/xyaxis.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/diagrams/hierarchydiagram.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using namespace zeb::diagram::diagrams;
using zeb::diagram::model::DiagramModel;
using zeb::log::warn;

namespace zeb::diagram {

namespace {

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

bool isHierarchy(DiagramHandler::Kind kind)
{
    // Compares the type_info objects and not their addresses, since C++ does not promise a single
    // object per type. A null kind counts as no hierarchy.
    return kind && *kind == typeid(diagrams::HierarchyDiagram);
}

} // namespace

const zeb::main::UserSetting<QString> DiagramHandler::ReportTemplate{"settings/reporttemplate", BuiltInTemplate};

DiagramHandler* DiagramHandler::getInstance()
{
    static DiagramHandler handler;
    return &handler;
}

DiagramHandler::DiagramPtr DiagramHandler::createDiagramOfType(Kind kind, const ModelPtr& model) const
{
    const DiagramKind* const known = findDiagramKind(kind);
    return DiagramPtr(known ? known->create(model) : nullptr);
}

// Each decorator takes over the pointer that release() gives up and becomes the new outermost
// diagram, so the order of the tests is the order of nesting: decorations 6 gives a legend around
// an axis around the diagram.
DiagramHandler::DiagramPtr DiagramHandler::decorateDiagram(Kind kind, int decorations, DiagramPtr diagram) const
{
    // The height of a hierarchy's node means nothing.
    const bool hasValues = !isHierarchy(kind);
    // Inside this class the bare name XYAxis is the enumerator, so the decorator class needs its
    // namespace in front; the same holds for the three below.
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
    // An unknown kind must stop here, as the decorators would otherwise be built around a null
    // diagram.
    return diagram ? decorateDiagram(kind, decorations, std::move(diagram)) : nullptr;
}

// Puts together the bits of the types that getTypes lists: an axis (2) and a legend (4) give 6, in
// the form that decorateDiagram takes.
int DiagramHandler::getOptions(Diagram* diagram) const
{
    int decorations = 0;
    for (const std::type_info* type : diagram->getTypes())
        decorations ^= getDecoration(type);
    return decorations;
}

int DiagramHandler::getAvailableOptions(Kind kind) const
{
    if (const DiagramKind* const known = findDiagramKind(kind))
        return known->decorations;
    warn("DiagramHandler::getAvailableOptions - typeinfo in options not found");
    // All bits are set in -1, so a caller must compare with it before testing single decorations,
    // or each of them would seem allowed.
    return -1;
}

void DiagramHandler::alignModelToDiagram(Kind kind, const ModelPtr& model) const
{
    const DiagramKind* const known = findDiagramKind(kind);
    if (!known)
        return warn("DiagramHandler::alignModelToDiagram - diagram type not known");
    // A kind without a scaling switches scaling off; LARGEST_VALUE then only fills the argument.
    // The norm maximum goes back to its default, so a factor of one's own has to be set after this
    // call.
    model->setUseScalling(known->scaling.has_value(), known->scaling.value_or(DiagramModel::LARGEST_VALUE),
                          DiagramModel::DefaultNormMax);
}

bool DiagramHandler::saveDiagram(Diagram* diagram, QXmlStreamWriter* writer) const
{
    return diagram->save(*writer);
}

DiagramHandler::DiagramPtr DiagramHandler::load(QXmlStreamReader* reader) const
{
    // False at the end of the enclosing element as well as on malformed input; only the second
    // leaves an error in the reader, which the test below tells apart.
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
    // Keeps the multi model alive while its parts are visited, since setModel replaces it in the
    // diagram.
    const ModelPtr whole = diagram->getModel();
    Diagrams parts;
    for (const ModelPtr& model : whole->getDiagramModels()) {
        diagram->setModel(model);
        QString definition;
        QXmlStreamWriter writer(&definition);
        diagram->save(writer);
        // A part whose definition is refused is left out, so there may be fewer diagrams than
        // models.
        if (DiagramPtr part = loadFromString(definition))
            parts.push_back(std::move(part));
    }
    return parts;
}

DiagramHandler::Diagrams DiagramHandler::generateFromSettings() const
{
    const QString reportTemplate = ReportTemplate.read();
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
    // Ends at the first null, be it the end of the template, another element or a refused
    // definition; nothing after that is read, and the diagrams gathered so far are returned.
    while (DiagramPtr diagram = load(&reader)) {
        if (!isHierarchy(diagram->getType())) {
            all.push_back(std::move(diagram));
            continue;
        }
        // The split diagrams take the place of the whole one: a bar diagram followed by a
        // hierarchy over three models gives up to four diagrams, in that order.
        for (DiagramPtr& ofOneModel : splitByModel(diagram.get()))
            all.push_back(std::move(ofOneModel));
    }
    return all;
}

} // namespace zeb::diagram
