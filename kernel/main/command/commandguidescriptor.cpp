/*
 * Keeps the wanted look of an entry in a State guarded by a mutex and carries it over to the
 * QAction on the application thread. Setters for look go through change(), which stores the value,
 * marks it in unshown, and calls or posts show() to apply what is marked. Changes made on the
 * action itself come back through its changed and toggled signals. A trigger calls the open
 * function if there is one; otherwise it opens the parameter form or, when none is needed, starts
 * the command by name.
 */
#include "kernel/main/command/commandguidescriptor.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/form/parameterform.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/startbyhand.h"
#include "kernel/main/threads/workerdelegate.h"

#include <QPointer>

#include <mutex>

namespace zeb::main {

/// What an entry shows, kept apart from its action so that any thread can change it without
/// waiting. The mutex is held for a few assignments only, never while Qt or a module runs.
struct CommandGUIDescriptor::State : std::enable_shared_from_this<CommandGUIDescriptor::State>
{
    // Bits that are joined in unshown: a pending check mark and a pending text make 2 | 4 = 6.
    enum Change { Enabled = 1, Checked = 2, Text = 4 };

    std::mutex mutex;
    // Kept apart from commandDisabled, so that enabling the command again brings back what was
    // wanted for this entry alone.
    bool enabled = true;
    bool commandDisabled = false;
    bool checked = false;
    QString text;
    int unshown = 0;

    // Turns null when the action is destroyed, so that a show() posted earlier finds nothing to
    // update.
    QPointer<QAction> action;
    QPointer<QWidget> form;
    // What the action was last known to show; used without the mutex by show() and adoptEnabled(),
    // on the application thread.
    bool shownEnabled = true;

    int flag = 0;
    QString group;
    int position = 0;
    QString commandName;
    std::list<ParameterSet> offeredSets;
    GUIOpenFunction openFunction;

    template <class T>
    void change(Change what, T State::*member, const T& value)
    {
        bool alreadyPosted;
        {
            const std::lock_guard<std::mutex> lock(mutex);
            this->*member = value;
            // If something is unshown already, a show() is on its way and will read this value
            // too: ten setText() calls from a worker before it runs post it once.
            alreadyPosted = unshown != 0;
            unshown |= what;
        }
        // On the application thread the change is visible when the setter returns. The posted call
        // shares ownership of the state, because the entry may be deleted before it runs.
        if (QThread::currentThread() == Overseer::getApplicationThread())
            show();
        else if (!alreadyPosted)
            zeb::util::postToApplicationThread([self = shared_from_this()] { self->show(); });
    }

    template <class T>
    T read(const T State::*member)
    {
        const std::lock_guard<std::mutex> lock(mutex);
        return this->*member;
    }

    /// Brings the action up to date.
    void show()
    {
        std::unique_lock<std::mutex> lock(mutex);
        // Cleared under the same lock that covers reading the values, so that a change coming in
        // later posts a new show().
        const int changes = std::exchange(unshown, 0);
        const bool enable = enabled && !commandDisabled;
        const bool check = checked;
        const QString newText = text;
        // Released before the action is touched: its signals run adoptEnabled() and adoptChecked()
        // in this thread, and they lock the same mutex.
        lock.unlock();

        if (!action)
            return;
        if (changes & Enabled) {
            // Set before setEnabled(), whose changed signal calls adoptEnabled() at once; finding
            // both equal, that does not take the change for a module's wish.
            shownEnabled = enable;
            action->setEnabled(enable);
        }
        // Emits toggled but not triggered, so the command does not run.
        if (changes & Checked)
            action->setChecked(check);
        if (changes & Text)
            action->setText(newText);
    }

    /// Modules also enable the action itself; what they want must outlast the next disabling.
    void adoptEnabled()
    {
        // Example: the command is disabled, so shownEnabled is false, and a module calls
        // setEnabled(true) on the action. The values differ, enabled becomes true, and show()
        // greys the action again until the command is enabled.
        if (action->isEnabled() == shownEnabled)
            return;
        shownEnabled = action->isEnabled();
        change(Enabled, &State::enabled, action->isEnabled());
    }

    void adoptChecked(bool on)
    {
        const std::lock_guard<std::mutex> lock(mutex);
        // A setChecked() from another thread that is still to be shown wins; the toggle must not
        // overwrite it with an older value.
        if (!(unshown & Checked))
            checked = on;
    }
};

namespace {

/// A new form takes the place of the one that the entry has still open.
void runCommand(CommandGUIDescriptor* entry, QPointer<QWidget>& form)
{
    // Looked up by name at each trigger, so the entry holds no pointer to its command.
    Command* command = ModuleManager::getCommand(entry->getCommandName());
    if (!command) {
        zeb::log::logError(QString("Command '%1' not found").arg(entry->getCommandName()));
        return;
    }
    if (!ParameterForm::isNeeded(command, entry)) {
        startByHand(entry->getCommandName());
        return;
    }
    if (form)
        form->close();
    form = command->getGUIWindow(entry);
    // An overridden getGUIWindow() may return null; then no window is shown and the command is not
    // started here.
    if (form) {
        form->show();
        form->raise();
        form->activateWindow();
    }
}

} // namespace

CommandGUIDescriptor::CommandGUIDescriptor(GUIFLAG flag, const QString& group, int position, const QString& commandName,
                                           const QString& text, QIcon* icon)
    : mp_State(std::make_shared<State>())
{
    const std::unique_ptr<QIcon> takenIcon(icon);
    auto* action = new QAction(takenIcon ? *takenIcon : QIcon(), text, nullptr);
    mp_State->action = action;
    mp_State->flag = flag;
    mp_State->group = group;
    mp_State->position = position;
    mp_State->commandName = commandName;
    mp_State->text = text;

    State* state = mp_State.get();
    QObject::connect(action, &QAction::changed, action, [state] { state->adoptEnabled(); });
    QObject::connect(action, &QAction::toggled, action, [state](bool on) { state->adoptChecked(on); });
    QObject::connect(action, &QAction::triggered, action, [this, action] {
        // A disabling from another thread may still wait in the event queue; applying it first
        // keeps this click from running the command.
        mp_State->show();
        if (!action->isEnabled())
            return;
        if (const GUIOpenFunction open = getGUIOpenFunction())
            open(action, this);
        else
            runCommand(this, mp_State->form);
    });
}

/// A command that was run as an object of its own may die on its thread, the action may not.
CommandGUIDescriptor::~CommandGUIDescriptor()
{
    QAction* action = mp_State->action;
    if (!action)
        return;
    // The handlers hold raw pointers to the entry and its state. The action may live on until
    // deleteLater() takes effect, so they are cut off first.
    action->disconnect(action);
    if (QThread::currentThread() == action->thread())
        delete action;
    else
        action->deleteLater();
}

QAction* CommandGUIDescriptor::getQAction() const
{
    return mp_State->action;
}

int CommandGUIDescriptor::getGUIFlag() const
{
    return mp_State->flag;
}

QString CommandGUIDescriptor::getGroup() const
{
    return mp_State->group;
}

int CommandGUIDescriptor::getPosition() const
{
    return mp_State->position;
}

QString CommandGUIDescriptor::getCommandName() const
{
    return mp_State->commandName;
}

QString CommandGUIDescriptor::getNameOnGUI() const
{
    return mp_State->read(&State::text);
}

/// A key that is held down runs the command once.
void CommandGUIDescriptor::setShortcut(const QKeySequence& keys)
{
    // Needs a living action, unlike the setters that go through show(), which checks for null.
    mp_State->action->setShortcut(keys);
    mp_State->action->setAutoRepeat(false);
}

void CommandGUIDescriptor::enableQAction(bool enable)
{
    mp_State->change(State::Enabled, &State::enabled, enable);
}

void CommandGUIDescriptor::setCommandDisabled(bool disabled)
{
    mp_State->change(State::Enabled, &State::commandDisabled, disabled);
}

void CommandGUIDescriptor::setChecked(bool checked)
{
    mp_State->change(State::Checked, &State::checked, checked);
}

bool CommandGUIDescriptor::isChecked() const
{
    return mp_State->read(&State::checked);
}

void CommandGUIDescriptor::setText(const QString& text)
{
    mp_State->change(State::Text, &State::text, text);
}

void CommandGUIDescriptor::useOnly(const std::list<ParameterSet>& sets)
{
    mp_State->offeredSets = sets;
}

const std::list<ParameterSet>& CommandGUIDescriptor::getOfferedSets() const
{
    return mp_State->offeredSets;
}

void CommandGUIDescriptor::setGUIOpenFunction(const GUIOpenFunction& function)
{
    mp_State->openFunction = function;
}

const CommandGUIDescriptor::GUIOpenFunction& CommandGUIDescriptor::getGUIOpenFunction() const
{
    return mp_State->openFunction;
}

} // namespace zeb::main
