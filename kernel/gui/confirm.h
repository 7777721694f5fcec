#pragma once

#include <QMessageBox>

namespace zeb::gui {

/// Asks before something is lost that no undo brings back. True without a question for a user who does not want to be
/// asked.
bool confirm(QWidget* parent, const QString& title, const QString& question,
             QMessageBox::StandardButton defaultButton = QMessageBox::No);

} // namespace zeb::gui
