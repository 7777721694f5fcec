#pragma once

#include <QIODevice>
#include <QImage>
#include <QStringList>

#include <functional>

namespace zeb::grab {

/// For dialogs that save pictures: all formats that Qt writes, but for those of icons, which hold small ones only.
QStringList createImageFilters();
/// False, after a warning, for an icon that is too large: Qt would make it smaller without a word.
bool canHold(const QByteArray& format, const QSize& pixels);
/// Whether a pixel of such a file can be half transparent.
bool keepsAlpha(const QByteArray& format);

/// For a picture of the scene. Null, after a warning, when it does not fit: the system promises more memory than it
/// has, and ends the program that then uses it.
QImage allocateImage(qint64 width, qint64 height);

/// Passes on what is written to another device until goOn() says no. The writer then fails, as on a full disk.
class StoppableFile : public QIODevice
{
public:
    /// The device is open, and stays the caller's.
    StoppableFile(QIODevice& device, const std::function<bool()>& goOn);

    bool isSequential() const override { return m_Device.isSequential(); }
    qint64 size() const override { return m_Device.size(); }
    bool seek(qint64 position) override { return QIODevice::seek(position) && m_Device.seek(position); }

protected:
    qint64 readData(char* data, qint64 size) override { return m_Device.read(data, size); }
    qint64 writeData(const char* data, qint64 size) override { return m_GoOn() ? m_Device.write(data, size) : -1; }

private:
    QIODevice& m_Device;
    const std::function<bool()> m_GoOn;
};

} // namespace zeb::grab
