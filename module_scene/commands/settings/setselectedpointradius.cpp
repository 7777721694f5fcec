/*
 * Stores the radius of selected points as a field of a StoredSettingsCommand, which does the
 * reading and storing; just the limit on the value is set here.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_scene/modulescene.h"
#include "module_scene/scenesettings.h"

using namespace zeb::main;

namespace zeb::commands::scene {

namespace {

/// How large the views draw selected points.
class SetSelectedPointRadius : public StoredSettingsCommand
{
public:
    SetSelectedPointRadius()
        : StoredSettingsCommand(
              new CommandDescriptor(QObject::tr("Sets the radius of a selected point"), "setselectedpointradius"),
              QObject::tr("Scene"), 10, QObject::tr("The radius of a selected point"), QObject::tr("Selected Points"))
    {
        // The comparison is strict, so 0 is refused like a negative radius, and so is NaN, for
        // which it is false.
        add(zeb::scene::settings::PointRadius, "Radius", "The radius of a selected point")
            .refuseUnless([](double radius) { return radius > 0; }, QObject::tr("The radius must be above 0"));
    }
};

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetSelectedPointRadius>();

} // namespace

} // namespace zeb::commands::scene
