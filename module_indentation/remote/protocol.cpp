/*
 * Turns versions, tasks and XML elements into the payloads of messages and back. XML goes through
 * two small devices, so that the writer fails as soon as a payload outgrows its limit, and the
 * reader takes its input part by part and can be interrupted in between. A task travels as text,
 * five fields joined by bars, and is refused when it does not give a usable position.
 */
#include "module_indentation/remote/protocol.h"

#include "kernel/log/warn.h"

#include <QIODevice>
#include <QStringList>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>
#include <QtEndian>

#include <algorithm>
#include <cmath>

using zeb::log::warn;

namespace zeb::indentation::protocol {

namespace {

/// Unlike a QBuffer, it says when the array is full.
class WrittenPayload : public QIODevice
{
public:
    explicit WrittenPayload(int largest)
        : m_Largest(largest)
    {
        open(WriteOnly);
    }

    const QByteArray& getBytes() const { return m_Bytes; }

protected:
    qint64 readData(char*, qint64) override { return -1; }
    qint64 writeData(const char* data, qint64 size) override
    {
        // With a limit of 10 and 8 bytes held, a part of 3 is refused as a whole, since 3 > 2. The
        // -1 sets the error of the XML writer, which writeElement() asks for at the end.
        if (size > m_Largest - m_Bytes.size())
            return -1;
        m_Bytes.append(data, int(size));
        return size;
    }

private:
    const int m_Largest;
    QByteArray m_Bytes;
};

/// An XML reader asks it for one small part after the other, where it would take a copy of an array.
class ReceivedPayload : public QIODevice
{
public:
    ReceivedPayload(const QByteArray& bytes, const std::function<bool()>& isStopped)
        : m_Rest(bytes.constData())
        , m_End(bytes.constData() + bytes.size())
        , m_IsStopped(isStopped)
    {
        open(ReadOnly | Unbuffered);
    }

    bool isSequential() const override { return true; }

protected:
    qint64 readData(char* data, qint64 size) override
    {
        // Asked before every part, so that a stop makes the XML reader fail at its next one, even
        // in the middle of a huge payload.
        if (m_IsStopped())
            return -1;
        const char* const part = m_Rest;
        // With 10 bytes left and 4096 wanted, 10 are copied, and 0 from then on.
        m_Rest += std::min<qint64>(size, m_End - m_Rest);
        return std::copy(part, m_Rest, data) - data;
    }
    qint64 writeData(const char*, qint64) override { return -1; }

private:
    const char* m_Rest;
    const char* const m_End;
    const std::function<bool()>& m_IsStopped;
};

} // namespace

QByteArray writeVersion()
{
    QByteArray bytes(sizeof Version, Qt::Uninitialized);
    qToLittleEndian(Version, bytes.data());
    return bytes;
}

QString writeTask(const Task& task)
{
    QStringList fields;
    // Seventeen significant digits tell any two doubles apart, so with 18 the peer reads the very
    // same position.
    for (unsigned i = 0; i < 4; ++i)
        fields << QString::number(task.position[i], 'g', 18);
    fields << QString::number(task.remaining);
    return fields.join('|');
}

std::optional<Task> readTask(const QString& text)
{
    const QStringList fields = text.split('|');
    if (fields.size() != 5)
        return std::nullopt;
    Task task;
    for (unsigned i = 0; i < 4; ++i) {
        task.position[i] = fields[int(i)].toDouble();
        if (!std::isfinite(task.position[i]))
            return std::nullopt;
    }
    task.remaining = fields.last().toUInt();
    return task;
}

QByteArray writeElement(const std::function<void(QXmlStreamWriter*)>& write, int largest)
{
    WrittenPayload payload(largest);
    QXmlStreamWriter writer(&payload);
    write(&writer);
    if (!writer.hasError())
        return payload.getBytes();
    warn("The message is too large to be sent.");
    return QByteArray();
}

void readElement(const QByteArray& payload, const std::function<bool()>& isStopped,
                 const std::function<void(QXmlStreamReader*)>& read)
{
    ReceivedPayload device(payload, isStopped);
    QXmlStreamReader reader(&device);
    read(&reader);
}

} // namespace zeb::indentation::protocol
