#pragma once

#include <QString>

#include <functional>
#include <memory>

class QIODevice;

namespace zeb::io {

/// A new file beside the one that it is to replace, which stays as it is until the new one is complete.
class ReplacementFile
{
public:
    explicit ReplacementFile(const QString& target);
    /// Removes the new file, unless it took its place.
    ~ReplacementFile();
    ReplacementFile(const ReplacementFile&) = delete;
    ReplacementFile& operator=(const ReplacementFile&) = delete;

    /// Makes the new file, empty and with the permissions of the old one. False also when the old one is protected
    /// against writing or is no plain file.
    bool create();
    QString getPath() const { return m_Path; }
    /// In place of create(): also opens the new file, for as long as this object lives. Null when that fails.
    QIODevice* open();
    /// Puts the new file in place of the old one. One that open() gave is closed, and fails when anything did not reach
    /// the disk; any other must be closed and on the disk.
    bool commit();

private:
    class WatchedFile;

    QString m_Target;
    QString m_Path; ///< empty while there is no new file
    std::unique_ptr<WatchedFile> mp_File;
};

/// Has write() fill a new file, which then takes the target's place. False, and the target stays as it
/// was, when write() returns false or anything did not reach the disk.
bool replaceFile(const QString& target, const std::function<bool(QIODevice&)>& write);

} // namespace zeb::io
