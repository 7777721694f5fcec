#pragma once

#include <functional>

class QString;

namespace zeb::indentation {

/// Whether the project file of a peer holds a scene and its settings only. Entries of other modules, such as documents
/// with their scripts, never belong to a shared job and are not to reach their modules. Also false when it is made to
/// fill the memory, the disk or the time of this program, or once it is stopped.
bool isSceneOnly(const QString& projectFile, const std::function<bool()>& isStopped);

} // namespace zeb::indentation
