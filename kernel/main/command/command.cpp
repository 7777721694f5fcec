/*
 * Holds the state that commands share: texts, entries, parameter sets with the selected one, abort
 * flag and progress. Arguments go through setParameters(), which fills one set and selects it for
 * execute() to read. Progress lives in a shared object that may outlast the command, so the
 * destructor detaches it before anything else. The object for taking turns exists only after
 * makeRegistered().
 */
#include "kernel/main/command/command.h"

#include "kernel/main/command/commandprogress.h"
#include "kernel/main/command/commandturns.h"
#include "kernel/main/command/future.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/form/parameterform.h"
#include "kernel/main/parameter/argumentmatch.h"
#include "kernel/main/window/defaultcommandwidget.h"
#include "kernel/util/zpointer.h"

#include <algorithm>
#include <atomic>
#include <set>

namespace zeb::main {

struct Command::Private
{
    // A handle, since a thread in Future::wait() may keep the future after the command is gone.
    zeb::util::ZPointer<Future> future{new Future};
    std::shared_ptr<CommandProgress> progress;
    std::unique_ptr<CommandTurns> turns;
    std::atomic<bool> disabled{false};
};

Command::Command(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : m_Abort(false)
    , m_ExecutionMode(Own)
    , mp_SelectedParameterSet(nullptr)
    , m_Abortable(false)
    , m_MustFinish(false)
    , m_Internal(false)
    , mp_Descriptor(descriptor)
    , mp_Private(new Private)
{
    mp_Private->progress = std::make_shared<CommandProgress>(this);
    if (entry)
        m_GUIDescriptors.push_back(entry);
}

Command::~Command()
{
    // Comes first: release() waits for a row's call that is under way, and later calls through the
    // progress object no longer reach this command.
    mp_Private->progress->release();
    EventManager::unregisterAllEventFunctionsOf(this);
    for (CommandGUIDescriptor* entry : m_GUIDescriptors)
        delete entry;

    // Sets may share parameters.
    std::set<AbstractParameter*> parameters;
    // Two sets that list the same parameter add one pointer here, so that it is deleted once.
    for (ParameterSet& set : m_ParameterSets)
        parameters.insert(set.getParameterList().begin(), set.getParameterList().end());
    for (AbstractParameter* parameter : parameters) {
        parameter->deleteValue();
        delete parameter;
    }
}

bool Command::setParameters(const QStringList& arguments)
{
    // Nothing is filled or selected before a match is found, so a refusal keeps the earlier
    // selection.
    const std::optional<ArgumentMatch> match = matchArguments(m_ParameterSets, arguments);
    if (!match)
        return false;
    match->fill();
    mp_SelectedParameterSet = match->set;
    return true;
}

QWidget* Command::getGUIWindow(CommandGUIDescriptor* entry)
{
    return new ParameterForm(this, entry);
}

DefaultCommandWidget* Command::getCommandWidget()
{
    return new DefaultCommandWidget(this);
}

Command* Command::clone() const
{
    return nullptr;
}

void Command::abort()
{
    // Only raises the flag; the run goes on until execute(), or something it handed the flag to,
    // polls it.
    m_Abort = true;
}

bool Command::isAborted() const
{
    return m_Abort;
}

QString Command::getName() const
{
    return mp_Descriptor ? mp_Descriptor->getName() : QString();
}

QString Command::getDescription() const
{
    return mp_Descriptor ? mp_Descriptor->getDescription() : QString();
}

Future* Command::getFuture() const
{
    return mp_Private->future.get();
}

int Command::getExecutionMode() const
{
    return m_ExecutionMode;
}

std::list<CommandGUIDescriptor*>& Command::getCommandGUIDescriptors()
{
    return m_GUIDescriptors;
}

std::deque<ParameterSet>& Command::getParameterSets()
{
    return m_ParameterSets;
}

int Command::getSelectedID() const
{
    return mp_SelectedParameterSet ? mp_SelectedParameterSet->getID() : -1;
}

void Command::setSelectedID(int id)
{
    // An unknown id changes nothing, the earlier selection stays.
    const auto set = std::find_if(m_ParameterSets.begin(), m_ParameterSets.end(),
                                  [id](const ParameterSet& candidate) { return candidate.getID() == id; });
    // Points into the deque: appending sets at its end leaves the pointer valid, erasing or
    // inserting in the middle does not.
    if (set != m_ParameterSets.end())
        mp_SelectedParameterSet = &*set;
}

void Command::setSelectedParameterSet(ParameterSet* set)
{
    mp_SelectedParameterSet = set;
}

ParameterSet* Command::getSelectedParameterSet() const
{
    return mp_SelectedParameterSet;
}

void Command::disableCommand(bool disable)
{
    // Remembered here as well as in the entries, because makeRegistered() applies it again to
    // entries that were appended later.
    mp_Private->disabled = disable;
    for (CommandGUIDescriptor* entry : m_GUIDescriptors)
        entry->setCommandDisabled(disable);
}

bool Command::isCommandDisabled() const
{
    return mp_Private->disabled;
}

void Command::disableGUIDescriptors(const std::list<CommandGUIDescriptor*>& entries, bool disable)
{
    // Sets the entry's own flag, not that of the command: an entry disabled here stays grey after
    // disableCommand(false).
    for (CommandGUIDescriptor* entry : entries)
        entry->enableQAction(!disable);
}

void Command::updateText(const QString& text)
{
    mp_Private->progress->setText(text);
}

void Command::updateProcessed(int percent)
{
    mp_Private->progress->setPercent(percent);
}

const std::shared_ptr<CommandProgress>& Command::getProgress() const
{
    return mp_Private->progress;
}

void Command::makeRegistered()
{
    // Replaces an earlier object together with its queue, so this has to happen before runs start
    // to take turns.
    mp_Private->turns = std::make_unique<CommandTurns>();
    // Entries that were appended after the constructor had disabled the command.
    if (isCommandDisabled())
        disableCommand(true);
}

CommandTurns* Command::getTurns() const
{
    return mp_Private->turns.get();
}

} // namespace zeb::main
