/*
 * Lets the user choose the detection algorithm and the contact distance, and stores both as
 * settings. The names on offer come from CollisionTypes, which also decides in isHandler() what is
 * accepted. Entered values pass the checks set up in the constructor before store() puts them into
 * effect.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_collision/collisionsettings.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;
using namespace zeb::collision::settings;
using zeb::collision::CollisionTypes;

namespace zeb::commands::collision {

namespace {

bool isHandler(const QString& name)
{
    return CollisionTypes::getInstance()->getRegisteredHandlers().contains(name);
}

/// Chooses the project's algorithm of detection, and the distance below which surfaces are in contact.
class SetCollisionHandler : public StoredSettingsCommand
{
public:
    SetCollisionHandler()
        : StoredSettingsCommand(new CommandDescriptor(QObject::tr("Sets the collision handler"), "setcollisionhandler"),
                                QObject::tr("Collision"), 70, QObject::tr("The collision handler"),
                                QObject::tr("Handler setup"))
    {
        const QStringList names = CollisionTypes::getInstance()->getRegisteredHandlers();
        m_Handler.show(std::make_unique<ComboBoxParameterPanelFactory>(std::list<QString>(names.begin(), names.end())));
        // A name that is not registered is shown as empty text instead of a choice that
        // isHandler() would refuse.
        m_Handler.toText = [](const QString& name) { return isHandler(name) ? name : QString(); };
        m_Handler.refuseUnless(
            &isHandler, "The supplied parameter is not supported. Please use help to see all available handlers.");
        auto& distance = add(Distance, "set distance",
                             QObject::tr("Set the distance in which it is regarded as a collision, in mm"));
        // Left out, it stays what it is to the last bit.
        distance.toText = [](double value) { return QString::number(value, 'g', QLocale::FloatingPointShortest); };
        // Exactly 0 is allowed. NaN is refused along with negative values, because its comparison
        // is false.
        distance.refuseUnless([](double value) { return value >= 0; }, QObject::tr("The distance cannot be below 0"));
    }

private:
    bool store() override
    {
        // Comes before the change, so that earlier moves are still detected with the old handler
        // and distance.
        prepareToReadSteps();
        // If the handler can't be chosen, the && skips the base class and no setting is stored.
        return CollisionTypes::getInstance()->chooseHandler(m_Handler.getEntered()) && StoredSettingsCommand::store();
    }

    // Initialized before the constructor's body runs, so the handler is added ahead of the
    // distance, and the body can already use the field.
    Field<QString>& m_Handler =
        add(HandlerName, "Choose a handler", CollisionTypes::getInstance()->getRegisteredHandlers().join('\n') + '\n');
};

const bool isRegistered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<SetCollisionHandler>();

} // namespace

} // namespace zeb::commands::collision
