#pragma once

#include "module_diagram/gui/viewer/reportwindow.h"
#include "module_diagram/gui/viewer/sceneview.h"

namespace zeb::diagram::report::gui {

/// Shows a form, and prints and exports it. A text that the user edits here is stored in the document that it is from.
class ReportViewer : public ReportWindow
{
    Q_OBJECT
public:
    /// Shares the form; null stands for an empty one.
    explicit ReportViewer(const zeb::util::ZPointer<Form>& form = {}, QWidget* parent = nullptr);
    /// A path, or "project://" and the name of a document. What cannot be loaded leaves the viewer empty.
    explicit ReportViewer(const QString& source, QWidget* parent = nullptr);

    zeb::util::ZPointer<Form> getForm() const { return m_Form; }
    void setForm(const zeb::util::ZPointer<Form>& form, bool zoomToPage);
    /// While on, a view at its right end is there again after setForm().
    void enableScrollToRightOnSet(bool on);

public slots:
    void print();
    void saveAsPDF();
    void saveAsImage();
    /// In a workspace window, the editor takes the place of the viewer.
    void editForm();

private:
    class View;

    void init();
    void createTools();
    void hScrollChanged();
    void documentSaved(const QString& name);
    void storeEdits(const Form& form);

    zeb::util::ZPointer<Form> m_Form;
    graphics::GraphicsScene* mp_GraphicsScene = nullptr;
    SceneView* mp_SceneView = nullptr;
    QAction* mp_SaveImageAction = nullptr;
    bool m_ScrollToRightOnSet = false;
    bool m_ScrolledToRight = false;
    bool m_IsStoring = false;
};

} // namespace zeb::diagram::report::gui
