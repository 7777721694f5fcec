#include "module_diagram/graphics/graphicsgroup.h"

#include "module_diagram/graphics/graphicspage.h"

namespace zeb::diagram::report::graphics {

/// Members may have come or gone.
void GraphicsGroup::elementChanged()
{
    GraphicsElement::elementChanged();
    if (auto* const page = dynamic_cast<GraphicsPage*>(parentItem()))
        page->updateElementItems();
}

} // namespace zeb::diagram::report::graphics
