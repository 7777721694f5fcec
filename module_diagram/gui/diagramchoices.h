#pragma once

#include "module_diagram/diagramhandler.h"

#include <array>

class QCheckBox;
class QLayout;
class QScrollArea;

/// What the settings dialog and the report wizard both offer.
namespace zeb::gui::diagram {

struct MeasureChoice
{
    QString text;
    QString toolTip;
    /// A ZebDiagramModel::SelectOption.
    int option;
};

const std::vector<MeasureChoice>& getMeasureChoices();

/// The check boxes of the four decorations, which belong to the layout's widget.
class DecorationBoxes
{
public:
    explicit DecorationBoxes(QLayout* layout);

    QCheckBox* get(zeb::diagram::DiagramHandler::Decoration decoration) const;
    int getChecked() const;
    void setChecked(int decorations);
    void setOffered(int decorations);

    auto begin() const { return m_Boxes.begin(); }
    auto end() const { return m_Boxes.end(); }

private:
    /// By their bits.
    std::array<QCheckBox*, 4> m_Boxes;
};

/// A box for each of the diagram's sets that has parameters. It must be deleted before the diagram.
QScrollArea* createParameterPanels(zeb::diagram::diagrams::Diagram& diagram);

/// Writes what the panels hold into the parameters, set by set. False when that of a set does not convert.
bool confirmParameters(zeb::diagram::diagrams::Diagram& diagram);

} // namespace zeb::gui::diagram
