/*
 * Holds the list in memory and mirrors it to numbered keys in the user's settings, which the
 * constructor reads back.
 */
#include "module_project/recentprojects.h"

#include "kernel/main/overseer.h"
#include "kernel/main/usersettings.h"

#include <QFileInfo>

namespace zeb::project {

namespace {

constexpr int HighestCount = 8;

QString keyOf(int index)
{
    return QString("lastProject/%1").arg(index);
}

} // namespace

RecentProjects::RecentProjects()
{
    // The first empty key ends the list; an unreadable file is only skipped.
    for (int i = 0;; ++i) {
        const QString file = zebSettings()->value(keyOf(i)).toString();
        if (file.isEmpty())
            break;
        if (QFileInfo(file).isReadable())
            m_Files << file;
    }
    m_Files.removeDuplicates();
}

QStringList RecentProjects::getFiles() const
{
    const std::lock_guard lock(m_Mutex);
    return m_Files;
}

void RecentProjects::add(const QString& file)
{
    const std::lock_guard lock(m_Mutex);
    // Moves a known file to the front instead of listing it twice: adding b to a, b, c gives b, a,
    // c.
    m_Files.removeAll(file);
    m_Files.prepend(file);
    m_Files = m_Files.mid(0, HighestCount);
    for (int i = 0; i < m_Files.size(); ++i)
        zeb::main::usersettings::remember(keyOf(i), m_Files[i]);
    // The program may end before this thread does.
    zebSettings()->sync();
}

} // namespace zeb::project
