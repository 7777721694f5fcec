#include "kernel/main/hostmodule.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/commandguidescriptor.h"

namespace zeb::main {

namespace {

/// Made by static initialisers, before there is an application; the icon has to wait for createModule().
class HostModuleFactory : public ModuleFactory
{
public:
    Module* createModule() override
    {
        if (!mp_InformationObject)
            mp_InformationObject = new InformationObject(QObject::tr("The program's own commands and settings"), "Host",
                                                         QIcon(":/image/tamsor.png"), QUrl(), QUrl());
        return new HostModule(mp_InformationObject);
    }
};

} // namespace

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

ModuleFactory* HostModule::getFactory()
{
    static HostModuleFactory factory;
    return &factory;
}

} // namespace zeb::main
