/*
 * Keeps the list of savepoints and the registered types behind one mutex, and tells the rest of
 * the program about changes by events. Methods change or copy this shared state under the lock and
 * fire or log after releasing it, so that a listener may call back into the handler. Creating a
 * savepoint for another module goes through the text of a command and a nested event loop that
 * waits for its end. Project events are answered with commands that get the archive, while an
 * opened or new project empties the list.
 */
#include "module_history/historyhandler.h"

#include "kernel/log/logger.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/eventanswer.h"
#include "kernel/main/running/simplecommandinterpreter.h"
#include "module_history/commands/createsavepoint.h"
#include "module_history/commands/load.h"
#include "module_history/commands/save.h"
#include "module_history/historyevents.h"

#include <QApplication>
#include <QEventLoop>

#include <algorithm>

using zeb::events::EventHandler;
using zeb::log::Logger;
using namespace zeb::main;

namespace zeb::history {

namespace {

const unsigned long PROJECT_SAVING = EventHandler::addEvent("Project", "PROJECT_SAVING");
const unsigned long PROJECT_OPENED = EventHandler::addEvent("Project", "PROJECT_OPENED");
const unsigned long PROJECT_LOADING = EventHandler::addEvent("Project", "PROJECT_LOADING");
const unsigned long PROJECT_NEW = EventHandler::addEvent("Project", "PROJECT_NEW");

// For PROJECT_SAVING and PROJECT_LOADING, whose data is the archive; the cast itself checks
// nothing.
zeb::io::ZTarFile* getArchive(const Event* event)
{
    return static_cast<zeb::io::ZTarFile*>(event->getData());
}

} // namespace

/// Ends an event loop with the command. The end is posted, so that one that comes before the loop
/// runs is not missed.
class HistoryHandler::CreateSavepointCommandObserver : public zeb::util::ZObserver
{
public:
    explicit CreateSavepointCommandObserver(QEventLoop* loop)
        : mp_Loop(loop)
    {
    }

    // Need not run on the loop's thread, hence the queued call, which makes that thread quit its
    // own loop. It detaches first, because observer and loop live on the stack of
    // executeCreateSavepoint.
    void update(void*, void* observed) override
    {
        static_cast<Future*>(observed)->detachObserver(this);
        QMetaObject::invokeMethod(mp_Loop, "quit", Qt::QueuedConnection);
    }

private:
    QEventLoop* mp_Loop;
};

HistoryHandler::Type::Type(const QString& typeName, CollectFunction* function, const QString& name, const QIcon& icon)
    : m_TypeName(typeName)
    , mp_Function(function)
    , m_Name(name.isEmpty() ? typeName : name)
    , m_Icon(icon)
{
}

QIcon HistoryHandler::Type::getIcon() const
{
    return m_Icon.isNull() ? QApplication::windowIcon() : m_Icon;
}

HistoryHandler* HistoryHandler::mp_This = nullptr;

HistoryHandler* HistoryHandler::getInstance()
{
    static std::once_flag created;
    std::call_once(created, [] { mp_This = new HistoryHandler; });
    return mp_This;
}

HistoryHandler::HistoryHandler()
{
    // Without the group, savepoints still work in memory, but they are neither written with a
    // project nor cleared when another one is opened.
    if (!EventManager::isEventTypeRegistered(PROJECT_SAVING)) {
        Logger::log(2000, "module_project could not be found.");
        return;
    }
    listen(this, PROJECT_SAVING, &HistoryHandler::projectSave);
    listen(this, PROJECT_OPENED, &HistoryHandler::projectOpened);
    listen(this, PROJECT_LOADING, &HistoryHandler::projectLoading);
    listen(this, PROJECT_NEW, &HistoryHandler::projectNew);
}

HistoryHandler::~HistoryHandler()
{
    // Comes first, so that no project event reaches a handler that is being taken down.
    EventManager::unregisterAllEventFunctionsOf(this);
    clearSavepoints();
    mp_This = nullptr;
}

void HistoryHandler::registerType(const QString& typeName, CollectFunction* function, const QString& name,
                                  const QIcon& icon)
{
    // Owns the function from here on. Since emplace leaves an existing entry alone, a second
    // registration ends with this method, together with its function.
    const auto type = std::make_shared<const Type>(typeName, function, name, icon);
    std::unique_lock lock(m_Mutex);
    const bool isNew = m_RegisteredTypes.emplace(typeName, type).second;
    lock.unlock();
    if (!isNew)
        Logger::log(0, "Type %s is already registered!", qPrintable(typeName));
}

void HistoryHandler::unregisterType(const QString& typeName)
{
    // Copies from getRegisteredTypes share the Type objects, so whoever took a copy earlier may
    // still call the function after this.
    std::lock_guard lock(m_Mutex);
    m_RegisteredTypes.erase(typeName);
}

HistoryHandler::Types HistoryHandler::getRegisteredTypes() const
{
    std::lock_guard lock(m_Mutex);
    return m_RegisteredTypes;
}

void HistoryHandler::joinTypes(const QString& one, const QString& other)
{
    std::lock_guard lock(m_Mutex);
    // Entered both ways, so either finds the other. A type has one partner; joining it again
    // replaces that.
    m_JoinedTypes[one] = other;
    m_JoinedTypes[other] = one;
}

QStringList HistoryHandler::completeTypes(QStringList typeNames) const
{
    std::lock_guard lock(m_Mutex);
    // Runs over a copy, because the list grows inside the loop. With x and y joined and
    // registered, [x] becomes [x, y], and [x, y] stays as it is; partners added here are not
    // looked up in turn.
    for (const QString& typeName : QStringList(typeNames)) {
        const auto joined = m_JoinedTypes.find(typeName);
        if (joined != m_JoinedTypes.end() && m_RegisteredTypes.count(joined->second) &&
            !typeNames.contains(joined->second))
            typeNames << joined->second;
    }
    return typeNames;
}

std::deque<SavepointPtr> HistoryHandler::getSavepoints() const
{
    std::lock_guard lock(m_Mutex);
    return m_Savepoints;
}

SavepointPtr HistoryHandler::getSavepoint(const QString& name) const
{
    for (const SavepointPtr& savepoint : getSavepoints())
        if (savepoint->getName() == name)
            return savepoint;
    return nullptr;
}

QString HistoryHandler::findFreeName(const QString& wanted) const
{
    QString name = wanted;
    // If "A" and "A 2" exist, the result is "A 3". The arg with two texts fills both places in one
    // pass, so a "%2" inside the wanted name stays untouched.
    for (int number = 2; getSavepoint(name); ++number)
        name = QString("%1 %2").arg(wanted, QString::number(number));
    return name;
}

void HistoryHandler::addSavepoint(const SavepointPtr& savepoint)
{
    if (savepoint->getCount() == 0) {
        Logger::log(4000, "Savepoint does not contain any data - ignoring.");
        return;
    }
    {
        std::lock_guard lock(m_Mutex);
        m_Savepoints.push_back(savepoint);
    }
    fire(zeb::events::SAVEPOINT_NEW, savepoint.get());
}

void HistoryHandler::removeSavepoint(const SavepointPtr& savepoint)
{
    // The argument may refer to a handle that goes away with the list entry; this copy keeps the
    // savepoint alive until the listeners have seen it.
    const SavepointPtr kept = savepoint;
    {
        std::lock_guard lock(m_Mutex);
        const auto found = std::find(m_Savepoints.begin(), m_Savepoints.end(), kept);
        if (found == m_Savepoints.end())
            return;
        m_Savepoints.erase(found);
    }
    fire(zeb::events::SAVEPOINT_REMOVE, kept.get());
}

bool HistoryHandler::deleteSavepoint(const QString& name)
{
    const SavepointPtr savepoint = getSavepoint(name);
    if (!savepoint)
        return false;
    removeSavepoint(savepoint);
    return true;
}

/// A command that restores or stores a savepoint at this moment holds a handle to it.
void HistoryHandler::clearSavepoints()
{
    std::deque<SavepointPtr> removed;
    {
        std::lock_guard lock(m_Mutex);
        // Listeners already find the list empty, while the local handles keep the savepoints valid
        // during the events.
        removed.swap(m_Savepoints);
    }
    for (const SavepointPtr& savepoint : removed)
        fire(zeb::events::SAVEPOINT_REMOVE, savepoint.get());
}

void HistoryHandler::renameSavepoint(Savepoint& savepoint, const QString& name)
{
    savepoint.setName(name);
    fire(zeb::events::SAVEPOINT_RENAMED, &savepoint);
}

void HistoryHandler::executeCreateSavepoint(const QString& name, const QStringList& typeNames,
                                            zeb::util::ZObserver* observer)
{
    // A macro needs the very name, since it may also restore this savepoint.
    const QString newName = findFreeName(name.isEmpty() ? Savepoint::makeName() : name);
    // The name is quoted so that commas, brackets or quotes in it remain part of one argument.
    const QString text =
        zeb::commands::history::CreateSavepoint::getCommandString(zeb::util::quoteArgument(newName), typeNames);
    bool known = false;
    bool refused = false;
    const std::unique_ptr<Command> command(SimpleCommandInterpreter().interpretCommand(text, known, refused));
    if (!command || !known || refused) {
        Logger::log(1000, "Could not interpret command %s", qPrintable(text));
        return;
    }

    QEventLoop loop;
    CreateSavepointCommandObserver ending(&loop);
    Future* const future = command->getFuture();
    future->setWait(true, 16);
    // Attached before the command starts, or a quick end would go unnoticed and the loop would not
    // stop.
    future->attachObserver(&ending);
    if (observer)
        future->attachObserver(observer);
    Overseer::getCommandProcessor()->processCommand(command.get(), Command::Own, true);
    loop.exec();
    // The end of the program ends the loop early. Nobody is left to restore the savepoint, or to stop the calculation
    // that it awaits.
    if (future->getState() == 0) {
        // Abort comes before stopping the calculation; otherwise the command could get its turn
        // and write the savepoint after all.
        command->abort();
        CalculationBarrier(CalculationBarrier::Stop);
    }
    // Loop, observer and command belong to this call, so it must not return while the command
    // still runs.
    future->wait();
}

void HistoryHandler::projectSave(const Event* event)
{
    answerEvent(event, new zeb::commands::history::Save(getArchive(event), this));
}

void HistoryHandler::projectLoading(const Event* event)
{
    answerEvent(event, new zeb::commands::history::Load(getArchive(event)));
}

void HistoryHandler::projectOpened(const Event*)
{
    clearSavepoints();
}

void HistoryHandler::projectNew(const Event*)
{
    clearSavepoints();
}

} // namespace zeb::history
