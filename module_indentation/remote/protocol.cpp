#include "module_indentation/remote/protocol.h"

#include "kernel/log/warn.h"

#include <QIODevice>
#include <QStringList>
#include <QXmlStreamWriter>
#include <QtEndian>

#include <cmath>
#include <limits>

namespace zeb::indentation::protocol {

namespace {

constexpr zeb::log::Warner warn("remote/protocol");

/// What both sides can hold in a byte array.
constexpr int LargestElement = std::numeric_limits<int>::max() - 1024;

/// Unlike a QBuffer, it says when the array is full.
class Payload : public QIODevice
{
public:
    Payload() { open(WriteOnly); }

    const QByteArray& getBytes() const { return m_Bytes; }

protected:
    qint64 readData(char*, qint64) override { return -1; }
    qint64 writeData(const char* data, qint64 size) override
    {
        if (size > LargestElement - m_Bytes.size())
            return -1;
        m_Bytes.append(data, int(size));
        return size;
    }

private:
    QByteArray m_Bytes;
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

QByteArray writeElement(const std::function<void(QXmlStreamWriter*)>& write)
{
    Payload payload;
    QXmlStreamWriter writer(&payload);
    write(&writer);
    if (!writer.hasError())
        return payload.getBytes();
    warn("The message is too large to be sent.");
    return QByteArray();
}

} // namespace zeb::indentation::protocol
