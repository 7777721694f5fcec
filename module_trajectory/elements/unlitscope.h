#pragma once

#include "module_scene/gl/glscopes.h"

#include <QColor>

namespace zeb::scene::trajectory {

/// For lines and markers in plain colours. Puts back colour, lighting, line width and point size at its end.
class UnlitScope
{
public:
    UnlitScope()
    {
        glDisable(GL_LIGHTING);
        glEnable(GL_COLOR_MATERIAL);
    }

    static void setColor(const QColor& color) { glColor3d(color.redF(), color.greenF(), color.blueF()); }

private:
    AttributeScope m_Attributes{GL_CURRENT_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT | GL_LINE_BIT | GL_POINT_BIT};
};

} // namespace zeb::scene::trajectory
