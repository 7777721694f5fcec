#pragma once

#include "kernel/main/form/parameterform.h"
#include "module_scene/gui/refresher.h"

namespace zeb::gui {

/// The form of a command that works on what is selected. Its title names that, also when something else is selected
/// while the form is open.
class FocusForm : public zeb::main::ParameterForm
{
    Q_OBJECT
public:
    FocusForm(zeb::main::Command* command, zeb::main::CommandGUIDescriptor* entry);

private:
    void showSelection();

    const QString m_Title;
    Refresher m_Refresher;
};

} // namespace zeb::gui
