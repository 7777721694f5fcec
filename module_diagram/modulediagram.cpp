/*
 * Sets up the diagram part of the program and takes it down again. The constructor only enters the
 * menu position; initialize() gets the document manager first and then makes the angle columns and
 * the automated reports.
 */
#include "module_diagram/modulediagram.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "module_diagram/anglecolumns.h"
#include "module_diagram/automatedreports.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/report/content/drawing.h"
#include "module_diagram/report/storage/documentmanager.h"

using namespace zeb::main;

namespace zeb::diagram {

InformationObject* ModuleDiagram::createInformation()
{
    return new InformationObject("Create, view and export some statistical diagrams of collisions", "Diagram",
                                 getIcon("createreport"));
}

ModuleDiagram::ModuleDiagram(InformationObject* information)
    : Module(information)
{
    m_Positions[CommandGUIDescriptor::MENU] = {{QObject::tr("Diagram"), 3000}};
}

ModuleDiagram::~ModuleDiagram()
{
    // Reading of drawings is finished before the document manager is recycled. The angle columns
    // and automated reports still exist meanwhile, since members are destroyed after this body.
    report::Drawing::finishReading();
    report::DocumentManager::recycle();
}

void ModuleDiagram::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing diagram module");
    report::DocumentManager::getInstance();
    mp_AngleColumns = std::make_unique<AngleColumns>();
    mp_AutomatedReports = std::make_unique<AutomatedReports>();
}

} // namespace zeb::diagram

ZEB_MODULE(zeb::diagram::ModuleDiagram)
