/*
 * Sets out places for named entries in the menu, the toolbar and the settings, and on
 * initialization reports a line of progress and then runs one native command. A static method
 * supplies the text and icon that describe the module, and the macro at the end hands the class to
 * the module system.
 */
#include "tests/testmodule/moduletest.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/module/singlemodulefactory.h"
#include "kernel/main/overseer.h"

using namespace zeb::main;

namespace zeb::test {

ModuleTest::ModuleTest(InformationObject* information)
    : Module(information)
{
    // Trajectory and Indentation share 4000, so these numbers alone do not put one before the
    // other.
    m_Positions[CommandGUIDescriptor::MENU] = {{"Project", 1000},    {"Scene", 2000},       {"Diagram", 3000},
                                               {"Trajectory", 4000}, {"Indentation", 4000}, {"Grab", 5000}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{"Grab", 10},        {"Element", 100},        {"Scene", 200},
                                                  {"Collision", 300},  {"Selection Mode", 400}, {"Drawing", 500},
                                                  {"Trajectory", 600}, {"Fitting Tools", 700}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{"Scene", 100}, {"Collision", 300}};
}

void ModuleTest::initialize(boost::function<void(QString)> progress)
{
    progress("Starting the test module");
    Overseer::executeNativeCommand("showexamples");
}

InformationObject* ModuleTest::createInformation()
{
    return new InformationObject("Fills the window with examples", "Test", QIcon(":/image/about.png"));
}

} // namespace zeb::test

ZEB_MODULE(zeb::test::ModuleTest)
