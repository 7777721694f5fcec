/*
 * Checks how a list of hosts is put together from configured entries and from services announced
 * over Bonjour. The plain tests pass entries to Host::read, configure and removeDuplicateHosts and
 * compare the outcome at once. The tests with a fixture first load a libdns_sd from the stubs
 * directory, then announce services from this process and wait until the list has settled on the
 * expected hosts. Configured hosts stand before the discovered ones there.
 */
#include "module_indentation/remote/hostlist.h"
#include "network/bonjourregistrar.h"

#include <QLibrary>
#include <QTest>

#include <gmock/gmock.h>

using namespace testing;
using namespace zeb::indentation;
using zeb::io::network::BonjourAdapter;
using zeb::io::network::BonjourRecord;
using zeb::io::network::BonjourRegistrar;

namespace {

// Milliseconds where QTest::qWaitFor takes it. That returns as soon as its condition holds, so the
// long limit costs time only when a test fails.
constexpr int Patience = 120000;
constexpr int OwnPort = 65432;

// The service is announced as long as the returned registrar lives; tests withdraw one by
// resetting the pointer.
std::unique_ptr<BonjourRegistrar> announce(const QString& name, unsigned short port)
{
    auto registrar = std::make_unique<BonjourRegistrar>();
    registrar->registerService({name, HostList::ServiceType, QString()}, port);
    EXPECT_TRUE(registrar->waitForServiceRegister(Patience));
    return registrar;
}

/// Runs with a library of its own that knows the services of this process, all on "localhost".
class DiscoveredHosts : public Test
{
protected:
    static void SetUpTestSuite()
    {
        // From now on the library is found by its name alone.
        ASSERT_TRUE(getLibrary().load()) << getLibrary().errorString().toStdString();
        ASSERT_TRUE(BonjourAdapter::isAvailable());
    }

    // SetUpTestSuite has loaded the library before the first fixture is constructed, so the search
    // already runs against it.
    DiscoveredHosts() { m_Hosts.search(); }

    static QLibrary& getLibrary()
    {
        // Created on the first call and not as a global, because applicationDirPath needs the
        // application object to exist.
        static QLibrary library(QCoreApplication::applicationDirPath() + "/stubs/libdns_sd.so");
        return library;
    }

    void expectHosts(const QStringList& hosts)
    {
        EXPECT_TRUE(QTest::qWaitFor([&] { return m_Hosts.getHosts() == hosts; }, Patience))
            << m_Hosts.getHosts().join(' ').toStdString();
    }

    HostList m_Hosts;
};

} // namespace

TEST(ListedHosts, AreSplitAtTheirLastColon)
{
    // The text after the last colon is a port only if it is a number and a name is left before it.
    // So "fd00::17" gives "fd00:" and 17, while "myhost:abc" and ":80" stay whole and get OwnPort.
    const struct
    {
        QString entry, name;
        int port;
    } cases[] = {
        {"192.168.0.7:7000", "192.168.0.7", 7000},
        {"myhost", "myhost", OwnPort},
        {"myhost:abc", "myhost:abc", OwnPort},
        {":80", ":80", OwnPort},
        {"fe80::1%eth0:65432", "fe80::1%eth0", 65432},
        {"fe80::1%eth0", "fe80::1%eth0", OwnPort},
        {"fd00::17", "fd00:", 17},
    };
    for (const auto& [entry, name, port] : cases) {
        const Host host = Host::read(entry, OwnPort);
        EXPECT_EQ(host.name, name);
        EXPECT_EQ(host.port, port) << entry.toStdString();
    }
}

TEST(ListedHosts, AreLeftOutWhenTheirPortCannotBe)
{
    HostList hosts;
    // Ports must lie between 1 and 65535: 0, 65536 and -7 drop their entries, as does the empty
    // name, and 65535 just passes.
    hosts.configure({"a", "", "b:0", "c:65536", "d:-7", "e:65535"}, OwnPort, false);
    EXPECT_EQ(hosts.getHosts(), QStringList({"a", "e:65535"}));
}

TEST(ListedHosts, AreNamedOnceWhenSimplified)
{
    HostList list;
    list.configure({}, OwnPort, false);
    QStringList hosts{"nobody.invalid", "LocalHost", "localhost:7", "localhost:65432", "127.0.0.1:7", ":80"};
    list.removeDuplicateHosts(hosts, false);
    EXPECT_EQ(hosts, QStringList({":80", "localhost:65432", "localhost:7", "nobody.invalid"}));
}

TEST_F(DiscoveredHosts, FollowWhatIsAnnounced)
{
    const auto first = announce("First", 4711);
    const auto self = announce("Self", 4712);
    // The own service is left out, so port 4712 must not show up although it is announced.
    m_Hosts.setOwnService("Self");
    m_Hosts.configure({"listed"}, OwnPort, true);
    expectHosts({"listed", "localhost:4711"});

    auto second = announce("Second", 4713);
    expectHosts({"listed", "localhost:4711", "localhost:4713"});
    second.reset();
    expectHosts({"listed", "localhost:4711"});
    // Its name was taken.
    m_Hosts.setOwnService("First");
    expectHosts({"listed", "localhost:4712"});

    m_Hosts.configure({"listed"}, OwnPort, false);
    EXPECT_EQ(m_Hosts.getHosts(), QStringList("listed"));
    m_Hosts.configure({}, OwnPort, true);
    expectHosts({"localhost:4712"});
}

TEST_F(DiscoveredHosts, AreThoseOfTheNewestReport)
{
    const auto first = announce("First", 4711);
    const auto second = announce("Second", 4712);
    m_Hosts.configure({}, OwnPort, true);
    expectHosts({"localhost:4711", "localhost:4712"});
    const BonjourRecord nobody("Nobody", HostList::ServiceType, "local.");
    // Two reports follow each other without a pause. What is still being looked up for the first
    // must not bring port 4711 back after the second.
    m_Hosts.bonjourRecordsChanged({first->registeredRecord(), nobody});
    m_Hosts.bonjourRecordsChanged({second->registeredRecord()});
    expectHosts({"localhost:4712"});

    // The search that fails is over in three seconds, and the older one would be then.
    m_Hosts.bonjourRecordsChanged({nobody, first->registeredRecord()});
    expectHosts({"localhost:4711"});
}

/// One machine can announce any number of them.
TEST_F(DiscoveredHosts, AreLookedUpOnceAndNotWithoutEnd)
{
    const auto takeLookUps = reinterpret_cast<int (*)()>(getLibrary().resolve("takeLookUps"));
    // Each call returns the look-ups since the call before, so this one only sets the count back
    // to zero.
    takeLookUps();
    std::vector<std::unique_ptr<BonjourRegistrar>> services;
    for (int i = 0; i < 150; ++i)
        services.push_back(announce(QString("Service %1").arg(i), static_cast<unsigned short>(5000 + i)));
    m_Hosts.configure({}, OwnPort, true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return m_Hosts.getHosts().size() >= 100; }, Patience));
    EXPECT_EQ(takeLookUps(), 100);

    // The host that leaves makes room for one of the 50 beyond the limit. That costs one look-up,
    // as the other 99 are not asked for again.
    services.front().reset();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !m_Hosts.getHosts().contains("localhost:5000"); }, Patience));
    EXPECT_TRUE(QTest::qWaitFor([&] { return m_Hosts.getHosts().size() >= 100; }, Patience));
    // Gives a host too many the time to appear before the exact size is checked.
    QTest::qWait(100);
    EXPECT_EQ(m_Hosts.getHosts().size(), 100);
    EXPECT_EQ(takeLookUps(), 1);
}
