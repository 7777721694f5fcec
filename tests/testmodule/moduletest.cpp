#include "tests/testmodule/moduletest.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/module/singlemodulefactory.h"
#include "kernel/main/overseer.h"

using namespace zeb::main;

namespace zeb::test {

ModuleTest::ModuleTest(InformationObject* information)
    : Module(information)
{
    using Position = MenuAndToolbarManager::Position;
    m_Positions[CommandGUIDescriptor::MENU] = {{"Project", Position(1000)},     {"Scene", Position(2000)},
                                               {"Diagram", Position(3000)},     {"Trajectory", Position(4000)},
                                               {"Indentation", Position(4000)}, {"Grab", Position(5000)}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {
        {"Grab", Position(10)},        {"Element", Position(100)},        {"Scene", Position(200)},
        {"Collision", Position(300)},  {"Selection Mode", Position(400)}, {"Drawing", Position(500)},
        {"Trajectory", Position(600)}, {"Fitting Tools", Position(700)}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{"Scene", Position(100)}, {"Collision", Position(300)}};
}

void ModuleTest::initialize(boost::function<void(QString)> progress)
{
    progress("Starting the test module");
    Overseer::executeNativeCommand("showexamples");
}

void ModuleTest::finalize() {}

InformationObject* ModuleTest::createInformation()
{
    return new InformationObject("Fills the window with examples", "Test", QIcon(":/image/about.png"), QUrl(), QUrl());
}

} // namespace zeb::test

ModuleFactory* getFactory()
{
    return SingleModuleFactory<zeb::test::ModuleTest>::getInstance();
}

void recycleFactory()
{
    SingleModuleFactory<zeb::test::ModuleTest>::recycle();
}
