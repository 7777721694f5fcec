/*
 * Starts the program as a child process with real command lines and checks its exit status, its
 * output and the settings file it leaves. The decimal delimiter serves as a trace: its value in
 * the settings tells which line of a script ran last. The runs of one test share a temporary
 * folder, so scripts, projects and settings carry over from run to run, while the next test begins
 * with a new folder and a fresh copy of the environment.
 */
#include "tests/support/plytext.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QSettings>
#include <QTemporaryDir>

#include <gmock/gmock.h>

#include <iostream>

using testing::HasSubstr;

namespace {

// Goes up from the folder of the test's executable, which therefore has to lie one level below the
// root of the build.
QString built(const QString& path)
{
    return QCoreApplication::applicationDirPath() + "/../" + path;
}

class Startup : public testing::Test
{
protected:
    /// The exit status of the program.
    int run(const QStringList& arguments)
    {
        QProcess program;
        // Errors and normal output arrive in one stream, so m_Output holds both.
        program.setProcessChannelMode(QProcess::MergedChannels);
        program.setProcessEnvironment(m_Environment);
        program.setWorkingDirectory(m_Folder.path());
        // The settings go to the test's folder and leave those of the user alone.
        program.start(m_Program, QStringList{"--settings", settingsPath()} + arguments);
        EXPECT_TRUE(program.waitForFinished(120000));
        m_Output = program.readAll().toStdString();
        std::cout << m_Output;
        // A crash gives -1, which no exit code of the program can be mistaken for.
        return program.exitStatus() == QProcess::NormalExit ? program.exitCode() : -1;
    }

    // The file name has spaces and a comma on purpose of the check and is relative to the working
    // directory that run() sets. Passing {} as arguments leaves out --batch.
    int runScript(const QByteArray& lines, const QStringList& arguments = {"--batch"})
    {
        write("my script, 2", lines);
        return run(arguments + QStringList{"--script", "my script, 2"});
    }

    void write(const QString& name, const QByteArray& content)
    {
        QFile file(m_Folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
    }

    /// From now on a copy of the program runs, with only these libraries of the build as its modules.
    void installWith(const QStringList& modules)
    {
        const QDir folder(m_Folder.path());
        ASSERT_TRUE(folder.mkpath("bin/modules"));
        // Copied, not linked: a program that is started through a link finds the folder of the
        // link's target, and would take its modules from the build again.
        ASSERT_TRUE(QFile::copy(m_Program, folder.filePath("bin/tamsor")));
        ASSERT_TRUE(QFile::link(built("lib"), folder.filePath("lib")));
        ASSERT_TRUE(QFile::link(built("bin/plugins"), folder.filePath("bin/plugins")));
        for (const QString& module : modules)
            ASSERT_TRUE(QFile::link(built(module), folder.filePath("bin/modules/" + QFileInfo(module).fileName())));
        m_Program = folder.filePath("bin/tamsor");
    }

    QString getDelimiter() const
    {
        return QSettings(settingsPath(), QSettings::IniFormat).value("settings/setdecimaldelimiter").toString();
    }

    QProcessEnvironment m_Environment = QProcessEnvironment::systemEnvironment();
    /// What the last run has printed.
    std::string m_Output;

private:
    QString settingsPath() const { return m_Folder.filePath("settings.ini"); }

    QTemporaryDir m_Folder;
    QString m_Program = built("bin/tamsor");
};

} // namespace

TEST_F(Startup, RunsAScriptAndTellsHowItWent)
{
    EXPECT_EQ(run({"--batch"}), 0);
    // Comments, empty lines and Windows line ends must not count as commands.
    EXPECT_EQ(runScript("# Two steps\r\n\r\nabout\r\nsetdecimaldelimiter(\",\")"), 0);
    EXPECT_EQ(getDelimiter(), ",");

    // An unknown command ends the script with 1, so the delimiter stays as it was. Below, a known
    // command that refuses its value gives 2 and the script goes on to the next line.
    EXPECT_EQ(runScript("nonsense(1)\nsetdecimaldelimiter(.)"), 1);
    EXPECT_EQ(getDelimiter(), ",") << "stops at the first line that does not run";
    EXPECT_EQ(run({"--batch", "--script", "missing"}), 1);

    EXPECT_EQ(runScript("setdecimaldelimiter(x)\nsetdecimaldelimiter(.)"), 2);
    EXPECT_EQ(getDelimiter(), ".");
    EXPECT_EQ(run({"--batch", "--nonsense"}), 1);
}

TEST_F(Startup, ScriptsRunOtherScriptsAndMayEndTheProgram)
{
    write("inner", "setdecimaldelimiter(\",\")");
    // Running inner twice in a row is allowed; only a script within itself is refused. The line
    // after exit must not run, or the delimiter would be a point.
    EXPECT_EQ(runScript("executescript(inner)\nexecutescript(inner)\nexit\nsetdecimaldelimiter(.)"), 0);
    EXPECT_EQ(getDelimiter(), ",");
    // The exit must not hide the problem before it: the status is still 2.
    EXPECT_EQ(runScript("setdecimaldelimiter(x)\nexit"), 2);
    EXPECT_EQ(runScript("addsphere\nexit\nsetdecimaldelimiter(.)"), 0) << "with unsaved changes";
    EXPECT_EQ(getDelimiter(), ",");

    // Spelled differently from the call below, so the loop has to be found by the file and not by
    // its name in the script.
    write("inner", "executescript(./inner)");
    EXPECT_EQ(runScript("executescript(inner)"), 1);
    EXPECT_THAT(m_Output, HasSubstr("runs itself"));
}

TEST_F(Startup, LoadsFilesBeforeTheScriptAlsoWithoutADisplay)
{
    m_Environment.remove("DISPLAY");
    m_Environment.remove("QT_QPA_PLATFORM");
    write("a, (1).ply", zeb::test::makePly({"0 0 0", "1 0 0", "0 1 0"}, {"3 0 1 2"}));
    // The file is loaded first, so the script can address the model by its name, in quotes because
    // of the comma. The project saved here is the file that the next run opens.
    EXPECT_EQ(runScript("translate(\"a, (1)\",1,0,0,0)\nsaveproject(a.zebproject)", {"--batch", "a, (1).ply"}), 0);
    EXPECT_EQ(runScript("translate(\"a, (1)\",1,0,0,0)", {"--batch", "a.zebproject"}), 0);
    EXPECT_THAT(m_Output, testing::Not(testing::ContainsRegex("OpenGL|does not support")));
    EXPECT_GT(run({"--batch", "missing.ply"}), 0);
    EXPECT_EQ(runScript("about", {"--batch", "missing.ply"}), 1);
    EXPECT_THAT(m_Output, HasSubstr("The script does not run"));
}

TEST_F(Startup, OnlyAScriptThatDrawsAsksForTheDisplay)
{
    // A display that can't be reached makes an attempt to use it visible in the output.
    m_Environment.insert("DISPLAY", "nowhere:0");
    m_Environment.remove("QT_QPA_PLATFORM");
    const auto asks = HasSubstr("could not connect to display");
    EXPECT_EQ(run({"--help"}), 0);
    // The drawing command is commented out and must not count, while the indented one below must.
    EXPECT_EQ(runScript("# grabimage(a.png,9)\nabout"), 0);
    EXPECT_THAT(m_Output, testing::Not(asks));
    EXPECT_EQ(runScript("about\n\tgrabimage(a.png,9)"), 2) << "and goes on without one";
    EXPECT_THAT(m_Output, asks);
}

TEST_F(Startup, SavepointsMissProjectFilesOnlyWithoutTheirModule)
{
    const auto complains = HasSubstr("module_project could not be found.");
    EXPECT_EQ(run({"--batch"}), 0);
    EXPECT_THAT(m_Output, testing::Not(complains));

    // The history and scene modules without the project module. The status of the run is not
    // checked, just its message.
    installWith({"bin/modules/mod_history.so", "bin/modules/mod_scene.so"});
    run({"--batch"});
    EXPECT_THAT(m_Output, complains);
}

TEST_F(Startup, GoesOnWithoutADamagedModule)
{
    installWith({"tests/modules/mod_test.so"});
    // Runs without --batch, so the script itself has to end the program with exit.
    EXPECT_EQ(runScript("exampleentries\nviewsettings\nexit", {}), 0);

    // Lies among the modules but can't be loaded. That gives status 2, yet the entry of the intact
    // module still works.
    write("bin/modules/mod_damaged.so", "This is no library.");
    EXPECT_EQ(runScript("exampleentries"), 2);
    EXPECT_THAT(m_Output, HasSubstr("An example entry was chosen."));
}

TEST_F(Startup, HelpTellsCommandsAndTheirParameters)
{
    EXPECT_EQ(runScript("help\nhelp(rotate)\nhelp(setcompressionrate)"), 0);
    EXPECT_THAT(m_Output, testing::ContainsRegex("exit +Closes the program"));
    EXPECT_THAT(m_Output, HasSubstr("degree: Angle in radian (0) or degree (1)\n      default: 1\n"));
    EXPECT_THAT(m_Output, HasSubstr("choices: 0 = no compression; 1; 2;"));

    // Empty brackets stand for the defaults, which must be values that the commands accept.
    EXPECT_EQ(runScript("setcompressionrate()\nmeasuresystem()"), 0) << "the defaults that were told";
    EXPECT_EQ(runScript("help(nosuch)\nhelp(exit)"), 2);
    EXPECT_THAT(m_Output, HasSubstr("There is no command 'nosuch'"));
    EXPECT_THAT(m_Output, HasSubstr("It has no parameters.")) << "the script goes on";
}
