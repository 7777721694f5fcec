#pragma once

#include "kernel/log/logger.h"

#include <QDeadlineTimer>
#include <QHostAddress>
#include <QTcpSocket>

#include <atomic>

namespace zeb::io::network {

/// A TCP socket that exchanges named frames: the length of the name, the name in UTF-8, the length of
/// the payload, the payload. Both lengths are unsigned 32-bit little-endian numbers.
///
/// Every operation blocks its thread, so none belongs on the application thread. All return whether they
/// succeeded; after a failure the peers are out of step and the connection is of no further use. An abort
/// flag may be set from any thread and ends an operation soon.
///
/// Frames leave at once, however small. A peer that has gone without a word is found within about a minute,
/// and so is one that takes in nothing, if it was that peer who connected.
class Socket : public QTcpSocket
{
    Q_OBJECT
public:
    explicit Socket(QObject* parent = nullptr);

    bool connectToHostAndWait(const QHostAddress& address, unsigned short port, const std::atomic<bool>& abort = false);
    /// Uses the first address of the host; errorString() tells why a look-up failed.
    bool connectToHostAndWait(const QString& host, unsigned short port, const std::atomic<bool>& abort = false);
    bool setSocketDescriptor(qintptr descriptor, SocketState state = ConnectedState,
                             OpenMode openMode = ReadWrite) override;

    /// How long the peer may send nothing while something is awaited from it, in milliseconds; 0 for ever,
    /// as it is at first.
    void setSilenceLimit(int milliseconds);
    /// All that is awaited has to come in this time from now on, in milliseconds, so that a peer cannot draw it out by
    /// sending little; -1 for any time, as it is at first.
    void setTimeLimit(int milliseconds);
    bool isTimeUp() const;
    /// What a stranger does wrong is for the log only, not for the user's console.
    void setQuiet(bool isQuiet);

    virtual bool sendCommand(const QString& name);
    virtual bool sendCommand(const QString& name, const QString& text, const std::atomic<bool>& abort = false);
    virtual bool send(const QString& name, const QByteArray& payload, const std::atomic<bool>& abort = false);
    /// Streams the rest of the device, which must hold exactly that many bytes.
    virtual bool send(const QString& name, QIODevice* device, unsigned int length, const std::atomic<bool>& abort);

    /// Reads the header of any frame; its payload is still to be read.
    virtual bool receiveCommand(QString& name, unsigned int& length, const std::atomic<bool>& abort);
    virtual bool receiveData(QString& text, const unsigned int& length, const std::atomic<bool>& abort);
    virtual bool receiveData(QByteArray& payload, const unsigned int& length, const std::atomic<bool>& abort);

    /// These read a whole frame, which must have that name.
    virtual bool receiveValidCommand(const QString& name, const std::atomic<bool>& abort);
    virtual bool receiveValidCommand(const QString& name, QString& text, const std::atomic<bool>& abort);
    virtual bool receiveValidCommand(const QString& name, QByteArray& payload, const std::atomic<bool>& abort);
    virtual bool receive(const QString& name, QIODevice* device, const std::atomic<bool>& abort);
    /// A frame of another length is refused from its header, before any of its payload is held.
    bool receiveFixed(const QString& name, unsigned int length, QByteArray& payload, const std::atomic<bool>& abort);
    /// Refuses a longer frame in the same way.
    bool receiveAtMost(const QString& name, unsigned int length, QByteArray& payload, const std::atomic<bool>& abort);
    bool receiveAtMost(const QString& name, unsigned int length, QString& text, const std::atomic<bool>& abort);
    bool receiveAtMost(const QString& name, unsigned int length, QIODevice* device, const std::atomic<bool>& abort);

signals:
    /// Percentage done of a payload that is streamed from or to a device.
    void progress(int percent);

protected:
    virtual QByteArray generateHeader(const QString& name, unsigned int length);
    virtual bool send(const QByteArray& bytes, const std::atomic<bool>& abort);
    virtual bool send(QIODevice* device, long long length, const std::atomic<bool>& abort);
    virtual bool receiveValidHeader(const QString& name, unsigned int& length, const std::atomic<bool>& abort);
    virtual bool receiveHeader(QString& name, unsigned int& length, const std::atomic<bool>& abort);
    virtual bool receive(QByteArray& bytes, long long length, const std::atomic<bool>& abort);
    virtual bool receive(QIODevice* device, long long length, const std::atomic<bool>& abort);

private:
    void complain(const QString& text, zeb::log::Place place = zeb::log::Place()) const;
    /// For a payload whose length is refused when it is longer than allowed.
    bool receiveShortHeader(const QString& name, unsigned int longest, unsigned int& length,
                            const std::atomic<bool>& abort);
    /// Whether there is something to read; false after an abort, too long a silence or time, or a lost connection.
    bool waitForData(const std::atomic<bool>& abort);

    int m_SilenceLimit = 0;
    QDeadlineTimer m_End{QDeadlineTimer::Forever};
    bool m_IsQuiet = false;
};

} // namespace zeb::io::network
