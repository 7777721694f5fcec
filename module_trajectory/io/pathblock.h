#pragma once

#include "module_history/savepoint.h"

namespace zeb::scene {
class Scene;
}

namespace zeb::trajectory {

/// The points and triangles of the scene's two paths, as XML. Empty when there are none.
QByteArray writePathBlock(zeb::scene::Scene& scene);
/// Replaces both paths by those of the block. A path stays, with a warning, when the block is damaged or when the
/// parent of its replacement has gone. Elements may have got new names since.
void restorePathBlock(const QByteArray& block, zeb::scene::Scene& scene, const zeb::history::NewNames& names);
/// What the user has laid out where the block has nothing, and loses when that is restored, as in "2 path points".
QStringList describeStationsBeside(const QByteArray& block, zeb::scene::Scene& scene);

} // namespace zeb::trajectory
