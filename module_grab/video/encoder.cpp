/*
 * Queues chunks of raw frames and has a plug-in encode them on a second thread, into a replacement
 * file that is committed only when the video is complete. encodeVideoChunk() starts the thread
 * with the first chunk, run() takes the chunks one by one, and waitForFinish() or abortEncoding()
 * joins the thread before stopEncoding() runs. m_Mutex guards the queue and m_Total, while
 * m_IsComplete needs no lock because it is read only after the join.
 */
#include "module_grab/video/encoder.h"

#include "kernel/io/replacementfile.h"
#include "kernel/log/warn.h"

#include <QFile>

#include <algorithm>

using zeb::log::warn;

namespace zeb::grab::video {

namespace {

/// An exception that left the thread would end the program.
template <class Operation>
bool succeeds(const Operation& operation)
{
    try {
        return operation();
    } catch (const std::exception& exception) {
        warn(exception.what());
        return false;
    }
}

} // namespace

Encoder::Encoder() = default;

Encoder::~Encoder() = default;

quint8 Encoder::clamp(double value)
{
    // The bound comes before the cast, as converting a double outside the range of quint8 is
    // undefined. 300 gives 255, 254.9 gives 254, and NaN fails the comparison and gives 0.
    return value > 0 ? quint8(std::min(value, 255.0)) : 0;
}

bool Encoder::setOutputParameters(const QString& fileName, int width, int height, int fps, int bitRate)
{
    m_FileName = fileName;
    m_Width = width;
    m_Height = height;
    m_Fps = fps;
    m_BitRate = bitRate;
    if (width % 2 != 0 || height % 2 != 0) {
        warn(width % 2 != 0 ? "Encoder: invalid width specified" : "Encoder: invalid height specified");
        return false;
    }
    mp_File = std::make_unique<zeb::io::ReplacementFile>(fileName);
    mp_Output = mp_File->open();
    if (!mp_Output)
        warn(QString("Encoder: Couldn't open file '%1' for writing").arg(fileName));
    return mp_Output != nullptr;
}

bool Encoder::encodeVideoChunk(QIODevice* chunk, bool last)
{
    if (m_HasFailed)
        return false;
    if (!m_Runner.joinable()) {
        // startEncoding() runs before the thread exists, so it cannot overlap encodeChunk(). A
        // failure returns before the chunk is taken over.
        if (!mp_Output || !succeeds([this] { return startEncoding(); })) {
            warn("Couldn't initialize video encoding");
            m_HasFailed = true;
            return false;
        }
        m_Runner = std::thread(&Encoder::run, this);
    }
    const std::lock_guard lock(m_Mutex);
    m_Chunks.push_back({std::unique_ptr<QIODevice>(chunk), last});
    m_Changed.notify_one();
    return true;
}

/// At the usual priority: an idle thread gets no time while all cores are busy, and raw frames would fill the memory.
void Encoder::run()
{
    emit progressChanged(-1);
    // The reset frees the frames before the wait for the next chunk, not after it.
    for (Chunk chunk; takeChunk(chunk); chunk.frames.reset()) {
        if (!succeeds([&] { return encodeChunk(chunk.frames.get(), chunk.isLast); })) {
            if (!m_Abort)
                warn("Couldn't encode chunk!");
            m_HasFailed = true;
            return;
        }
        m_IsComplete = chunk.isLast;
    }
}

bool Encoder::takeChunk(Chunk& chunk)
{
    std::unique_lock lock(m_Mutex);
    m_Changed.wait(lock, [this] { return !m_Chunks.empty() || m_Total >= 0; });
    if (m_Chunks.empty() || m_Abort)
        return false;
    // Once m_Total is 4, the chunk taken while 4 wait reports 0 and the last one 75.
    const int percent = m_Total > 0 ? 100 * (m_Total - int(m_Chunks.size())) / m_Total : -1;
    chunk = std::move(m_Chunks.front());
    m_Chunks.pop_front();
    lock.unlock();

    if (percent >= 0)
        emit progressChanged(percent);
    return true;
}

void Encoder::joinRunner()
{
    {
        const std::lock_guard lock(m_Mutex);
        // Even 0 ends the wait in takeChunk(), so a thread with an empty queue wakes and returns.
        m_Total = int(m_Chunks.size());
        m_Changed.notify_one();
    }
    if (m_Runner.joinable())
        m_Runner.join();
}

bool Encoder::waitForFinish()
{
    joinRunner();
    stopEncoding();
    // mp_File is null after a refused size; m_IsComplete is false then and keeps commit() from
    // being reached.
    const bool isInPlace = m_IsComplete && mp_File->commit();
    if (m_IsComplete && !isInPlace)
        warn(QString("Encoder: Couldn't write file '%1'").arg(m_FileName));
    cleanUp();
    return isInPlace;
}

void Encoder::abortEncoding()
{
    // Must be set before joinRunner() wakes the thread, or it would go on with the waiting chunks.
    m_Abort = true;
    joinRunner();
    if (mp_Output)
        mp_Output->close();
    stopEncoding();
    cleanUp();
}

void Encoder::cleanUp()
{
    m_Chunks.clear();
    mp_Output = nullptr;
    const QString unfinished = mp_File ? mp_File->getPath() : QString();
    mp_File.reset();
    if (QFile::exists(unfinished))
        warn(QString("Couldn't remove file '%1'").arg(unfinished));
}

} // namespace zeb::grab::video
