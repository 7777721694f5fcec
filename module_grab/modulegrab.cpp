#include "module_grab/modulegrab.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "module_grab/grabevents.h"
#include "module_grab/video/videoencoder.h"

using namespace zeb::main;

namespace zeb::grab {

InformationObject* ModuleGrab::createInformation()
{
    return new InformationObject("Offers picture and video grabbing of the scene", "Grab",
                                 QIcon(":/module_grab/image/grabscene.png"), QUrl(), QUrl());
}

ModuleGrab::ModuleGrab(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("Grab");

    using Position = MenuAndToolbarManager::Position;
    const QString group = QObject::tr("Grab");
    m_Positions[CommandGUIDescriptor::MENU] = {{group, Position(5000)}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{group, Position(10)}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{group, Position(500)}};
}

ModuleGrab::~ModuleGrab()
{
    zeb::events::EventHandler::unregisterEventTypes("Grab");
    delete video::VideoEncoder::getInstance();
}

void ModuleGrab::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing Video");
    progress("Loading video encoder plugins");
    video::VideoEncoder::getInstance()->refreshPlugins();
}

} // namespace zeb::grab

extern "C" ModuleFactory* getFactory()
{
    return zeb::grab::ModuleGrab::ModuleGrabFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::grab::ModuleGrab::ModuleGrabFactory::recycle();
}
