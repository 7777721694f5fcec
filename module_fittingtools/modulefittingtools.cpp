#include "module_fittingtools/modulefittingtools.h"

#include "kernel/main/command/commandguidescriptor.h"

using namespace zeb::main;

namespace zeb::fittingtools {

InformationObject* ModuleFittingTools::createInformation()
{
    return new InformationObject("Offers funtionality for line and plane fitting.", "Fitting Tools",
                                 QIcon(":/module_fittingtools/image/fittoplane.png"), QUrl(), QUrl());
}

ModuleFittingTools::ModuleFittingTools(InformationObject* information)
    : Module(information)
{
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{QObject::tr("Fitting Tools"), MenuAndToolbarManager::Position(700)}};
}

} // namespace zeb::fittingtools

extern "C" ModuleFactory* getFactory()
{
    return zeb::fittingtools::ModuleFittingTools::ModuleFittingToolsFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::fittingtools::ModuleFittingTools::ModuleFittingToolsFactory::recycle();
}
