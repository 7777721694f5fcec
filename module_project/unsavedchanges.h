#pragma once

namespace zeb::project {

/// Marks the project as changed in something that is worth saving also when the scene has no element. Any thread.
void markChangedBesideScene();
/// For a project that has just begun or was just loaded.
void forgetChanges();
/// Whether the user would lose work. Waits for a save that is under way, since it may still fail.
bool hasUnsavedChanges();
/// As it looks at this moment, with a save that is under way taken for done.
bool seemsUnsaved();

} // namespace zeb::project
