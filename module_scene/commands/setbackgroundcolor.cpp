/*
 * Keeps the background colour of the scene views as text in the settings and tells others when the
 * command has run. The constructor offers the stored text as the default of the parameter and
 * replaces it if it names no colour. Both the constructor and execute() write through store(),
 * which keeps the setting and the default shown in the GUI equal.
 */
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameterpanelfactory.h"
#include "kernel/main/readparameter.h"
#include "kernel/main/settingscommand.h"
#include "module_scene/modulescene.h"

#include <QColor>

using namespace zeb::main;
using zeb::log::warn;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "setbackgroundcolor";
constexpr char LogSource[] = "commands/setbackgroundcolor.cpp";
constexpr char Key[] = "settings/scenedefaultbackgroundcolor";
constexpr char DefaultColor[] = "#4c4c4c";

} // namespace

/// Sets the colour behind the scene in all views.
class SetBackgroundColor : public SettingsCommand
{
public:
    SetBackgroundColor()
        : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the background color"), Name),
                          new CommandGUIDescriptor(CommandGUIDescriptor::SETTINGS, QObject::tr("Scene"), 10, Name,
                                                   QObject::tr("The background color of the scene views"), nullptr))
    {
        ParameterSet set(0, QObject::tr("Scene attributes"));
        set.addParameter(mp_Color);
        getParameterSets() = {set};

        // DefaultColor stands in when the key has not been stored yet.
        const QString stored = zebSettings()->value(Key, DefaultColor).toString();
        // If the stored text is no colour, the store() below sets this default a second time, with
        // a valid one.
        mp_Color->setDefaultParameterForDefaultGUI(stored);
        if (!QColor::isValidColor(stored))
            store(DefaultColor);
    }

    void execute() override
    {
        QColor color;
        if (!readParameter(mp_SelectedParameterSet, 0, color)) {
            warn(LogSource, __LINE__, __func__, "Parameter failure");
            return;
        }
        // name() writes the colour as "#rrggbb", so red, green and blue of 76 become "#4c4c4c". An
        // alpha value is not part of that text and gets lost.
        if (color.isValid())
            store(color.name());
        else
            warn(LogSource, __LINE__, __func__, "Invalid colorname specified");
        notifySettingsChanged();
    }

private:
    void store(const QString& color)
    {
        zebSettings()->setValue(Key, color);
        mp_Color->setDefaultParameterForDefaultGUI(color);
    }

    // Declared ahead of mp_Color, which is given its address. Both are initialised before the body
    // of the constructor runs, so the body can already use the parameter.
    QColorParameterPanelFactory m_ColorPanelFactory;
    AbstractParameter* const mp_Color =
        new Parameter<QColor>(QObject::tr("Background Color"), QObject::tr("The background color of the scene views"),
                              QString(), true, &m_ColorPanelFactory);
};

namespace {

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetBackgroundColor>();

} // namespace

} // namespace zeb::commands::scene
