#pragma once

#include <QMessageBox>

/// What the user is asked before a project is written or lost. Any thread.
namespace zeb::project {

/// A file to save to, with the suffix of projects; empty when the user does not want to.
QString askForFile();

struct SaveQuestion
{
    QString title;
    QString text;
    /// Save, one button to go on without and one to stay.
    QMessageBox::StandardButtons buttons;
    QMessageBox::StandardButton defaultButton;
    /// Saves to the current project's file, if there is one, and not to a new one.
    bool savesToCurrentFile;
};

/// Has whatever goes with the project, but is no part of it yet, ask for itself: a report that is being written, say.
/// False when the user stays.
bool mayOpenWorkGo();

/// Asks for the open work first, since saving that changes the project. Then asks when the scene has unsaved changes,
/// and saves it when the user wants that. False when the scene must stay: the user said so, or it could not be saved.
bool maySceneGo(const SaveQuestion& question);

} // namespace zeb::project
