/*
 * Maps type names to functions that create scene elements. A Register object enters its type in
 * the single factory when it is constructed and takes it out when destroyed; createElement() then
 * looks the name up and calls the function.
 */
#include "module_scene/tree/sceneelementfactory.h"

#include "kernel/log/logger.h"

namespace zeb::scene {

SceneElementFactory* SceneElementFactory::mp_This = nullptr;

SceneElementFactory::Register::Register(const QString& type, CreateFunction create)
    : m_Type(type)
{
    getInstance()->registerElement(type, create);
}

SceneElementFactory::Register::~Register()
{
    getInstance()->unregisterElement(m_Type);
}

SceneElementFactory* SceneElementFactory::getInstance()
{
    // Libraries are loaded on one thread.
    if (!mp_This)
        mp_This = new SceneElementFactory;
    return mp_This;
}

SceneElementFactory::~SceneElementFactory()
{
    // Lets the next getInstance() make a new, empty factory instead of returning a dangling
    // pointer.
    mp_This = nullptr;
}

bool SceneElementFactory::registerElement(QString type, CreateFunction create)
{
    // emplace() leaves an existing entry alone, so the first registration of a name wins.
    const bool isNew = m_Types.emplace(type, create).second;
    if (!isNew)
        zeb::log::Logger::log(0, "'%s' is already registered as an SceneElementName", type.toUtf8().constData());
    return isNew;
}

bool SceneElementFactory::unregisterElement(QString type)
{
    return m_Types.erase(type) > 0;
}

bool SceneElementFactory::isRegistered(const QString& type)
{
    return m_Types.count(type) > 0;
}

SceneElement* SceneElementFactory::createElement(const QString& type)
{
    const auto found = m_Types.find(type);
    // An unknown type gives null, which callers have to check.
    return found == m_Types.end() ? nullptr : found->second();
}

} // namespace zeb::scene
