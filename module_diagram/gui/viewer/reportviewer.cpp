#include "module_diagram/gui/viewer/reportviewer.h"

#include "kernel/gui/zfiledialog.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/eventmanager.h"
#include "module_diagram/commands/reportoutput.h"
#include "module_diagram/graphics/graphicstext.h"
#include "module_diagram/gui/editor/reporteditor.h"
#include "module_diagram/gui/editor/waitcursor.h"
#include "module_diagram/gui/viewer/imagedialog.h"
#include "module_diagram/report/elements/elementdiagram.h"
#include "module_diagram/report/formexport.h"
#include "module_diagram/report/storage/documentmanager.h"

#include <QPrintDialog>
#include <QPrinter>
#include <QScopedValueRollback>
#include <QScrollBar>

using zeb::log::warn;
using zeb::util::ZFileDialog;
using zeb::util::ZPointer;

namespace zeb::diagram::report::gui {

namespace {

constexpr char DirectorySetting[] = "lastPdfDir";
/// So many pixels before its end, a scroll bar counts as being there.
constexpr int EndTolerance = 5;

/// Whether the source is a document that is not there; if so, it warns.
bool isMissing(const QString& source)
{
    const std::optional<QString> name = DocumentManager::findName(source);
    if (!name || DocumentManager::getInstance()->exists(*name))
        return false;
    warn(QString("Document with name '%1' not found!").arg(*name));
    return true;
}

ZPointer<Form> load(const QString& source)
{
    const ZPointer<Form> form = DocumentManager::loadSource(source);
    // A document that is there, but cannot be read, was told of already.
    if (!form)
        isMissing(source);
    return form;
}

/// As it is in sight: a run may change a living diagram, or close its window, while a dialog is open or a page is
/// painted. A diagram has a form of one page.
ZPointer<Form> keepDiagram(const ZPointer<Form>& form)
{
    if (form->getPages().size() != 1)
        return form;
    for (const auto& element : form->getPages().front()->getElements())
        if (auto* const diagram = dynamic_cast<ElementDiagram*>(element.get()))
            diagram->keepPicture();
    return form;
}

} // namespace

class ReportViewer::View : public SceneView
{
public:
    explicit View(ReportViewer* viewer)
        : SceneView(viewer->mp_GraphicsScene, viewer)
        , mp_Viewer(viewer)
    {
    }

protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override
    {
        // An editor that is open has a text of its own, which would replace this one with its next save.
        const QString source = mp_Viewer->getSource();
        ReportEditor* const editor = source.isEmpty() ? nullptr : ReportEditor::find(source);
        if (editor && dynamic_cast<graphics::GraphicsText*>(itemAt(event->pos())))
            return editor->comeForward();
        const QPointer<ReportViewer> viewer = mp_Viewer;
        const ZPointer<Form> form = viewer->getForm();
        SceneView::mouseDoubleClickEvent(event);
        if (viewer)
            viewer->storeEdits(*form);
    }

private:
    ReportViewer* const mp_Viewer;
};

ReportViewer::ReportViewer(const ZPointer<Form>& form, QWidget* parent)
    : ReportWindow(parent)
    , m_Form(form)
{
    init();
}

ReportViewer::ReportViewer(const QString& source, QWidget* parent)
    : ReportWindow(parent)
    , m_Form(load(source))
{
    if (m_Form)
        setSource(source);
    init();
}

void ReportViewer::init()
{
    if (!m_Form)
        m_Form = new Form;
    mp_GraphicsScene = new graphics::GraphicsScene(m_Form);
    // Without a parent it begins larger, and the strip of a long diagram would be fitted smaller.
    mp_SceneView = new View(this);
    mp_SceneView->setInteractive(false);
    addContent(mp_SceneView);
    // As a later child, it outlives the view.
    mp_GraphicsScene->setParent(this);
    setFocusProxy(mp_SceneView);
    createTools();

    const QScrollBar* const bar = mp_SceneView->horizontalScrollBar();
    connect(bar, &QScrollBar::valueChanged, this, &ReportViewer::hScrollChanged);
    connect(bar, &QScrollBar::rangeChanged, this, &ReportViewer::hScrollChanged);
    connect(DocumentManager::getInstance(), &DocumentManager::saved, this, &ReportViewer::documentSaved);
}

void ReportViewer::createTools()
{
    if (DocumentManager::findName(getSource()))
        addTool(tr("File"), "edit", tr("Edit (Ctrl+F2)"), Qt::CTRL + Qt::Key_F2, this, &ReportViewer::editForm);
    addZoomTools(mp_SceneView, tr("Ctrl"));
    const QString bar = tr("Print");
    addTool(bar, "fileprint", tr("Print"), {}, this, &ReportViewer::print);
    addTool(bar, "pdf", tr("Export as PDF"), {}, this, &ReportViewer::saveAsPDF);
    mp_SaveImageAction = addTool(bar, "filesave", tr("Save Image"), {}, this, &ReportViewer::saveAsImage);
    mp_SaveImageAction->setEnabled(m_Form->getPages().size() == 1);
    addTool(bar, "fileclose", tr("Close"), {}, this, &ReportViewer::closeWindow);
}

void ReportViewer::setForm(const ZPointer<Form>& form, bool zoomToPage)
{
    const bool wasAtRight = m_ScrolledToRight;
    mp_GraphicsScene->setForm(form);
    m_Form = form;
    if (zoomToPage)
        mp_SceneView->openPage(mp_SceneView->getPageItem());
    if (wasAtRight)
        mp_SceneView->horizontalScrollBar()->setValue(std::numeric_limits<int>::max());
    mp_SaveImageAction->setEnabled(m_Form->getPages().size() == 1);
}

void ReportViewer::enableScrollToRightOnSet(bool on)
{
    m_ScrollToRightOnSet = on;
    hScrollChanged();
}

/// A hidden bar has no range, and so is at its end.
void ReportViewer::hScrollChanged()
{
    const QScrollBar* const bar = mp_SceneView->horizontalScrollBar();
    m_ScrolledToRight = m_ScrollToRightOnSet && bar->value() >= bar->maximum() - EndTolerance;
}

// A new project may end the viewer while one of these dialogs is open: they keep the form, and need nothing else.

void ReportViewer::print()
{
    const ZPointer<Form> form = keepDiagram(m_Form);
    std::unique_ptr<QPrinter> printer(form->createPrinter());
    if (QPrintDialog(printer.get()).exec() == QDialog::Accepted)
        zeb::commands::diagram::print(form, std::move(printer));
}

void ReportViewer::saveAsPDF()
{
    const ZPointer<Form> form = keepDiagram(m_Form);
    const QString file =
        ZFileDialog(QFileDialog::AcceptSave, tr("Export as PDF"), {tr("PDF files (*.pdf)")}, DirectorySetting)
            .askForFile();
    if (!file.isEmpty())
        zeb::commands::diagram::savePdf(form, file);
}

void ReportViewer::saveAsImage()
{
    const ZPointer<Form> form = keepDiagram(m_Form);
    ImageDialog dialog(getSizeInInches(*form), DirectorySetting);
    const QString file = dialog.askForFile();
    if (!file.isEmpty())
        zeb::commands::diagram::saveImage(form, file, dialog.getDpi());
}

void ReportViewer::editForm()
{
    // What is left of a document that was deleted stays in sight.
    if (isMissing(getSource()))
        return;
    if (ReportEditor* const open = ReportEditor::find(getSource()))
        return open->comeForward();
    auto* const editor = new ReportEditor(getSource());
    if (auto* const frame = qobject_cast<QMdiSubWindow*>(parentWidget())) {
        zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
        frame->setWidget(editor);
        deleteLater();
    } else {
        editor->setAttribute(Qt::WA_DeleteOnClose);
    }
    editor->show();
    editor->setFocus();
}

void ReportViewer::documentSaved(const QString& name)
{
    if (m_IsStoring || getSource() != DocumentManager::SourcePrefix + name)
        return;
    if (const ZPointer<Form> form = load(getSource()))
        setForm(form, false);
}

/// The view goes on showing the form that was edited.
void ReportViewer::storeEdits(const Form& form)
{
    const std::optional<QString> name = DocumentManager::findName(getSource());
    if (!name || m_IsAbandoned || !form.isModified())
        return;
    const auto waiting = showWaitCursor();
    const QScopedValueRollback storing(m_IsStoring, true);
    DocumentManager::getInstance()->save(form, *name);
}

} // namespace zeb::diagram::report::gui
