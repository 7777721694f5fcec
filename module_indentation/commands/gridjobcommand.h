/*
 * Turns the text parameter of a command into a grid job and passes it to the derived class. A
 * derived command only supplies its description, its name and the overload that takes a job.
 */
#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_indentation/commands/require.h"
#include "module_indentation/gridmanager.h"

namespace zeb::commands::indentation {

/// What a button does with one grid job, for macros of that. On the application thread.
class GridJobCommand : public zeb::main::Command
{
protected:
    GridJobCommand(const QString& description, const QString& name)
        : Command(new zeb::main::CommandDescriptor(description, name))
    {
        m_ExecutionMode = Application;
        zeb::main::ParameterSet set(0, QString());
        set.addParameter(
            new zeb::main::Parameter<QString>("gridjob", QObject::tr("Its name or number, where the last one is 0")));
        getParameterSets() = {set};
    }

    // Called with a job that was found, so an implementation need not check for null.
    virtual void execute(const zeb::indentation::JobPointer& job) = 0;

private:
    // Final, so that no derived command can skip the lookup. Unreadable parameters or an unknown
    // job end it here.
    void execute() final
    {
        QString name;
        if (!require(zeb::main::readParameters(getSelectedParameterSet(), name), "Parameter failure"))
            return;
        if (const auto job = zeb::indentation::GridManager::getInstance()->findGridJob(name);
            require(job != nullptr, "job not found"))
            execute(job);
    }
};

} // namespace zeb::commands::indentation
