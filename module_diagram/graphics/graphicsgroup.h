#pragma once

#include "module_diagram/graphics/graphicselement.h"
#include "module_diagram/report/elements/elementgroup.h"

namespace zeb::diagram::report::graphics {

/// Background and borders of a group. The items of its members stand beside it on the page's item.
class GraphicsGroup : public GraphicsOf<ElementGroup>
{
public:
    using GraphicsOf::GraphicsOf;
    bool isProportionalResize() const override { return true; }

protected:
    void elementChanged() override;
};

} // namespace zeb::diagram::report::graphics
