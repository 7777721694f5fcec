/*
 * Presents the fitting tools to the module system: createInformation() supplies text, name and
 * icon, the constructor enters the toolbar position, and ZEB_MODULE at the end names the class to
 * the kernel.
 */
#include "module_fittingtools/modulefittingtools.h"

#include "kernel/main/command/commandguidescriptor.h"

using namespace zeb::main;

namespace zeb::fittingtools {

InformationObject* ModuleFittingTools::createInformation()
{
    return new InformationObject("Offers funtionality for line and plane fitting.", "Fitting Tools",
                                 QIcon(":/module_fittingtools/image/fittoplane.png"));
}

ModuleFittingTools::ModuleFittingTools(InformationObject* information)
    : Module(information)
{
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{QObject::tr("Fitting Tools"), 700}};
}

} // namespace zeb::fittingtools

ZEB_MODULE(zeb::fittingtools::ModuleFittingTools)
