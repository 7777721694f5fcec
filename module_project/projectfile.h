#pragma once

#include <QString>

namespace zeb::project {

inline const QString ProjectSuffix = ".zebproject";
/// The suffix of copies on their way between programs, which never become the current project.
inline const QString TemporarySuffix = ".zebproject.tmp";
/// Where the file dialogs begin.
constexpr char DirectorySetting[] = "settings/projectdirectory";

inline QString withProjectSuffix(const QString& path)
{
    return path.endsWith(ProjectSuffix) ? path : path + ProjectSuffix;
}

} // namespace zeb::project
