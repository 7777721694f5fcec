/*
 * Registers a command that stores Angles::Style, the choice between signed and full-circle dip
 * directions, and limits it to those two values.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/util/angles.h"

using namespace zeb::main;
using zeb::util::diagram::Angles;

namespace zeb::commands::diagram {

namespace {

/// Chooses the range in which dip directions are given.
class SetDipDirectionStyle : public StoredSettingsCommand
{
public:
    SetDipDirectionStyle()
        : StoredSettingsCommand(
              new CommandDescriptor("Sets the style for the output of the DIP-Direction", "setdipdirectionstyle"),
              "Diagram", 10, "Set DIP-Direction style", "DIP-Direction style")
    {
        m_LogsRefusals = true;
        // A new style needs an entry in this help text, in the choices and in the check below; one
        // left out of the check would be refused.
        auto& style = add(Angles::Style, "DIP-Direction style", "0(-180-+180), 1(0-360)");
        style.showChoices({{"-180° - +180°", Angles::STYLE_SIGNED}, {"0° - +360°", Angles::STYLE_FULL_CIRCLE}});
        // The check looks at the entered number itself, so a value other than the two constants is
        // refused with this message.
        style.refuseUnless(
            [](int entered) { return entered == Angles::STYLE_SIGNED || entered == Angles::STYLE_FULL_CIRCLE; },
            "Parameter failure");
    }
};

const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<SetDipDirectionStyle>();

} // namespace

} // namespace zeb::commands::diagram
