#pragma once

#include <QStringList>

#include <mutex>

namespace zeb::project {

/// The files of the projects that were loaded or saved last, newest first, kept in the user's settings.
/// Any thread.
class RecentProjects
{
public:
    /// Leaves out files that are gone.
    RecentProjects();

    QStringList getFiles() const;
    void add(const QString& file);

private:
    mutable std::mutex m_Mutex;
    QStringList m_Files;
};

} // namespace zeb::project
