#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"

using namespace zeb::main;
using zeb::main::refuse;

namespace zeb::commands::scene {

namespace {

constexpr char Key[] = "settings/pointradius";

} // namespace

/// How large the views draw selected points.
class SetSelectedPointRadius : public SettingsCommand
{
public:
    static constexpr char CommandName[] = "setselectedpointradius";

    SetSelectedPointRadius()
        : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the radius of a selected point"), CommandName),
                          QObject::tr("Scene"), 10, QObject::tr("The radius of a selected point"))
        , mp_RadiusParameter(new Parameter<double>("Radius", "The radius of a selected point"))
    {
        offer(zebSettings()->value(Key, 1.0).toDouble());
        ParameterSet set(0, QObject::tr("Selected Points"));
        set.addParameter(mp_RadiusParameter);
        getParameterSets() = {set};
    }

    void execute() override
    {
        double radius = 0;
        if (!readParameters(getSelectedParameterSet(), radius))
            return refuse(QObject::tr("Parameter failure"));
        zebSettings()->setValue(Key, radius);
        offer(radius);
        notifySettingsChanged();
    }

private:
    void offer(double radius) { mp_RadiusParameter->setDefaultParameterForDefaultGUI(QString::number(radius, 'g', 6)); }

    AbstractParameter* mp_RadiusParameter;
};

namespace {

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetSelectedPointRadius>();

} // namespace

} // namespace zeb::commands::scene
