#pragma once

#include "kernel/gui/zprogressdialog.h"
#include "kernel/main/command/command.h"

namespace zeb::project {

/// Shows the progress of a command in its row and in a window.
class ProjectProgress
{
public:
    ProjectProgress(zeb::main::Command& command, const QString& label, bool cancelable)
        : m_Command(command)
        , m_Dialog(label, cancelable)
    {
    }

    void show(int percent, const QString& text)
    {
        m_Command.updateProcessed(percent);
        m_Command.updateText(text);
        m_Dialog.setValue(percent);
        m_Dialog.setLabelText(text);
    }

    zeb::util::ZProgressDialog& getDialog() { return m_Dialog; }

private:
    zeb::main::Command& m_Command;
    zeb::util::ZProgressDialog m_Dialog;
};

} // namespace zeb::project
