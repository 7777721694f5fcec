#pragma once

#include "kernel/main/command/commanddescriptor.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/parameter/parameterset.h"
#include "kernel/main/parameter/typesolver.h"

#include <QStringList>
#include <QWidget>

#include <atomic>
#include <deque>
#include <list>
#include <memory>

namespace zeb::main {

class CommandProgress;
class CommandTurns;
class DefaultCommandWidget;
class Future;

/// An action of the user or of another module, run from menus, panels, macros and scripts.
///
/// The registered object itself runs, and its runs take turns, unless it asks for copies. Throwing is
/// how execute() reports failure; refuse() is how it says that it did nothing.
class Command
{
public:
    /// Application: on the application thread, the starting call returns after the run.
    /// Ordered: off it, one after the other; from inside a running command at once on an own thread.
    /// Inline: in the calling thread, never returning early.
    /// Own: on a fresh thread.
    /// Pool: in the pool registered for the command's name.
    enum CommandExecution { Application = 0, Ordered = 1, Inline = 2, Own = 3, Pool = 4 };
    typedef zeb::main::TypeSolver TypeSolver;

    /// Owns both; further entries are appended to getCommandGUIDescriptors().
    explicit Command(CommandDescriptor* descriptor, CommandGUIDescriptor* entry = nullptr);
    virtual ~Command();
    Command(const Command&) = delete;
    Command& operator=(const Command&) = delete;

    /// Chooses and fills a parameter set; false when the arguments are refused.
    virtual bool setParameters(const QStringList& arguments);
    /// The parameter form.
    virtual QWidget* getGUIWindow(CommandGUIDescriptor* entry);
    /// The row of a run; new on every call.
    virtual DefaultCommandWidget* getCommandWidget();
    /// A new command with the same parameter sets; null unless overridden.
    virtual Command* clone() const;
    /// Sets the abort flag, from any thread at any time; overriders call it first.
    virtual void abort();
    virtual void execute() = 0;

    QString getName() const;
    QString getDescription() const;

    /// Attach observers before the run is started.
    Future* getFuture() const;
    int getExecutionMode() const;

    std::list<CommandGUIDescriptor*>& getCommandGUIDescriptors();
    std::deque<ParameterSet>& getParameterSets();
    int getSelectedID() const;
    void setSelectedID(int id);
    void setSelectedParameterSet(ParameterSet* set);
    ParameterSet* getSelectedParameterSet() const;

    /// Greys all entries; strings still run the command.
    void disableCommand(bool disable);
    bool isCommandDisabled() const;
    void disableGUIDescriptors(const std::list<CommandGUIDescriptor*>& entries, bool disable);

    /// Progress of the present run, from any thread; -1 percent means busy.
    void updateText(const QString& text);
    void updateProcessed(int percent);

    bool isAborted() const;
    bool isAbortable() const { return m_Abortable; }
    bool mustFinish() const { return m_MustFinish; }
    bool isInternal() const { return m_Internal; }

    /// Never null; a row may keep it longer than the command lives.
    const std::shared_ptr<CommandProgress>& getProgress() const;
    /// Lives as long as its module, and its runs take turns.
    void makeRegistered();
    /// Null unless it is registered.
    CommandTurns* getTurns() const;

protected:
    /// Handed on to elements, sockets and grid workers, which poll it.
    std::atomic<bool> m_Abort{false};
    CommandExecution m_ExecutionMode;
    /// What execute() reads; null without sets.
    ParameterSet* mp_SelectedParameterSet;
    /// Offers a stop button.
    bool m_Abortable;
    /// Not aborted when the program stops; set by everything that writes files.
    bool m_MustFinish;
    /// No row, no macro line, not waited for at the end.
    bool m_Internal;
    /// Each run goes on a clone() with the run's parameters, row and stop button, so that several run at
    /// once. Copies are made and deleted on the application thread.
    bool m_RunsOnCopies = false;
    /// Moved to the command's thread before the run starts.
    std::list<QObject*> m_ThreadObjects;

private:
    friend class CommandProcessor;
    friend class CommandRun;
    struct Private;

    std::unique_ptr<CommandDescriptor> mp_Descriptor;
    std::list<CommandGUIDescriptor*> m_GUIDescriptors;
    std::deque<ParameterSet> m_ParameterSets;
    std::unique_ptr<Private> mp_Private;
};

} // namespace zeb::main
