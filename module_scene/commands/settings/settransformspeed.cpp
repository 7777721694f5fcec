/*
 * Stores four mouse speeds in one settings command and has them edited in a TransformWidget
 * instead of a standard form. The constructor makes one field for each row of Texts and then gives
 * the parameter set its panel factory.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "kernel/main/form/panelfactory.h"
#include "module_scene/modulescene.h"
#include "module_scene/scenesettings.h"
#include "module_scene/view/transformwidget.h"

using namespace zeb::main;
using zeb::scene::settings::MouseSpeeds;

namespace zeb::commands::scene {

namespace {

// A row describes the setting at the same index in MouseSpeeds, so reordering the rows would put a
// name on the wrong speed.
constexpr struct
{
    const char* name;
    const char* control;
} Texts[] = {{"mouse wheel speed", "mouse wheel"},
             {"mouse left+right", "left and right mouse button"},
             {"mouse right", "right mouse button"},
             {"mouse middle button", "middle mouse button"}};

/// Sets how fast the wheel and the buttons of the mouse move things, in percent.
class SetTransformSpeed : public StoredSettingsCommand
{
public:
    SetTransformSpeed()
        : StoredSettingsCommand(
              new CommandDescriptor(QObject::tr("Sets the different transform speeds"), "settransformspeed"),
              QObject::tr("Scene"), 0, "Transformation speed settings",
              "Transformations and their corresponding speed rating")
    {
        // The number of rows sets the number of fields; a new row needs an entry in MouseSpeeds at
        // its index as well.
        for (std::size_t i = 0; i < std::size(Texts); ++i)
            // A call must name all four.
            add(MouseSpeeds[i], Texts[i].name,
                QString("The speed for using transformations with the %1").arg(Texts[i].control))
                .toText = [](int) { return QString(); };
        // The fields share one set, the front one, so a single panel shows all four speeds.
        getParameterSets().front().setParameterSetPanelFactory(&m_TransformPanelFactory);
    }

private:
    struct TransformPanelFactory : PanelFactory
    {
        // Makes a new widget for the given set at each call and keeps no pointer to it.
        QWidget* createPanel(ParameterSet* set) override { return new zeb::gui::TransformWidget(set); }
    };

    // A member, because the parameter set holds its address and may ask for a panel at any time
    // while the command exists.
    TransformPanelFactory m_TransformPanelFactory;
};

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetTransformSpeed>();

} // namespace

} // namespace zeb::commands::scene
