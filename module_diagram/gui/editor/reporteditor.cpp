/*
 * A window that edits one report as XML text and as a design, on two tabs. FormCode keeps the text
 * and the form in step, and the editor decides when: typed text is taken on changing to the
 * design, and the text is written anew on changing to the code. The design view sends its requests
 * to slots of this class, and program events keep the mark for unsaved work up to date. A filter
 * on the application fetches keys that were meant for the report but arrived at a dock or the main
 * window.
 */
#include "module_diagram/gui/editor/reporteditor.h"

#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/gui/editor/editablesceneview.h"
#include "module_diagram/gui/editor/elementpanel.h"
#include "module_diagram/gui/editor/formcode.h"
#include "module_diagram/gui/editor/syntaxhighlighter.h"
#include "module_diagram/gui/editor/waitcursor.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_project/projectevents.h"
#include "module_scene/gui/scenetree.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/view/viewer.h"

#include <QApplication>
#include <QDockWidget>
#include <QKeyEvent>
#include <QLabel>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QStatusBar>
#include <QTabBar>
#include <QTabWidget>

using namespace zeb::main;
using zeb::util::ZPointer;

namespace zeb::diagram::report::gui {

namespace {

// It is validated like typed text, so it must keep to the schema; otherwise a new report would
// open with its design disabled.
constexpr char DefaultReport[] = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n"
                                 "\n"
                                 "<!-- Description: -->\n"
                                 "<!-- Author: -->\n"
                                 "\n"
                                 "<form version=\"0.1\">\n"
                                 "\t<page pagewidth=\"210.0\" pageheight=\"297.0\" margin=\"20.0\">\n"
                                 "\t</page>\n"
                                 "</form>\n";

} // namespace

ReportEditor::ReportEditor(const QString& source, QWidget* parent)
    : ReportWindow(parent)
{
    const auto waiting = showWaitCursor();
    setSource(source);
    const auto form = DocumentManager::loadSource(source);
    // The tabs come first, as the status bar, the tools and the connections use the widgets made
    // there. An empty form stands in when the source cannot be loaded.
    createTabs(form ? form : new Form);
    createStatusBar();
    createTools();
    connectView();
    // Must wait until the toolbars exist, since the validation that this starts enables or
    // disables them. It also clears the source set above.
    if (!form)
        reset();

    using namespace zeb::events;
    updateSceneTool(nullptr);
    listen(this, SCENEPANEL_CHANGED, &ReportEditor::updateSceneTool);
    for (const unsigned long event : {PAGE_ADDED, PAGE_REMOVED, PAGE_CHANGED, PAGE_GEOMETRY_CHANGED, ELEMENT_CHANGED})
        listen(this, event, &ReportEditor::designChanged);
    listen(this, PROJECT_LEAVING, &ReportEditor::projectLeaving);
    // On the application, not on one widget, because docks that hold the panels may be windows of
    // their own.
    qApp->installEventFilter(this);
}

ReportEditor::~ReportEditor()
{
    m_IsAbandoned = true;
    EventManager::unregisterAllEventFunctionsOf(this);
    // The tabs signal as they go.
    for (const QObject* const part : findChildren<QObject*>())
        part->disconnect(this);
}

// An editor that is closed may still exist for a while; it is passed over, so that the caller does
// not get a window on its way out.
ReportEditor* ReportEditor::find(const QString& source)
{
    for (QWidget* const widget : QApplication::allWidgets()) {
        auto* const editor = qobject_cast<ReportEditor*>(widget);
        if (editor && !editor->isClosed() && editor->getSource() == source)
            return editor;
    }
    return nullptr;
}

void ReportEditor::createTabs(const ZPointer<Form>& form)
{
    mp_CodeEdit = new CodeEdit;
    new SyntaxHighlighter(mp_CodeEdit->document());
    mp_CodeEdit->document()->setModified(false);
    mp_Scene = new graphics::GraphicsScene(form, graphics::DisplayMode::Edit);
    mp_View = new EditableSceneView(mp_Scene);
    mp_Code = new FormCode(mp_CodeEdit, mp_Scene, this);

    mp_Tabs = new QTabWidget;
    mp_Tabs->setTabPosition(QTabWidget::South);
    // The order gives the tabs their indexes, and DesignTab must match it. The code stays empty
    // for now: updateText fills it when its tab is first opened.
    mp_Tabs->addTab(mp_CodeEdit, "Code");
    mp_Tabs->addTab(mp_View, "Design");
    // Chosen before currentChanged is connected, so that tabChanged does not run while the window
    // is being built.
    mp_Tabs->setCurrentIndex(DesignTab);
    addContent(mp_Tabs);
    setFocusProxy(mp_View);
    // As a later child, it outlives the view.
    mp_Scene->setParent(this);

    connect(mp_Tabs, &QTabWidget::currentChanged, this, &ReportEditor::tabChanged);
    connect(mp_CodeEdit, &CodeEdit::modificationChanged, this, &ReportEditor::markUnsavedWork);
}

void ReportEditor::createStatusBar()
{
    mp_CursorLabel = new QLabel;
    mp_MessageLabel = new QLabel;
    // Keeps a long message from widening the window; the stretch below gives it the space that is
    // left.
    mp_MessageLabel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    auto* const bar = new QStatusBar;
    bar->setSizeGripEnabled(false);
    bar->addWidget(mp_CursorLabel);
    bar->addWidget(mp_MessageLabel, 1);
    addContent(bar);

    connect(mp_CodeEdit, &CodeEdit::cursorPositionChanged, this, &ReportEditor::cursorChanged);
    connect(mp_Code, &FormCode::validated, this, [this](bool isValid, const QString& message) {
        // While the text is invalid, the scene shows an older form, which the next valid text
        // replaces.
        mp_View->setEnabled(isValid);
        // What they add would go with the next valid text.
        for (const QString& bar : {tr("Page"), tr("Elements")})
            findToolbar(bar)->setEnabled(isValid);
        mp_MessageLabel->setText(message);
        // A user who types elsewhere by now goes on there.
        if (!isValid && isAncestorOf(QApplication::focusWidget()))
            mp_CodeEdit->setFocus();
    });
}

void ReportEditor::createTools()
{
    // The titles of the bars are also the keys by which findToolbar gets them elsewhere, so they
    // must be the same in both places.
    addTool(tr("File"), "filesave", tr("Save file (CTRL+S)"), Qt::CTRL + Qt::Key_S, this, &ReportEditor::saveToProject);
    addZoomTools(mp_View, tr("CTRL"));
    addTool(tr("Page"), "filenew", tr("Add page (CTRL+N)"), Qt::CTRL + Qt::Key_N, this, &ReportEditor::addPage);
    const QString bar = tr("Elements");
    addTool(bar, "textbold", tr("Text (CTRL+T)"), Qt::CTRL + Qt::Key_T, this, &ReportEditor::addText);
    addTool(bar, "image", tr("Image (CTRL+I)"), Qt::CTRL + Qt::Key_I, this, &ReportEditor::addImage);
    mp_SceneAction =
        addTool(bar, "grabscene", tr("Scene (CTRL+G)"), Qt::CTRL + Qt::Key_G, this, &ReportEditor::addGrabbedImage);
    addTool(bar, "line", tr("Line (CTRL+L)"), Qt::CTRL + Qt::Key_L, this, &ReportEditor::addLine);
    addTool(bar, "triangle", tr("Triangle (CTRL+A)"), Qt::CTRL + Qt::Key_A, this, &ReportEditor::addTriangle);
    addTool(bar, "rectangle", tr("Rectangle (CTRL+R)"), Qt::CTRL + Qt::Key_R, this, &ReportEditor::addRectangle);
    addTool(bar, "circle", tr("Circle (CTRL+C)"), Qt::CTRL + Qt::Key_C, this, &ReportEditor::addCircle);
    addTool(bar, "createreport", tr("Diagram (CTRL+D)"), Qt::CTRL + Qt::Key_D, this, &ReportEditor::addDiagram);
}

/// Whether there are framebuffers is known from the first view on.
void ReportEditor::updateSceneTool(const Event*)
{
    zeb::gui::Viewer& viewer = *zeb::gui::Viewer::getInstance();
    // As long as no context exists, missing framebuffers prove nothing and do not hold the tool
    // back. SCENEPANEL_CHANGED brings the question up again.
    const bool canGrab = viewer.isFboAvailable() || !viewer.getGLContext()->hasContext();
    mp_SceneAction->setEnabled(viewer.getActivePanel() && canGrab);
}

void ReportEditor::connectView()
{
    connect(mp_View, &EditableSceneView::elementSelected, this, &ReportEditor::elementSelected);
    // Only the highlight goes; the cursor stays where the element stood.
    connect(mp_View, &EditableSceneView::deselected, this, [this] { mp_CodeEdit->setHighlightRange(-1, -1); });
    connect(mp_View, &EditableSceneView::groupElements, this, &ReportEditor::groupElements);
    connect(mp_View, &EditableSceneView::ungroupElement, this, &ReportEditor::ungroupElement);
    connect(mp_View, &EditableSceneView::addNewPage, this, &ReportEditor::addPage);
    connect(mp_View, &EditableSceneView::removePage, this, &ReportEditor::removePage);
    connect(mp_View, &EditableSceneView::editPage, this, &ReportEditor::editPage);
}

void ReportEditor::reset()
{
    loadFromXmlString(DefaultReport);
}

void ReportEditor::loadFromXmlString(const QString& xml)
{
    setSource({});
    mp_Code->setText(xml);
    // The mark of a text that is replaced goes without a signal.
    setWindowModified(false);
}

// A file that cannot be opened leaves the editor and its source as they were.
void ReportEditor::loadFromFile(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return;
    loadFromXmlString(QString::fromUtf8(file.readAll()));
    // Comes last, because loading the text clears the source.
    setSource(path);
}

void ReportEditor::disableFileOperations(bool disable)
{
    findToolbar(tr("File"))->setHidden(disable);
}

/// A key comes to a panel or to the main window when nothing inside has a use for it.
bool ReportEditor::eventFilter(QObject* object, QEvent* event)
{
    // Qt sends ShortcutOverride before it looks for a shortcut. Accepting it keeps the program's
    // own shortcut for that key from firing, and the key then arrives as a normal press.
    const bool isPress = event->type() == QEvent::KeyPress;
    const bool isKey = isPress || event->type() == QEvent::ShortcutOverride;
    if (!isKey || !(object == window() || qobject_cast<QDockWidget*>(object)))
        return ReportWindow::eventFilter(object, event);
    auto* const key = static_cast<QKeyEvent*>(event);
    if (!isMeant(*key))
        return false;
    isPress ? keyPressEvent(key) : (void)ReportWindow::event(key);
    // An accepted key ends here; any other goes on to its receiver.
    return key->isAccepted();
}

/// In the scene tree the user chooses the models that the program's own key saves.
bool ReportEditor::isMeant(const QKeyEvent& key) const
{
    // Walks up from the widget with the focus; the first panel or scene tree on the way decides.
    // Say report A is in front and the focus is in a panel of report B: saving goes to B, while a
    // key that adds something goes to neither. Without a panel or a tree, only saving counts, and
    // only for the window in front.
    const bool isSave = key.matches(QKeySequence::Save);
    const auto* const frame = qobject_cast<QMdiSubWindow*>(parentWidget());
    const bool isInFront = frame && frame == frame->mdiArea()->activeSubWindow();
    for (const QWidget* widget = QApplication::focusWidget(); widget; widget = widget->parentWidget()) {
        // Behind another window nobody would see what is added.
        if (const auto* const panel = qobject_cast<const ElementPanel*>(widget))
            return (isSave || isInFront) && panel->getElement() &&
                   getForm()->findElement(panel->getElement()->getOutermost());
        if (qobject_cast<const zeb::gui::SceneTree*>(widget))
            return false;
    }
    return isSave && isInFront;
}

void ReportEditor::tabChanged(int tab)
{
    if (tab == DesignTab) {
        mp_Code->takeTypedText();
    } else {
        // The panels go first: a cell that loses the keyboard hands in its value, which updateText
        // can then write.
        hideElementPanels();
        mp_Code->updateText();
        // Only now, as the positions of the elements may have been set anew by updateText.
        elementSelected();
    }
    // A design that is disabled takes no focus, and the keys would go to the main window.
    QWidget* const content = mp_Tabs->currentWidget();
    setFocusProxy(content->isEnabled() ? content : mp_Tabs->tabBar());
    setFocus();
}

/// What is typed makes all elements anew: it would drop changes made in a panel, and shift the window when that goes.
void ReportEditor::hideElementPanels()
{
    for (const ElementPanel* const panel : Overseer::getMainWindow()->findChildren<ElementPanel*>())
        panel->parentWidget()->hide();
}

// Column and line, both counted from 1. In a text with the lines "ab" and "cd", a cursor before
// the "d" gives (2, 2), and the label shows "2 : 2 : 4", as the last number counts from 0 through
// the whole text.
QPoint ReportEditor::getCursorLocation() const
{
    const QTextCursor cursor = mp_CodeEdit->textCursor();
    return {cursor.positionInBlock() + 1, cursor.blockNumber() + 1};
}

void ReportEditor::cursorChanged()
{
    const QPoint location = getCursorLocation();
    // The message goes as soon as the cursor moves, but the marked error line stays until the text
    // changes.
    mp_MessageLabel->clear();
    mp_CursorLabel->setText(
        QString("%1 : %2 : %3").arg(location.x()).arg(location.y()).arg(mp_CodeEdit->textCursor().position()));
}

/// Reports that are edited elsewhere also call it, from any thread.
void ReportEditor::designChanged(const Event*)
{
    // Only asks for the update, since widgets may be touched in the GUI thread alone.
    m_MarkUpdate.request();
}

void ReportEditor::markUnsavedWork()
{
    setWindowModified(hasUnsavedWork());
}

// Both marks are needed: a change in the design marks only the form until updateText writes it,
// and that passes the mark on to the text.
bool ReportEditor::hasUnsavedWork() const
{
    return mp_CodeEdit->document()->isModified() || getForm()->isModified();
}

// Without a selected element this passes null, and highlight does nothing.
void ReportEditor::elementSelected()
{
    mp_Code->highlight(mp_View->getSelectedElement());
}

} // namespace zeb::diagram::report::gui
