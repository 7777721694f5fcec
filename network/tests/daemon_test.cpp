/*
 * Takes a service through its whole life with the system's discovery daemon: it is registered,
 * found by a browser, resolved to a host and port, connected to, and lost again when its registrar
 * is deleted. A second test aborts a host look-up that gets no quick answer. Both return at once
 * when runsInOwnNetwork() is true.
 */
#include "network/bonjourbrowser.h"
#include "network/bonjourregistrar.h"
#include "network/bonjourresolver.h"
#include "network/zebserver.h"
#include "network/zebsocket.h"
#include "tests/support/ownnetwork.h"

#include <QSignalSpy>

#include <gmock/gmock.h>

using namespace testing;
using namespace zeb::io::network;

namespace {

constexpr int Patience = 120000;
const QString Type = "_tamsortest._tcp";

} // namespace

TEST(Daemon, AnAnnouncedServiceIsFoundAndReached)
{
    if (zeb::test::runsInOwnNetwork())
        return;
    // QSignalSpy can only record arguments whose types Qt's meta-type system knows.
    qRegisterMetaType<BonjourBrowser::BonjourRecordList>("zeb::io::network::BonjourBrowser::BonjourRecordList");
    ASSERT_TRUE(BonjourAdapter::isAvailable()) << BonjourAdapter::getInstance()->errorString().toStdString();
    Server server;
    // Without arguments the system picks a free port, so the test reads it back with serverPort().
    ASSERT_TRUE(server.listen());
    auto registrar = std::make_unique<BonjourRegistrar>();
    registrar->registerService({"Gr\u00f6\u00dfe", Type, QString()}, server.serverPort());
    ASSERT_TRUE(registrar->waitForServiceRegister(Patience)) << registrar->errorText().toStdString();

    BonjourBrowser browser;
    QSignalSpy changes(&browser, &BonjourBrowser::currentBonjourRecordsChanged);
    browser.browseForServiceType(Type);
    // One change need not bring the record, so the list decides and not the signal. A wait without
    // a signal fails the test, which keeps the loop from running for ever.
    while (browser.currentRecords().isEmpty())
        ASSERT_TRUE(changes.wait(Patience));
    ASSERT_EQ(browser.currentRecords().size(), 1);
    EXPECT_EQ(browser.currentRecords().first(), registrar->registeredRecord());

    BonjourResolver resolver(false);
    resolver.resolveBonjourRecord(browser.currentRecords().first());
    ASSERT_TRUE(resolver.waitForResolve(Patience)) << resolver.errorText().toStdString();
    EXPECT_EQ(resolver.lastResolvedService().port, server.serverPort());
    Socket socket;
    const QString host = resolver.lastResolvedService().hostTarget;
    EXPECT_TRUE(socket.connectToHostAndWait(host, server.serverPort())) << host.toStdString();

    registrar.reset();
    while (!browser.currentRecords().isEmpty())
        ASSERT_TRUE(changes.wait(Patience));
}

TEST(Daemon, ALookUpWithoutAnAnswerCanBeAborted)
{
    if (zeb::test::runsInOwnNetwork())
        return;
    // The daemon asks the network for some seconds.
    Socket socket;
    // The flag is set from the start, so the look-up gets a single slice of 50 ms before it is
    // given up.
    EXPECT_FALSE(socket.connectToHostAndWait(QString("nobody.local"), 4711, true));
    EXPECT_EQ(socket.errorString(), "The look-up was given up");
}
