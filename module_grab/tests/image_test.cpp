/*
 * Draws small scenes and checks single pixels, sizes and warnings. Some tests call drawInTiles
 * through Image::draw, with a fixed view and camera, so that pixel positions can be written as
 * numbers; others run the grabimage command and read the saved file back. The remaining ones check
 * the tile grid, a single offscreen view, and a grab into the caller's own image from two threads.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/event/eventmanager.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_grab/commands/grabimage.h"
#include "module_grab/rendering/offscreenview.h"
#include "module_grab/rendering/tiledimage.h"
#include "module_grab/rendering/tilegrid.h"
#include "module_grab/tests/viewtest.h"
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tree/sceneevents.h"

#include <future>

using namespace testing;
using namespace zeb::grab;
using namespace zeb::grab::fixtures;
using namespace zeb::main;
using zeb::commands::grab::GrabImage;
using zeb::math::Matrix4;
using zeb::test::readFile;
using zeb::test::writeFile;

namespace {

// The grey of the view's background with no opacity. The colour is part of the comparison, so an
// untouched pixel must keep it.
const QRgb Empty = qRgba(76, 76, 76, 0);

/// As they look on a page: the colour of a pixel with little alpha is rounded by more than one.
int countDifferent(const QImage& first, const QImage& second)
{
    const QImage a = first.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const QImage b = second.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    int count = 0;
    // Walks over the pixels, 4 bytes each; one counts as different when any of its channels is off
    // by more than 1. Both images must have the same size, as only the first one's is used.
    for (qsizetype i = 0; i < a.sizeInBytes(); i += 4)
        count +=
            !std::equal(a.bits() + i, a.bits() + i + 4, b.bits() + i, [](int x, int y) { return abs(x - y) <= 1; });
    return count;
}

struct Image : ViewTest
{
    // The size of the view stays the same while the image grows with the enlargement, so the same
    // part of the scene is drawn with more pixels.
    static QImage draw(int largestTile = LargestTile, int enlargement = 1)
    {
        const QSize view(301, 203);
        QImage image(view * enlargement, QImage::Format_ARGB32);
        EXPECT_TRUE(drawInTiles(
            image, Matrix4::createIdentity(), view, [](int) { return true; }, largestTile));
        return image;
    }
};

TEST(Tiles, CoverThePictureFromItsLowerLeftCorner)
{
    // 10000 = 19 × 512 + 272 gives 20 columns, and 5625 = 10 × 512 + 505 gives 11 rows, so 220
    // tiles.
    const TileGrid grid({10000, 5625}, 512);
    EXPECT_EQ(grid.getCount(), 220);
    EXPECT_EQ(grid.getTile(0), QRect(0, 5625 - 512, 512, 512));
    // Index 219 is column 19 of row 10: left is 19 × 512 = 9728 and bottom is 5625 - 5120 = 505,
    // so the tile reaches the top of the picture.
    EXPECT_EQ(grid.getTile(219), QRect(10000 - 272, 0, 272, 505));
    // A width that divides evenly must not add an empty column, and a single row of pixels still
    // needs a tile.
    EXPECT_EQ(TileGrid({1024, 1}, 512).getCount(), 2);
}

TEST_F(Image, HasTheShapeOfTheViewAndATransparentBackground)
{
    addBall("ball", 20, Qt::red)->translate(50, 30, 0);
    // The height follows from the view: 1000 × 900 / 1600 = 562.5, cut to 562.
    panel->setFixedSize(1600, 900);
    run(QString("grabimage(%1,1000)").arg(path("a.png")));
    run(QString("grabimage(%1,1000)").arg(path("a.jpg")));
    EXPECT_THAT(takeWarnings(), IsEmpty());

    const QImage image(path("a.png"));
    ASSERT_EQ(image.size(), QSize(1000, 562));
    // 281 pixels are 200 × 0.4274 of the scene.
    const QPoint middle(500 + 164, 281 - 99);
    EXPECT_GT(qRed(image.pixel(middle)), 200);
    // The mask leaves out red, which depends on the light; the pixel must be opaque and have
    // neither green nor blue.
    EXPECT_EQ(image.pixel(middle) & 0xff00ffff, 0xff000000);
    // The radius of 20 is about 66 pixels at 281 / (200 × 0.4274) = 3.29 pixels per unit, so 62
    // lies on the ball and 72 beside it.
    for (const QPoint& way : {QPoint(1, 0), QPoint(-1, 0), QPoint(0, 1), QPoint(0, -1)}) {
        EXPECT_NE(image.pixel(middle + 62 * way), Empty);
        EXPECT_EQ(image.pixel(middle + 72 * way), Empty);
    }
    EXPECT_EQ(image.pixel(45, 562 - 45), Empty) << "no axes in the corner";
    // JPEG keeps no alpha, so the background of the view has to be in the file.
    EXPECT_EQ(QImage(path("a.jpg")).pixel(0, 0), qRgb(76, 76, 76));
    EXPECT_EQ(zebSettings()->value("lastGrabImageDirectory").toString(), folder.path());
}

TEST_F(Image, ManyTilesGiveThePictureOfOne)
{
    QImage before;
    // Compares one tile with many, and also with the scene of the step before: an effect that
    // changed fewer than 1000 pixels would not show that tiles cope with it. The steps add up, so
    // the last has them all.
    const auto expectSame = [&](const char* what) {
        const QImage whole = draw();
        // Tiles of 37 pixels cut 301 × 203 into 9 × 6 = 54, with narrower ones at the right and at
        // the top. Fewer than 100 of the 61,103 pixels may differ.
        EXPECT_LT(countDifferent(whole, draw(37)), 100) << what;
        if (!before.isNull()) {
            EXPECT_GT(countDifferent(whole, before), 1000) << what;
        }
        before = whole;
    };
    auto* const ball = addBall("ball", 60, Qt::white);
    expectSame("plain");

    auto* const glass = addBall("glass", 40, Qt::blue);
    glass->translate(50, 20, 60);
    glass->setOpacity(0.5);
    expectSame("transparent");

    auto* const plane = new zeb::scene::ClippingPlane;
    scene->addElement(plane);
    run(QString("rotate(%1,1,1,0,130,1,0)").arg(plane->getName()));
    plane->addChild(ball, true);
    expectSame("clipped");

    zebSettings()->setValue("settings/stereomode", 1);
    zebSettings()->setValue("settings/stereodisparity", 6);
    expectSame("stereo");
}

TEST_F(Image, AModelHasItsOpacityWhateverItsColoursHold)
{
    // What the middle shows without a ball, needed below to work out the mixture.
    const QRgb behind = draw().pixel(150, 100);
    for (const bool perFace : {false, true})
        for (const std::uint8_t alpha : {0, 255}) {
            SCOPED_TRACE(Message() << "per face " << perFace << ", alpha " << int(alpha));
            scene->cleanScene();
            auto* const ball = addBall("ball", 60, Qt::white);
            // Vertices and faces get the same colour, so the result must not depend on which of
            // them is drawn; their alpha of 0 or 255 must have no effect.
            auto& mesh = ball->getMeshModel()->m_Mesh;
            mesh.enable(mesh.FaceColor);
            for (auto& vertex : mesh.vert)
                vertex.C() = {0, 255, 0, alpha};
            for (std::size_t i = 0; i < mesh.face.size(); ++i)
                mesh.faceColor(i) = {0, 255, 0, alpha};
            ball->setRenderPerFace(perFace);
            const QRgb solid = draw().pixel(150, 100);
            EXPECT_GT(qGreen(solid), 200);
            // Opaque, with neither red nor blue; the green is left out as it depends on the light.
            EXPECT_EQ(solid & 0xffff00ff, 0xff000000);
            EXPECT_EQ(draw().pixel(0, 0), Empty);

            ball->setOpacity(0.5);
            const QRgb half = draw().pixel(150, 100);
            // At half opacity the pixel is the mean of the ball and of what is behind it. The ball
            // has no red, so half of the red behind remains.
            EXPECT_NEAR(qGreen(half), (qGreen(solid) + qGreen(behind)) / 2, 2);
            EXPECT_NEAR(qRed(half), qRed(behind) / 2, 2);
            // The other way of colouring must lead to the same alpha.
            ball->enableAdvancedColoring(true);
            EXPECT_NEAR(qAlpha(draw().pixel(150, 100)), qAlpha(half), 1);
        }
}

TEST_F(Image, OnlyAFileWithoutAlphaHasTheBackgroundInATransparentScan)
{
    addBall("ball", 60, Qt::blue)->setOpacity(0.5);
    scene->getRootNode()->setVisible(false); // its axes are opaque
    QColor colors[2];
    for (const char* format : {"png", "bmp"}) {
        run(QString("grabimage(%1,300)").arg(path("a.") + format));
        const QImage image(path("a.") + format);
        // The index is whether the file has alpha: 0 for the bmp, called seen below, and 1 for the
        // png, called own.
        colors[image.hasAlphaChannel()] = image.pixelColor(image.rect().center());
    }
    const auto& [seen, own] = colors;
    // The png holds the pure blue of the ball; the bmp holds it mixed half and half with the grey
    // of 76, so its red is 38.
    EXPECT_NEAR(own.red(), 0, 3);
    EXPECT_NEAR(seen.red(), 76 / 2, 2);
    EXPECT_NEAR(seen.blue(), (own.blue() + 76) / 2, 2);
}

TEST_F(Image, AnOpenScanShowsBothOfItsSidesAlsoWhenItIsTransparent)
{
    auto* const sheet = zeb::scene::fixtures::addModel(zeb::mesh::shapes::sheet(9), "sheet");
    sheet->setOrigin(Matrix4::createTranslation(-40, -40, 0));
    for (const double opacity : {1.0, 0.5})
        for (const double turn : {0.0, M_PI}) {
            sheet->setOpacity(opacity);
            // A half turn about the y axis brings the other side of the sheet to the front.
            sheet->rotate(0, 1, 0, turn);
            EXPECT_GT(qGreen(draw().pixel(160, 90)), 110) << opacity << ' ' << turn;
        }

    // Its pivot stands before the scan, so it is drawn later.
    auto* const ball = addBall("ball", 30, Qt::red);
    ball->setOpacity(0.5);
    // The pivot is at z = 10, before the sheet, but the origin sets the ball itself 60 further
    // back, behind it. Red shows there only if the sheet, drawn first, does not cover the ball.
    ball->setTransformMatrix(Matrix4::createTranslation(0, 0, 10));
    ball->setOrigin(Matrix4::createTranslation(0, 0, -60));
    const QRgb behind = draw().pixel(165, 113);
    EXPECT_GT(qRed(behind), qGreen(behind) + 30) << "the inner side hides no other transparent model";
}

TEST_F(Image, HasTheShapeThatTheViewHadInFrontOfOtherTabs)
{
    auto* const other = new QWidget;
    Overseer::getWorkspaceWindow("In front", other)->show();
    EXPECT_SOON(panel->getPictureSize(), other->size());
    // If both sizes were the same, the picture could not tell which of them was used.
    EXPECT_NE(panel->size(), other->size());
    run(QString("grabimage(%1,1000)").arg(path("a.png")));
    EXPECT_EQ(QImage(path("a.png")).size(), QSize(1000, 1000 * other->height() / other->width()));
}

TEST_F(Image, LinesGrowWithThePicture)
{
    scene->addElement(new zeb::scene::SceneCoordinateSystem);
    const auto getCoveredShare = [](const QImage& image) {
        // ARGB32 rows have no padding, so the pixels can be read as one array.
        const auto* const pixels = reinterpret_cast<const QRgb*>(image.constBits());
        const qsizetype count = image.width() * image.height();
        return double(count - std::count(pixels, pixels + count, Empty)) / count;
    };
    const double share = getCoveredShare(draw());
    // An empty picture would pass the comparison below with a share of 0.
    EXPECT_GT(share, 0.01);
    // Lines that stayed as thin as before would be 4 times as long in 16 times the area, and their
    // share would fall to about a quarter.
    EXPECT_NEAR(getCoveredShare(draw(LargestTile, 4)), share, 0.2 * share);
}

TEST_F(Image, TheAxesInTheCornerOfAVideoKeepTheirSizeAtEveryZoom)
{
    OffscreenView view;
    const auto drawAxes = [&view](double zoom) {
        QImage frame(300, 200, QImage::Format_ARGB32);
        const OffscreenView::Shot shot{Matrix4::createScaling(zoom), Frustum::centered(0.4, frame.size()),
                                       zeb::scene::SceneDrawer::PASS_INFOLAYER};
        EXPECT_EQ(view.draw(shot, frame, frame.rect()), OffscreenView::Drawn);
        return frame;
    };
    const QImage frame = drawAxes(1);
    // Makes sure that axes were drawn at all; otherwise three empty frames would be equal too.
    EXPECT_NE(frame.pixel(60, 154), Empty);
    EXPECT_EQ(drawAxes(4), frame);
    EXPECT_EQ(drawAxes(0.25), frame);
}

TEST_F(Image, WhatIsOpaqueStaysSoBehindGlass)
{
    addBall("ball", 60, Qt::white);
    auto* const glass = addBall("glass", 40, Qt::blue);
    // The glass stands between the camera and the white ball. Blending must not lower the alpha
    // that the ball has already given the pixel, or a page would shine through.
    glass->translate(0, 0, 60);
    glass->setOpacity(0.5);
    EXPECT_EQ(qAlpha(draw().pixel(150, 100)), 255);
}

TEST_F(Image, WaitsForTheContactsOfTheLastMove)
{
    addBall("a", 20, Qt::red);
    addBall("b", 20, Qt::green);
    zebSettings()->setValue("settings/realtimecollision", false);
    // The setting is written directly, so the program has to be told that it changed.
    EventManager::fireEvent(Event(zeb::events::SETTINGS_CHANGED, nullptr, nullptr));
    QAction* const detection = zeb::test::actionOf("activatecollision");
    detection->trigger();
    EXPECT_SOON(zeb::collision::Handler::getInstance()->getCollisionActivation(), true);

    using zeb::events::DETECT_COLLISION, zeb::events::SCENE_STRUCTURE_LOCKED;
    zeb::scene::fixtures::EventRecorder events({DETECT_COLLISION, SCENE_STRUCTURE_LOCKED});
    run("translate(b,10,0,0,0)");
    // Follows the move at once, so the contacts may still be in calculation when the grab begins.
    run(QString("grabimage(%1,100)").arg(path("a.png")));
    const auto seen = events.take();
    ASSERT_THAT(seen, Contains(FieldsAre(DETECT_COLLISION, _, _)).Times(2)) << "its beginning and its end";
    // The lock of the grab comes after both events of the detection, so the picture is drawn with
    // the new contacts.
    EXPECT_THAT(seen.back(), FieldsAre(SCENE_STRUCTURE_LOCKED, _, _));
    // The action toggles; the detection is switched off again for the tests that follow.
    detection->trigger();
}

TEST_F(Image, TheCallersImageIsFilledFromAnyThread)
{
    addBall("ball", 20, Qt::green);
    const Matrix4 camera = Matrix4::createScaling(3);
    const auto grab = [&, view = panel.data()] {
        QImage image(200, 100, QImage::Format_ARGB32);
        // A property of the caller's image that drawing must leave alone.
        image.setDotsPerMeterX(23622);
        Overseer::getCommandProcessor()->processCommand(new GrabImage(&image, &camera, view), Command::Inline);
        return image;
    };
    const QImage here = grab();
    // Scaled by 3, the radius of 20 is about 50 / (200 × 0.4274) × 60 = 35 pixels: 30 to the left
    // is on the ball and 45 is not. Without the camera it would be about 12.
    EXPECT_GT(qGreen(here.pixel(100 - 30, 45)), 100);
    EXPECT_EQ(here.pixel(100 - 45, 45), Empty);
    EXPECT_EQ(here.dotsPerMeterX(), 23622);

    std::future<QImage> there = std::async(std::launch::async, grab);
    // Polled, because get() would block this thread while the other one draws.
    EXPECT_SOON(there.wait_for(std::chrono::seconds(0)), std::future_status::ready);
    EXPECT_EQ(there.get(), here);
    EXPECT_THAT(filesIn(folder), IsEmpty());
}

TEST_F(Image, WhatIsRefusedOrStoppedCostsNoFile)
{
    // The view is twice as high as wide, so the heights in the warnings below are twice the widths
    // asked for.
    panel->setFixedSize(400, 800);
    writeFile(path("a.png"), "older");
    const auto warningsOf = [&](const QString& name, const QString& width) {
        run(QString("grabimage(%1,%2)").arg(path(name), width));
        return takeWarnings().join('\n');
    };
    EXPECT_EQ(warningsOf("a.png", "wide"), "Parameter failure");
    EXPECT_EQ(warningsOf("a.png", "1"), "Target picture (1 x 2) size is to small!");
    EXPECT_EQ(warningsOf("a.PNG", "100"), "No valid image file extension selected");
    // The height is what is too much: an icon has at most 256 pixels on a side.
    EXPECT_EQ(warningsOf("a.ico", "200"), "200 x 400 pixels are too many for an icon");
    EXPECT_EQ(warningsOf("a.png", "1000000"), "Couldn't create image buffer with size (1000000 x 2000000)");
    // A height of 4,000,000,000 does not fit into an int, so it has to be calculated wider to be
    // refused with the right number.
    EXPECT_EQ(warningsOf("a.png", "2000000000"), "Couldn't create image buffer with size (2000000000 x 4000000000)");
    EXPECT_EQ(warningsOf("no/a.png", "100"), "Couldn't save image '" + path("no/a.png") + "'!");

    // The scene is locked when drawing begins, so the command is aborted while it is at work.
    const auto stop = [](const Event*) { ModuleManager::getCommand("grabimage")->abort(); };
    takeConsole();
    {
        // The scope ends the listener; the later commands would be aborted as well.
        const zeb::test::Listener listener(zeb::events::SCENE_STRUCTURE_LOCKED, stop);
        EXPECT_EQ(warningsOf("a.png", "100"), "");
    }
    EXPECT_THAT(takeConsole(), ElementsAre("Image grabbing aborted"));
    // An abort has to give back the lock and the waiting cursor, or the scene could not be moved
    // any more.
    EXPECT_FALSE(scene->isTransformLocked());
    EXPECT_FALSE(QGuiApplication::overrideCursor());

    EXPECT_TRUE(zeb::test::actionOf("grabimage")->isEnabled());
    closeViews();
    EXPECT_SOON(zeb::test::actionOf("grabimage")->isEnabled(), false);
    EXPECT_EQ(warningsOf("a.png", "100"), "There is no active scene window selected");

    // Neither the refusals nor the failed saving nor the abort left a file or changed the older
    // one.
    EXPECT_THAT(filesIn(folder), ElementsAre("a.png"));
    EXPECT_EQ(readFile(path("a.png")), "older");
}

} // namespace
