#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/running/macrorecorder.h"

#include <QDockWidget>
#include <QPointer>

namespace zeb::main {

/// Shows a panel, or hides it when it is shown. The first entry of the command, if it is checkable,
/// tells whether the panel is shown.
class DockCommand : public QObject, public Command, public Unrecorded
{
    Q_OBJECT
public:
    /// The dock exists from the start, so that it gets the place where the user left it.
    DockCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry, const QString& title,
                Qt::DockWidgetArea area, QWidget* panel);
    ~DockCommand() override;

    QDockWidget* getWidget() const { return mp_Dock; }
    void execute() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

protected:
    /// A checkable entry with an icon from the resources.
    static CommandGUIDescriptor* createToolBarEntry(const QString& group, int position, const QString& commandName,
                                                    const QString& text, const QString& icon,
                                                    const QKeySequence& shortcut = QKeySequence());

private:
    QPointer<QDockWidget> mp_Dock;
};

} // namespace zeb::main
