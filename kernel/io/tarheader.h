#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

namespace zeb::io {

/// What the header blocks of a tar archive tell of an entry.
struct TarHeader
{
    static constexpr int BlockSize = 512;

    enum Type : char { File = '0', OldFile = '\0', Extension = 'x', LongName = 'L' };

    /// All blocks that stand before the content: a long or international name and a huge size have their own.
    static QByteArray written(const QString& name, qint64 size);
    /// Nothing when the block is damaged.
    static std::optional<TarHeader> read(const QByteArray& block);
    static qint64 roundedUp(qint64 size);

    bool isFile() const;
    /// Links, devices and folders have none, whatever size they tell.
    bool hasContent() const;

    QString name;
    qint64 size = 0;
    char type = File;
};

/// What an extension tells of the entry that follows it.
struct TarExtension
{
    void read(const QByteArray& records);
    void applyTo(TarHeader& header) const;

    std::optional<QString> name;
    std::optional<qint64> size;
};

} // namespace zeb::io
