#include "kernel/main/command/command.h"
#include "module_scene/modulescene.h"
#include "module_scene/view/viewer.h"

using namespace zeb::main;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "viewscene";

} // namespace

/// Opens one more window on the scene.
class ViewScene : public Command
{
public:
    ViewScene()
        : Command(new CommandDescriptor(QObject::tr("Shows the global scene"), Name),
                  createEntry(CommandGUIDescriptor::MENU, QObject::tr("Scene"), 20))
    {
        m_ExecutionMode = Application;
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence("V"));
        getCommandGUIDescriptors().push_back(createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Scene"), 0));
        getCommandGUIDescriptors().push_back(createEntry(CommandGUIDescriptor::WELCOME, QString(), 30));
    }

    void execute() override { zeb::gui::Viewer::getInstance()->createSceneWindow(); }

private:
    static CommandGUIDescriptor* createEntry(CommandGUIDescriptor::GUIFLAG flag, const QString& group, int position)
    {
        return new CommandGUIDescriptor(flag, group, position, Name, QObject::tr("New scene window"),
                                        new QIcon(":/module_scene/image/viewscene.png"));
    }
};

namespace {

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<ViewScene>();

} // namespace

} // namespace zeb::commands::scene
