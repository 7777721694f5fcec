#include "module_indentation/moduleindentation.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "module_indentation/gridmanager.h"

using namespace zeb::main;

namespace zeb::indentation {

InformationObject* ModuleIndentation::createInformation()
{
    return new InformationObject("Calculate the maximal indentation.", "Indentation",
                                 QIcon(":/module_indentation/image/gridjobs.png"), QUrl(), QUrl());
}

ModuleIndentation::ModuleIndentation(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("Indentation");
    const QString group = QObject::tr("Indentation");
    m_Positions[CommandGUIDescriptor::MENU] = {{group, MenuAndToolbarManager::Position(4000)}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{group, MenuAndToolbarManager::Position(700)}};
}

ModuleIndentation::~ModuleIndentation()
{
    delete GridManager::getInstance();
    zeb::events::EventHandler::unregisterEventTypes("Indentation");
}

int ModuleIndentation::getInterfaceVersion() const
{
    return 1;
}

void ModuleIndentation::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing identation module");
    GridManager::getInstance();
}

void ModuleIndentation::finalize() {}

} // namespace zeb::indentation

extern "C" ModuleFactory* getFactory()
{
    return zeb::indentation::ModuleIndentation::ModuleIndentationFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::recycle();
}
