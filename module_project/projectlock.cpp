/*
 * Gives all instances the same mutex, one for the whole process.
 */
#include "module_project/projectlock.h"

namespace zeb::project {

namespace {

zeb::scene::SceneMutex g_Mutex;

} // namespace

ProjectLock::ProjectLock()
    : m_Guard(g_Mutex)
{
}

} // namespace zeb::project
