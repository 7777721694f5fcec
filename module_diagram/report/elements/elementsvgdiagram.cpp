#include "module_diagram/report/elements/elementsvgdiagram.h"

#include "kernel/log/warn.h"
#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/graphics/graphicssvgdiagram.h"
#include "module_diagram/gui/diagramsettingsdialog.h"
#include "module_diagram/report/content/diagramsvg.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

#include <QSvgRenderer>

using zeb::gui::diagram::DiagramSettingsDialog;

namespace zeb::diagram::report {

namespace {

constexpr zeb::log::Warner warn("report/elementsvgdiagram.cpp");

} // namespace

ElementSvgDiagram::ElementSvgDiagram()
    : ElementSvg("SVG-Diagram", "svgdiagram")
{
}

ElementSvgDiagram::ElementSvgDiagram(const ElementSvgDiagram& other)
    : ElementSvg(other)
{
}

ElementSvgDiagram::~ElementSvgDiagram() = default;

graphics::GraphicsElement* ElementSvgDiagram::createGraphics()
{
    return new graphics::GraphicsSvgDiagram(this);
}

void ElementSvgDiagram::setDiagram(std::unique_ptr<diagrams::Diagram> diagram)
{
    mp_Diagram = std::move(diagram);
    setSvgData(renderSvg(*mp_Diagram));
}

void ElementSvgDiagram::editDiagram()
{
    if (!mp_Diagram)
        return;
    if (zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName).size() < 2)
        return warn("A diagram needs at least two models");
    const zeb::util::ZPointer<Element> self(this);
    DiagramSettingsDialog dialog;
    dialog.setDiagram(mp_Diagram.get());
    if (dialog.exec() != QDialog::Accepted)
        return;
    // The width follows the new picture; when the height does so already, the element stays as wide as it was.
    if (isExplicitHeight())
        useExplicitWidth(false);
    setDiagram(dialog.takeDiagram());
    // Or it would be stored without one, and come back as wide as the page.
    useExplicitWidth(true);
}

} // namespace zeb::diagram::report
