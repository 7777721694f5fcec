/*
 * Gives each pair of group and name a number, and keeps separately which groups are announced. One
 * mutex guards the tables, so calls may come from several threads. isAnnounced goes from the
 * number to its group and looks that up among the announced ones.
 */
#include "kernel/events/eventhandler.h"

#include <map>
#include <mutex>
#include <set>
#include <vector>

namespace zeb::events {

namespace {

struct Names
{
    std::mutex mutex;
    std::map<std::pair<QString, QString>, unsigned long> ids;
    std::vector<QString> groupOf; // by id - 1
    std::set<QString> announced;
};

/// Never destroyed: modules withdraw their groups late.
Names& names()
{
    static Names& instance = *new Names;
    return instance;
}

} // namespace

EventHandler* EventHandler::getInstance()
{
    static EventHandler instance;
    return &instance;
}

unsigned long EventHandler::addEvent(const QString& group, const QString& name)
{
    const std::lock_guard lock(names().mutex);
    // The first pair gets 1, the next new one 2; a known pair keeps its number.
    const auto [entry, isNew] = names().ids.try_emplace({group, name}, names().groupOf.size() + 1);
    if (isNew)
        names().groupOf.push_back(group);
    return entry->second;
}

void EventHandler::registerEventTypes(const QString& group)
{
    const std::lock_guard lock(names().mutex);
    names().announced.insert(group);
}

void EventHandler::unregisterEventTypes(const QString& group)
{
    const std::lock_guard lock(names().mutex);
    names().announced.erase(group);
}

bool EventHandler::isAnnounced(unsigned long id)
{
    const std::lock_guard lock(names().mutex);
    // 0 and numbers not given out yield false before groupOf is read.
    return id > 0 && id <= names().groupOf.size() && names().announced.count(names().groupOf[id - 1]) > 0;
}

} // namespace zeb::events
