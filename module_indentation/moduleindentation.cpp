/*
 * Registers the module with the program, names its group in the menu and the settings, and ties
 * the grid manager to the life of the module: initialize() asks for it, and the destructor deletes
 * it.
 */
#include "module_indentation/moduleindentation.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "module_indentation/gridmanager.h"

using namespace zeb::main;

namespace zeb::indentation {

InformationObject* ModuleIndentation::createInformation()
{
    return new InformationObject("Calculate the maximal indentation.", "Indentation",
                                 QIcon(":/module_indentation/image/gridjobs.png"));
}

ModuleIndentation::ModuleIndentation(InformationObject* information)
    : Module(information)
{
    const QString group = QObject::tr("Indentation");
    m_Positions[CommandGUIDescriptor::MENU] = {{group, 4000}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{group, 700}};
}

ModuleIndentation::~ModuleIndentation()
{
    delete GridManager::getInstance();
}

void ModuleIndentation::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing identation module");
    // The result is not used; the call is there so that the manager exists once the module is
    // initialized.
    GridManager::getInstance();
}

} // namespace zeb::indentation

ZEB_MODULE(zeb::indentation::ModuleIndentation)
