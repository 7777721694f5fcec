#pragma once

#include <QMdiArea>

namespace zeb::main {

/// The middle of the main window, with the workspace windows.
class Workspace : public QMdiArea
{
    Q_OBJECT
public:
    /// As tabs, side by side without gaps, or wherever the user puts them.
    enum Arrangement { Tabs, Tiles, Free };

    explicit Workspace(QWidget* parent = nullptr);

    /// With a number behind the title when an open window has it. Hidden until show(); deleted on close unless the
    /// caller clears that attribute. A window that has Qt::WindowStaysOnTopHint by then takes part in no arrangement:
    /// it floats above the others.
    QMdiSubWindow* addWindow(const QString& title, QWidget* content);

    /// Tells what to do next when no window is open; an empty text stands for loading something.
    void setAdvice(const QString& advice);

    void arrange(Arrangement arrangement);
    Arrangement getArrangement() const { return m_Arrangement; }

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool viewportEvent(QEvent* event) override;

private:
    class Window;

    QString findFreeTitle(const QString& title) const;
    void lift(QMdiSubWindow& window);
    QList<QMdiSubWindow*> findFloatingWindows() const;
    QRect findFloatingPlace(const QMdiSubWindow& window) const;
    void rearrange();
    void keepOneActive();
    void activateNext();
    void updateTabs();
    QSize comfortableSize(const QMdiSubWindow& window) const;

    Arrangement m_Arrangement = Free;
    QString m_Advice;
};

} // namespace zeb::main
