#include "module_indentation/remote/projectcheck.h"

#include "kernel/io/tarheader.h"
#include "kernel/io/zgzfile.h"

#include <QStringList>

using zeb::io::TarExtension;
using zeb::io::TarHeader;

namespace zeb::indentation {

namespace {

constexpr qint64 LongestExtension = 64 * 1024;

bool belongsToScene(const QString& entry)
{
    static const QStringList names = {"scenetree.xml", "infos.xml", "projectsettings.bin"};
    return names.contains(entry) || entry.startsWith("models/");
}

/// As the archive itself will take it from the blocks.
bool readExtension(QIODevice& archive, const TarHeader& header, TarExtension& extension)
{
    const QByteArray content = header.size <= LongestExtension ? archive.read(header.size) : QByteArray();
    if (content.size() != header.size)
        return false;
    if (header.type == TarHeader::LongName)
        extension.name = QString::fromUtf8(content.constData());
    else
        extension.read(content);
    return true;
}

} // namespace

bool isSceneOnly(const QString& projectFile)
{
    zeb::io::ZGZFile archive(projectFile);
    if (!archive.open(QIODevice::ReadOnly))
        return false;
    TarExtension extension;
    for (qint64 next = 0; archive.seek(next);) {
        const QByteArray block = archive.read(TarHeader::BlockSize);
        if (block == QByteArray(TarHeader::BlockSize, '\0'))
            return next > 0;
        std::optional<TarHeader> header = TarHeader::read(block);
        if (!header)
            return false;
        const bool describesNext = header->type == TarHeader::Extension || header->type == TarHeader::LongName;
        if (describesNext) {
            if (!readExtension(archive, *header, extension))
                return false;
        } else {
            extension.applyTo(*header);
            extension = {};
            if (!header->isFile() || !belongsToScene(header->name))
                return false;
        }
        if (header->size < 0)
            return false;
        next += TarHeader::BlockSize + TarHeader::roundedUp(header->size);
    }
    return false;
}

} // namespace zeb::indentation
