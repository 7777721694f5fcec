/*
 * Writes each stage of a module's life, and of its command's, as a line into the application's
 * journal, with the name from TEST_MODULE in front, so that a test can compare the whole order.
 * The command fires an event and then throws, to try both across the library's border.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/module/singlemodulefactory.h"
#include "kernel/tests/modules/journal.h"

using namespace zeb::main;

namespace {

const QString Name = TEST_MODULE;

/// Greets, and then refuses to do anything.
class Greet : public Command
{
public:
    Greet()
        : Command(new CommandDescriptor("Greets", "greet" + Name))
    {
        m_ExecutionMode = Inline;
        note(Name + " makes its command");
    }
    ~Greet() override { note(Name + " deletes its command"); }

    void execute() override
    {
        // The event goes first, as nothing after the throw would run.
        EventManager::fireEvent(Greeting(Name));
        Refusal refusal;
        refusal.reason = Name;
        throw refusal;
    }
};

class TestModule : public Module
{
public:
    explicit TestModule(InformationObject* information)
        : Module(information)
    {
        note(Name + " begins");
    }
    // Asks the manager whether it still knows this very object under the name.
    ~TestModule() override { note(Name + (ModuleManager::getModule(Name) == this ? " ends" : " is lost")); }

    static InformationObject* createInformation() { return new InformationObject("Test", Name, QIcon()); }

    // The test expects "extra" to be lost before it starts.
    int getInterfaceVersion() const override { return Name == "extra" ? 2 : 1; }
    void initialize(boost::function<void(QString)> progress) override
    {
        progress(Name);
        note(Name + " starts");
    }
    void finalize() override { note(Name + " stops"); }
};

using Factory = SingleModuleFactory<TestModule>;

// Initialised while the library loads, so the command is registered before getFactory can be
// called.
const bool isRegistered = Factory::registerCommand<Greet>();

} // namespace

ModuleFactory* getFactory()
{
    return Factory::getInstance();
}

void recycleFactory()
{
    note(Name + " is recycled");
    Factory::recycle();
}
