#pragma once

#include "module_scene/gl/glscopes.h"

namespace zeb::scene::trajectory {

/// For lines and markers in plain colours. Puts back colour, lighting, line width and point size at its end.
class UnlitScope
{
public:
    UnlitScope() { usePlainColors(); }

private:
    AttributeScope m_Attributes{GL_CURRENT_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT | GL_LINE_BIT | GL_POINT_BIT};
};

} // namespace zeb::scene::trajectory
