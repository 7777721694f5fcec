/*
 * Tests the framed sockets over real connections on this machine: the bytes of a frame, each way
 * to receive one, refused and broken frames, and the ways a wait can end. The fixture connects a
 * near socket, which mostly sends, with a far one, which mostly receives. Where both sides have to
 * work at once, startFar() moves the far socket to a thread, and the test must join it before it
 * looks at what the thread has written. The tests at the end need no connection.
 */
#include "network/bonjourregistrar.h"
#include "network/zebserver.h"
#include "network/zebsocket.h"

#include <QBuffer>
#include <QThread>

#include <gmock/gmock.h>

#include <sys/socket.h>

#include <thread>

using namespace testing;
using namespace zeb::io::network;

namespace {

constexpr int Patience = 120000;
constexpr int MiB = 1024 * 1024;

/// Two connected sockets; a test may use one of them on a thread of its own.
class Sockets : public Test
{
protected:
    void SetUp() override
    {
        // The name may stand for ::1 first.
        ASSERT_TRUE(m_Server.listen());
        ASSERT_TRUE(m_Near.connectToHostAndWait(QString("localhost"), m_Server.serverPort()));
        ASSERT_TRUE(m_Server.waitForNewConnection(Patience));
        mp_Far.reset(m_Server.nextPendingSocket());
        ASSERT_TRUE(mp_Far);
        EXPECT_EQ(m_Server.nextPendingSocket(), nullptr);
    }

    /// Runs it beside the test, with the far socket.
    std::thread startFar(const std::function<void(Socket&)>& function)
    {
        // The thread now owns the socket, so mp_Far is null for the rest of the test.
        std::unique_ptr<Socket> socket = std::move(mp_Far);
        // Qt lets an object be pushed away only by the thread it belongs to. Giving it up here
        // allows the new thread to take it over.
        socket->moveToThread(nullptr);
        return std::thread([socket = std::move(socket), function]() mutable {
            socket->moveToThread(QThread::currentThread());
            function(*socket);
            // Deleted here, on the thread that it now belongs to.
            socket.reset();
        });
    }

    // Returns what has arrived once there are at least so many bytes, so surplus ones show up in a
    // comparison too. A wait that fails gives a shorter array.
    QByteArray readFar(int size)
    {
        QByteArray bytes;
        while (bytes.size() < size && mp_Far->waitForReadyRead(Patience))
            bytes += mp_Far->readAll();
        return bytes;
    }

    Server m_Server;
    Socket m_Near;
    std::unique_ptr<Socket> mp_Far;
    const std::atomic<bool> m_NoAbort{false};
};

} // namespace

TEST_F(Sockets, FramesHaveTheirLengthsInFront)
{
    ASSERT_TRUE(m_Near.sendCommand("Bye"));
    // 4 bytes for the length of the name, 3 for the name and 4 for the length of the empty payload
    // make 11.
    EXPECT_EQ(readFar(11), QByteArray("\3\0\0\0Bye\0\0\0\0", 11));
    ASSERT_TRUE(m_Near.sendCommand("\u00e4", "\u00f6!"));
    // Lengths count UTF-8 bytes and not characters: the name of one letter takes 2, the text of
    // two characters takes 3.
    EXPECT_EQ(readFar(13), QByteArray("\2\0\0\0\xc3\xa4\3\0\0\0\xc3\xb6!", 13));
}

TEST_F(Sockets, FramesOfEveryKindArrive)
{
    ASSERT_TRUE(m_Near.sendCommand("Start"));
    ASSERT_TRUE(m_Near.sendCommand("Text", "\u00e4\u00f6"));
    ASSERT_TRUE(m_Near.send("Bytes", QByteArray("\0\1\2", 3)));
    ASSERT_TRUE(m_Near.sendCommand("Any", "abc"));

    EXPECT_TRUE(mp_Far->receiveValidCommand("Start", m_NoAbort));
    QString text;
    EXPECT_TRUE(mp_Far->receiveValidCommand("Text", text, m_NoAbort));
    EXPECT_EQ(text, "\u00e4\u00f6");
    QByteArray bytes;
    EXPECT_TRUE(mp_Far->receiveValidCommand("Bytes", bytes, m_NoAbort));
    EXPECT_EQ(bytes, QByteArray("\0\1\2", 3));
    unsigned int length = 0;
    // The way to take a frame whose name is not known beforehand: first the header, then a payload
    // of the length it gave.
    EXPECT_TRUE(mp_Far->receiveCommand(text, length, m_NoAbort));
    EXPECT_EQ(text, "Any");
    EXPECT_TRUE(mp_Far->receiveData(text, length, m_NoAbort));
    EXPECT_EQ(text, "abc");
}

TEST_F(Sockets, UnexpectedFramesAreRefused)
{
    // The expected name is only the beginning of this one, which must not be enough. Its payload
    // is empty, so the stream stands at the next frame after the refusal.
    ASSERT_TRUE(m_Near.sendCommand("Filesize"));
    QByteArray bytes;
    EXPECT_FALSE(mp_Far->receiveValidCommand("File", bytes, m_NoAbort));

    // Headers alone, of 1.5 GiB each: a receiver that waited for the payload would never return.
    const QByteArray header = QByteArray::fromHex("01000000 41 00000060");
    // Each refused call consumes one header and nothing more, so the second call finds the second
    // header.
    m_Near.write(header + header);
    m_Near.flush();
    EXPECT_FALSE(mp_Far->receiveValidCommand("A", m_NoAbort));
    EXPECT_FALSE(mp_Far->receiveFixed("A", 8, bytes, m_NoAbort));

    QBuffer closed;
    // The buffer was never opened, so this fails before anything is read from the socket.
    EXPECT_FALSE(mp_Far->receive("File", &closed, m_NoAbort));
}

TEST_F(Sockets, DevicesAreStreamedWithProgress)
{
    const QByteArray content(3 * MiB + 1, 'x');
    QByteArray received;
    std::thread far = startFar([&](Socket& socket) {
        QBuffer buffer(&received);
        buffer.open(QIODevice::WriteOnly);
        EXPECT_TRUE(socket.receive("File", &buffer, m_NoAbort));
    });
    std::vector<int> steps;
    QObject::connect(&m_Near, &Socket::progress, [&steps](int percent) { steps.push_back(percent); });
    QBuffer source;
    source.setData(content);
    source.open(QIODevice::ReadOnly);
    EXPECT_TRUE(m_Near.send("File", &source, content.size(), m_NoAbort));
    far.join();
    EXPECT_TRUE(received == content);
    // The device is sent in pieces of 1 MiB. After three of them one byte is missing, which is
    // 99.99 percent and cut to 99; the last byte makes it 100.
    EXPECT_THAT(steps, ElementsAre(33, 66, 99, 100));
}

TEST_F(Sockets, ADeviceMustHoldWhatWasAnnounced)
{
    // The buffer holds 3 bytes: with 2 announced one is left over, with 4 one is missing.
    for (const unsigned int announced : {2u, 4u}) {
        QBuffer source;
        source.setData("abc");
        source.open(QIODevice::ReadOnly);
        EXPECT_FALSE(m_Near.send("File", &source, announced, m_NoAbort)) << announced;
    }
}

TEST_F(Sockets, HugeLengthsOfAPeerCostNothing)
{
    // Announces a name of 2147483647 bytes, far above the limit of 4096, so the connection is
    // closed without waiting for it.
    m_Near.write(QByteArray("\xff\xff\xff\x7f", 4));
    m_Near.flush();
    QString name;
    unsigned int length = 0;
    EXPECT_FALSE(mp_Far->receiveCommand(name, length, m_NoAbort));
    EXPECT_FALSE(mp_Far->isOpen());
}

TEST_F(Sockets, APayloadThatNoArrayHoldsIsRefused)
{
    // The payload length is 0x80000000, one more than the largest int.
    m_Near.write(QByteArray("\1\0\0\0a\0\0\0\x80", 9));
    m_Near.flush();
    QByteArray bytes;
    EXPECT_FALSE(mp_Far->receiveValidCommand("a", bytes, m_NoAbort));
    EXPECT_FALSE(mp_Far->isOpen());
}

TEST_F(Sockets, APayloadThatEndsEarlyFails)
{
    // Announces 1073741823 bytes of payload but sends 10.
    m_Near.write(QByteArray("\1\0\0\0a\xff\xff\xff\x3f only this", 19));
    m_Near.flush();
    m_Near.disconnectFromHost();
    QByteArray bytes;
    EXPECT_FALSE(mp_Far->receiveValidCommand("a", bytes, m_NoAbort));
    // Room for the announced length would have been 1 GiB; the array may only grow with what has
    // arrived.
    EXPECT_LT(bytes.capacity(), 4 * MiB);
}

TEST_F(Sockets, AnAbortEndsEveryWait)
{
    // Far more than the 4 MiB that the peer's socket buffers while nobody reads, so sending has to
    // wait.
    const QByteArray large(64 * MiB, 'x');
    QByteArray bytes;
    QBuffer source;
    source.setData(large);
    source.open(QIODevice::ReadOnly);
    // A listener with a full queue does not answer.
    Server busy;
    ASSERT_TRUE(busy.listen(QHostAddress::LocalHost));
    // Calling listen() again on the same descriptor shortens the queue; the waiting socket then
    // fills it, and the caller's attempt stays undecided.
    ASSERT_EQ(listen(busy.socketDescriptor(), 0), 0);
    Socket waiting;
    ASSERT_TRUE(waiting.connectToHostAndWait(busy.serverAddress(), busy.serverPort()));
    Socket caller;

    const struct
    {
        const char* name;
        std::function<bool(const std::atomic<bool>& abort)> function;
    } cases[] = {
        {"connect",
         [&](const std::atomic<bool>& abort) {
             return caller.connectToHostAndWait("127.0.0.1", busy.serverPort(), abort);
         }},
        {"receive",
         [&](const std::atomic<bool>& abort) {
             return mp_Far->receiveValidCommand("From a silent peer", bytes, abort);
         }},
        {"send bytes",
         [&](const std::atomic<bool>& abort) { return m_Near.send("To a peer that does not read", large, abort); }},
        {"send a file",
         [&](const std::atomic<bool>& abort) { return m_Near.send("File", &source, large.size(), abort); }},
    };
    // The cases share their sockets. An aborted send leaves half a frame behind, which does no
    // harm as nothing is read from that connection afterwards.
    for (const auto& [name, function] : cases) {
        std::atomic<bool> abort{false};
        std::thread aborter([&abort] {
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
            abort = true;
        });
        EXPECT_FALSE(function(abort)) << name;
        // Nothing else ended it.
        EXPECT_TRUE(abort) << name;
        aborter.join();
    }
}

TEST_F(Sockets, ASilentPeerIsGivenUpWhereThereIsALimit)
{
    mp_Far->setSilenceLimit(500);
    ASSERT_TRUE(m_Near.sendCommand("A frame"));
    EXPECT_TRUE(mp_Far->receiveValidCommand("A frame", m_NoAbort));
    // Less than the four bytes that give the length of a name, so the receiver keeps waiting for
    // the rest.
    m_Near.write("\7\0\0");
    m_Near.flush();
    EXPECT_FALSE(mp_Far->receiveValidCommand("Half a frame", m_NoAbort));
    // Giving up on a silent peer does not close the connection; that is left to the caller.
    EXPECT_EQ(mp_Far->state(), Socket::ConnectedState);
}

TEST_F(Sockets, APeerThatDrawsOutItsFrameIsGivenUpWhereThereIsALimit)
{
    std::thread far = startFar([](Socket& socket) {
        // Announces 255 bytes and then sends one about every 20 ms, which would take some five
        // seconds. The peer is never silent for long, so only the time limit of 500 ms can end the
        // call.
        socket.write("\1\0\0\0A\377\0\0\0", 9);
        while (socket.state() == Socket::ConnectedState) {
            socket.write("x");
            socket.waitForBytesWritten(100);
            socket.waitForReadyRead(20);
        }
    });
    m_Near.setSilenceLimit(60000);
    m_Near.setTimeLimit(500);
    QByteArray bytes;
    EXPECT_FALSE(m_Near.receiveValidCommand("A", bytes, m_NoAbort));
    EXPECT_TRUE(m_Near.isTimeUp());
    // Has to come before the join: the far thread runs until its connection is gone.
    m_Near.close();
    far.join();
}

TEST(Hosts, AnUnknownHostIsExplained)
{
    Socket socket;
    // The top-level domain "invalid" is reserved and never resolves.
    EXPECT_FALSE(socket.connectToHostAndWait(QString("nobody.invalid"), 4711));
    EXPECT_FALSE(socket.errorString().isEmpty());
}

TEST(Hosts, WithoutADiscoveryLibraryNothingIsAnnounced)
{
    BonjourRegistrar registrar;
    registrar.registerService({"A", "_tamsortest._tcp", ""}, 4711);
    EXPECT_EQ(registrar.errorText(), "Unknown error");
    EXPECT_FALSE(BonjourAdapter::getInstance()->errorString().isEmpty());
    // The adapter can be called even without a library. It returns -1 here, which
    // ServiceOperation::watch() reports as an error.
    EXPECT_EQ(BonjourAdapter::getInstance()->DNSServiceRefSockFD(nullptr), -1);
}
