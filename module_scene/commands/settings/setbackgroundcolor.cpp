#include "module_scene/commands/settings/setbackgroundcolor.h"

#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"

#include <QColor>

using namespace zeb::main;
using zeb::log::warn;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "setbackgroundcolor";
constexpr char Key[] = "settings/scenedefaultbackgroundcolor";
constexpr char DefaultColor[] = "#4c4c4c";

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetBackgroundColor>();

} // namespace

SetBackgroundColor::SetBackgroundColor()
    : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the background color"), Name), QObject::tr("Scene"), 10,
                      QObject::tr("The background color of the scene views"))
    , mp_Color(new Parameter<QColor>(QObject::tr("Background Color"),
                                     QObject::tr("The background color of the scene views"), QString(), true,
                                     &m_ColorPanelFactory))
{
    ParameterSet set(0, QObject::tr("Scene attributes"));
    set.addParameter(mp_Color);
    getParameterSets() = {set};

    const QString stored = zebSettings()->value(Key, DefaultColor).toString();
    mp_Color->setDefaultParameterForDefaultGUI(stored);
    if (!QColor::isValidColor(stored))
        store(DefaultColor);
}

void SetBackgroundColor::execute()
{
    QColor color;
    if (!readParameters(mp_SelectedParameterSet, color)) {
        warn("Parameter failure");
        return;
    }
    if (color.isValid())
        store(color.name());
    else
        warn("Invalid colorname specified");
    notifySettingsChanged();
}

void SetBackgroundColor::store(const QString& color)
{
    zebSettings()->setValue(Key, color);
    mp_Color->setDefaultParameterForDefaultGUI(color);
}

} // namespace zeb::commands::scene
