#include <QCoreApplication>
#include <QFile>
#include <QProcess>
#include <QSettings>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class Startup : public testing::Test
{
protected:
    /// The exit status of the program.
    int run(const QStringList& arguments)
    {
        QProcess program;
        program.setProcessChannelMode(QProcess::ForwardedChannels);
        program.start(QCoreApplication::applicationDirPath() + "/../bin/tamsor",
                      QStringList{"--settings", settingsPath()} + arguments);
        EXPECT_TRUE(program.waitForFinished());
        return program.exitStatus() == QProcess::NormalExit ? program.exitCode() : -1;
    }

    int runScript(const QByteArray& lines)
    {
        QFile script(m_Folder.filePath("my script, 2"));
        EXPECT_TRUE(script.open(QIODevice::WriteOnly));
        script.write(lines);
        script.close();
        return run({"--batch", "--script", script.fileName()});
    }

    QString getDelimiter() const
    {
        return QSettings(settingsPath(), QSettings::IniFormat).value("settings/setdecimaldelimiter").toString();
    }

private:
    QString settingsPath() const { return m_Folder.filePath("settings.ini"); }

    QTemporaryDir m_Folder;
};

} // namespace

TEST_F(Startup, RunsAScriptAndTellsHowItWent)
{
    EXPECT_EQ(run({"--batch"}), 0);
    EXPECT_EQ(runScript("# Two steps\r\n\r\nabout\r\nsetdecimaldelimiter(\",\")"), 0);
    EXPECT_EQ(getDelimiter(), ",");

    EXPECT_EQ(runScript("nonsense(1)\nsetdecimaldelimiter(.)"), 1);
    EXPECT_EQ(getDelimiter(), ",") << "stops at the first line that does not run";
    EXPECT_EQ(run({"--batch", "--script", "missing"}), 1);

    EXPECT_EQ(runScript("setdecimaldelimiter(x)\nsetdecimaldelimiter(.)"), 2);
    EXPECT_EQ(getDelimiter(), ".");
    EXPECT_EQ(run({"--batch", "--nonsense"}), 1);
}
