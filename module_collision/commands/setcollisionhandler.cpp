#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/detection/detectionrequest.h"
#include "module_collision/modulecollision.h"
#include "module_project/projectsettings.h"

using namespace zeb::main;
using zeb::collision::CollisionTypes;
using zeb::main::refuse;
using zeb::project::ProjectSettings;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "setcollisionhandler";

QStringList getHandlerNames()
{
    return CollisionTypes::getInstance()->getRegisteredHandlers();
}

std::list<QString> toList(const QStringList& texts)
{
    return {texts.begin(), texts.end()};
}

/// Chooses the project's algorithm of detection, and the distance below which surfaces are in contact.
///
/// A project's settings are replaced without notice, so the defaults are read whenever they are needed: for a panel,
/// and for arguments that were left out.
class SetCollisionHandler : public SettingsCommand, private ComboBoxParameterPanelFactory
{
public:
    SetCollisionHandler()
        : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the collision handler"), CommandName),
                          QObject::tr("Collision"), 70, QObject::tr("The collision handler"))
        , ComboBoxParameterPanelFactory(toList(getHandlerNames()))
    {
        m_SettingsPage = "Settings";
        ParameterSet set(0, QObject::tr("Handler setup"));
        set.addParameter(mp_Handler);
        set.addParameter(mp_Distance);
        getParameterSets() = {set};
        readDefaults();
    }

    bool setParameters(const QStringList& arguments) override
    {
        readDefaults();
        return SettingsCommand::setParameters(arguments);
    }

    void execute() override
    {
        QString name;
        double distance = 0;
        if (!readParameters(getSelectedParameterSet(), name, distance))
            return refuse("Parameter failure");
        if (!getHandlerNames().contains(name))
            return refuse("The supplied parameter is not supported. Please use help to see all available handlers.");
        prepareToReadSteps();
        if (!CollisionTypes::getInstance()->chooseHandler(name))
            return;
        ProjectSettings::getInstance()->setValue(CollisionTypes::HandlerKey, name);
        ProjectSettings::getInstance()->setValue(CollisionTypes::DistanceKey, distance);
        readDefaults();
        notifySettingsChanged();
    }

private:
    /// That of the distance is made after it.
    ParameterPanel* createPanel(AbstractParameter* handler) override
    {
        readDefaults();
        return ComboBoxParameterPanelFactory::createPanel(handler);
    }

    void readDefaults()
    {
        const ProjectSettings& settings = *ProjectSettings::getInstance();
        const QString name =
            settings.getValue(CollisionTypes::HandlerKey, CollisionTypes::DefaultHandlerName).toString();
        mp_Handler->setDefaultParameterForDefaultGUI(getHandlerNames().contains(name) ? name : QString());
        // Left out, it stays what it is to the last bit.
        mp_Distance->setDefaultParameterForDefaultGUI(
            QString::number(zeb::collision::getCollisionDistanceSetting(), 'g', QLocale::FloatingPointShortest));
    }

    AbstractParameter* const mp_Handler =
        new Parameter<QString>("Choose a handler", getHandlerNames().join('\n') + '\n', QString(), true, this);
    AbstractParameter* const mp_Distance =
        new Parameter<double>("set distance", QObject::tr("Set the distance in which it is regarded as a collision"));
};

const bool m_Registered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<SetCollisionHandler>();

} // namespace

} // namespace zeb::commands::collision
