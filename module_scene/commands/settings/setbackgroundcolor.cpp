/*
 * Describes the background colour of the scene as one field of a StoredSettingsCommand, which
 * supplies the rest of the command. The constructor also repairs the stored value once, so that a
 * valid colour is there from then on.
 */
#include "module_scene/commands/settings/setbackgroundcolor.h"

#include "module_scene/modulescene.h"
#include "module_scene/scenesettings.h"

using namespace zeb::main;
using zeb::scene::settings::BackgroundColor;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetBackgroundColor>();

} // namespace

SetBackgroundColor::SetBackgroundColor()
    : StoredSettingsCommand(new CommandDescriptor(QObject::tr("Sets the background color"), "setbackgroundcolor"),
                            QObject::tr("Scene"), 10, QObject::tr("The background color of the scene views"),
                            QObject::tr("Scene attributes"))
{
    m_LogsRefusals = true;
    // The colour handed to toText is ignored; the text comes from the read() of the base
    // UserSetting rather than from converting the QColor.
    add(BackgroundColor, QObject::tr("Background Color"), QObject::tr("The background color of the scene views"))
        .toText = [](const QColor&) { return BackgroundColor.UserSetting::read(); };
    if (!BackgroundColor.read().isValid())
        BackgroundColor.write(BackgroundColor.defaultValue);
}

} // namespace zeb::commands::scene
