#pragma once

#include <QString>

namespace zeb::project {

/// A new file beside the one that it is to replace, which stays as it is until the new one is complete.
class ReplacementFile
{
public:
    explicit ReplacementFile(const QString& target);
    /// Removes the new file, unless it took its place.
    ~ReplacementFile();
    ReplacementFile(const ReplacementFile&) = delete;
    ReplacementFile& operator=(const ReplacementFile&) = delete;

    /// Where to write; there is no file yet.
    QString getPath() const { return m_Path; }
    /// Gives the new file the permissions of the old one. To be called before anything is in it.
    bool takePermissions() const;
    /// Puts the new file, which must be closed, in place of the old one.
    bool commit();

private:
    QString m_Target;
    QString m_Path;
};

} // namespace zeb::project
