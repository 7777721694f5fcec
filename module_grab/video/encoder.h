#pragma once

#include <QIODevice>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

namespace zeb::io {
class ReplacementFile;
}

namespace zeb::grab::video {

/// Turns chunks of raw frames into one video file, on a thread of its own. A plug-in adds the three protected
/// operations, which never overlap.
///
/// A chunk holds whole frames and nothing else, and comes with its position at the end. A frame has its rows from the
/// top down, and a pixel is 0xAARRGGBB in the byte order of the machine.
///
/// The order of calls: setOutputParameters(), encodeVideoChunk() up to the last chunk, and then either waitForFinish()
/// or abortEncoding(). A file that has the video's name stays as it is until the video is complete.
class Encoder : public QObject
{
    Q_OBJECT
public:
    Encoder();
    ~Encoder() override;

    /// Opens the output. False, with a warning, when that fails or a size is odd. The rate is in bits a second.
    bool setOutputParameters(const QString& fileName, int width, int height, int fps, int bitRate);
    /// Takes the chunk over and does not wait; the last one may be null. After false it is still the caller's.
    bool encodeVideoChunk(QIODevice* chunk, bool last);
    /// Whether the video is lost; a warning has said so. Any thread.
    bool hasFailed() const { return m_HasFailed; }
    /// Returns when all chunks are encoded; true when the video is in its place.
    bool waitForFinish();

    /// For the plug-ins: the whole part of a value, within 0 and 255.
    static quint8 clamp(double value);

public slots:
    /// Returns after the chunk that is being encoded, and leaves no file.
    void abortEncoding();

signals:
    /// From the encoding thread: -1 at its start, and 0 to 99 for the chunks that waitForFinish() finds waiting.
    void progressChanged(int percent);

protected:
    /// When the first chunk comes, on the thread that brings it.
    virtual bool startEncoding() = 0;
    /// The last one completes the video; that chunk may be empty or null.
    virtual bool encodeChunk(QIODevice* chunk, bool last) = 0;
    /// Frees what is left. It also comes without a start, and after an abort has closed the output.
    virtual void stopEncoding() = 0;

    QIODevice* mp_Output = nullptr;
    /// For long work to look at.
    std::atomic<bool> m_Abort{false};
    int m_Width = 0;
    int m_Height = 0;
    int m_Fps = 0;
    int m_BitRate = 0;

private:
    struct Chunk
    {
        std::unique_ptr<QIODevice> frames;
        bool isLast = false;
    };

    void run();
    /// Waits for one; false when no more is to be encoded.
    bool takeChunk(Chunk& chunk);
    /// No chunk comes any more: the thread ends after those that wait, or after an abort.
    void joinRunner();
    void cleanUp();

    QString m_FileName;
    std::unique_ptr<zeb::io::ReplacementFile> mp_File;
    std::thread m_Runner;
    std::atomic<bool> m_HasFailed{false};
    /// The last chunk is encoded.
    bool m_IsComplete = false;

    /// Guards what follows.
    std::mutex m_Mutex;
    std::condition_variable m_Changed;
    std::deque<Chunk> m_Chunks;
    /// How many chunks waited when the recording ended; -1 before.
    int m_Total = -1;
};

} // namespace zeb::grab::video
