/*
 * Checks how chunks of raw frames become a file, how an encoder is chosen by suffix, and how the
 * video settings are bounded. The tests of chunks open an encoder on a file that already exists,
 * hand over chunks, and then wait for the end or abort. The journal shared with the TestEncoder
 * tells which calls arrived and in what order, while the folder tells what became of the older
 * file.
 */
#include "kernel/events/globalevents.h"
#include "module_grab/chunkwriter.h"
#include "module_grab/tests/grabtest.h"
#include "module_grab/tests/testencoder.h"
#include "module_scene/tests/fixtures.h"

#include <QBuffer>

#include <future>

using namespace testing;
using namespace zeb::grab;
using namespace zeb::grab::fixtures;
using zeb::grab::video::Encoder;
using zeb::grab::video::VideoEncoder;
using zeb::test::readFile;
using zeb::test::writeFile;

namespace {

struct Encoding : GrabTest
{
    // The older file stands at the target from the start, so a test can tell whether a video that
    // failed has touched it.
    Encoding() { writeFile(path("v.test"), "older"); }

    void open(QSize size = {2, 2})
    {
        ASSERT_TRUE(encoder.setOutputParameters(path("v.test"), size.width(), size.height(), 25, 1000));
    }

    /// A chunk of one frame of 2 × 2 pixels.
    bool addChunk(char content, bool last)
    {
        auto chunk = std::make_unique<QBuffer>();
        chunk->open(QIODevice::ReadWrite);
        // One frame is 2 × 2 pixels of 4 bytes. The position stays at 16 after writing, from which
        // TestEncoder works out 16 / 16 = 1 frame.
        chunk->write(QByteArray(16, content));
        // The chunk changes hands only when the encoder accepts it; after a refusal the unique_ptr
        // still owns and deletes it.
        return encoder.encodeVideoChunk(chunk.get(), last) && chunk.release();
    }

    void expectNothingNew() const
    {
        EXPECT_THAT(filesIn(folder), ElementsAre("v.test"));
        EXPECT_EQ(readFile(path("v.test")), "older");
        EXPECT_TRUE(temporary.isEmpty());
    }

    Journal journal;
    TestEncoder encoder{journal};
};

TEST_F(Encoding, ReplacesTheOlderFileOnlyByTheWholeVideo)
{
    open();
    addChunk('a', false);
    addChunk('b', false);
    // The three calls are the start and the two chunks. Both are encoded by now, yet the target
    // must keep its old content until the last chunk.
    EXPECT_SOON(journal.calls.get().size(), 3);
    EXPECT_EQ(readFile(path("v.test")), "older");

    // A recording may learn of its end after its last frame was handed over, so the end can come
    // without a chunk. The journal then notes a bare "last".
    encoder.encodeVideoChunk(nullptr, true);
    EXPECT_TRUE(encoder.waitForFinish());
    EXPECT_THAT(journal.calls.get(), ElementsAre("start", "1 in memory", "1 in memory", "last", "stop"));
    EXPECT_THAT(filesIn(folder), ElementsAre("v.test"));
    EXPECT_EQ(readFile(path("v.test")), "aaaabbbb");
}

TEST_F(Encoding, WithoutAChunkThereIsNoVideo)
{
    open();
    EXPECT_FALSE(encoder.waitForFinish());
    // The encoder is stopped although it was never started, so stopEncoding must cope without a
    // preceding startEncoding.
    EXPECT_THAT(journal.calls.get(), ElementsAre("stop"));
    expectNothingNew();
}

TEST_F(Encoding, AnAbortEndsAfterTheChunkInHand)
{
    std::promise<void> isInHand;
    // Keeps the first chunk in work until the abort is seen. The second one is queued by then and
    // must not reach the encoder; it would also set the promise twice, which throws.
    journal.onChunk = [&](int) {
        isInHand.set_value();
        while (!encoder.isAborted())
            std::this_thread::yield();
        return true;
    };
    open();
    addChunk('a', false);
    addChunk('b', true);
    // Without this wait the abort could come before the first chunk was taken up, and the journal
    // would differ from run to run.
    isInHand.get_future().wait();
    encoder.abortEncoding();

    EXPECT_THAT(journal.calls.get(), ElementsAre("start", "1 in memory", "stop"));
    EXPECT_FALSE(journal.wasOpenAtStop);
    EXPECT_THAT(takeWarnings(), IsEmpty());
    expectNothingNew();
}

TEST_F(Encoding, RefusesOddSizesAndAMissingFolder)
{
    EXPECT_FALSE(encoder.setOutputParameters(path("v.test"), 3, 3, 25, 1000));
    EXPECT_FALSE(encoder.setOutputParameters(path("v.test"), 0, 3, 25, 1000));
    EXPECT_FALSE(encoder.setOutputParameters(path("no/v.test"), 2, 2, 25, 1000));
    EXPECT_THAT(takeWarnings(), ElementsAre("Encoder: invalid width specified", "Encoder: invalid height specified",
                                            "Encoder: Couldn't open file '" + path("no/v.test") + "' for writing"));
    expectNothingNew();
}

// The parameter is useMemory: chunks are buffers in memory when it is true and temporary files
// when it is false.
struct Chunks : Encoding, WithParamInterface<bool>
{
};
INSTANTIATE_TEST_SUITE_P(InFilesAndInMemory, Chunks, Bool());

TEST_P(Chunks, PassTheLimitByLessThanAFrame)
{
    VideoSettings settings;
    settings.useMemory = GetParam();
    // A frame has 640 × 480 × 4 = 1,228,800 bytes. The 41 frames expected in a chunk are
    // 50,380,800 bytes, and 40 would be 49,152,000; the limit lies between the two.
    QImage frame(640, 480, QImage::Format_ARGB32);
    open(frame.size());
    ChunkWriter chunks(encoder, settings);
    QByteArray firstPixels;
    for (char i = 0; i < 84; ++i) {
        // All four bytes of a pixel get the value i, so the expected output is four times that
        // byte, whatever the byte order.
        frame.fill(0x01010101u * i);
        firstPixels.append(4, i);
        ASSERT_TRUE(chunks.append(frame));
    }
    // Hands over the 84 - 2 × 41 = 2 frames that did not fill a chunk, marked as the last.
    chunks.finish();
    ASSERT_TRUE(encoder.waitForFinish());

    const QString where = GetParam() ? " in memory" : " in file";
    EXPECT_THAT(journal.calls.get(), ElementsAre("start", "41" + where, "41" + where, "2" + where + ", last", "stop"));
    EXPECT_EQ(readFile(path("v.test")), firstPixels);
    EXPECT_TRUE(temporary.isEmpty());
}

TEST_F(GrabTest, FindsEncodersByTheLongestKnownSuffix)
{
    VideoEncoder& host = *VideoEncoder::getInstance();
    // The host is shared by the whole program, so encoders known from before have to go first.
    host.unloadPlugins();
    EXPECT_THAT(*zeb::main::PluginLibraries::findInformations("Grab"), IsEmpty());
    Journal journal;
    EXPECT_TRUE(host.registerEncoder(&TestEncoder::create, "avi", "First", &journal));
    // Suffixes are compared without regard to case, so this is the same one again; the first
    // registration stays.
    EXPECT_FALSE(host.registerEncoder(&TestEncoder::create, "AVI", "Second", nullptr));
    EXPECT_THAT(takeWarnings(), ElementsAre("You could not register the same file extension twice!"));
    EXPECT_THAT(host.getLoadableFiles(), ElementsAre(Pair("AVI", "First")));

    Journal longer;
    EXPECT_TRUE(host.registerEncoder(&TestEncoder::create, "take.avi", "Takes", &longer));
    // A suffix in the name of a folder does not count.
    EXPECT_FALSE(host.getEncoder("a.avi/movie"));
    for (const char* name : {"a.b/movie.Avi", "movie.2024.05.03.avi", "movie.1.take.avi"}) {
        const std::unique_ptr<Encoder> encoder(host.getEncoder(name));
        ASSERT_TRUE(encoder);
        // Aborting leaves a "stop" in the journal that the encoder was created with, which shows
        // whose encoder was chosen: the first two names go to "avi", the third to the longer
        // "take.avi".
        encoder->abortEncoding();
    }
    EXPECT_THAT(journal.calls.get(), ElementsAre("stop", "stop"));
    EXPECT_THAT(longer.calls.get(), ElementsAre("stop"));

    writeFile(path("broken.so"), "no library");
    // Refreshing also drops the encoders registered by hand, so the list is empty after the one
    // library fails to load.
    host.refreshPlugins(folder.path());
    EXPECT_THAT(host.getLoadableFiles(), IsEmpty());
    EXPECT_TRUE(takeWarnings().join("").startsWith("Loading of video encoder plugin: 'broken' failed with error: "));
}

TEST_F(GrabTest, SettingsStayWithinTheirBounds)
{
    const auto stored = [] {
        QStringList values;
        for (const QString key : {"tempfilesize", "fps", "kbps", "usememoryasbuffer"})
            values << zebSettings()->value("settings/grabvideo" + key).toString();
        return values.join(' ');
    };
    zeb::scene::fixtures::EventRecorder changes({zeb::events::SETTINGS_CHANGED});
    run("setvideosettings(5000,0,99,1)");
    EXPECT_EQ(stored(), "1000 1 100 true");
    takeConsole();
    // One unreadable parameter refuses the whole command, so the valid 10 and 200 are not stored
    // either.
    run("setvideosettings(10,abc,200,1)");
    EXPECT_THAT(takeConsole(), ElementsAre("Parameter failure"));
    EXPECT_EQ(stored(), "1000 1 100 true");
    run("setvideosettings(-5,240,2000000000,0)");
    EXPECT_EQ(stored(), "1 240 2000000000 false");
    // Two of the three commands stored something; the refused one must not announce a change.
    EXPECT_THAT(changes.take(), SizeIs(2));
    // The rate in bits is larger than an int can hold, so it has to be calculated with more than
    // 32 bits.
    EXPECT_GT(VideoSettings::read().getBitRate(), 2000000000);

    // Values written past the command are bounded when they are read: 0 becomes 1, which gives
    // 1,000,000 bytes, and a text that is no number also ends at 1.
    zebSettings()->setValue("settings/grabvideotempfilesize", 0);
    zebSettings()->setValue("settings/grabvideofps", "many");
    EXPECT_EQ(VideoSettings::read().getChunkBytes(), 1000000);
    EXPECT_EQ(VideoSettings::read().fps, 1);
}

} // namespace
