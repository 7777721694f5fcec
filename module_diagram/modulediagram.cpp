#include "module_diagram/modulediagram.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "module_diagram/anglecolumns.h"
#include "module_diagram/automatedreports.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/report/storage/documentmanager.h"

using namespace zeb::main;

namespace zeb::diagram {

InformationObject* ModuleDiagram::createInformation()
{
    return new InformationObject("Create, view and export some statistical diagrams of collisions", "Diagram",
                                 getIcon("createreport"), QUrl(), QUrl());
}

ModuleDiagram::ModuleDiagram(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("Diagram");
    m_Positions[CommandGUIDescriptor::MENU] = {{QObject::tr("Diagram"), MenuAndToolbarManager::Position(3000)}};
}

ModuleDiagram::~ModuleDiagram()
{
    report::DocumentManager::recycle();
    zeb::events::EventHandler::unregisterEventTypes("Diagram");
}

int ModuleDiagram::getInterfaceVersion() const
{
    return 1;
}

void ModuleDiagram::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing diagram module");
    report::DocumentManager::getInstance();
    mp_AngleColumns = std::make_unique<AngleColumns>();
    mp_AutomatedReports = std::make_unique<AutomatedReports>();
}

void ModuleDiagram::finalize() {}

} // namespace zeb::diagram

extern "C" ModuleFactory* getFactory()
{
    return zeb::diagram::ModuleDiagram::ModuleDiagramFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::diagram::ModuleDiagram::ModuleDiagramFactory::recycle();
}
