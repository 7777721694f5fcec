#pragma once

#include "kernel/gui/deferredupdate.h"
#include "module_diagram/graphics/graphicsscene.h"
#include "module_diagram/gui/viewer/reportwindow.h"
#include "module_diagram/report/form.h"

class QLabel;
class QTabWidget;

namespace zeb::main {
class Event;
}

namespace zeb::diagram::report::gui {

class CodeEdit;
class EditableSceneView;
class FormCode;

/// The window in which a report is written, as XML in the tab "Code" and with the mouse in the tab "Design".
///
/// While it is in front, its tool bars also get keys that are typed beside it: all from the panel of an element, and
/// from elsewhere the one that saves. That one reaches it from its own panels also behind other windows.
///
/// A new project closes it without a question, also while it runs a dialog. So it is the parent of none, and looks
/// afterwards whether it is still there.
class ReportEditor : public ReportWindow
{
    Q_OBJECT
public:
    /// A path, or DocumentManager::SourcePrefix and a name. When that cannot be loaded, an empty report without a name.
    explicit ReportEditor(const QString& source, QWidget* parent = nullptr);
    ~ReportEditor() override;
    /// The one that is open on this source, or null.
    static ReportEditor* find(const QString& source);

    /// Another one after each change of the code.
    Form* getForm() const { return mp_Scene->getForm(); }
    /// The report has no name afterwards.
    void loadFromXmlString(const QString& xml);
    /// A file that cannot be read changes nothing.
    void loadFromFile(const QString& path);
    void disableFileOperations(bool disable);
    /// Column and line of the cursor in the code, from 1.
    QPoint getCursorLocation() const;

public slots:
    void loadFile();
    /// Into the document that it came from; else it asks for a file. Whether it stored.
    bool saveFile();
    /// Likewise, but a report without a name becomes a document of the project.
    bool saveToProject();
    void reset();

    // Each of these makes an element, which waits to be placed with the mouse.
    void addText();
    void addImage();
    /// A picture of the active view of the scene.
    void addGrabbedImage();
    void addLine();
    void addTriangle();
    void addRectangle();
    void addCircle();
    void addDiagram();

    void addPage();
    void removePage(const zeb::diagram::report::Page* page);
    void editPage(const zeb::diagram::report::Page* page);
    void groupElements(const QList<const zeb::diagram::report::Element*>& elements);
    void ungroupElement(const zeb::diagram::report::Element* element);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    enum Tab { CodeTab, DesignTab };

    void createTabs(const zeb::util::ZPointer<Form>& form);
    void createStatusBar();
    void createTools();
    void updateSceneTool(const zeb::main::Event*);
    void connectView();
    void startPlacing(Element* element);

    bool isMeant(const QKeyEvent& key) const;
    void tabChanged(int tab);
    static void hideElementPanels();
    void cursorChanged();
    void elementSelected();
    void designChanged(const zeb::main::Event*);
    void markUnsavedWork();
    bool hasUnsavedWork() const;

    bool confirmFormat();
    bool saveTo(QString source);
    bool storeAsDocument(const QString& source);
    bool storeAsFile();
    /// Asks what is to become of unsaved changes.
    bool mayClose();
    void projectLeaving(const zeb::main::Event* event);

    graphics::GraphicsScene* mp_Scene = nullptr;
    QTabWidget* mp_Tabs = nullptr;
    CodeEdit* mp_CodeEdit = nullptr;
    EditableSceneView* mp_View = nullptr;
    FormCode* mp_Code = nullptr;
    QAction* mp_SceneAction = nullptr;
    QLabel* mp_CursorLabel = nullptr;
    QLabel* mp_MessageLabel = nullptr;
    zeb::gui::DeferredUpdate m_MarkUpdate{[this] { markUnsavedWork(); }};
};

} // namespace zeb::diagram::report::gui
