#include "kernel/events/globalevents.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/running/calculationevents.h"
#include "kernel/main/running/startbyhand.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopeGuard>

#include <atomic>
#include <mutex>

namespace zeb::commands {

using namespace zeb::main;

namespace {

/// Where "undo" and "redo" differ.
struct Direction
{
    const char* name;
    const char* description;
    const char* title;
    const char* icon;
    const char* shortcut;
    int position;
    void (*step)();
    bool (*isAvailable)();
    unsigned long available;
    unsigned long notAvailable;
};

/// Whether the last key came from holding it down.
class RepeatWatch : public QObject
{
public:
    RepeatWatch() { qApp->installEventFilter(this); }

    bool isRepeat() const { return m_IsRepeat; }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyRelease)
            m_IsRepeat = static_cast<const QKeyEvent*>(event)->isAutoRepeat();
        return false;
    }

private:
    bool m_IsRepeat = false;
};

/// Takes its turn among the commands that move elements. Its entry is greyed when there is no step, and while a path or
/// grid is calculated.
class HistoryStep : public Command
{
public:
    explicit HistoryStep(const Direction& direction)
        : Command(new CommandDescriptor(QObject::tr(direction.description), direction.name),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Edit"), direction.position,
                                           direction.name, QObject::tr(direction.title), new QIcon(direction.icon)))
        , m_Direction(direction)
    {
        m_ExecutionMode = Ordered;
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence(direction.shortcut));
        // Held down, the keys go on from step to step.
        getCommandGUIDescriptors().front()->getQAction()->setAutoRepeat(true);
        getCommandGUIDescriptors().front()->setGUIOpenFunction([this](QAction*, CommandGUIDescriptor*) { start(); });
        listen(this, direction.available, &HistoryStep::showAvailability);
        listen(this, direction.notAvailable, &HistoryStep::showAvailability);
        listen(this, zeb::events::CALCULATION_STARTED, &HistoryStep::showAvailability);
        listen(this, zeb::events::CALCULATION_ENDED, &HistoryStep::showAvailability);
        showAvailability(nullptr);
    }

    void execute() override
    {
        const auto end = qScopeGuard([this] { m_IsStepDue = false; });
        if (!m_Direction.isAvailable())
            return refuse(QObject::tr("There is no step to %1").arg(m_Direction.name));
        m_Direction.step();
    }

private:
    /// Repeats that come faster than the steps are done would go on after the key is released.
    void start()
    {
        if (m_Keys.isRepeat() && m_IsStepDue)
            return;
        m_IsStepDue = true;
        startByHand(getName());
    }

    /// A step would wait for the calculation, and then take back what that has done. Events come on several threads,
    /// and the last one has to see everything.
    void showAvailability(const Event*)
    {
        const std::lock_guard lock(m_Mutex);
        disableCommand(!m_Direction.isAvailable() || isCalculating());
    }

    std::mutex m_Mutex;
    Direction m_Direction;
    RepeatWatch m_Keys;
    std::atomic<bool> m_IsStepDue{false};
};

struct Undo : HistoryStep
{
    Undo()
        : HistoryStep({"undo", QT_TR_NOOP("Takes the last step back"), QT_TR_NOOP("Undo"), ":/image/undo.png", "Ctrl+Z",
                       0, &UndoRedoManager::undo, &UndoRedoManager::canUndo, zeb::events::UNDO_AVAILABLE,
                       zeb::events::UNDO_NOT_AVAILABLE})
    {
    }
};

struct Redo : HistoryStep
{
    Redo()
        : HistoryStep({"redo", QT_TR_NOOP("Does the last undone step again"), QT_TR_NOOP("Redo"), ":/image/redo.png",
                       "Ctrl+Shift+Z", 10, &UndoRedoManager::redo, &UndoRedoManager::canRedo,
                       zeb::events::REDO_AVAILABLE, zeb::events::REDO_NOT_AVAILABLE})
    {
    }
};

const bool m_UndoRegistered = HostFactory::registerCommand<Undo>();
const bool m_RedoRegistered = HostFactory::registerCommand<Redo>();

} // namespace

} // namespace zeb::commands
