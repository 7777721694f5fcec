#pragma once

#include "module_collision/gui/grouprows.h"

/// The edits of the collision window, each with its question, its messages and its events. They mark the project as
/// changed and have the views drawn again. Application thread, with no lock held.
namespace zeb::gui::collision {

/// Does the same for another change of the contacts.
void noteEdit();

void renameGroup(const GroupRef& group, const QString& name);
/// Asks for the colour.
void recolorGroup(const GroupRef& group, const QColor& present);
void invertGroup(const GroupRef& group, bool inverted);
void alignGroupRight(const GroupRef& group, bool rightAligned);
void commentGroup(const GroupRef& group, const QString& comment);

/// Merges all into the first. They are of one model and one step.
void merge(const GroupRefs& merged);

// These answer whether the step is to be announced again.

bool deleteGroups(const GroupRefs& deleted);
/// These three take the faces that are selected on the models, and clear that selection.
bool addFaces(const GroupRef& target);
bool deleteFaces(unsigned long step);
bool createNewGroup(unsigned long step);

/// Adds their faces to the selection of their models; offers to take only those in a sphere when there is one.
void selectFaces(const GroupRefs& groups, QWidget* window);

} // namespace zeb::gui::collision
