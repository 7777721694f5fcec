#include "kernel/main/hostmodule.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/command/commandguidescriptor.h"

namespace zeb::main {

InformationObject* HostModule::createInformation()
{
    return new InformationObject(QObject::tr("The program's own commands and settings"), "Host",
                                 QIcon(":/image/tamsor.png"), QUrl(), QUrl());
}

HostModule::HostModule(InformationObject* information)
    : Module(information)
{
    using Position = MenuAndToolbarManager::Position;
    m_Positions[CommandGUIDescriptor::MENU] = {{QObject::tr("File"), Position(100)},
                                               {QObject::tr("Edit"), Position(200)},
                                               {QObject::tr("Tools"), Position(9000)}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{QObject::tr("GENERAL"), Position(0)},
                                                  {QObject::tr("Indentation"), Position(650)}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{QObject::tr("Global"), Position(10)},
                                                   {QObject::tr("Diagram"), Position(600)}};
    zeb::events::EventHandler::registerEventTypes("Global");
}

void HostModule::initialize(boost::function<void(QString)>) {}

void HostModule::finalize() {}

} // namespace zeb::main
