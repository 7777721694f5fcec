#pragma once

#include "module_diagram/gui/icon.h"

#include <QAction>
#include <QBoxLayout>
#include <QMap>
#include <QToolBar>

namespace zeb::main {
class Event;
}

namespace zeb::diagram::report::gui {

class SceneView;

/// What viewer and editor have in common: a row of tool bars above their content. A key typed inside goes to the
/// focused widget, then to the shortcuts of these tool bars, then to those of the program that leave the scene alone. A
/// new project closes the window.
class ReportWindow : public QWidget
{
    Q_OBJECT
public:
    /// Tool bars are made when first named, and stand from left to right in that order.
    void addToolbarAction(const QString& toolbar, QAction* action);
    /// The window owns the action.
    QAction* createToolbarAction(const QString& toolbar, const QString& text);
    QAction* createToolbarAction(const QString& toolbar, const QIcon& icon, const QString& text);

    enum class Place { InFront, Behind };
    /// In a new workspace window with its name, which owns it from then on: maximised, or behind the other windows,
    /// which keep the focus.
    void showAsDocument(Place place = Place::InFront);
    /// It may still exist for a moment. A window that is minimised hides what is inside, but is not closed.
    bool isClosed() const;
    /// Also when its window is minimised; takes the focus.
    void comeForward();
    /// Closes the workspace window around it, or else itself; false when that was refused.
    bool closeWindow();

protected:
    explicit ReportWindow(QWidget* parent);
    ~ReportWindow() override;

    /// A path, or DocumentManager::SourcePrefix and the name of a document; empty when the form is from nowhere. It
    /// follows when the document is renamed.
    QString getSource() const { return m_Source; }
    void setSource(const QString& source);

    /// An action with the module's icon of this name, such as "edit", that calls a slot.
    template <class Receiver, class Slot>
    QAction* addTool(const QString& toolbar, const QString& icon, const QString& text, const QKeySequence& shortcut,
                     Receiver* receiver, Slot slot)
    {
        QAction* const action = createToolbarAction(toolbar, getIcon(icon), text);
        action->setShortcut(shortcut);
        connect(action, &QAction::triggered, receiver, slot);
        return action;
    }
    /// The tool bar "View", whose texts call the control key by this name.
    void addZoomTools(SceneView* view, const QString& controlKey);
    /// Null unless it has an action.
    QToolBar* findToolbar(const QString& name) const { return m_Toolbars.value(name); }
    /// Puts the widget below the tool bars and what was added before.
    void addContent(QWidget* widget) { layout()->addWidget(widget); }

    bool event(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

    /// Its project is gone.
    bool m_IsAbandoned = false;

private:
    void closeEditor(const zeb::main::Event*);
    void updateTitles();

    QString m_Source;
    QHBoxLayout* mp_ToolbarLayout = new QHBoxLayout;
    QMap<QString, QToolBar*> m_Toolbars;
};

} // namespace zeb::diagram::report::gui
