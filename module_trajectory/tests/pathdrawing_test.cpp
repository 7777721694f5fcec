// What the view shows of paths, limits and results.

#include "module_scene/view/scenepanel.h"
#include "module_trajectory/tests/pathtools.h"

using namespace zeb::trajectory;
using namespace zeb::trajectory::fixtures;

namespace {

// The two colours differ only in green, and findPixels compares whole pixels exactly, so neither
// can be counted as the other.
const QColor Step(255, 84, 20);
const QColor ProperMotionStep(255, 0, 20);

struct PathDrawing : PathToolsTest
{
    /// Around the pixels of a colour in a view of the scene without its models, and how many they are.
    std::pair<QRect, int> findPixels(const QColor& color) const
    {
        find("sheet")->setVisible(false);
        find("cube")->setVisible(false);
        zeb::gui::ScenePanel panel(m_Scene, nullptr);
        panel.resize(400, 400);
        const QImage image = panel.grabFramebuffer();
        std::pair<QRect, int> found;
        // A null rectangle united with a pixel gives that pixel, so the first hit starts the
        // bounds. Without a hit the rectangle stays null and the count zero.
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.pixel(x, y) == color.rgb())
                    found = {found.first | QRect(x, y, 1, 1), found.second + 1};
        return found;
    }
    int count(const QColor& color) const { return findPixels(color).second; }
};

} // namespace

// The second triangle is the first one moved by 4 in y, so a radius of 4.1 still takes it in and
// one of 3.9 does not.
TEST_F(PathDrawing, ATriangleTurnsRedAtTheSphereWhateverTheMeasure)
{
    m_Scene->setMeasuring(0.25);
    run("addscenetriangle(0,0,1,3,0,1,0,3,1,cube)");
    run("addscenetriangle(0,4,1,3,4,1,0,7,1,cube)");
    trianglePath()->setRadiusColor({1, 200, 3});
    trianglePath()->setRadiusOne(4.1);
    const auto [sphere, pixels] = findPixels({1, 200, 3});
    const int redAtFirst = count(Qt::red);
    const QRect joints = findPixels(Qt::cyan).first;
    EXPECT_NEAR(sphere.top(), joints.top(), 4);

    trianglePath()->setRadiusOne(3.9);
    EXPECT_GT(count(Qt::red), redAtFirst + 20);
    trianglePath()->setRadiusVisible(false);
    EXPECT_EQ(count({1, 200, 3}), 0);
}

// Step 1 is the flagged one. Once it is also the present step, its colour gains pixels and the
// plain colour loses some.
TEST_F(PathDrawing, TheSimpleResultMarksProperMotionAndThePresentStep)
{
    TrajectoryInfo& result = *TrajectoryHandler::getInstance()->getTrajectoryInfo();
    result.setPointsAndMatricies({{5, 5, 5, 1}, {15, 5, 5, 1}, {25, 5, 5, 1}}, {{}, {}, {}}, {}, {false, true, false});
    result.setSceneElement(find("cube").get());
    const int plain = count(Step), flagged = count(ProperMotionStep);
    EXPECT_GT(flagged, 0);
    result.setPosition(1);
    EXPECT_LT(count(Step), plain);
    EXPECT_GT(count(ProperMotionStep), flagged);
    result.reset();
    EXPECT_EQ(count(Step) + count(ProperMotionStep), 0);
}

TEST_F(PathDrawing, EveryNthResultTriangleIsDrawnAndThePresentOne)
{
    // Triangle i starts at x = 10 i, with its second corner 8 further in x and its third 8 higher
    // in y. Triangle 1 thus has the corners (10, 3, 5), (18, 3, 5) and (10, 11, 5).
    std::deque<ResultTriangle> triangles(4);
    for (int i = 0; i < 4; ++i)
        for (int corner = 0; corner < 3; ++corner)
            std::copy_n(std::array{10.0 * i + (corner == 1) * 8, 3 + (corner == 2) * 8.0, 5.0, 1.0}.data(), 4,
                        &triangles[i](0, corner));
    AdvancedTrajectoryInfo& result = *TrajectoryHandler::getInstance()->getAdvancedTrajectoryInfo();
    result.setTrianglesAndMatrices(triangles, std::deque<Poses>(4), {}, {false, true});
    // The flagged triangle 1 is skipped at first. With every third drawn, triangles 0 and 3 appear
    // and the drawing grows wider, up to x = 38.
    EXPECT_EQ(count(ProperMotionStep), 0);
    const int widthOfThree = findPixels(Step).first.width();
    setProjectSetting("settings/resulttriangles", 3);
    EXPECT_GT(findPixels(Step).first.width(), widthOfThree);
    // Triangle 1 is no multiple of 3, so it shows here just because it is the present one. A
    // setting of 0 hides even that.
    result.setPosition(1);
    EXPECT_GT(count(ProperMotionStep), 0);
    setProjectSetting("settings/resulttriangles", 0);
    EXPECT_EQ(count(Step) + count(ProperMotionStep), 0);
}
