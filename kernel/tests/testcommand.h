#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/parameter/parameter.h"

#include <functional>

/// A command whose work a test gives it.
class TestCommand : public zeb::main::Command
{
public:
    using Work = std::function<void(TestCommand&)>;

    explicit TestCommand(const QString& name, CommandExecution mode = Own, Work work = {})
        : Command(new zeb::main::CommandDescriptor("Test", name))
        , work(std::move(work))
    {
        m_ExecutionMode = mode;
    }

    void execute() override
    {
        if (work)
            work(*this);
    }

    /// Takes the parameters.
    TestCommand* withSet(int id, std::initializer_list<zeb::main::AbstractParameter*> parameters)
    {
        zeb::main::ParameterSet set(id, QString());
        for (zeb::main::AbstractParameter* parameter : parameters)
            set.addParameter(parameter);
        getParameterSets().push_back(set);
        return this;
    }

    /// The value at this place of the selected set.
    QString getText(int index = 0) const { return mp_SelectedParameterSet->getParameterList()[index]->toString(); }

    using Command::m_Abortable;
    using Command::m_MustFinish;
    Work work;
};

template <class T>
zeb::main::AbstractParameter* parameter(const QString& name = "value")
{
    return new zeb::main::Parameter<T>(name, QString());
}

/// Makes the host know a command, as part of a module of its own, until the last test has ended.
inline TestCommand& registerCommand(TestCommand* command)
{
    using namespace zeb::main;
    static Command* next = nullptr;

    class Factory : public ModuleFactory
    {
    public:
        Factory()
        {
            mp_InformationObject = new InformationObject("Test", "Test", QIcon());
            registerPrimaryCommand([] { return std::exchange(next, nullptr); });
        }
        Module* createModule() override { return new Module(mp_InformationObject); }
    };
    static std::list<Factory> factories;

    next = command;
    ModuleManager::getInstance()->addModule(&factories.emplace_back());
    return *command;
}
