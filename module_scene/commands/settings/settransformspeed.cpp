#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/panelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/view/transformwidget.h"

using namespace zeb::main;
using zeb::main::refuse;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "settransformspeed";

constexpr struct
{
    const char* name;
    const char* control;
    const char* key;
} Speeds[] = {{"mouse wheel speed", "mouse wheel", "settings/wheelspeed"},
              {"mouse left+right", "left and right mouse button", "settings/leftrightspeed"},
              {"mouse right", "right mouse button", "settings/rightspeed"},
              {"mouse middle button", "middle mouse button", "settings/midspeed"}};

} // namespace

/// Sets how fast the wheel and the buttons of the mouse move things, in percent.
class SetTransformSpeed : public SettingsCommand
{
public:
    SetTransformSpeed()
        : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the different transform speeds"), Name),
                          QObject::tr("Scene"), 0, "Transformation speed settings")
    {
        ParameterSet set(0, "Transformations and their corresponding speed rating");
        for (const auto& speed : Speeds)
            set.addParameter(new Parameter<int>(
                speed.name, QString("The speed for using transformations with the %1").arg(speed.control)));
        set.setParameterSetPanelFactory(&m_TransformPanelFactory);
        getParameterSets() = {set};
    }

    void execute() override
    {
        int ratings[std::size(Speeds)];
        if (!readParameters(mp_SelectedParameterSet, ratings[0], ratings[1], ratings[2], ratings[3])) {
            refuse(QObject::tr("Parameter failure"));
            return;
        }
        for (std::size_t i = 0; i < std::size(Speeds); ++i)
            zebSettings()->setValue(Speeds[i].key, ratings[i]);
        notifySettingsChanged();
    }

private:
    struct TransformPanelFactory : PanelFactory
    {
        QWidget* createPanel(ParameterSet* set) override { return new zeb::gui::TransformWidget(set); }
    };

    TransformPanelFactory m_TransformPanelFactory;
};

namespace {

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetTransformSpeed>();

} // namespace

} // namespace zeb::commands::scene
