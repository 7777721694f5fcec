#pragma once

#include "module_diagram/gui/diagramchoices.h"

#include <QWizard>

#include <optional>

class QListWidget;

namespace zeb::gui::diagram {

/// Asks for one diagram of a report template after another. They name a measure, and have no data.
class ReportWizard : public QWizard
{
    Q_OBJECT

public:
    ReportWizard();
    ~ReportWizard() override;

    /// The element "reporttemplate" with the diagrams in the order in which they were made, once the wizard is
    /// accepted.
    QString getTemplate() const;

    bool validateCurrentPage() override;

protected:
    void initializePage(int id) override;
    void cleanupPage(int id) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    enum Page { SelectionPage, TypePage, OptionsPage, SettingsPage };

    QLayout* addSetupPage(const QString& subtitle);
    int getMeasure() const;
    const zeb::diagram::diagrams::DiagramKind& getKind() const;
    void offerKinds();
    void offerAxis(bool isOffered);
    void createDiagramFromChoices();
    bool confirmDiagram();
    void collectDiagram();
    void addDiagram();

    QListWidget* const mp_Sources;
    QListWidget* const mp_Kinds;
    std::optional<DecorationBoxes> m_Decorations;
    /// Before a kind without axes was chosen.
    bool m_WasAxisChecked = true;
    zeb::diagram::DiagramHandler::Diagrams m_Collected;
    /// While the last page is open, which shows its panels.
    zeb::diagram::DiagramHandler::DiagramPtr mp_Diagram;
    std::unique_ptr<QWidget> mp_Panels;
};

} // namespace zeb::gui::diagram
