#pragma once

#include "module_diagram/graphics/graphicselement.h"
#include "module_diagram/report/content/textlayout.h"
#include "module_diagram/report/elements/elementtext.h"

#include <optional>

namespace zeb::diagram::report::graphics {

class GraphicsText : public GraphicsOf<ElementText>
{
public:
    using GraphicsOf::GraphicsOf;

protected:
    void paintContent(QPainter* painter) override;
    /// Leaves room for all lines, and the height to the text unless the user has chosen one.
    void resizeElement(const QSizeF& size) override;
    /// Edits the text, also outside the edit mode.
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;

private:
    /// Made at the first painting, and again when the element's HTML is no longer this one.
    std::optional<TextLayout> m_Layout;
    QString m_Html;
};

} // namespace zeb::diagram::report::graphics
