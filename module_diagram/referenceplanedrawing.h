#pragma once

namespace zeb::scene::diagram {

class SceneReferencePlane;

/// Its grid, its axes and the normals that its switches ask for. OpenGL stands in the plane's frame, and is left as it
/// was.
void drawReferencePlane(const SceneReferencePlane& plane);

} // namespace zeb::scene::diagram
