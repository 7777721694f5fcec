#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/running/macrorecorder.h"

#include <QDockWidget>
#include <QObject>
#include <QPointer>

namespace zeb::commands::history {

/// Shows or hides the savepoints dock; its tool bar entry follows the dock.
class ShowSavepointGUI : public QObject, public zeb::main::Command, public zeb::main::Unrecorded
{
    Q_OBJECT
public:
    ShowSavepointGUI();
    ~ShowSavepointGUI() override;

    void execute() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QDockWidget* getDock();

    static QPointer<QDockWidget> mp_Dock;
};

} // namespace zeb::commands::history
