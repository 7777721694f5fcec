#pragma once

#include <QIODevice>

#include <functional>
#include <memory>

namespace zeb::io {

/// A gzip file as a device. Blocks are compressed on all cores; any gzip reader reads the result.
///
/// Opening it for writing, also together with reading, begins a new file. What is written cuts off what
/// stood behind its position.
class ZGZFile : public QIODevice
{
    Q_OBJECT
public:
    explicit ZGZFile(const QString& path);
    /// Closes.
    ~ZGZFile() override;

    /// 0 to 9, before opening.
    void setCompressionLevel(int level);
    /// Before opening for reading, which has to unpack a file of another program whole. It asks again and again, with
    /// the size so far, and fails when this returns false.
    void setUnpackingCheck(const std::function<bool(qint64 size)>& mayGoOn);

    bool open(OpenMode mode) override;
    /// Errors of the last writes show in hasError().
    void close() override;
    bool isSequential() const override;
    qint64 size() const override;
    bool seek(qint64 position) override;
    /// Whether anything could not be read or written since open().
    bool hasError() const;

protected:
    qint64 readData(char* data, qint64 size) override;
    qint64 writeData(const char* data, qint64 size) override;

private:
    struct Private;
    std::unique_ptr<Private> mp_Private;
};

} // namespace zeb::io
