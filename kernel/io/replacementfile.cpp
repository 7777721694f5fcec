#include "kernel/io/replacementfile.h"

#include <QFile>
#include <QFileInfo>
#include <QUuid>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>

namespace zeb::io {

namespace {

/// Leaves room for the ending in file names of any length.
constexpr int LongestBeginning = 50;

/// A link stays, and what it leads to is replaced, or made where there is none yet.
QString withoutLinks(const QString& file)
{
    constexpr int LongestChain = 40; // as for the system itself
    std::error_code none;
    std::filesystem::path path = QFile::encodeName(file).toStdString();
    for (int i = 0; i < LongestChain && std::filesystem::is_symlink(path, none); ++i)
        path = path.parent_path() / std::filesystem::read_symlink(path, none);
    return QFile::decodeName(path.c_str());
}

QString findPathBeside(const QString& file)
{
    const QFileInfo info(file);
    const QString ending = QUuid::createUuid().toString(QUuid::Id128).left(8);
    return QString("%1/%2.%3").arg(info.path(), info.fileName().left(LongestBeginning), ending);
}

/// As far as this user may and the file system can: colleagues keep their access to a shared project.
void takeOverAccess(int file, const struct stat& old)
{
    if (fchown(file, old.st_uid, old.st_gid) != 0)
        std::ignore = fchown(file, -1, old.st_gid);
    fchmod(file, old.st_mode & ACCESSPERMS);
}

/// Makes a new name last through a power cut, where the file system offers that.
void syncFolderOf(const QString& file)
{
    const int folder = open(QFile::encodeName(QFileInfo(file).path()).constData(), O_RDONLY | O_CLOEXEC);
    if (folder < 0)
        return;
    fsync(folder);
    close(folder);
}

} // namespace

/// Remembers a failed write, which QFile forgets with the next one that succeeds.
class ReplacementFile::WatchedFile : public QFile
{
public:
    using QFile::QFile;

    bool isComplete() const { return !m_HasFailed; }

    void close() override
    {
        if (isOpen() && (!flush() || fsync(handle()) != 0))
            m_HasFailed = true;
        QFile::close();
    }

protected:
    qint64 writeData(const char* data, qint64 size) override
    {
        const qint64 written = QFile::writeData(data, size);
        m_HasFailed |= written != size;
        return written;
    }

private:
    bool m_HasFailed = false;
};

ReplacementFile::ReplacementFile(const QString& target)
    : m_Target(withoutLinks(target))
{
}

ReplacementFile::~ReplacementFile()
{
    if (!m_Path.isEmpty())
        QFile::remove(m_Path);
}

bool ReplacementFile::create()
{
    const QByteArray target = QFile::encodeName(m_Target);
    struct stat old;
    const bool replaces = stat(target.constData(), &old) == 0;
    if (!replaces && errno != ENOENT)
        return false;
    // Renaming asks for the rights to the folder only.
    if (replaces && (!S_ISREG(old.st_mode) || faccessat(AT_FDCWD, target.constData(), W_OK, AT_EACCESS) != 0))
        return false;

    const QString path = findPathBeside(m_Target);
    const int file = ::open(QFile::encodeName(path).constData(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC,
                            replaces ? S_IRUSR | S_IWUSR : DEFFILEMODE);
    if (file < 0)
        return false;
    m_Path = path;
    if (replaces)
        takeOverAccess(file, old);
    return close(file) == 0;
}

QIODevice* ReplacementFile::open()
{
    if (!create())
        return nullptr;
    mp_File = std::make_unique<WatchedFile>(m_Path);
    return mp_File->open(QIODevice::WriteOnly) ? mp_File.get() : nullptr;
}

bool ReplacementFile::commit()
{
    if (mp_File) {
        // Writers such as that of PDFs close the device themselves.
        mp_File->close();
        if (!mp_File->isComplete())
            return false;
    }
    // QFile does not rename over an existing file.
    if (std::rename(QFile::encodeName(m_Path).constData(), QFile::encodeName(m_Target).constData()) != 0)
        return false;
    m_Path.clear();
    syncFolderOf(m_Target);
    return true;
}

bool replaceFile(const QString& target, const std::function<bool(QIODevice&)>& write)
{
    ReplacementFile replacement(target);
    QIODevice* const file = replacement.open();
    return file && write(*file) && replacement.commit();
}

} // namespace zeb::io
