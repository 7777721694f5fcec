#pragma once

#include <QString>

#include <functional>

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
    /// Puts the new file, which must be closed and on the disk, in place of the old one.
    bool commit();

private:
    QString m_Target;
    QString m_Path; ///< empty while there is no new file
};

/// Has write() fill a new file, which then takes the target's place. False, and the target stays as it
/// was, when write() returns false or anything did not reach the disk.
bool replaceFile(const QString& target, const std::function<bool(QIODevice&)>& write);

} // namespace zeb::io
