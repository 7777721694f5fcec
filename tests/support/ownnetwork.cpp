/*
 * Starts this program again through WITH_DISCOVERY, filtered to the running test, and turns its
 * exit status into a skip or a failure.
 */
#include "tests/support/ownnetwork.h"

#include <QCoreApplication>
#include <QProcess>

#include <gtest/gtest.h>

namespace zeb::test {

namespace {

constexpr int NotAllowed = 77;

void runThere(const testing::TestInfo& test)
{
    const QString filter = QString("--gtest_filter=%1.%2").arg(test.test_suite_name(), test.name());
    const int status = QProcess::execute(WITH_DISCOVERY, {QCoreApplication::applicationFilePath(), filter});
    // The skip returns from runThere alone; runsInOwnNetwork still answers true.
    if (status == NotAllowed)
        GTEST_SKIP() << "This machine allows no network of one's own.";
    EXPECT_EQ(status, 0);
}

} // namespace

bool runsInOwnNetwork()
{
    if (qEnvironmentVariableIsSet("TAMSOR_OWN_NETWORK"))
        return false;
    runThere(*testing::UnitTest::GetInstance()->current_test_info());
    return true;
}

} // namespace zeb::test
