#pragma once

#include "kernel/util/guarded.h"
#include "module_grab/video/encoder.h"

#include <QFileDevice>

#include <functional>
#include <vector>

namespace zeb::grab::fixtures {

/// What a TestEncoder is to do, and what it has seen. It outlives the encoder.
struct Journal
{
    bool canStart = true;
    /// Gets the number of the chunk; false is a failure.
    std::function<bool(int)> onChunk = [](int) { return true; };

    /// "start", "stop", and for each chunk its frames and where it is kept: "41 in memory", "2 in file, last", "last".
    zeb::util::Guarded<QStringList> calls;
    std::atomic<bool> wasOpenAtStop{false};
};

/// Its video holds the first pixel of each frame.
class TestEncoder : public video::Encoder
{
public:
    explicit TestEncoder(Journal& journal)
        : m_Journal(journal)
    {
    }

    static Encoder* create(void* journal) { return new TestEncoder(*static_cast<Journal*>(journal)); }
    bool isAborted() const { return m_Abort; }

private:
    bool startEncoding() override
    {
        note("start");
        return m_Journal.canStart;
    }

    bool encodeChunk(QIODevice* chunk, bool last) override
    {
        QStringList facts;
        if (chunk) {
            const qint64 frameSize = 4 * m_Width * m_Height;
            facts << QString("%1 in %2")
                         .arg(double(chunk->pos()) / frameSize)
                         .arg(qobject_cast<QFileDevice*>(chunk) ? "file" : "memory");
            for (qint64 at = 0; at < chunk->size() && chunk->seek(at); at += frameSize)
                mp_Output->write(chunk->read(4));
        }
        if (last)
            facts << "last";
        note(facts.join(", "));
        return m_Journal.onChunk(m_Chunks++);
    }

    void stopEncoding() override
    {
        m_Journal.wasOpenAtStop = mp_Output && mp_Output->isOpen();
        note("stop");
    }

    void note(const QString& call)
    {
        m_Journal.calls.with([&](QStringList& calls) { calls << call; });
    }

    Journal& m_Journal;
    int m_Chunks = 0;
};

} // namespace zeb::grab::fixtures
