#include "kernel/main/command/undoredomanager.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/fire.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include <mutex>
#include <utility>
#include <vector>

namespace zeb::main {

namespace {

using Mementos = std::vector<std::unique_ptr<Memento>>;

/// No memento is used or deleted while the mutex is held: both may call back.
struct History
{
    std::mutex mutex;
    Mementos undo;
    Mementos redo;
    /// Grows with every clear(): a step in progress must not bring back what was cleared meanwhile.
    unsigned int clearings = 0;

    /// What the events told last.
    bool undoWasAvailable = false;
    bool redoWasAvailable = false;
};

/// Never destroyed: its mementos belong to modules that are gone by then.
History& history()
{
    static History& instance = *new History;
    return instance;
}

/// Where the next undo step of this thread goes, if not to the history.
thread_local std::unique_ptr<Memento>* withheld = nullptr;

bool isAvailable(const Mementos& mementos)
{
    const std::lock_guard lock(history().mutex);
    return !mementos.empty();
}

void tellAvailability()
{
    const auto tellChange = [](const Mementos& mementos, bool& wasAvailable, unsigned long available,
                               unsigned long notAvailable) {
        {
            const std::lock_guard lock(history().mutex);
            if (wasAvailable != mementos.empty())
                return;
            wasAvailable = !wasAvailable;
        }
        fire(isAvailable(mementos) ? available : notAvailable);
    };
    tellChange(history().undo, history().undoWasAvailable, zeb::events::UNDO_AVAILABLE,
               zeb::events::UNDO_NOT_AVAILABLE);
    tellChange(history().redo, history().redoWasAvailable, zeb::events::REDO_AVAILABLE,
               zeb::events::REDO_NOT_AVAILABLE);
}

/// Restores the newest state of one list, and keeps the present one in the other.
void step(Mementos& from, Mementos& to)
{
    std::unique_ptr<Memento> memento;
    unsigned int clearings = 0;
    {
        const std::lock_guard lock(history().mutex);
        if (from.empty())
            return;
        memento = std::move(from.back());
        from.pop_back();
        clearings = history().clearings;
    }

    std::unique_ptr<Memento> present(memento->clone());
    bool isCleared = false;
    {
        const std::lock_guard lock(history().mutex);
        isCleared = clearings != history().clearings;
        if (present && !isCleared)
            to.push_back(std::move(present));
    }
    const auto tell = qScopeGuard(&tellAvailability);
    if (isCleared)
        return;
    memento->setState();
    fire(zeb::events::UNDO_OR_REDO_DONE);
}

} // namespace

UndoRedoManager* UndoRedoManager::getInstance()
{
    static UndoRedoManager instance;
    return &instance;
}

void UndoRedoManager::addMemento(Memento* memento)
{
    if (auto* const place = std::exchange(withheld, nullptr))
        return place->reset(memento);
    Mementos dropped;
    {
        const std::lock_guard lock(history().mutex);
        history().undo.emplace_back(memento);
        dropped.swap(history().redo);
    }
    dropped.clear();
    tellAvailability();
}

std::unique_ptr<Memento> UndoRedoManager::withholdMemento(const std::function<void()>& work)
{
    std::unique_ptr<Memento> memento;
    const QScopedValueRollback<std::unique_ptr<Memento>*> scope(withheld, &memento);
    work();
    return memento;
}

void UndoRedoManager::clear()
{
    Mementos undo;
    Mementos redo;
    {
        const std::lock_guard lock(history().mutex);
        undo.swap(history().undo);
        redo.swap(history().redo);
        ++history().clearings;
    }
    undo.clear();
    redo.clear();
    tellAvailability();
}

void UndoRedoManager::undo()
{
    step(history().undo, history().redo);
}

void UndoRedoManager::redo()
{
    step(history().redo, history().undo);
}

bool UndoRedoManager::canUndo()
{
    return isAvailable(history().undo);
}

bool UndoRedoManager::canRedo()
{
    return isAvailable(history().redo);
}

} // namespace zeb::main
