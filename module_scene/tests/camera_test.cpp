/*
 * Tests the camera by where scene points end up in the view, rather than by its inner values.
 * scenePointSeen takes a point to eye coordinates, and the projection takes it on to the screen,
 * where 1 is the edge of the view. saved and loaded turn a camera into XML and back, so that whole
 * views can be compared as text.
 */
#include "module_scene/view/camera.h"
#include "module_scene/view/scenedrawer.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <gmock/gmock.h>

#include <cmath>

namespace zeb::scene {
namespace {

using Matrix = Camera::Matrix;
using Quaternion = Camera::Quaternion;
using Vector = Camera::Vector;
using testing::DoubleNear;
using testing::ElementsAre;

std::vector<double> xyz(const Vector& v)
{
    return {v[0], v[1], v[2]};
}

// Scales and turns the scene, then moves it away from the eye, which looks along negative z. The
// middle of the view lies at z = -200, as the tests below expect.
Vector scenePointSeen(const Camera& camera, Vector point)
{
    return Matrix::createTranslation(0, 0, SceneDrawer::ZOBJECTCENTER) * camera.getScaledTransform() * point;
}

auto isNear(double x, double y, double z)
{
    return ElementsAre(DoubleNear(x, 1e-9), DoubleNear(y, 1e-9), DoubleNear(z, 1e-9));
}

auto isNear(const Vector& v)
{
    return isNear(v[0], v[1], v[2]);
}

// The surrounding element is needed because the camera writes only the contents of a window.
QString saved(const Camera& camera)
{
    QString text;
    QXmlStreamWriter writer(&text);
    writer.writeStartElement("window");
    camera.saveTo(&writer);
    writer.writeEndElement();
    return text;
}

Camera loaded(const QString& text)
{
    QXmlStreamReader reader(text);
    reader.readNextStartElement();
    Camera camera;
    camera.loadFrom(&reader);
    // Loading has to stop at an end tag or at a reading error, also for broken text, so that a
    // caller can read on from there.
    EXPECT_TRUE(reader.isEndElement() || reader.hasError());
    return camera;
}

TEST(Camera, TurnsToTheSideAndThenUpOrDown)
{
    const auto turned = [](const Camera::Vector3& angles, const Vector& point) {
        Camera camera;
        camera.turn(Camera::rotationBy(angles));
        return xyz(camera.getTransform() * point);
    };
    const double sine = std::sin(0.03), cosine = std::cos(0.03);
    EXPECT_THAT(turned({0, 0.03, 0}, {0, 0, 1, 1}), isNear(sine, 0, cosine));
    EXPECT_THAT(turned({0.03, 0, 0}, {0, 0, 1, 1}), isNear(0, -sine, cosine));
    EXPECT_THAT(turned({0, 0, 0.03}, {1, 0, 0, 1}), isNear(cosine, sine, 0));
    // Shows the order. The turn about y takes (1, 0, 0) to (0, 0, -1), and the turn about x takes
    // that to (0, 1, 0). The other way round the result would be (0, 0, -1).
    EXPECT_THAT(turned({M_PI / 2, M_PI / 2, 0}, {1, 0, 0, 1}), isNear(0, 1, 0));
}

TEST(Camera, StaysARotationAfterThousandsOfTurns)
{
    Camera camera;
    camera.pan(7, 8);
    // The angles vary and do not cancel out, so rounding errors could add up over the turns. The
    // columns must keep length 1, or the scene would slowly be stretched.
    for (int i = 0; i < 20000; ++i)
        camera.turn(Camera::rotationBy({0.03 * (i % 5 - 1), 0.04 * (i % 7 - 3), 0.1 * (i % 3)}));
    const Matrix& transform = camera.getTransform();
    for (int column = 0; column < 3; ++column)
        EXPECT_NEAR(std::hypot(transform(0, column), transform(1, column), transform(2, column)), 1, 1e-12);
    // Turning without a pivot goes about the scene's origin, so the origin stays where pan has put
    // it.
    EXPECT_THAT(xyz(transform * Vector(0, 0, 0, 1)), isNear(7, 8, 0));
}

TEST(Camera, ZoomsAndTurnsAboutTheMiddleOfTheViewWhenTheOriginIsOutOfIt)
{
    Camera camera;
    camera.pan(10, -4);
    camera.zoom(10);
    EXPECT_EQ(camera.getScale(), 10);
    // At scale 10 the origin is seen at x = 100. That is inside a view twice as wide as high, so
    // it is the pivot there. In a square view it is outside, and the pivot is the scene point in
    // the middle, (-10, 4, 0).
    EXPECT_THAT(xyz(camera.getPivot(2)), isNear(0, 0, 0));
    EXPECT_THAT(xyz(camera.getPivot(1)), isNear(-10, 4, 0));
    // The second zoom takes the origin out of the wide view too. Both turns then go about the
    // middle, which therefore has to stay in place.
    camera.zoom(10);
    camera.turn(Camera::rotationBy({1, 2, 3}), camera.getPivot(2));
    camera.setRotation({0, 1, 0, 0}, camera.getPivot(2));
    EXPECT_THAT(xyz(scenePointSeen(camera, {-10, 4, 0, 1})), isNear(0, 0, -200));
    // Factors of 0 and infinity end at the limits, so the scale remains a usable number.
    camera.zoom(0);
    EXPECT_EQ(camera.getScale(), Camera::SmallestScale);
    camera.zoom(INFINITY);
    EXPECT_EQ(camera.getScale(), Camera::LargestScale);
}

TEST(Camera, ShowsABoxWholeAndAsLargeAsItFits)
{
    using zeb::math::Box4;
    constexpr double Aspect = 2;
    // The largest distance of a corner from the middle, in units where the edge of the view is 1.
    // A result of 1 means that all corners are inside and one touches the edge.
    const auto getSpan = [](const Camera& camera, const std::vector<Box4>& boxes) {
        double span = 0;
        for (const Box4& box : boxes)
            for (unsigned i = 0; i < 8; ++i) {
                Vector corner = Camera::getProjection(Aspect) * scenePointSeen(camera, box.getVertex(i));
                corner.homogenize();
                span = std::max({span, std::abs(corner[0]), std::abs(corner[1])});
            }
        return span;
    };
    const Matrix upright = Matrix::createRotation({0, 0, 1, 0}, M_PI / 2);
    const std::vector<Box4> cases[] = {{Box4({0, 0, 0, 1}, {10, 20, 30, 0})},
                                       {Box4({0, 0, 0, 1}, {40, 1, 1, 0}).transformed(upright)},
                                       {Box4({-3000, 500, 7000, 1}, {0.5, 0.4, 0.3, 0})}, // a pebble far behind the eye
                                       {Box4({5e6, 1e6, 100, 1}, {100, 80, 60, 0})},
                                       {Box4({0, 0, 0, 1}, {100, 80, 60, 0}), Box4({0, 0, 2000, 1}, {10, 20, 30, 0})}};
    for (const auto& boxes : cases) {
        SCOPED_TRACE(boxes.front().getCenter()[0]);
        Camera camera;
        camera.turn({0.1, 0.2, 0, 1});
        // Before show, the boxes centred at x = 0 are in view, while those at -3000 and 5e6 are
        // not.
        EXPECT_EQ(camera.sees(boxes.front(), Aspect), std::abs(boxes.front().getCenter()[0]) < 1);
        camera.show(boxes, Aspect);
        EXPECT_NEAR(getSpan(camera, boxes), 1, 1e-6);
        for (const Box4& box : boxes)
            EXPECT_TRUE(camera.sees(box, Aspect));
    }

    Camera camera;
    camera.show({Box4({30, 0, 0, 1}, {10, 20, 30, 0})}, Aspect);
    // When the scene grows fourfold, the box centre moves from x = 30 to 120, and the camera has
    // to keep it in the middle.
    camera.followScale(4);
    EXPECT_THAT(xyz(scenePointSeen(camera, {120, 0, 0, 1})), isNear(0, 0, -200));
    EXPECT_FALSE(camera.sees(Box4({120, 0, 0, 1}, {1000, 1000, 1000, 0}), Aspect)) << "from its inside";

    camera.show({Box4({0, 0, 60, 1}, {2, 2, 2, 0})}, Aspect);
    EXPECT_TRUE(camera.sees(Box4({0, 0, 0, 1}, {400, 50, 50, 0}), Aspect)) << "a bone far behind a pebble";
}

TEST(Camera, RayRunsThroughWhatIsDrawnUnderThePoint)
{
    Camera camera;
    camera.turn(Camera::rotationBy({0.1, 0.2, 0}));
    camera.pan(12, -7);
    camera.zoom(1.7);
    const QSizeF size(640, 480);

    const Vector point(10, 20, -5, 1);
    Vector onScreen = Camera::getProjection(size.width() / size.height()) * scenePointSeen(camera, point);
    onScreen.homogenize();
    // Turns -1 to 1 into pixels. The middle gives (320, 240), and y is reversed because it counts
    // downwards on the screen.
    const QPointF position((1 + onScreen[0]) / 2 * size.width(), (1 - onScreen[1]) / 2 * size.height());

    const auto [near, far] = camera.getRay(position, size);
    const Vector along = (far - near).normalized();
    // As the direction has length 1, the cross product's length is the distance of the point from
    // the ray.
    EXPECT_NEAR((point - near).cross(along).length(), 0, 1e-9);
    EXPECT_NEAR(scenePointSeen(camera, near)[2], -SceneDrawer::ZNEAR, 1e-9);
    EXPECT_NEAR(scenePointSeen(camera, far)[2], -SceneDrawer::ZFAR, 1e-9);
}

TEST(Camera, ChangesInViewAxesWorkThatWayInTheScene)
{
    Camera camera;
    camera.turn(Camera::rotationBy({-0.3, 0.1, 0.3}));
    camera.pan(5, 6);
    const Vector point(1, 2, 3, 1);
    const Matrix& view = camera.getTransform();

    // The 0 as fourth component makes it a direction. Moved by it in the scene, the point must
    // shift by exactly (3, 4, 5) in the view, whatever the camera's rotation.
    EXPECT_THAT(xyz(view * (point + camera.toScene(Vector(3, 4, 5, 0))) - view * point), isNear(3, 4, 5));

    const auto rotation = Camera::rotationBy({0.03, 0, 0});
    Camera turned = camera;
    turned.turn(rotation);
    // Turning the point in the scene and then viewing it must give the same as viewing it with the
    // turned camera.
    EXPECT_THAT(xyz(view * (camera.toScene(rotation) * point)), isNear(turned.getTransform() * point));
}

TEST(Camera, SavedViewComesBackToTheLastBit)
{
    Camera camera;
    camera.turn(Camera::rotationBy({0.1, 0.2, 0}));
    // One third has no finite decimal form, so too few digits in the text would show up as a
    // difference after loading.
    camera.pan(1 / 3.0, 1e-7);
    camera.zoom(1.1);
    const QString text = saved(camera);
    EXPECT_TRUE(text.startsWith(R"(<window><transform><entry col="0" row="0">)")) << text.toStdString();
    EXPECT_EQ(saved(loaded(text)), text);
}

TEST(Camera, LoadingReplacesWhatCannotBeUsed)
{
    const QString untouched = saved(Camera());
    // Each of these must leave a new camera as it was: indices outside the matrix, a first column
    // of zeros, text that is no number, impossible scales, unknown elements and a text that breaks
    // off.
    const char* const useless[] = {
        "<window/>",
        "<window><entry col='4' row='0'>5</entry><entry col='-1' row='0'>5</entry></window>",
        "<window><entry col='0' row='0'>0</entry></window>",
        "<window><entry col='0' row='0'>nan</entry></window>",
        "<window><entry col='0' row='0'>words</entry></window>",
        "<window><scale>0</scale><oldscale>-1</oldscale></window>",
        "<window><scale>inf</scale></window>",
        "<window><unknown><deep>1</deep></unknown></window>",
        "<window><entry col='0' row='0'>0",
    };
    for (const char* text : useless)
        EXPECT_EQ(saved(loaded(text)), untouched) << text;
    // Usable values are still taken. The file names the column first and the matrix takes the row
    // first, so column 3, row 1 is read back as (1, 3).
    EXPECT_EQ(loaded("<window><entry col='3' row='1'>7</entry><scale>2</scale></window>").getTransform()(1, 3), 7);
}

} // namespace
} // namespace zeb::scene
