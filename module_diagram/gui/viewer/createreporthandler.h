#pragma once

#include <QObject>

#include <memory>

namespace zeb::diagram::diagrams {
class Diagram;
}
namespace zeb::diagram::report::gui {
class ReportViewer;
}

namespace zeb::gui::diagram {

class DiagramSettingsDialog;

/// Shows a diagram in a viewer as a report of one page, and keeps that up to date. The viewer gets a tool for changing
/// the diagram, and closes when the source of the data goes. The handler belongs to the viewer.
class CreateReportHandler : public QObject
{
    Q_OBJECT

public:
    /// Takes the diagram of the accepted dialog.
    CreateReportHandler(std::unique_ptr<DiagramSettingsDialog> dialog, zeb::diagram::report::gui::ReportViewer* viewer);
    ~CreateReportHandler() override;

private:
    void change();
    void takeDiagram();
    void dataChanged();
    void showForm(bool zoomToPage);

    const std::unique_ptr<DiagramSettingsDialog> mp_Dialog;
    zeb::diagram::report::gui::ReportViewer* const mp_Viewer;
    std::shared_ptr<zeb::diagram::diagrams::Diagram> mp_Diagram;
    /// Until there are contacts, the page is much smaller than it will be.
    bool m_IsZoomPending = false;
};

} // namespace zeb::gui::diagram
