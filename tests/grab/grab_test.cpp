/*
 * Grabs images and videos with the built program and looks at the files it leaves. The plate is
 * handed over as a file to open, so the scripts can use it from their first line without loading
 * it. Videos follow a path that m_CalculatePath computes first, and in the failing runs older
 * files must survive and no new ones may appear.
 */
#include "tests/support/builtprogram.h"
#include "tests/support/plytext.h"

#include <QDir>
#include <QImage>

#include <gmock/gmock.h>

using namespace testing;
using zeb::test::readFile;
using zeb::test::writeFile;

namespace {

class GrabbedFiles : public zeb::test::BuiltProgram
{
protected:
    void SetUp() override
    {
        writeFile(path("plate.ply"), zeb::test::makePly({"0 0 0", "10 0 0", "10 10 0", "0 10 0"}, {"4 0 1 2 3"}));
        writeFile(path("far.ply"), readFile(path("plate.ply")));
        // The file that every run of these tests opens at its start; far.ply is loaded only by the
        // scripts that need a path.
        m_Files = QStringList{"plate.ply"};
    }

    // Matches any file that begins with "a.", so leftovers next to the wanted file are found as
    // well.
    QStringList findGrabbed() const { return QDir(m_Folder.path()).entryList({"a.*"}); }

    /// A path needs a second model.
    const QString m_CalculatePath = "loadmodel(far.ply,1,inplace)\ntranslate(far,0,0,-50,0)\n"
                                    "starttrajectory(plate,1,[0,0,0,20,0,0])";
};

} // namespace

TEST_F(GrabbedFiles, AScriptGrabsInItsFirstLineAndWaitsForItsVideo)
{
    ASSERT_EQ(run({"grabimage(a.png,200)"}), 0) << m_Output;
    const QImage image(path("a.png"));
    ASSERT_EQ(image.width(), 200);
    EXPECT_EQ(qAlpha(image.pixel(image.rect().center() + QPoint(5, 5))), 255);
    // Counting over one flat array needs 32 bits for each pixel, where rows have no padding.
    const auto* const pixels = reinterpret_cast<const QRgb*>(image.constBits());
    // The alpha of 0 is part of the compared value, so the background has to be transparent, while
    // the pixel near the centre, on the plate, is opaque.
    EXPECT_GT(std::count(pixels, pixels + image.width() * image.height(), qRgba(76, 76, 76, 0)), 1000);

    run({m_CalculatePath, "grabvideo(a.mp4,64,48,1)"});
    EXPECT_THAT(m_Output, HasSubstr("Video 'a.mp4' encoding done"));
    // The moov box is the index of an MP4 file, without which it cannot be played. Finding it
    // shows that the program finished the video before it ended.
    EXPECT_TRUE(readFile(path("a.mp4")).contains("moov"));
}

TEST_F(GrabbedFiles, AFullDiskCostsNoFile)
{
    writeFile(path("a.bmp"), "older");
    writeFile(path("a.mp4"), "older");
    // Two blocks are 1024 bytes as POSIX counts them, and an uncompressed bitmap 200 pixels wide
    // fills that within a few rows. Mesa's shader cache is off because its files would meet the
    // same limit.
    EXPECT_EQ(run({"grabimage(a.bmp,200)", m_CalculatePath, "setvideosettings(1,25,100,0)", "grabvideo(a.webm,64,48,1)",
                   "setvideosettings(1,25,1200,1)", "grabvideo(a.mp4,640,480,1)"},
                  "trap '' XFSZ && ulimit -f 2 && export MESA_SHADER_CACHE_DISABLE=true"),
              2);
    EXPECT_THAT(m_Output, AllOf(HasSubstr("Couldn't save image 'a.bmp'!"), HasSubstr("Video 'a.mp4' was not written"),
                                HasSubstr("bytes to temporary file"), HasSubstr("Video 'a.webm' was not written")));
    // The video a.webm had no older version, so nothing by that name may remain.
    EXPECT_THAT(findGrabbed(), ElementsAre("a.bmp", "a.mp4"));
    EXPECT_EQ(readFile(path("a.bmp")), "older");
    EXPECT_EQ(readFile(path("a.mp4")), "older");
}

TEST_F(GrabbedFiles, WhatABatchRunCannotDoIsRefused)
{
    // The two videos differ only in their last argument, yet each of the three commands has its
    // own reason in the console.
    EXPECT_EQ(run({"grabimage(a.png,200)", "grabvideo(a.mp4,0,0,1)", "grabvideo(a.mp4,0,0,0)"}, "unset DISPLAY"), 2);
    EXPECT_THAT(m_Output, AllOf(HasSubstr("Your graphics card doesn't support framebuffer objects - abort!"),
                                HasSubstr("Your OpenGL implementation doesn't support framebuffer objects"),
                                HasSubstr("Nothing could stop a recording")));
    EXPECT_THAT(findGrabbed(), IsEmpty());
}
