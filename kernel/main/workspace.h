#pragma once

#include <QMdiArea>

namespace zeb::main {

/// The middle of the main window: holds the workspace windows as tabs, side by side or freely placed.
class Workspace : public QMdiArea
{
    Q_OBJECT
public:
    explicit Workspace(QWidget* parent = nullptr);

    /// Hidden until show(); deleted on close unless the caller clears that attribute.
    QMdiSubWindow* addWindow(const QString& title, QWidget* content);

    void showAsTabs(bool tabs);
    void tile();
    void cascade();

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    /// A window that was closed but not deleted keeps no tab.
    void updateTabs();
};

} // namespace zeb::main
