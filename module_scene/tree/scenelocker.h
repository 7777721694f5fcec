#pragma once

#include "module_scene/tree/scene.h"

#include <atomic>

namespace zeb::scene {

/// Holds locks of the scene for a scope.
class SceneLocker
{
public:
    /// A bit set. The transform and structure locks block no thread: they announce that the scene must
    /// not be moved or restructured.
    enum LOCKTYPE : unsigned { LOCK_SCENE = 1, LOCK_TRANSFORM = 2, LOCK_STRUCTURE = 4, LOCK_ALL = 7 };
    friend constexpr LOCKTYPE operator|(LOCKTYPE a, LOCKTYPE b) { return LOCKTYPE(unsigned(a) | unsigned(b)); }

    SceneLocker(Scene* scene, LOCKTYPE type);
    /// Releases only when lock() and unlock() were called in pairs since the construction.
    ~SceneLocker();
    SceneLocker(const SceneLocker&) = delete;
    SceneLocker& operator=(const SceneLocker&) = delete;

    void lock();
    void unlock();

private:
    zeb::util::ZPointer<Scene> m_Scene;
    LOCKTYPE m_Type;
    std::atomic<int> m_LockCount{0};
};

} // namespace zeb::scene
