/*
 * Keeps one absolute path behind a guard for the whole process, which saving code can compare with
 * its target.
 */
#include "module_project/partlyloadedfile.h"

#include "kernel/util/guarded.h"

#include <QFile>
#include <QFileInfo>

#include <filesystem>

namespace zeb::project {

namespace {

zeb::util::Guarded<QString> g_File;

std::filesystem::path toPath(const QString& file)
{
    return QFile::encodeName(file).toStdString();
}

} // namespace

QString getPartlyLoadedFile()
{
    return g_File.get();
}

void setPartlyLoadedFile(const QString& path)
{
    // An empty path is stored as it is and stands for no file.
    g_File.exchange(path.isEmpty() ? path : QFileInfo(path).absoluteFilePath());
}

bool isPartlyLoadedFile(const QString& path)
{
    std::error_code isMissing;
    // With an error code this overload does not throw: a path that does not exist, the empty one
    // included, gives false.
    return std::filesystem::equivalent(toPath(g_File.get()), toPath(path), isMissing);
}

QString explainPartlyLoadedFile()
{
    return QObject::tr("Only a part of %1 was loaded, and saving over it would lose the rest. Save to another file, or "
                       "begin a new project first.")
        .arg(g_File.get());
}

} // namespace zeb::project
