/*
 * Keeps the registered algorithms, one lasting instance of each that was chosen, and a pointer to
 * the current one. getChoosenHandler() compares the project's setting with the one last seen and
 * goes through chooseHandler() and switchTo() when they differ. copyChoosenHandler() instead
 * creates an object that belongs to the caller and does not become the current one.
 */
#include "module_collision/detection/collisiontypes.h"

#include "kernel/log/warn.h"
#include "module_collision/collisionsettings.h"

using zeb::log::Logger;
using zeb::log::warn;

namespace zeb::collision {

namespace {

bool initialize(CollisionHandler& handler)
{
    bool success = false;
    handler.init(&success);
    return success;
}

} // namespace

CollisionTypes* CollisionTypes::getInstance()
{
    // Created at the first call, so static initialisers can register algorithms in whatever order
    // they run.
    static auto* const instance = new CollisionTypes;
    return instance;
}

bool CollisionTypes::registerCollisionHandler(const QString& name, CreateFunction create)
{
    const std::lock_guard lock(m_Mutex);
    return m_Registered.emplace(name, std::move(create)).second;
}

QStringList CollisionTypes::getRegisteredHandlers() const
{
    const std::lock_guard lock(m_Mutex);
    QStringList names;
    for (const auto& entry : m_Registered)
        names << entry.first;
    return names;
}

bool CollisionTypes::registerAdditionalTypesForCollision(const QString& typeName)
{
    m_AdditionalTypes.with([&](std::set<QString>& types) { types.insert(typeName); });
    return true;
}

bool CollisionTypes::chooseHandler(const QString& name)
{
    const std::lock_guard lock(m_Mutex);
    if (m_Registered.empty())
        return false;
    QString known = name;
    if (!m_Registered.count(name)) {
        known = findFallback();
        warn("Unknown collision handler, falling back to default: " + QString(DefaultHandlerName));
        if (known != DefaultHandlerName)
            warn("Unknown collision handler, falling back to first available!");
        // Makes the project name an algorithm that exists, so the next choice needs no fallback.
        settings::HandlerName.write(known);
    }
    std::unique_ptr<CollisionHandler>& instance = m_Instances[known];
    if (!instance)
        instance = m_Registered.at(known)();
    // Read after the possible write above; otherwise getChoosenHandler() would take the fallback
    // for a new change. It is noted even if the switch fails, so a former algorithm stays in use
    // without a new attempt at each call.
    m_SeenSetting = settings::HandlerName.read();
    return switchTo(instance.get());
}

CollisionHandler* CollisionTypes::getChoosenHandler()
{
    const std::lock_guard lock(m_Mutex);
    const QString setting = settings::HandlerName.read();
    if (!mp_Current || setting != m_SeenSetting)
        chooseHandler(setting);
    if (!mp_Current)
        Logger::log(0, "No valid collision handler found!");
    return mp_Current;
}

std::unique_ptr<CollisionHandler> CollisionTypes::copyChoosenHandler(bool takeOver)
{
    const std::lock_guard lock(m_Mutex);
    if (m_Registered.empty())
        return nullptr;
    QString name = settings::HandlerName.read();
    if (!m_Registered.count(name)) {
        name = findFallback();
        warn("unknown collision handler, falling back to default: " + QString(DefaultHandlerName));
        if (name != DefaultHandlerName)
            warn("unknown collision handler, falling back to first available");
    }
    std::unique_ptr<CollisionHandler> copy = m_Registered.at(name)();
    if (takeOver)
        copy->takeOver(getChoosenHandler());
    return copy;
}

// Needs a registry that is not empty, which both callers check first. The map is sorted, so the
// last resort is the first name in that order.
QString CollisionTypes::findFallback() const
{
    return m_Registered.count(DefaultHandlerName) ? DefaultHandlerName : m_Registered.begin()->first;
}

bool CollisionTypes::switchTo(CollisionHandler* next)
{
    // Set before init() runs, since that may ask the registry for the current algorithm.
    CollisionHandler* const previous = std::exchange(mp_Current, next);
    // Choosing the current algorithm again must not restart it. This occurs when a caller stores
    // the name after chooseHandler(), which getChoosenHandler() then sees as a change.
    if (next == previous)
        return true;
    if (previous)
        previous->deInit();
    if (initialize(*next))
        return true;

    warn("Initialisation of new collision handler failed - Switching back!");
    // The former algorithm was shut down above, so it has to be initialised again. It stays
    // current even if that fails; without a former one the pointer is null again.
    next->deInit();
    mp_Current = previous;
    if (previous && !initialize(*previous))
        Logger::log(0, "Could not reinitialise old handler!");
    return false;
}

} // namespace zeb::collision
