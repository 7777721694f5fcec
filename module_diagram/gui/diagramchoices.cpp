#include "module_diagram/gui/diagramchoices.h"

#include "kernel/main/parameter/parameterset.h"
#include "module_diagram/diagrams/areadiagram.h"
#include "module_diagram/diagrams/bardiagram.h"
#include "module_diagram/diagrams/circlediagram.h"
#include "module_diagram/diagrams/hierarchydiagram.h"
#include "module_diagram/diagrams/linediagram.h"
#include "module_diagram/diagrams/stackedbardiagram.h"
#include "module_diagram/diagrams/stereoplotdiagram.h"
#include "module_diagram/models/zebdiagrammodel.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QScrollArea>
#include <QVBoxLayout>

using namespace zeb::diagram::diagrams;
using zeb::diagram::DiagramHandler;
using zeb::diagram::model::ZebDiagramModel;
using zeb::main::ParameterSet;

namespace zeb::gui::diagram {

bool KindChoice::shows(int measure) const
{
    return (*kind == typeid(HierarchyDiagram)) == (measure == ZebDiagramModel::HIERARCHY) &&
           (*kind == typeid(StereoPlotDiagram)) == (measure == ZebDiagramModel::STEREOPLOT);
}

const std::vector<MeasureChoice>& getMeasureChoices()
{
    static const std::vector<MeasureChoice> choices = {
        {QObject::tr("Area"), ZebDiagramModel::AREA},
        {QObject::tr("Faces"), ZebDiagramModel::FACES},
        {QObject::tr("Perimeter"), ZebDiagramModel::PERIMETER},
        {QObject::tr("Perimeter to Area Quotient"), ZebDiagramModel::PERIMETER_AREA_QUOTIENT},
        {QObject::tr("Hierarchy"), ZebDiagramModel::HIERARCHY},
        {QObject::tr("Stereoplot"), ZebDiagramModel::STEREOPLOT}};
    return choices;
}

const std::vector<KindChoice>& getKindChoices()
{
    static const std::vector<KindChoice> choices = {
        {QObject::tr("Linediagram"), &typeid(LineDiagram), false},
        {QObject::tr("Bardiagram"), &typeid(BarDiagram), false},
        {QObject::tr("Stackedbardiagram"), &typeid(StackedBarDiagram), false},
        {QObject::tr("Circlediagram"), &typeid(CircleDiagram), true},
        {QObject::tr("Areadiagram"), &typeid(AreaDiagram), false},
        {QObject::tr("Hierarchydiagram"), &typeid(HierarchyDiagram), false},
        {QObject::tr("Stereoplotdiagram"), &typeid(StereoPlotDiagram), true}};
    return choices;
}

DecorationBoxes::DecorationBoxes(QLayout* layout)
{
    const std::pair<const char*, QString> names[] = {{"showbackground", QObject::tr("Show Background")},
                                                     {"showXYAxis", QObject::tr("Show XY-Axis")},
                                                     {"showLegend", QObject::tr("Show Legend")},
                                                     {"showHeadLine", QObject::tr("Headline")}};
    for (std::size_t i = 0; i < m_Boxes.size(); ++i) {
        m_Boxes[i] = new QCheckBox(names[i].second);
        m_Boxes[i]->setObjectName(names[i].first);
        m_Boxes[i]->setChecked(true);
        layout->addWidget(m_Boxes[i]);
    }
}

QCheckBox* DecorationBoxes::get(DiagramHandler::Decoration decoration) const
{
    return m_Boxes[qCountTrailingZeroBits(unsigned(decoration))];
}

int DecorationBoxes::getChecked() const
{
    int decorations = 0;
    for (std::size_t i = 0; i < m_Boxes.size(); ++i)
        decorations |= m_Boxes[i]->isChecked() << i;
    return decorations;
}

void DecorationBoxes::setChecked(int decorations)
{
    for (std::size_t i = 0; i < m_Boxes.size(); ++i)
        m_Boxes[i]->setChecked(decorations >> i & 1);
}

void DecorationBoxes::setOffered(int decorations)
{
    for (std::size_t i = 0; i < m_Boxes.size(); ++i)
        m_Boxes[i]->setVisible(decorations >> i & 1);
}

QScrollArea* createParameterPanels(Diagram& diagram)
{
    auto* const content = new QWidget;
    auto* const boxes = new QVBoxLayout(content);
    for (ParameterSet* set : diagram.getParameterSets()) {
        if (set->getParameterList().empty())
            continue;
        auto* const box = new QGroupBox(set->getParameterSetName());
        set->updateParameterWidgets();
        (new QVBoxLayout(box))->addWidget(set->getParameterSetPanel());
        boxes->addWidget(box);
    }
    boxes->addStretch();
    auto* const area = new QScrollArea;
    area->setWidget(content);
    area->setWidgetResizable(true);
    return area;
}

bool confirmParameters(Diagram& diagram)
{
    bool areConfirmed = true;
    for (ParameterSet* set : diagram.getParameterSets())
        areConfirmed &= set->parametersConfirmed();
    return areConfirmed;
}

} // namespace zeb::gui::diagram
