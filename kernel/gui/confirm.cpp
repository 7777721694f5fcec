/*
 * Asks a Yes/No question while the AsksBeforeLoss setting is on; closing the box counts as a
 * refusal, like No.
 */
#include "kernel/gui/confirm.h"

#include "kernel/main/usersettings.h"

namespace zeb::gui {

bool confirm(QWidget* parent, const QString& title, const QString& question, QMessageBox::StandardButton defaultButton)
{
    return !zeb::main::AsksBeforeLoss.read() ||
           QMessageBox::question(parent, title, question, QMessageBox::Yes | QMessageBox::No, defaultButton) ==
               QMessageBox::Yes;
}

} // namespace zeb::gui
