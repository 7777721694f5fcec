/*
 * Describes the module to the program, places its group in menu, toolbar and settings, and looks
 * after the video encoder: initialize() has it find its plugins, and the destructor deletes it.
 * Including the grab events here also adds their event to the handler.
 */
#include "module_grab/modulegrab.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "module_grab/grabevents.h"
#include "module_grab/video/videoencoder.h"

using namespace zeb::main;

namespace zeb::grab {
InformationObject* ModuleGrab::createInformation()
{
    return new InformationObject("Offers picture and video grabbing of the scene", "Grab",
                                 QIcon(":/module_grab/image/grabscene.png"));
}

ModuleGrab::ModuleGrab(InformationObject* information)
    : Module(information)
{
    // SetVideoSettings names the same translated group, so both texts must stay equal.
    const QString group = QObject::tr("Grab");
    m_Positions[CommandGUIDescriptor::MENU] = {{group, 5000}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{group, 10}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{group, 500}};
}

ModuleGrab::~ModuleGrab()
{
    // Nothing may use the encoder's instance after the module has gone.
    delete video::VideoEncoder::getInstance();
}

void ModuleGrab::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing Video");
    progress("Loading video encoder plugins");
    video::VideoEncoder::getInstance()->refreshPlugins();
}

} // namespace zeb::grab

ZEB_MODULE(zeb::grab::ModuleGrab)
