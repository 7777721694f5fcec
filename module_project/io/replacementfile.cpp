#include "module_project/io/replacementfile.h"

#include <QFile>
#include <QFileInfo>
#include <QUuid>

#include <cstdio>

namespace zeb::project {

namespace {

/// Leaves room for the ending in file names of any length.
constexpr int LongestBeginning = 50;

/// A link stays, and what it leads to is replaced.
QString withoutLinks(const QString& file)
{
    const QString path = QFileInfo(file).canonicalFilePath();
    return path.isEmpty() ? file : path;
}

} // namespace

ReplacementFile::ReplacementFile(const QString& target)
    : m_Target(withoutLinks(target))
{
    const QFileInfo info(m_Target);
    const QString ending = QUuid::createUuid().toString(QUuid::Id128).left(8);
    m_Path = QString("%1/%2.%3").arg(info.path(), info.fileName().left(LongestBeginning), ending);
}

ReplacementFile::~ReplacementFile()
{
    if (!m_Path.isEmpty())
        QFile::remove(m_Path);
}

bool ReplacementFile::takePermissions() const
{
    return !QFileInfo::exists(m_Target) || QFile::setPermissions(m_Path, QFile::permissions(m_Target));
}

bool ReplacementFile::commit()
{
    // QFile does not rename over an existing file.
    if (std::rename(QFile::encodeName(m_Path).constData(), QFile::encodeName(m_Target).constData()) != 0)
        return false;
    m_Path.clear();
    return true;
}

} // namespace zeb::project
