/*
 * Exchanges named frames over TCP with blocking calls. A frame is the length of the name, the name
 * in UTF-8, the length of the payload and the payload, with both lengths as 4 bytes in
 * little-endian order. Sending goes through generateHeader() and writeAll(); receiving goes
 * through receiveHeader() and then one of the private receive() functions, which wait in
 * waitForData(). Waits are cut into slices, so that the abort flag is noticed soon. After a
 * failure the stream may stand in the middle of a frame, so a caller cannot count on reading the
 * next one.
 */
#include "network/zebsocket.h"

#include "kernel/log/logger.h"
#include "network/hostlookup.h"

#include <QElapsedTimer>
#include <QStringList>
#include <QtEndian>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <exception>
#include <limits>
#include <vector>

using zeb::log::Logger;

namespace zeb::io::network {

namespace {

constexpr int ConnectTimeout = 30000;
/// A wait is repeated while the peer is connected; its length decides how soon an abort is noticed.
constexpr int WaitSlice = 250;
constexpr int ChunkSize = 1024 * 1024;

/// Peers are not trusted with more: a longer name is no frame of ours, and a byte array holds no more.
constexpr unsigned int LongestName = 4096;
constexpr long long LargestInMemory = std::numeric_limits<int>::max() - 64;

// Cuts off the fraction, so 2 of 3 give 66. An empty total counts as done, which also avoids a
// division by zero.
int percentage(long long done, long long total)
{
    if (total <= 0)
        return 100;
    return static_cast<int>(static_cast<float>(done) / static_cast<float>(total) * 100.f);
}

// The result is not looked at: a connection goes on without an option that the system refuses.
void setOption(int descriptor, int level, int option, int value)
{
    setsockopt(descriptor, level, option, &value, sizeof value);
}

// Sends small frames without delay and finds dead peers: after 30 idle seconds three probes
// follow, 10 seconds apart, so an idle connection ends after about a minute.
void prepareConnection(int descriptor)
{
    setOption(descriptor, IPPROTO_TCP, TCP_NODELAY, 1);
    setOption(descriptor, SOL_SOCKET, SO_KEEPALIVE, 1);
    setOption(descriptor, IPPROTO_TCP, TCP_KEEPIDLE, 30);
    setOption(descriptor, IPPROTO_TCP, TCP_KEEPINTVL, 10);
    setOption(descriptor, IPPROTO_TCP, TCP_KEEPCNT, 3);
}

/// Whether a connection that is being made has been made or refused, after a short wait.
bool isDecided(int descriptor)
{
    // A descriptor becomes writable when the attempt succeeds, and poll() also returns when it
    // fails. A timeout or an interrupted call counts as undecided, and the caller asks again.
    pollfd wait = {descriptor, POLLOUT, 0};
    return poll(&wait, 1, WaitSlice) > 0;
}

/// Returns how many bytes were sent: all but after an abort, an error or a lost connection.
long long writeAll(QTcpSocket& socket, const char* data, long long size, const std::atomic<bool>& abort)
{
    long long sent = 0;
    while (sent < size) {
        // The socket copies what it is given.
        const qint64 written = socket.write(data + sent, std::min<long long>(size - sent, ChunkSize));
        if (written < 0)
            return sent;
        // Each piece has to leave before the next is handed over, so at most 1 MiB is buffered. A
        // piece that was interrupted is not counted, although part of it may have been sent.
        while (socket.bytesToWrite() > 0) {
            if (abort)
                return sent;
            // A timeout alone is no failure, as the peer may just be slow; only a lost connection
            // ends the loop here.
            if (!socket.waitForBytesWritten(WaitSlice) && socket.state() != QAbstractSocket::ConnectedState)
                return sent;
        }
        sent += written;
    }
    return sent;
}

bool writeAll(QIODevice& device, const char* data, long long size)
{
    for (long long done = 0; done < size;) {
        const qint64 written = device.write(data + done, size - done);
        // A device that takes nothing counts as failed, or the loop would never end.
        if (written <= 0)
            return false;
        done += written;
    }
    return true;
}

} // namespace

Socket::Socket(QObject* parent)
    : QTcpSocket(parent)
{
    // Otherwise a peer that only sends fills the memory while this side does something else.
    setReadBufferSize(4 * ChunkSize);
}

bool Socket::connectToHostAndWait(const QHostAddress& address, unsigned short port, const std::atomic<bool>& abort)
{
    // The socket gives the attempt up when a wait of its own ends without success. Bound, it has a descriptor
    // to wait for while it connects.
    bind(QHostAddress(address.protocol() == IPv6Protocol ? QHostAddress::AnyIPv6 : QHostAddress::AnyIPv4));
    connectToHost(address, port);
    QElapsedTimer time;
    time.start();
    // Each round waits up to 250 ms in isDecided(), outside the socket, so the attempt survives
    // until it is decided, aborted or 30 seconds old.
    while (state() == ConnectingState && !isDecided(socketDescriptor()) && time.elapsed() < ConnectTimeout)
        if (abort) {
            // The parameter hides the method of the same name, hence the explicit object.
            this->abort();
            setErrorString("The connection attempt was aborted");
            return false;
        }
    // Lets the socket take notice of the outcome. After a timeout above, this last short wait
    // makes it give up.
    if (!waitForConnected(WaitSlice))
        return false;
    prepareConnection(socketDescriptor());
    return true;
}

bool Socket::connectToHostAndWait(const QString& host, unsigned short port, const std::atomic<bool>& abort)
{
    // A literal address needs no look-up and no extra thread.
    const QHostAddress address(host);
    if (!address.isNull())
        return connectToHostAndWait(address, port, abort);
    const QHostInfo info = lookUpHost(host, abort);
    if (info.error() != QHostInfo::NoError || info.addresses().isEmpty()) {
        setErrorString(info.errorString());
        return false;
    }
    // Only the first address is tried.
    return connectToHostAndWait(info.addresses().first(), port, abort);
}

// Accepted connections come through here from Server::incomingConnection(); those made by this
// side get their options in connectToHostAndWait().
bool Socket::setSocketDescriptor(qintptr descriptor, SocketState state, OpenMode openMode)
{
    prepareConnection(descriptor);
    // Keep-alive tests no connection with data on their way. The side that connects may have to wait until its
    // peer takes them, but a peer that has asked for something is there to take it.
    setOption(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, 60000);
    return QTcpSocket::setSocketDescriptor(descriptor, state, openMode);
}

// Limits each gap in which nothing arrives, not the whole frame; zero means no limit.
void Socket::setSilenceLimit(int milliseconds)
{
    m_SilenceLimit = milliseconds;
}

// Runs from this call on and covers all receiving until it is set again, however steadily the peer
// sends. Sending does not look at it.
void Socket::setTimeLimit(int milliseconds)
{
    m_End = QDeadlineTimer(milliseconds);
}

bool Socket::isTimeUp() const
{
    return m_End.hasExpired();
}

// Complaints are still logged, but at the level for information instead of warnings.
void Socket::setQuiet(bool isQuiet)
{
    m_IsQuiet = isQuiet;
}

bool Socket::sendCommand(const QString& name)
{
    return send(name, QByteArray());
}

bool Socket::sendCommand(const QString& name, const QString& text, const std::atomic<bool>& abort)
{
    return send(name, text.toUtf8(), abort);
}

bool Socket::send(const QString& name, const QByteArray& payload, const std::atomic<bool>& abort)
{
    // A small frame leaves as one packet, and a large payload is not copied.
    const QByteArray begin = generateHeader(name, payload.size()) + payload.left(ChunkSize);
    // With a payload of 3 MiB, the first goes out with the header and 2 are written straight from
    // the array. Up to 1 MiB nothing is left, and writeAll() returns 0 for the empty rest.
    const long long rest = std::max(0, payload.size() - ChunkSize);
    return send(begin, abort) && writeAll(*this, payload.constEnd() - rest, rest, abort) == rest;
}

bool Socket::send(const QString& name, QIODevice* device, unsigned int length, const std::atomic<bool>& abort)
{
    // The header promises the length before the device is read. If the device then holds more or
    // less, the peer is left with a frame that does not fit, and the connection is of no use for
    // further frames.
    return send(generateHeader(name, length), abort) && send(device, static_cast<long long>(length), abort);
}

bool Socket::receiveCommand(QString& name, unsigned int& length, const std::atomic<bool>& abort)
{
    // Reads only the header. The payload has to be taken with receiveData() and this length before
    // the next frame can be read.
    return receiveHeader(name, length, abort);
}

bool Socket::receiveData(QString& text, const unsigned int& length, const std::atomic<bool>& abort)
{
    QByteArray bytes;
    if (!receive(bytes, static_cast<long long>(length), abort))
        return false;
    // Only set on success, so the caller's text is unchanged after a failure.
    text = QString::fromUtf8(bytes);
    return true;
}

bool Socket::receiveData(QByteArray& payload, const unsigned int& length, const std::atomic<bool>& abort)
{
    return receive(payload, static_cast<long long>(length), abort);
}

bool Socket::receiveValidCommand(const QString& name, const std::atomic<bool>& abort)
{
    QByteArray nothing;
    return receiveFixed(name, 0, nothing, abort);
}

bool Socket::receiveFixed(const QString& name, unsigned int length, QByteArray& payload, const std::atomic<bool>& abort)
{
    unsigned int announced = 0;
    if (!receiveValidHeader(name, announced, abort))
        return false;
    // Checked before any of the payload is read; after a refusal it is still in the stream.
    if (announced != length) {
        complain("Invalid payload length, must be " + (length == 0 ? "zero" : QString::number(length)));
        return false;
    }
    // For a length of zero the payload is left as it was, unlike in receiveValidCommand().
    return length == 0 || receive(payload, static_cast<long long>(length), abort);
}

bool Socket::receiveAtMost(const QString& name, unsigned int length, QByteArray& payload,
                           const std::atomic<bool>& abort)
{
    unsigned int announced = 0;
    return receiveShortHeader(name, length, announced, abort) &&
           receive(payload, static_cast<long long>(announced), abort);
}

bool Socket::receiveAtMost(const QString& name, unsigned int length, QString& text, const std::atomic<bool>& abort)
{
    QByteArray payload;
    if (!receiveAtMost(name, length, payload, abort))
        return false;
    text = QString::fromUtf8(payload);
    return true;
}

bool Socket::receiveAtMost(const QString& name, unsigned int length, QIODevice* device, const std::atomic<bool>& abort)
{
    // What the device got before a failure stays there, so the caller has to discard a partial
    // result.
    unsigned int announced = 0;
    return receiveShortHeader(name, length, announced, abort) &&
           receive(device, static_cast<long long>(announced), abort);
}

bool Socket::receiveValidCommand(const QString& name, QString& text, const std::atomic<bool>& abort)
{
    QByteArray payload;
    if (!receiveValidCommand(name, payload, abort))
        return false;
    text = QString::fromUtf8(payload);
    return true;
}

bool Socket::receiveValidCommand(const QString& name, QByteArray& payload, const std::atomic<bool>& abort)
{
    // Cleared first, so that neither a failure nor an empty frame leaves older content.
    payload.clear();
    unsigned int length = 0;
    if (!receiveValidHeader(name, length, abort))
        return false;
    return length == 0 || receive(payload, static_cast<long long>(length), abort);
}

bool Socket::receive(const QString& name, QIODevice* device, const std::atomic<bool>& abort)
{
    // Checked before the header is read, so a refusal here leaves the stream untouched.
    if (!device->isOpen() || !device->isWritable())
        return false;
    unsigned int length = 0;
    if (!receiveValidHeader(name, length, abort))
        return false;
    return length == 0 || receive(device, static_cast<long long>(length), abort);
}

QByteArray Socket::generateHeader(const QString& name, unsigned int length)
{
    const QByteArray text = name.toUtf8();
    // Left uninitialized, as the three steps below fill every byte: "Bye" takes 3 + 8 = 11, with
    // the payload length from the eighth byte on.
    QByteArray header(text.size() + 8, Qt::Uninitialized);
    qToLittleEndian<quint32>(text.size(), header.data());
    std::copy(text.begin(), text.end(), header.begin() + 4);
    qToLittleEndian<quint32>(length, header.data() + 4 + text.size());
    return header;
}

bool Socket::send(const QByteArray& bytes, const std::atomic<bool>& abort)
{
    return writeAll(*this, bytes.constData(), bytes.size(), abort) == bytes.size();
}

bool Socket::send(QIODevice* device, long long length, const std::atomic<bool>& abort)
{
    std::vector<char> chunk(ChunkSize);
    long long bytesRead = 0;
    long long bytesWritten = 0;
    qint64 size = 0;
    // Reads on when the length is reached, to find out whether the device holds more. With 2
    // announced and 3 there, all 3 are read and sent, and the comparison below fails.
    while (!abort && length >= 0 && bytesRead <= length) {
        size = device->read(chunk.data(), ChunkSize);
        if (size <= 0)
            break;
        bytesRead += size;
        bytesWritten += writeAll(*this, chunk.data(), size, abort);
        emit progress(percentage(bytesRead, length));
        // Not everything was sent, so the connection failed or the flag was set.
        if (bytesWritten != bytesRead)
            break;
    }
    if (abort)
        return false;

    QStringList errors;
    if (bytesRead != length || size < 0)
        errors << device->errorString();
    if (bytesWritten != length)
        errors << errorString();
    // Collects the reasons of both sides, as the device and the connection can fail together.
    // Success clears an older text.
    setErrorString(errors.join("\n"));
    return errors.isEmpty();
}

bool Socket::receiveValidHeader(const QString& name, unsigned int& length, const std::atomic<bool>& abort)
{
    QString received;
    if (!receiveHeader(received, length, abort))
        return false;
    if (received != name)
        complain("Invalid command received: " + received);
    // The header is used up even when the name is wrong, while its payload is still unread.
    return received == name;
}

bool Socket::receiveShortHeader(const QString& name, unsigned int longest, unsigned int& length,
                                const std::atomic<bool>& abort)
{
    if (!receiveValidHeader(name, length, abort))
        return false;
    if (length > longest)
        complain(QString("Payload of '%1' is too long: %2").arg(name).arg(length));
    // The length is checked before the payload is read, so the caller is never given more than it
    // can take.
    return length <= longest;
}

bool Socket::receiveHeader(QString& name, unsigned int& length, const std::atomic<bool>& abort)
{
    QByteArray bytes;
    if (!receive(bytes, 4, abort))
        return false;
    const auto nameLength = qFromLittleEndian<quint32>(bytes.constData());
    // Such a number means that the two sides no longer agree where a frame begins. There is no way
    // back to a boundary, so the connection is closed.
    if (nameLength > LongestName) {
        complain(QString("Invalid name length received: %1").arg(nameLength));
        close();
        return false;
    }
    if (!receive(bytes, static_cast<long long>(nameLength), abort))
        return false;
    name = QString::fromUtf8(bytes);
    length = 0;
    if (!receive(bytes, 4, abort))
        return false;
    length = qFromLittleEndian<quint32>(bytes.constData());
    return true;
}

bool Socket::receive(QByteArray& bytes, long long length, const std::atomic<bool>& abort)
{
    bytes.clear();
    // A length field can hold up to 4294967295, about twice what fits here, which is why lengths
    // are passed as long long.
    if (length > LargestInMemory) {
        complain(QString("Payload is too long: %1").arg(length));
        close();
        return false;
    }
    // The array grows with what has arrived: the announced length alone costs no memory.
    while (bytes.size() < length) {
        if (!waitForData(abort))
            return false;
        // Never asks for more than is missing, so the beginning of the next frame stays in the
        // socket.
        const QByteArray part = read(std::min<qint64>(length - bytes.size(), ChunkSize));
        if (part.isEmpty()) {
            complain(errorString());
            return false;
        }
        bytes += part;
    }
    // A flag set during the last piece still makes the call fail, although all bytes are there.
    return !abort;
}

bool Socket::receive(QIODevice* device, long long length, const std::atomic<bool>& abort)
{
    // The buffer, the device and the receivers of the progress signal may throw; the caller sees
    // that as a plain failure.
    try {
        std::vector<char> chunk(ChunkSize);
        for (long long received = 0; received < length;) {
            if (!waitForData(abort))
                return false;
            const qint64 size = read(chunk.data(), std::min<qint64>(length - received, ChunkSize));
            if (size < 0) {
                complain(errorString());
                return false;
            }
            // These bytes have already left the socket, so the rest of the frame cannot be
            // received again from its start.
            if (!writeAll(*device, chunk.data(), size)) {
                complain(device->errorString());
                return false;
            }
            received += size;
            emit progress(percentage(received, length));
        }
        return !abort;
    } catch (const std::exception& exception) {
        complain(exception.what());
    } catch (...) {
        Logger::log(1000, "Error while sending data!");
    }
    return false;
}

void Socket::complain(const QString& text, zeb::log::Place place) const
{
    enum Level { Warning = 2000, Information = 3000 };
    // The text can contain a name sent by the peer. Passed through "%s", a percent sign in it is
    // printed and not taken for a format.
    Logger::log({m_IsQuiet ? Information : Warning, nullptr, place}, "%s", qPrintable(text));
}

// Returns true once at least one byte can be read. The silence is measured anew in each call, so
// every piece that arrives restarts it.
bool Socket::waitForData(const std::atomic<bool>& abort)
{
    QElapsedTimer silence;
    silence.start();
    // Comes before the look at the buffer: when the time is up, even bytes that have already
    // arrived are not taken.
    if (isTimeUp())
        return false;
    while (bytesAvailable() == 0) {
        if (abort || isTimeUp())
            return false;
        // Looks at the buffer again after a failed wait, since the last bytes may arrive together
        // with the end of the connection.
        if (waitForReadyRead(WaitSlice) || bytesAvailable() > 0)
            continue;
        // Checked after each slice of 250 ms, so a limit of 500 ms takes effect after about 500 to
        // 750.
        if (state() != ConnectedState || (m_SilenceLimit > 0 && silence.elapsed() >= m_SilenceLimit)) {
            complain(errorString());
            return false;
        }
    }
    return !abort;
}

} // namespace zeb::io::network
