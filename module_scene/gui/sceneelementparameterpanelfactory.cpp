/*
 * Collects the names of the scene's elements, filtered by type name, and offers them in combo
 * boxes.
 */
#include "module_scene/gui/sceneelementparameterpanelfactory.h"

#include "kernel/main/form/parameterpanel.h"
#include "module_scene/tree/scene.h"

namespace zeb::main {

SceneElementParameterPanelFactory::SceneElementParameterPanelFactory(const QStringList& types)
    : m_Types(types)
{
}

SceneElementParameterPanelFactory::SceneElementParameterPanelFactory(const QString& type)
    : SceneElementParameterPanelFactory(QStringList(type))
{
}

void SceneElementParameterPanelFactory::updateList()
{
    // Built anew each time, so names of removed or renamed elements disappear.
    m_Items.clear();
    for (const auto& element : zeb::scene::_GlobalScene()->getElementList())
        if (m_Types.isEmpty() || m_Types.contains(element->getTypeName()))
            m_Items.push_back(element->getName());
    // Compares character codes, so "Zebra" comes before "apple".
    m_Items.sort();
}

ParameterPanel* SceneElementParameterPanelFactory::createPanel(AbstractParameter* parameter)
{
    // A new panel thus starts with the present names, whether or not a change was reported before.
    updateList();
    auto* const panel = new ComboBoxParameterPanel(parameter, m_Items);
    registerPanel(panel);
    return panel;
}

} // namespace zeb::main
