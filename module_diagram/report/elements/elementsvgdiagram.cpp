/*
 * Adds to a stored vector picture the diagram it was rendered from, so that the diagram can be
 * edited and drawn again. An edit goes from askForDiagram to setDiagram, which renders the
 * picture, and then fits the element into the page. Two remembered sizes tell a resize by the user
 * from one made by the last fitting.
 */
#include "module_diagram/report/elements/elementsvgdiagram.h"

#include "kernel/log/warn.h"
#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/graphics/graphicspictures.h"
#include "module_diagram/gui/diagramsettingsdialog.h"
#include "module_diagram/report/content/diagramsvg.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

using zeb::gui::diagram::DiagramSettingsDialog;
using zeb::log::warn;

namespace zeb::diagram::report {

ElementSvgDiagram::ElementSvgDiagram()
    : ElementSvg("SVG-Diagram", "svgdiagram")
{
}

// The diagram has a single owner and stays behind. The remembered sizes start out invalid in the
// copy.
ElementSvgDiagram::ElementSvgDiagram(const ElementSvgDiagram& other)
    : ElementSvg(other)
{
}

// Defined here because the unique pointer needs the complete Diagram type to delete it.
ElementSvgDiagram::~ElementSvgDiagram() = default;

graphics::GraphicsElement* ElementSvgDiagram::createGraphics()
{
    return new graphics::GraphicsSvgDiagram(this);
}

void ElementSvgDiagram::setDiagram(std::unique_ptr<diagrams::Diagram> diagram)
{
    mp_Diagram = std::move(diagram);
    // Renders from the member, as the argument is empty after the move.
    setSvgData(renderSvg(*mp_Diagram));
}

void ElementSvgDiagram::editDiagram(const QSizeF& room)
{
    // Holds the element while the dialog runs, since its other owners may let go of it meanwhile.
    const zeb::util::ZPointer<Element> self(this);
    std::unique_ptr<diagrams::Diagram> diagram = mp_Diagram ? askForDiagram(mp_Diagram.get()) : nullptr;
    if (!diagram)
        return;
    // Must come before setDiagram, which can change the size. On the first edit the fitted size is
    // still invalid, so the present size counts as chosen.
    if (getSize() != m_FittedSize)
        m_ChosenSize = getSize();
    const QSizeF limit = room.expandedTo(getSize());
    setDiagram(std::move(diagram));

    // The height follows the width, unless it was chosen too.
    const QSizeF most(m_ChosenSize.width(), isExplicitHeight() ? m_ChosenSize.height() : limit.height());
    // With a chosen width of 100, a limit of 80 x 200 and no explicit height, a 400 x 200 diagram
    // has to fit into 80 x 200 and becomes 80 x 40. The chosen 100 is kept, so a later edit with
    // more room can use it.
    const QSizeF fitted = QSizeF(mp_Diagram->getSize()).scaled(most.boundedTo(limit), Qt::KeepAspectRatio);
    if (isExplicitHeight())
        setSize(fitted);
    else
        setWidth(fitted.width());
    // Or it would be stored without one, and come back as wide as the page.
    useExplicitWidth(true);
    m_FittedSize = getSize();
}

std::unique_ptr<diagrams::Diagram> askForDiagram(diagrams::Diagram* shown)
{
    if (zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName).size() < 2) {
        warn("A diagram needs at least two models");
        return nullptr;
    }
    DiagramSettingsDialog dialog;
    if (shown)
        dialog.setDiagram(shown);
    return dialog.exec() == QDialog::Accepted ? dialog.takeDiagram() : nullptr;
}

} // namespace zeb::diagram::report
