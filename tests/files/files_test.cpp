/*
 * Runs the built program where it cannot write its files, and checks the exit status, the message
 * and the bytes of the old file.
 */
#include "tests/support/builtprogram.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using zeb::test::readFile;
using zeb::test::writeFile;

namespace {

using Files = zeb::test::BuiltProgram;

} // namespace

TEST_F(Files, StayAsTheyWereWhenNewOnesFindNoRoom)
{
    const std::tuple<const char*, QStringList, const char*> cases[] = {
        {"settings.ini", {"setcompressionrate(1)"}, "The settings cannot be written to"},
        {"old", {"exportcollisiondata(old,0)"}, "could not be written"}};
    writeFile(path("old"), "old");
    for (const auto& [name, script, message] : cases) {
        const QByteArray before = readFile(path(name));
        // Under this limit no file can take a single byte.
        EXPECT_GT(run(script, "ulimit -f 0"), 0);
        EXPECT_THAT(m_Output, HasSubstr(message));
        EXPECT_EQ(readFile(path(name)), before);
    }
}

TEST_F(Files, OfSettingsThatCannotBeWrittenSpoilOnlyWhatTheUserSets)
{
    // Not even root may write there.
    const QString limits = "ln -sf /proc/sys/kernel/ostype settings.ini";
    // The same link is harmless until a command changes a setting. The -f lets the second run
    // replace the link that the first one left.
    EXPECT_EQ(run({"saveproject(a.zebproject)"}, limits), 0) << m_Output;
    EXPECT_EQ(run({"setcompressionrate(1)"}, limits), 2) << m_Output;
}
