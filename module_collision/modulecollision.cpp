#include "module_collision/modulecollision.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "module_collision/handler.h"

using namespace zeb::main;

namespace zeb::collision {

InformationObject* ModuleCollision::createInformation()
{
    return new InformationObject("offers functionality for collision detection", "Collision",
                                 QIcon(":/module_collision/image/showcollisiongui.png"), QUrl(), QUrl());
}

ModuleCollision::ModuleCollision(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("Collision");
    for (const auto flag : {CommandGUIDescriptor::SETTINGS, CommandGUIDescriptor::TOOLBAR})
        m_Positions[flag] = {{QObject::tr("Collision"), MenuAndToolbarManager::Position(300)}};
}

ModuleCollision::~ModuleCollision()
{
    zeb::events::EventHandler::unregisterEventTypes("Collision");
    delete Handler::getInstance();
}

int ModuleCollision::getInterfaceVersion() const
{
    return 1;
}

void ModuleCollision::initialize(boost::function<void(QString)> progress)
{
    progress("Register collision handlers");
    Handler::getInstance();
}

void ModuleCollision::finalize() {}

} // namespace zeb::collision

extern "C" ModuleFactory* getFactory()
{
    return zeb::collision::ModuleCollision::ModuleCollisionFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::collision::ModuleCollision::ModuleCollisionFactory::recycle();
}
