/*
 * Registers a toolbar command that shows or hides a dock at the bottom with the plane orientation
 * angles.
 */
#include "kernel/main/command/dockcommand.h"
#include "module_diagram/gui/angledirection.h"
#include "module_diagram/modulediagram.h"

using namespace zeb::main;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "showangledirection";

/// Shows or hides the list of angles.
class ShowAngleDirection : public DockCommand
{
public:
    // The AngleDirection widget is made together with the command, not when the dock is first
    // shown, so work in its constructor is done even if the dock is never opened.
    ShowAngleDirection()
        : DockCommand(new CommandDescriptor(QObject::tr("Shows the plane-orientation-gui"), Name),
                      createToolBarEntry(QObject::tr("Drawing"), 200, Name, QObject::tr("Angles"),
                                         ":/module_diagram/image/viewangles.png", QKeySequence("Ctrl+N, Ctrl+A")),
                      QObject::tr("Plane Orientation Angles"), Qt::BottomDockWidgetArea,
                      new zeb::gui::diagram::AngleDirection)
    {
    }
};

const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<ShowAngleDirection>();

} // namespace

} // namespace zeb::commands::diagram
