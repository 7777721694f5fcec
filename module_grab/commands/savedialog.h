/*
 * Builds a file dialog for saving under a new or an existing name; it is returned without being
 * shown, and has no parent that would delete it.
 */
#pragma once

#include "kernel/gui/zfiledialog.h"
#include "kernel/main/overseer.h"

namespace zeb::commands::grab {

/// Starts in the directory that is stored under the key.
inline QFileDialog* createSaveDialog(const QString& title, const QStringList& filters, const QString& defaultSuffix,
                                     const char* directoryKey)
{
    auto* const dialog = new zeb::util::ZFileDialog;
    dialog->setWindowTitle(title);
    dialog->setNameFilters(filters);
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    // Accepts a name that does not exist yet.
    dialog->setFileMode(QFileDialog::AnyFile);
    dialog->setDefaultSuffix(defaultSuffix);
    dialog->setDirectory(zebSettings()->value(directoryKey).toString());
    return dialog;
}

} // namespace zeb::commands::grab
