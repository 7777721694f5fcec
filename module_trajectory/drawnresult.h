#pragma once

#include "module_trajectory/results/steptypes.h"

namespace zeb::trajectory {

/// The element of the global scene that draws the result with this kind of step.
template <class Step>
class DrawnResult
{
public:
    /// Null while there is none.
    static ElementHandle find();
    /// Has it show the result as it is now. It is made for the first result that has steps.
    static void update(bool hasSteps);
    static void remove();
    /// At once when it is a child of the root, and else as soon as it is made there.
    static void setVisible(zeb::scene::SceneElement& root, bool visible);
};

extern template class DrawnResult<zeb::math::Vector4>;
extern template class DrawnResult<ResultTriangle>;

} // namespace zeb::trajectory
