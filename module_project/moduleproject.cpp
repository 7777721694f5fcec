#include "module_project/moduleproject.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/overseer.h"
#include "module_project/unsavedchanges.h"

#include <QMainWindow>

using namespace zeb::main;

namespace zeb::project {

InformationObject* ModuleProject::createInformation()
{
    return new InformationObject("Load and save project files", "Project",
                                 QIcon(":/module_project/image/project_open.png"));
}

ModuleProject::ModuleProject(InformationObject* information)
    : Module(information)
{
    m_Positions[CommandGUIDescriptor::MENU] = {{QObject::tr("Project"), 1000}};
}

/// No event tells of a change of the project, so the mark of changes in the title looks for itself.
void ModuleProject::initialize(boost::function<void(QString)>)
{
    QObject::connect(&m_TitleUpdate, &QTimer::timeout,
                     [] { Overseer::getMainWindow()->setWindowModified(seemsUnsaved()); });
    m_TitleUpdate.start(500);
}

} // namespace zeb::project

ZEB_MODULE(zeb::project::ModuleProject)
