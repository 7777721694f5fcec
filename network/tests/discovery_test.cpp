/*
 * Tests browser, registrar and resolver against a small discovery library that is loaded into this
 * process, so no daemon takes part. SetUpTestSuite() has to load it before the adapter is first
 * used. The library keeps its services and its number of links in globals, which the tests share:
 * services go with their registrars, and a test that changes the links has to put them back.
 */
#include "network/bonjouradapter.h"
#include "network/bonjourbrowser.h"
#include "network/bonjourregistrar.h"
#include "network/bonjourresolver.h"

#include <QLibrary>
#include <QSignalSpy>

#include <gmock/gmock.h>

using namespace testing;
using namespace zeb::io::network;

namespace {

constexpr int Patience = 120000;
const QString Type = "_tamsortest._tcp";

QStringList names(const BonjourBrowser& browser)
{
    QStringList result;
    for (const BonjourRecord& record : browser.currentRecords())
        result << record.serviceName;
    return result;
}

// The tests call setLinks() in this same loaded library, so it acts on the services that the
// adapter has registered there.
QLibrary Library(DNS_SD_LIBRARY);

/// Runs with a library of its own that knows the services of this process.
class Discovery : public Test
{
protected:
    static void SetUpTestSuite()
    {
        // From now on the library is found by its name alone.
        ASSERT_TRUE(Library.load()) << Library.errorString().toStdString();
        ASSERT_TRUE(BonjourAdapter::isAvailable());
        qRegisterMetaType<BonjourBrowser::BonjourRecordList>("zeb::io::network::BonjourBrowser::BonjourRecordList");
        qRegisterMetaType<int>("zeb::io::network::BonjourAdapter::DNSServiceErrorType");
    }
};

} // namespace

// The browser starts before there is a service and has to learn of each one as it comes; the late
// browser further down has to find what is already there.
TEST_F(Discovery, ServicesAreFoundAndResolvedUntilTheyGo)
{
    BonjourBrowser browser;
    QSignalSpy changes(&browser, &BonjourBrowser::currentBonjourRecordsChanged);
    browser.browseForServiceType(Type);

    auto first = std::make_unique<BonjourRegistrar>();
    first->registerService({"Gr\u00f6\u00dfe", Type, QString()}, 4711);
    ASSERT_TRUE(first->waitForServiceRegister(Patience));
    BonjourRegistrar second;
    second.registerService({"Gr\u00f6\u00dfe", Type, QString()}, 4712);
    ASSERT_TRUE(second.waitForServiceRegister(Patience));
    // The name was taken by the first registrar, so the library has chosen another one. The
    // registered record shows that name and not the requested one.
    EXPECT_EQ(second.registeredRecord().serviceName, "Gr\u00f6\u00dfe (2)");

    while (names(browser).size() < 2)
        ASSERT_TRUE(changes.wait(Patience));
    EXPECT_EQ(names(browser), QStringList({"Gr\u00f6\u00dfe", "Gr\u00f6\u00dfe (2)"}));

    BonjourResolver resolver(true);
    // Relies on the order checked above: the last record is the second service, with port 4712.
    resolver.resolveBonjourRecord(browser.currentRecords().last());
    ASSERT_TRUE(resolver.waitForResolve(Patience));
    EXPECT_EQ(resolver.lastResolvedService().port, 4712);
    EXPECT_EQ(resolver.lastResolvedService().hostTarget, "localhost");
    EXPECT_FALSE(resolver.lastResolvedService().hostInfo.addresses().isEmpty());

    // Deleting the registrar ends its operation. The library reports the loss once for each of its
    // two links, and the record has to be gone after the next change.
    first.reset();
    ASSERT_TRUE(changes.wait(Patience));
    EXPECT_EQ(names(browser), QStringList("Gr\u00f6\u00dfe (2)"));

    BonjourBrowser late;
    QSignalSpy lateChanges(&late, &BonjourBrowser::currentBonjourRecordsChanged);
    late.browseForServiceType(Type);
    // A single wait is enough although the service is reported twice, once for each link.
    ASSERT_TRUE(lateChanges.wait(Patience));
    EXPECT_EQ(names(late), names(browser));
}

TEST_F(Discovery, AServiceStaysUntilItsLastLinkIsLost)
{
    BonjourRegistrar registrar;
    registrar.registerService({"A", Type, QString()}, 4711);
    ASSERT_TRUE(registrar.waitForServiceRegister(Patience));
    BonjourBrowser browser;
    QSignalSpy changes(&browser, &BonjourBrowser::currentBonjourRecordsChanged);
    browser.browseForServiceType(Type);
    ASSERT_TRUE(changes.wait(Patience));
    const auto setLinks = reinterpret_cast<void (*)(int)>(Library.resolve("setLinks"));
    // Starting from two links, 1 takes one away and the service stays, 0 takes the last and it
    // goes, and 2 brings both back. A change is signalled even at 1, where the names stay the
    // same. The last value has to be 2, the number that the library starts with.
    for (const int links : {1, 0, 2}) {
        setLinks(links);
        ASSERT_TRUE(changes.wait(Patience));
        EXPECT_EQ(names(browser).size(), links > 0) << links;
    }
}

TEST_F(Discovery, AResolverServesOneRecordAfterTheOther)
{
    BonjourRegistrar registrar;
    registrar.registerService({"A", Type, QString()}, 4711);
    ASSERT_TRUE(registrar.waitForServiceRegister(Patience));
    BonjourResolver resolver(false);
    QSignalSpy ready(&resolver, &BonjourResolver::ready);
    for (int i = 0; i < 2; ++i) {
        resolver.resolveBonjourRecord(registrar.registeredRecord());
        // The reply is only read while events are processed, so the port is -1 until then. In the
        // second round this shows that the earlier result has been dropped.
        EXPECT_EQ(resolver.lastResolvedService().port, -1);
        ASSERT_TRUE(ready.wait(Patience));
        EXPECT_EQ(resolver.lastResolvedService().port, 4711);
    }
}

TEST_F(Discovery, ErrorsAreReportedAndNotWaitedFor)
{
    BonjourRegistrar registrar;
    QSignalSpy registrarErrors(&registrar, &BonjourRegistrar::error);
    registrar.registerService({"Without a port", Type, QString()}, 0);
    // Port 0 is refused in the reply and not by the call that starts the operation, so the error
    // needs the event loop to arrive.
    EXPECT_TRUE(registrarErrors.wait(Patience));
    // The error has already been emitted, and waiting for it again must neither succeed nor emit
    // it a second time.
    EXPECT_FALSE(registrar.waitForServiceRegister(Patience));
    EXPECT_EQ(registrarErrors.size(), 1);
    EXPECT_EQ(registrar.errorText(), "Refused");

    BonjourBrowser browser;
    QSignalSpy browserErrors(&browser, &BonjourBrowser::error);
    browser.browseForServiceType("no type");
    // A type without a leading underscore is refused by the start itself, so the error is there
    // without any wait.
    EXPECT_EQ(browserErrors.size(), 1);

    BonjourResolver resolver(false);
    resolver.resolveBonjourRecord({"Nobody", Type, QString()});
    // The library stays silent about an unknown service, so only the 50 ms end this wait.
    EXPECT_FALSE(resolver.waitForResolve(50));
    BonjourResolver refused(false);
    refused.resolveBonjourRecord({"Nobody", "no type", QString()});
    // Refused before the wait begins, so no reply will follow that could end it.
    EXPECT_FALSE(refused.waitForResolve(Patience));
}
