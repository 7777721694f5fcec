#pragma once

#include "module_diagram/diagramrecipe.h"
#include "module_diagram/gui/diagramsettingsform.h"

#include <QDialog>

#include <map>

class QTableWidgetItem;

namespace zeb::gui::diagram {

/// Lets the user put together a diagram of the scene's contacts.
///
/// The dialog only collects choices: every OK makes a new diagram, on data models of its own. So it never
/// changes or deletes a diagram that a window shows, however often it is run.
class DiagramSettingsDialog : public QDialog
{
    Q_OBJECT

public:
    using Diagram = zeb::diagram::diagrams::Diagram;

    explicit DiagramSettingsDialog(QWidget* parent = nullptr);
    ~DiagramSettingsDialog() override;

    /// Shows the choices that give this diagram, which stays the caller's.
    void setDiagram(Diagram* diagram);
    /// The diagram of the last OK; before, the one given to setDiagram(), or null.
    Diagram* getDiagram() const { return mp_Diagram; }
    /// Hands the diagram of the last OK over, ready to be drawn. One that is not taken goes with the next OK.
    std::unique_ptr<Diagram> takeDiagram();
    QString getDiagramTypeText() const;

public slots:
    /// Stays open when a parameter does not convert.
    void accept() override;

protected:
    void showEvent(QShowEvent* event) override;

private:
    /// Carries the parameters of one kind, and has no data.
    struct Draft
    {
        int decorations;
        std::unique_ptr<Diagram> diagram;
    };

    void updateSources();
    void connectForm();
    void updateStepLimits();
    /// For the kinds that show one step.
    void chooseStepInView();

    int getMeasure() const;
    const zeb::diagram::diagrams::DiagramKind& getKind() const;
    bool isSingleStep();
    std::vector<int> getCheckedRows() const;
    zeb::diagram::DiagramRecipe getRecipe();

    void selectionModeChanged();
    void checkAll();
    void enableOk();
    bool isRangeReversed() const;
    void keepOneSource();
    void enableKinds();
    void diagramTypeChanged();
    void decorationChanged();
    void rangeChanged(QSlider* moved);
    void setUpColorTable();
    void itemDoubleClicked(QTableWidgetItem* item);

    Draft& getDraft();
    void setDraft(int decorations, Diagram* withParametersOf);
    void buildParameterPanels();
    void closeParameterPanels();

    DiagramSettingsForm m_Form;
    /// By the rows of the list.
    std::vector<zeb::diagram::DiagramRecipe::Source> m_Sources;
    int m_ProposedColors = 0;
    int m_LastClickedRow = -1;
    /// By the index of the kind.
    std::map<int, Draft> m_Drafts;
    Diagram* mp_DraftInPanels = nullptr;
    std::unique_ptr<QWidget> mp_Panels;
    std::unique_ptr<Diagram> mp_Accepted;
    Diagram* mp_Diagram = nullptr;
};

} // namespace zeb::gui::diagram
