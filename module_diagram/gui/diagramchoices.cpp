/*
 * Builds the widgets for choosing a measure, decorations and parameters, and reads the last two
 * back. Decorations travel as an int whose bit i belongs to box i, so that a caller can store and
 * restore them. Parameter panels come from the diagram's own sets, and confirmParameters() brings
 * what was typed back into these.
 */
#include "module_diagram/gui/diagramchoices.h"

#include "module_diagram/diagrams/diagram.h"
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

const std::vector<MeasureChoice>& getMeasureChoices()
{
    // Made at the first call, so the texts keep the language that was active then.
    static const std::vector<MeasureChoice> choices = {
        {QObject::tr("Area"), QObject::tr("The area of each contact region"), ZebDiagramModel::AREA},
        {QObject::tr("Faces"), QObject::tr("The number of triangles of each contact region"), ZebDiagramModel::FACES},
        {QObject::tr("Perimeter"), QObject::tr("The length of the border of each contact region"),
         ZebDiagramModel::PERIMETER},
        {QObject::tr("Perimeter to Area Quotient"), QObject::tr("How long the border is for the area within"),
         ZebDiagramModel::PERIMETER_AREA_QUOTIENT},
        {QObject::tr("Hierarchy"), QObject::tr("Which contact regions arise from which"), ZebDiagramModel::HIERARCHY},
        {QObject::tr("Stereoplot"), QObject::tr("How steeply the contact regions slope, and which way"),
         ZebDiagramModel::STEREOPLOT}};
    return choices;
}

DecorationBoxes::DecorationBoxes(QLayout* layout)
{
    // The order is that of the bits: entry i describes the decoration with the value 1 << i.
    const struct
    {
        const char* name;
        QString text, toolTip;
    } looks[] = {{"showbackground", QObject::tr("Show Background"), QObject::tr("Fills the picture with a color")},
                 {"showXYAxis", QObject::tr("Show XY-Axis"), QObject::tr("Axes with steps and values")},
                 {"showLegend", QObject::tr("Show Legend"), QObject::tr("Tells what each color stands for")},
                 {"showHeadLine", QObject::tr("Headline"), QObject::tr("A title above the diagram")}};
    for (std::size_t i = 0; i < m_Boxes.size(); ++i) {
        m_Boxes[i] = new QCheckBox(looks[i].text);
        m_Boxes[i]->setObjectName(looks[i].name);
        m_Boxes[i]->setToolTip(looks[i].toolTip);
        m_Boxes[i]->setChecked(true);
        layout->addWidget(m_Boxes[i]);
    }
}

QCheckBox* DecorationBoxes::get(DiagramHandler::Decoration decoration) const
{
    // Takes exactly one bit, below 16. The value 4 has two trailing zeros and gives box 2, the
    // legend.
    return m_Boxes[qCountTrailingZeroBits(unsigned(decoration))];
}

int DecorationBoxes::getChecked() const
{
    int decorations = 0;
    // Axis and headline alone give 1 << 1 | 1 << 3, which is 10. Hidden boxes count as well.
    for (std::size_t i = 0; i < m_Boxes.size(); ++i)
        decorations |= m_Boxes[i]->isChecked() << i;
    return decorations;
}

// Emits no clicked signal, so listeners to that signal hear only the user. Bits beyond the four
// are ignored.
void DecorationBoxes::setChecked(int decorations)
{
    for (std::size_t i = 0; i < m_Boxes.size(); ++i)
        m_Boxes[i]->setChecked(decorations >> i & 1);
}

void DecorationBoxes::setOffered(int decorations)
{
    // Hiding a box leaves its tick as it is.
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
        // Brings the widgets up to the parameters' present values before they are shown.
        set->updateParameterWidgets();
        (new QVBoxLayout(box))->addWidget(set->getParameterSetPanel());
        boxes->addWidget(box);
    }
    // Takes up the spare height, so that the boxes stay together at the top.
    boxes->addStretch();
    auto* const area = new QScrollArea;
    area->setWidget(content);
    area->setWidgetResizable(true);
    return area;
}

bool confirmParameters(Diagram& diagram)
{
    // Combined with &= and not with &&, which would stop at the first failure: if the first of
    // three sets does not convert, the other two are still written.
    bool areConfirmed = true;
    for (ParameterSet* set : diagram.getParameterSets())
        areConfirmed &= set->parametersConfirmed();
    return areConfirmed;
}

} // namespace zeb::gui::diagram
