#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

namespace {

QByteArray read(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void write(const QString& path, const QByteArray& content)
{
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
}

/// A square of size × size points with a wave in it.
QByteArray makeSheet(int size)
{
    QByteArray ply = "ply\nformat ascii 1.0\nelement vertex " + QByteArray::number(size * size) +
                     "\nproperty float x\nproperty float y\nproperty float z\nelement face " +
                     QByteArray::number((size - 1) * (size - 1)) +
                     "\nproperty list uchar int vertex_indices\nend_header\n";
    for (int i = 0; i < size * size; ++i)
        ply += QString::asprintf("%d %d %g\n", i % size, i / size, std::sin(i * 0.01)).toLatin1();
    for (int i = 0; i < size * (size - 1); ++i)
        if (i % size < size - 1)
            ply += QString::asprintf("3 %d %d %d\n", i, i + 1, i + size).toLatin1();
    return ply;
}

/// The built program works with project files in a folder of its own.
class ProjectFiles : public testing::Test
{
protected:
    QString path(const QString& name) const { return m_Folder.filePath(name); }

    /// A line may name files of the folder with %1.
    void start(QProcess& program, const QString& script)
    {
        write(path("script"), script.arg(m_Folder.path()).toUtf8());
        program.setProcessChannelMode(QProcess::ForwardedChannels);
        program.start(QCoreApplication::applicationDirPath() + "/../bin/tamsor",
                      {"--settings", path("settings.ini"), "--batch", "--script", path("script")});
    }

    int run(const QString& script)
    {
        QProcess program;
        start(program, script);
        EXPECT_TRUE(program.waitForFinished());
        return program.exitStatus() == QProcess::NormalExit ? program.exitCode() : -1;
    }

    QByteArray getSceneTree(const QString& project) const
    {
        QProcess tar;
        tar.start("tar", {"-xzOf", path(project), "scenetree.xml"});
        tar.waitForFinished();
        return tar.readAllStandardOutput();
    }

    QTemporaryDir m_Folder;
};

} // namespace

TEST_F(ProjectFiles, HoldTheWholeSceneAndSurviveAKilledProgram)
{
    write(path("sheet, (1).ply"), makeSheet(500));
    ASSERT_EQ(run("loadmodel(\"%1/sheet, (1).ply\",0,inplace)\nsaveproject(%1/a.zebproject)\nclearscene\n"
                  "loadproject(%1/a.zebproject)\nsaveproject(%1/b.zebproject)"),
              0);
    EXPECT_TRUE(getSceneTree("a.zebproject").contains("name=\"sheet, (1)\""));
    EXPECT_EQ(getSceneTree("a.zebproject"), getSceneTree("b.zebproject"));

    const QByteArray before = read(path("a.zebproject"));
    const auto isSaving = [this] {
        return QDir(m_Folder.path()).entryList({"a.zebproject.*"}, QDir::Files).size() == 1;
    };
    QProcess program;
    start(program, "loadproject(%1/b.zebproject)\nsaveproject(%1/a.zebproject)");
    EXPECT_TRUE(QTest::qWaitFor(isSaving, 30000));
    program.kill();
    program.waitForFinished();
    EXPECT_TRUE(isSaving());
    EXPECT_TRUE(read(path("a.zebproject")) == before);
    EXPECT_EQ(run("loadproject(%1/a.zebproject)"), 0);
}
