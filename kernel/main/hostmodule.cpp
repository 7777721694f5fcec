/*
 * Presents the program's own commands and settings as a module, and fixes at which places its
 * groups stand in menus, tool bars and settings.
 */
#include "kernel/main/hostmodule.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/commandguidescriptor.h"

namespace zeb::main {

InformationObject* HostModule::createInformation()
{
    return new InformationObject(QObject::tr("The program's own commands and settings"), "Host",
                                 QIcon(":/image/tamsor.png"));
}

HostModule::HostModule(InformationObject* information)
    : Module(information)
{
    m_Positions[CommandGUIDescriptor::MENU] = {
        {QObject::tr("File"), 100}, {QObject::tr("Edit"), 200}, {QObject::tr("Tools"), 9000}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{QObject::tr("GENERAL"), 0}, {QObject::tr("Indentation"), 650}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{QObject::tr("Global"), 10}, {QObject::tr("Diagram"), 600}};
    // Comes on top of the group "Host", which the base constructor has announced; ~Module
    // withdraws only that one.
    zeb::events::EventHandler::registerEventTypes("Global");
}

} // namespace zeb::main
