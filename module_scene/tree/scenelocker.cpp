/*
 * Takes the scene locks named by a bit set, with LOCK_SCENE first, and releases them in reverse,
 * so that in a combination the transform and structure locks change only while the scene is held.
 */
#include "module_scene/tree/scenelocker.h"

namespace zeb::scene {

SceneLocker::SceneLocker(Scene* scene, LOCKTYPE type)
    : m_Scene(scene)
    , m_Type(type)
{
    lock();
}

SceneLocker::~SceneLocker()
{
    // After a lone unlock() the count is 0, so nothing is released twice.
    if (m_LockCount == 1)
        unlock();
}

void SceneLocker::lock()
{
    ++m_LockCount;
    if (m_Type & LOCK_SCENE)
        m_Scene->lock();
    if (m_Type & LOCK_TRANSFORM)
        m_Scene->transformLock();
    if (m_Type & LOCK_STRUCTURE)
        m_Scene->structureLock();
}

void SceneLocker::unlock()
{
    --m_LockCount;
    if (m_Type & LOCK_STRUCTURE)
        m_Scene->structureUnlock();
    if (m_Type & LOCK_TRANSFORM)
        m_Scene->transformUnlock();
    if (m_Type & LOCK_SCENE)
        m_Scene->unlock();
}

} // namespace zeb::scene
