#include "kernel/gui/confirm.h"

#include "kernel/main/overseer.h"

namespace zeb::gui {

bool confirm(QWidget* parent, const QString& title, const QString& question, QMessageBox::StandardButton defaultButton)
{
    return !zebSettings()->value("settings/minorsecurityquestions", true).toBool() ||
           QMessageBox::question(parent, title, question, QMessageBox::Yes | QMessageBox::No, defaultButton) ==
               QMessageBox::Yes;
}

} // namespace zeb::gui
