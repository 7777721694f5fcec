#pragma once

#include <QHostAddress>
#include <QTcpSocket>

namespace zeb::io::network {

/// A TCP socket that exchanges named frames: the length of the name, the name in UTF-8, the length of
/// the payload, the payload. Both lengths are unsigned 32-bit little-endian numbers.
///
/// Every operation blocks its thread, so none belongs on the application thread. All return whether they
/// succeeded; after a failure the peers are out of step and the connection is of no further use. An abort
/// flag may be set from any thread and ends an operation soon.
class Socket : public QTcpSocket
{
    Q_OBJECT
public:
    explicit Socket(QObject* parent = nullptr);

    bool connectToHostAndWait(const QHostAddress& address, unsigned short port);
    /// Uses the first address of the host; errorString() tells why a look-up failed.
    bool connectToHostAndWait(const QString& host, unsigned short port);

    virtual bool sendCommand(const QString& name);
    virtual bool sendCommand(const QString& name, const QString& text);
    virtual bool send(const QString& name, const QByteArray& payload);
    /// Streams the rest of the device, which must hold exactly that many bytes.
    virtual bool send(const QString& name, QIODevice* device, unsigned int length, const bool& abort);

    /// Reads the header of any frame; its payload is still to be read.
    virtual bool receiveCommand(QString& name, unsigned int& length, const bool& abort);
    virtual bool receiveData(QString& text, const unsigned int& length, const bool& abort);
    virtual bool receiveData(QByteArray& payload, const unsigned int& length, const bool& abort);

    /// These read a whole frame, which must have that name.
    virtual bool receiveValidCommand(const QString& name, const bool& abort);
    virtual bool receiveValidCommand(const QString& name, QString& text, const bool& abort);
    virtual bool receiveValidCommand(const QString& name, QByteArray& payload, const bool& abort);
    virtual bool receive(const QString& name, QIODevice* device, const bool& abort);
    /// A frame of another length is refused from its header, before any of its payload is held.
    bool receiveFixed(const QString& name, unsigned int length, QByteArray& payload, const bool& abort);

signals:
    /// Percentage done of a payload that is streamed from or to a device.
    void progress(int percent);

protected:
    virtual QByteArray generateHeader(const QString& name, unsigned int length);
    virtual bool send(const QByteArray& bytes);
    virtual bool send(QIODevice* device, long long length, const bool& abort);
    virtual bool receiveValidHeader(const QString& name, unsigned int& length, const bool& abort);
    virtual bool receiveHeader(QString& name, unsigned int& length, const bool& abort);
    virtual bool receive(QByteArray& bytes, long long length, const bool& abort);
    virtual bool receive(QIODevice* device, long long length, const bool& abort);
};

} // namespace zeb::io::network
