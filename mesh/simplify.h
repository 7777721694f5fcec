#pragma once

#include "mesh/types.h"

#include <functional>
#include <memory>

namespace zeb::mesh {

/// A copy of the live elements of `source`, its cheapest edges collapsed until at most `target` faces are left.
///
/// Every target is reached; the result never depends on the number of threads. `step` may be empty;
/// it gets the present number of faces at least every 0.1 s and stops the work by answering false: then there is no
/// result.
std::unique_ptr<scene::CMeshO> simplified(const scene::CMeshO& source, int target,
                                          const std::function<bool(int faces)>& step);

} // namespace zeb::mesh
