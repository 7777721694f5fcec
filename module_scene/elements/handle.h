#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::scene {

/// Hangs a handle below the element that it changes, without any event. The two hold each other until
/// the element's children are cleared.
void attachHandle(SceneElement* element, SceneElement* handle);

/// A point where the user can drag.
void drawHandle();

} // namespace zeb::scene
