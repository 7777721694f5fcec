/*
 * Ties the collision handler to the life of the module: initialize makes sure that the handler
 * exists, and the destructor deletes it. The constructor only enters where the module appears in
 * the settings and the toolbar.
 */
#include "module_collision/modulecollision.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "module_collision/handler.h"

using namespace zeb::main;

namespace zeb::collision {

InformationObject* ModuleCollision::createInformation()
{
    return new InformationObject("offers functionality for collision detection", "Collision",
                                 QIcon(":/module_collision/image/showcollisiongui.png"));
}

ModuleCollision::ModuleCollision(InformationObject* information)
    : Module(information)
{
    for (const auto flag : {CommandGUIDescriptor::SETTINGS, CommandGUIDescriptor::TOOLBAR})
        m_Positions[flag] = {{QObject::tr("Collision"), 300}};
}

ModuleCollision::~ModuleCollision()
{
    delete Handler::getInstance();
}

void ModuleCollision::initialize(boost::function<void(QString)> progress)
{
    progress("Register collision handlers");
    // The result is not needed; the call is there so that the handler exists from here on.
    Handler::getInstance();
}

} // namespace zeb::collision

ZEB_MODULE(zeb::collision::ModuleCollision)
