#pragma once

#include "tests/support/files.h"

#include <QCoreApplication>

namespace zeb::test {

constexpr int Killed = -1;

/// The built program runs scripts in a folder of its own. Paths are not followed by reports.
class BuiltProgram : public testing::Test
{
protected:
    BuiltProgram() { writeFile(path("settings.ini"), "[settings]\nautomatedcollisionreports=false\n"); }

    QString path(const QString& name) const { return m_Folder.filePath(name); }

    /// Runs in the folder. The shell may set limits first.
    void start(QProcess& program, const QStringList& script, const QString& limits = "true")
    {
        const QString name = QString("script%1").arg(++m_Scripts);
        writeFile(path(name), script.join('\n').toUtf8());
        program.setProcessChannelMode(QProcess::MergedChannels);
        program.setWorkingDirectory(m_Folder.path());
        program.start("sh", QStringList{"-c", limits + " && exec \"$@\"", "sh",
                                        QCoreApplication::applicationDirPath() + "/../bin/tamsor", "--settings",
                                        path("settings.ini"), "--batch", "--script", name} +
                                m_Files);
    }

    /// The exit status, or Killed.
    int finish(QProcess& program)
    {
        EXPECT_TRUE(program.waitForFinished(Patience));
        m_Output = program.readAll().toStdString();
        return program.exitStatus() == QProcess::NormalExit ? program.exitCode() : Killed;
    }

    int run(const QStringList& script, const QString& limits = "true")
    {
        QProcess program;
        start(program, script, limits);
        return finish(program);
    }

    /// As another program reads it.
    std::string getEntry(const QString& project, const QString& name) const
    {
        QProcess tar;
        tar.start("tar", {"--wildcards", "-xzOf", path(project), name});
        tar.waitForFinished(Patience);
        return tar.readAllStandardOutput().toStdString();
    }

    QTemporaryDir m_Folder;
    /// For the program to open before the script.
    QStringList m_Files;
    std::string m_Output;

private:
    int m_Scripts = 0;
};

} // namespace zeb::test
