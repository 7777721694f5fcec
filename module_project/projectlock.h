#pragma once

#include "module_scene/tree/scenemutex.h"

namespace zeb::project {

/// Held while a project is saved, loaded or begun, so that these wait for each other.
///
/// The locks of the scene only grey menu entries. Without this one a script, a shortcut or a received project could
/// empty the scene under a save, which would then put an empty project in place of a good one.
class ProjectLock
{
public:
    ProjectLock();

private:
    const std::lock_guard<zeb::scene::SceneMutex> m_Guard;
};

} // namespace zeb::project
