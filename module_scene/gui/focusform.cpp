/*
 * Adds the current selection to the window title of a command's form, and does so again when the
 * focus moves or an element is renamed.
 */
#include "module_scene/gui/focusform.h"

#include "module_scene/tree/sceneevents.h"

namespace zeb::gui {

namespace {

// One element appears by its name, several by their number.
QString describeSelection()
{
    const zeb::scene::Scene::List selected = zeb::scene::_GlobalScene()->getSelectedElements();
    if (selected.empty())
        return FocusForm::tr("nothing selected");
    return selected.size() == 1 ? selected.front()->getName() : FocusForm::tr("%1 elements").arg(selected.size());
}

} // namespace

FocusForm::FocusForm(zeb::main::Command* command, zeb::main::CommandGUIDescriptor* entry)
    : ParameterForm(command, entry)
    , m_Title(windowTitle())
    , m_Refresher([this] { showSelection(); })
{
    m_Refresher.follow({zeb::events::SCENE_ELEMENT_FOCUSED, zeb::events::SCENE_ELEMENT_RENAMED});
    showSelection();
}

void FocusForm::showSelection()
{
    // Built from the stored title, since windowTitle() already contains the former selection and
    // would grow with each refresh.
    setWindowTitle(m_Title + ": " + describeSelection());
}

} // namespace zeb::gui
