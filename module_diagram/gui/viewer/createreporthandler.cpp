/*
 * Keeps a report viewer showing the diagram that a settings dialog makes. takeDiagram() runs at
 * the start and whenever the dialog is accepted: it takes over the diagram, connects to its model
 * and shows it. Changes of the data go through dataChanged() to showForm(), which builds a new
 * form with one page each time.
 */
#include "module_diagram/gui/viewer/createreporthandler.h"

#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/gui/diagramsettingsdialog.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/gui/viewer/reportviewer.h"
#include "module_diagram/report/elements/elementdiagram.h"

#include <QCoreApplication>

using namespace zeb::diagram::report;
using zeb::diagram::getIcon;
using zeb::diagram::model::DiagramModel;
using zeb::diagram::report::gui::ReportViewer;
using zeb::util::ZPointer;

namespace zeb::gui::diagram {

CreateReportHandler::CreateReportHandler(std::unique_ptr<DiagramSettingsDialog> dialog, ReportViewer* viewer)
    : QObject(viewer)
    , mp_Dialog(std::move(dialog))
    , mp_Viewer(viewer)
{
    connect(viewer->createToolbarAction(tr("Setup"), getIcon("createreport"), tr("Change")), &QAction::triggered, this,
            &CreateReportHandler::change);
    connect(mp_Dialog.get(), &QDialog::accepted, this, &CreateReportHandler::takeDiagram);
    // The dialog must be able to give a diagram already, since the first one is taken without
    // showing it.
    takeDiagram();
}

CreateReportHandler::~CreateReportHandler() = default;

/// Without a loop of its own, since the viewer may go while the dialog is open.
void CreateReportHandler::change()
{
    // The shown diagram is replaced only on acceptance, so cancelling leaves the viewer as it is.
    mp_Dialog->setDiagram(mp_Diagram.get());
    mp_Dialog->setModal(true);
    mp_Dialog->show();
}

void CreateReportHandler::takeDiagram()
{
    // The old model may live on with an export, and would still call dataChanged() for a diagram
    // no longer shown.
    if (mp_Diagram)
        mp_Diagram->getModel()->disconnect(this);
    // An export may be the last to hold it, on a thread of its own, where its data models must not go.
    mp_Diagram = {mp_Dialog->takeDiagram().release(),
                  [](auto* diagram) { QMetaObject::invokeMethod(qApp, [diagram] { delete diagram; }); }};
    const DiagramModel* const model = mp_Diagram->getModel().get();
    connect(model, &DiagramModel::dataSourceRemoved, this, [this] { mp_Viewer->closeWindow(); });
    for (const auto signal : {&DiagramModel::dataAdded, &DiagramModel::dataDeleted, &DiagramModel::dataChanged})
        connect(model, signal, this, &CreateReportHandler::dataChanged);
    if (QWidget* const window = mp_Viewer->parentWidget())
        window->setWindowTitle(mp_Dialog->getDiagramTypeText());
    showForm(true);
}

void CreateReportHandler::dataChanged()
{
    mp_Diagram->followData();
    mp_Viewer->enableScrollToRightOnSet(mp_Diagram->isRangeToEnd());
    showForm(m_IsZoomPending);
}

void CreateReportHandler::showForm(bool zoomToPage)
{
    const ZPointer<ElementDiagram> element = new ElementDiagram;
    element->setDiagram(mp_Diagram);
    const ZPointer<Page> page = new Page(element->getSize());
    const ZPointer<Form> form = new Form;
    form->addPage(page.get());
    page->addElement(element.get());
    mp_Viewer->setForm(form, zoomToPage);
    // A height of 0 means that there is no content to fit yet. The next change of the data then
    // zooms again, and once there is content, later changes leave the zoom alone.
    if (zoomToPage)
        m_IsZoomPending = mp_Diagram->getContentHeight() == 0;
}

} // namespace zeb::gui::diagram
