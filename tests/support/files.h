#pragma once

#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace zeb::test {

constexpr int Patience = 240000;

/// Empty when there is no such file.
inline QByteArray readFile(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

inline void writeFile(const QString& path, const QByteArray& content)
{
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size()) << qPrintable(path);
}

/// Where temporary files go while it lives.
class TemporaryFolder
{
public:
    TemporaryFolder() { qputenv("TMPDIR", QFile::encodeName(m_Folder.path())); }
    ~TemporaryFolder() { m_Former.isNull() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", m_Former); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    bool isEmpty() const { return QDir(m_Folder.path()).isEmpty(); }

private:
    const QByteArray m_Former = qgetenv("TMPDIR");
    const QTemporaryDir m_Folder;
};

/// What the pattern's group has caught, match by match.
inline QStringList findAll(const QString& text, const QString& pattern)
{
    QStringList found;
    for (auto matches = QRegularExpression(pattern).globalMatch(text); matches.hasNext();)
        found << matches.next().captured(1);
    return found;
}

/// What a program of the system writes; it must succeed.
inline QByteArray runTool(const QString& program, const QStringList& arguments)
{
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished(Patience) && process.exitCode() == 0)
        << qPrintable(program) << ": " << process.readAllStandardError().toStdString();
    return process.readAllStandardOutput();
}

} // namespace zeb::test
