/*
 * Checks the grids of placements that a job tries: how their positions, directions and self angles
 * are generated, how they are saved and loaded, and what is refused. The points are tested
 * directly through the static functions of the builder, and whole grids through `build`, which
 * places two elements in the global scene and may get a ball back when the wanted type does not
 * fit them. What is logged on the way is collected in `messages`, so tests that count messages
 * clear them before the part they look at.
 */
#include "kernel/log/logger.h"
#include "module_indentation/elements/sceneindentationplane.h"
#include "module_indentation/gridbuilder.h"
#include "module_scene/tests/fixtures.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

#include <QXmlStreamReader>

#include <random>

namespace zeb::indentation {
namespace {

using namespace testing;
using zeb::math::Matrix4;
using zeb::scene::SceneElement;
using zeb::scene::SceneVCGModel;
using zeb::scene::indentation::SceneIndentationPlane;
using zeb::scene::trajectory::SceneTrajectoryGroup;
using ElementHandle = zeb::util::ZPointer<SceneElement>;

constexpr double Degree = M_PI / 180;

/// Directions to all sides of +z, and a single self angle.
Grid::ShieldInfo makeInfo(double stepping = 90)
{
    Grid::ShieldInfo info;
    info.radianPolarStepping = info.radianAzimuthalStepping = stepping / 180 * M_PI;
    // Half a turn in both angles covers the half sphere around the direction below. With steps of
    // 90 degrees that makes five directions.
    info.polarEnd = info.azimuthalEnd = M_PI;
    info.sphereDirection = {0, 0, 1, 0};
    return info;
}

// As plain lists the points can be matched coordinate by coordinate, with a tolerance where one is
// needed.
std::vector<std::vector<double>> toLists(const Grid::Points& points)
{
    std::vector<std::vector<double>> lists;
    for (const Vector4& point : points)
        lists.push_back({point[0], point[1], point[2], point[3]});
    return lists;
}

// The scene is global, so it is emptied before and after each test; otherwise elements of one test
// would turn up in the next.
struct GridTest : Test
{
    GridTest()
    {
        scene->cleanScene();
        zeb::log::Logger::setListener([this](int, const char*, const QString& text) { messages << text; });
    }
    ~GridTest() override
    {
        // The listener writes to a member of this object and must be gone before that member is.
        zeb::log::Logger::setListener({});
        scene->cleanScene();
    }

    /// A box around its own origin.
    ElementHandle addBox(const QString& name, const Matrix4& transform, double x = 2, double y = 2, double z = 2)
    {
        // One triangle is enough: two of its corners are opposite corners of the box, so its
        // bounds are those of the whole box. By default they reach from -1 to 1 on each axis.
        const ElementHandle box = new SceneVCGModel(
            zeb::scene::fixtures::makeMesh({{-x / 2, -y / 2, -z / 2}, {x / 2, y / 2, z / 2}, {x / 2, -y / 2, z / 2}},
                                           {{0, 1, 2}}),
            name);
        scene->addElement(box.get());
        box->setTransformMatrix(transform);
        return box;
    }

    ElementHandle addPlane(const Matrix4& transform)
    {
        // The name is the one that `build` passes on, so grids that ask for a plane find this one
        // as soon as it has been added.
        const ElementHandle plane = new SceneIndentationPlane("plane");
        scene->addElement(plane.get());
        plane->setTransformMatrix(transform);
        return plane;
    }

    std::shared_ptr<Grid> build(Grid::GridType type, const ElementHandle& fixed, const ElementHandle& moving,
                                double radius = 5, double distance = 5, double offset = 0, int parallel = 0)
    {
        // The transform of the fixed element serves as the frame of the grid. With the default
        // radius and distance of 5 a ball has 7 positions: its middle and one step to each side.
        return GridBuilder::buildGrid(type, radius, distance, fixed->getTransformMatrix(), fixed, moving, offset,
                                      makeInfo(), true, parallel, "plane");
    }

    const zeb::util::ZPointer<zeb::scene::Scene> scene = zeb::scene::_GlobalScene();
    QStringList messages;
};

// Gives the bare element without a document header, so that the tests can wrap it in an outer one.
QByteArray toXML(const Grid& grid)
{
    QByteArray xml;
    QXmlStreamWriter writer(&xml);
    grid.save(&writer);
    return xml;
}

TEST(SelfAngles, AreMultiplesWhenSymmetricAndAddedUpOtherwise)
{
    // Angles go in and come out in degrees. A symmetric list begins with 0, followed by the
    // negative multiples of the stepping and then the positive ones; the other kind starts at the
    // lower end and adds the stepping.
    const auto list = [](double start, double end, double stepping, bool symmetric) {
        Grid::ShieldInfo info;
        info.directionSteppingStart = start / 180 * M_PI;
        info.directionSteppingEnd = end / 180 * M_PI;
        info.directionStepping = stepping / 180 * M_PI;
        const Grid grid(Grid::FullSphere, {}, {}, 0, symmetric, info, "", 1, 1, 0);
        std::vector<double> degrees;
        // Rounded to a billionth of a degree, the angles can be compared exactly in spite of the
        // conversion to radians and back.
        for (const double angle : grid.getSelfAngles())
            degrees.push_back(std::round(angle / Degree * 1e9) / 1e9);
        return degrees;
    };
    EXPECT_THAT(list(-30, 30, 10, true), ElementsAre(0, -10, -20, -30, 10, 20, 30));
    EXPECT_THAT(list(30, -30, 10, true), ElementsAre(0, -10, -20, -30));
    EXPECT_THAT(list(-30, 30, 0, true), ElementsAre(0));
    EXPECT_THAT(list(-30, 30, 20, false), ElementsAre(-30, -10, 10, 30));
    EXPECT_THAT(list(-30, 30, 0, false), IsEmpty());
    // Thirty steps to each side and the middle make 61. Steps such as 0.1 have no exact binary
    // form, and the rounding must not cost the angle at the end.
    for (const double stepping : {1.0, 1.6, 0.1})
        for (const bool symmetric : {true, false})
            EXPECT_THAT(list(-30 * stepping, 30 * stepping, stepping, symmetric), SizeIs(61));
    // Would be about 30 / 1e-300 angles, so it has to be refused before anything is counted out.
    for (const bool symmetric : {true, false})
        EXPECT_THROW(list(0, 30, 1e-300, symmetric), zeb::Exception);
}

TEST_F(GridTest, ComesBackFromItsFileToTheBit)
{
    Grid::ShieldInfo info = makeInfo(37);
    info.directionStepping = 0.1;
    info.directionSteppingStart = -1 / 3.0;
    info.directionSteppingEnd = 0.7;
    info.azimuthalStart = 1e-17;
    // A third needs all digits of a double, 5e-324 is the smallest one above zero, and 2e300 is
    // near the other end. A writer that rounds or cuts off would change them.
    const Grid::Points positions{{1 / 3.0, -2e300, 5e-324, 1}, {0, 1, 2, 3}}, rotations{{0.1, 0.2, 0.3, 0}};
    for (const int type : {1, 2, 4, 8, 16, 32, 64, 128}) {
        // Symmetric for the first type and not for the others. The range does not begin at a
        // multiple of 0.1, so a lost flag would show in the self angles. The name has characters
        // that XML must escape.
        const Grid grid(Grid::GridType(type), positions, rotations, 3, type == 1, info, "a <b> & c", 0.1, 1 / 7.0, -3);
        const QByteArray xml = toXML(grid);
        QXmlStreamReader reader("<a>" + xml + "<next/></a>");
        reader.readNextStartElement();
        reader.readNextStartElement();
        const auto read = Grid::load(&reader);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->getType(), type);
        EXPECT_EQ(read->getPositions(), positions);
        EXPECT_EQ(read->getSelfAngles(), grid.getSelfAngles());
        // Saving once more also compares the values that are not asked for one by one above.
        EXPECT_EQ(toXML(*read), xml);
        // The reader has to stand at the end of the grid, so that whatever follows in a project
        // can be read on.
        EXPECT_TRUE(reader.readNextStartElement());
        EXPECT_EQ(reader.name().toString(), "next");
    }
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(GridTest, OfAnOlderRefinementHasTheSelfAnglesThatWereTried)
{
    const auto load = [](double start, double end) {
        // Eighteen digits bring both ends back as the same doubles.
        QXmlStreamReader reader(QString("<grid type=\"1\"><sphere><shield><directionStepping>1e-6</directionStepping>"
                                        "<directionSteppingStart>%1</directionSteppingStart>"
                                        "<directionSteppingEnd>%2</directionSteppingEnd></shield></sphere></grid>")
                                    .arg(start, 0, 'g', 18)
                                    .arg(end, 0, 'g', 18));
        reader.readNextStartElement();
        const auto grid = Grid::load(&reader);
        return grid ? grid->getSelfAngles() : std::vector<double>();
    };
    // A range that leaves out zero is counted from its start. As multiples of the stepping it
    // would take some 500 000 angles to get from zero to 0.5, and 0.5 itself might be missed by
    // rounding.
    EXPECT_THAT(load(0.5, 0.500002), ElementsAre(0.5, 0.500001, DoubleEq(0.500002)));
    EXPECT_THAT(load(-0.5, -0.499999), SizeIs(2));
    EXPECT_THAT(load(-1e-6, 1e-6), ElementsAre(0, -1e-6, 1e-6)) << "as of any other job";
}

TEST_F(GridTest, RefusesWhatIsNoGrid)
{
    const QString vectors = "<vector x=\"1\" y=\"2\" z=\"x\" h=\"1\"/><vector/><vector/>";
    const auto load = [&](const QString& xml) {
        QXmlStreamReader reader("<a>" + xml + "<next/></a>");
        reader.readNextStartElement();
        reader.readNextStartElement();
        const auto grid = Grid::load(&reader);
        // The document can be read on behind the grid.
        if (xml.endsWith("</grid>")) {
            EXPECT_TRUE(reader.readNextStartElement());
            EXPECT_EQ(reader.name().toString(), "next") << qPrintable(xml);
        }
        return grid;
    };
    // Each text must be refused with exactly one message of its kind, even where two values are
    // not finite. 1e999 is too large for a double and counts as infinite; a stepping of 1e-9 up to
    // 1 would mean a billion self angles.
    const struct
    {
        QString xml;
        const char* message;
    } Cases[] = {
        {"<job/>", "Current position is not a grid."},
        {toXML(Grid()), "unknown grid type"},
        {"<grid type=\"3\"><sphere><distance>nan</distance></sphere></grid>", "unknown grid type"},
        {"<grid type=\"1\"></grid>", "Current position is not a fullsphere grid."},
        {"<grid type=\"1\"><sphere><positions count=\"1\"><vector x=\"1\"/>",
         "If you read this, there must be an error!"},
        {"<grid type=\"1\"><sphere><distance>nan</distance><offset>inf</offset></sphere></grid>", "not finite"},
        {"<grid type=\"1\"><sphere><positions><vector x=\"1e999\"/><vector/></positions></sphere></grid>",
         "not finite"},
        {"<grid type=\"1\"><sphere><shield><sphereDirection y=\"-inf\"/></shield></sphere></grid>", "not finite"},
        {"<grid type=\"1\"><sphere><shield><directionStepping>1e-9</directionStepping>"
         "<directionSteppingEnd>1</directionSteppingEnd></shield></sphere></grid>",
         "more than 100000 self angles"},
    };
    for (const auto& [xml, message] : Cases) {
        messages.clear();
        EXPECT_FALSE(load(xml));
        EXPECT_THAT(messages.filter(message), SizeIs(1)) << qPrintable(messages.join('\n'));
    }

    messages.clear();
    // These flaws do not stop the loading: an element that is not known is passed over, a wrong
    // count is only logged, and the z that is no number becomes 0.
    const auto grid = load("<grid type=\"8\"><sphere><new><distance>3</distance></new><positions count=\"5\">" +
                           vectors + "</positions></sphere></grid>");
    ASSERT_TRUE(grid);
    EXPECT_THAT(messages, ElementsAre("There must be 5 positions but only found 3."));
    EXPECT_EQ(grid->getPositions()[0], Vector4(1, 2, 0, 1));
    EXPECT_THAT(grid->getRotations(), IsEmpty());
}

TEST_F(GridTest, KnowsItsPointsByTheirAddress)
{
    // The points are created alike, so their values could not tell the third from the first; only
    // the address can.
    const Grid grid(Grid::FullSphere, Grid::Points(3), Grid::Points(2), 0, true, {}, "", 1, 1, 0);
    EXPECT_EQ(grid.findPosition(&grid.getPositions()[2]), 2u);
    EXPECT_EQ(grid.findPosition(&grid.getRotations()[0]), std::nullopt);
    EXPECT_EQ(grid.findPosition(nullptr), std::nullopt);
    for (const int type : {1, 2, 4, 16, 32, 64, 128})
        EXPECT_EQ(Grid::findType(Grid::getTypeName(Grid::GridType(type))), type);
    EXPECT_EQ(Grid::findType(""), Grid::NoType);
}

TEST(GridPoints, FillABallFromItsMiddle)
{
    Grid::Points positions;
    // Positions exactly on the radius belong to the ball, here all but the middle.
    GridBuilder::buildSpherePositions(positions, 5, Matrix4::createIdentity(), 5);
    EXPECT_THAT(toLists(positions),
                ElementsAre(ElementsAre(0, 0, 0, 1), ElementsAre(5, 0, 0, 1), ElementsAre(-5, 0, 0, 1),
                            ElementsAre(0, 5, 0, 1), ElementsAre(0, -5, 0, 1), ElementsAre(0, 0, 5, 1),
                            ElementsAre(0, 0, -5, 1)));
    // With the radius 10 and the distance 5 these are the lattice points up to two steps from the
    // middle: 1 + 6 + 12 + 8 + 6 = 33. The matrix moves the ball without changing their number.
    for (const auto& [radius, count] : {std::pair{10, 33}, {50, 4169}}) {
        positions.clear();
        GridBuilder::buildSpherePositions(positions, radius, Matrix4::createTranslation(1, 2, 3), 5);
        EXPECT_EQ(int(positions.size()), count);
        EXPECT_EQ(positions[0], Vector4(1, 2, 3, 1));
    }
}

TEST(GridPoints, SpreadDirectionsAroundOne)
{
    const auto build = [](const Vector4& around, double stepping, double polarEnd = 180) {
        Grid::Points rotations;
        const double radians = stepping / 180 * M_PI;
        GridBuilder::buildRotations(rotations, radians, radians, around, 0, polarEnd / 180 * M_PI, 0, M_PI);
        return rotations;
    };
    // The fourth coordinate is exactly 0, as these are directions and must not be shifted by a
    // translation.
    const auto isNear = [](double x, double y, double z) {
        return ElementsAre(DoubleNear(x, 1e-6), DoubleNear(y, 1e-6), DoubleNear(z, 1e-6), 0);
    };
    EXPECT_THAT(toLists(build({0, 0, 1, 0}, 90)),
                ElementsAre(isNear(0, -1, 0), isNear(1, 0, 0), isNear(0, 0, 1), isNear(-1, 0, 0), isNear(0, 1, 0)));
    // Along y nothing tells by which axis to turn. The last one is so close that its cosine is rounded beyond 1.
    for (const Vector4& along : {Vector4(0, 1, 0, 0), Vector4(0, -1, 0, 0), Vector4(1e-9, -0.3, 0, 0)})
        for (const Vector4& direction : build(along, 45))
            EXPECT_GT(direction.dot(along), -1e-6);
    // A polar range of nothing leaves the direction itself, whatever the azimuth.
    EXPECT_EQ(build({1, 2, 3, 0}, 90, 0).size(), 1u);
    // With n steps in half a turn there are n * n + 1 different directions: 36 * 36 + 1 = 1297 for
    // 5 degrees, and 2 * 2 + 1 = 5 for 90. Duplicates at the poles would raise the count.
    for (const auto& [stepping, count] : {std::pair{5, 1297u}, {10, 325u}, {15, 145u}})
        EXPECT_EQ(build({1, 2, 3, 0}, stepping).size(), count);
}

TEST(GridPoints, AreRefusedBeforeTheyFillTheMemory)
{
    const double nan = std::nan("");
    const Vector4 up(0, 0, 1, 0);
    Grid::Points points;
    const auto positions = [&](double radius, double distance) {
        // The arguments are copied because the function runs after this one has returned. The
        // points are shared, so that the loop below can look at them.
        return [=, &points] { GridBuilder::buildSpherePositions(points, radius, Matrix4::createIdentity(), distance); };
    };
    const auto rotations = [&](double polar, double azimuthal, Vector4 around, double from, double to) {
        return [=, &points] { GridBuilder::buildRotations(points, polar, azimuthal, around, from, to, from, to); };
    };
    // The sizes lie near the limit or far beyond it. A ball with the radius 107 holds about 4/3 *
    // pi * 107^3, or 5.13 million positions; a million further layers of 5 positions each make 5
    // 000 005. The last case has no message and must pass: its range is empty, so the tiny
    // stepping is never taken.
    const struct
    {
        std::function<void()> build;
        const char* message;
    } Cases[] = {
        {positions(4, 5), "distance is to small"},
        {positions(4, 0), "distance has to be greater then 0"},
        {positions(nan, 1), "distance is to small"},
        {positions(1, 1e-9), "the grid would have more than 5000000 positions"},
        {positions(107, 1), "the grid would have more than 5000000 positions"},
        {[] { GridBuilder::buildLayerPositions(1, 1, 1'000'000); }, "the grid would have more than 5000000 positions"},
        {rotations(0, 1, up, 0, 1), "you have to specify a polar and atimuthal stepping - return"},
        {rotations(1, 1, up, 0, 4), "polar end should be <= PI and >= 0 and polar end > polar start"},
        {rotations(1, 1, up, 0, nan), "polar end should be <= PI and >= 0 and polar end > polar start"},
        {rotations(1, 1, up, -1, 1), "polar start should be >= 0 and <= PI and polar start < polar end"},
        {rotations(1, 1, Vector4(), 0, 1), "your rotation direction points to nowhere... return"},
        {rotations(-1, 1, up, 0, 1), "degree polar has to be greater then zero"},
        {rotations(1, 1e-300, up, 0, 1), "the grid would have more than 5000000 directions"},
        {rotations(1e-300, 1, up, 0, 1), "the grid would have more than 5000000 directions"},
        {rotations(1, 1e-300, up, 0, 0), nullptr},
    };
    for (const auto& [build, message] : Cases) {
        points.clear();
        if (!message) {
            EXPECT_NO_THROW(build());
            continue;
        }
        try {
            build();
            ADD_FAILURE() << message;
        } catch (const zeb::Exception& exception) {
            EXPECT_STREQ(exception.what(), message);
        }
        // Refused before the first point is added, not after the list has grown.
        EXPECT_THAT(points, IsEmpty());
    }
}

TEST_F(GridTest, StacksLayersFromTheRestingElementTowardsTheMovingOne)
{
    const auto fixed = addBox("fixed", Matrix4::createTranslation(1, 2, 3));
    // Each layer is a disc of five positions, its middle first. Two further layers, one distance
    // apart, make 15 positions. The offset lifts the first from 3 to 3.25, and the last lies at
    // 5.25.
    const auto grid =
        build(Grid::CenterCenterCylinder, fixed, addBox("moving", Matrix4::createTranslation(1, 2, 9)), 1, 1, 0.25, 2);
    EXPECT_EQ(grid->getType(), Grid::CenterCenterCylinder);
    EXPECT_EQ(grid->getParallel(), 2);
    const auto points = toLists(grid->getPositions());
    ASSERT_EQ(points.size(), 15u);
    EXPECT_THAT(points[0], ElementsAre(1, 2, 3.25, 1));
    EXPECT_THAT(points[1], ElementsAre(2, 2, 3.25, 1));
    EXPECT_THAT(points[14], ElementsAre(1, 1, 5.25, 1));

    // Without a direction between them they get a ball.
    messages.clear();
    EXPECT_EQ(build(Grid::CenterCenterCylinder, fixed, fixed)->getType(), Grid::FullSphere);
    EXPECT_THAT(messages, SizeIs(1));

    // So close to the z axis that the cosine is rounded beyond 1.
    std::mt19937 random(1);
    // The fixed seed repeats the same sequence, so that a failure can be looked into.
    std::uniform_real_distribution<double> tiny(-1e-4, 1e-4);
    for (int i = 0; i < 1000; ++i) {
        const Vector4 towards(tiny(random), tiny(random), 1, 0);
        const auto near = addBox("near", Matrix4::createTranslation(1 + towards[0], 2 + towards[1], 4));
        const Vector4 second = build(Grid::CenterCenterCylinder, fixed, near, 1, 1)->getPositions()[1];
        // The second position is one step along x from the middle. A slight tilt of the axis may
        // move it slightly, but must not swing the disc round.
        EXPECT_LT((second - Vector4(2, 2, 3, 1)).length(), 1e-3);
        scene->removeElement(near.get());
    }
}

TEST_F(GridTest, FindsTheFacingSidesOfBoxesHoweverTheyAreTurned)
{
    // The second layer tells the way of the normal.
    const auto directionOf = [&](Grid::GridType type, const ElementHandle& fixed, const ElementHandle& moving) {
        // Both layers have five positions, so the numbers 0 and 5 are their middles. They are 0.1
        // apart, and ten times the difference is a direction of length 1.
        const auto grid = build(type, fixed, moving, 0.1, 0.1, 0, 1);
        EXPECT_EQ(grid->getType(), type);
        return (grid->getPositions()[5] - grid->getPositions()[0]) * 10;
    };
    const auto fixed = addBox("fixed", Matrix4::createIdentity()), moving = addBox("moving", Matrix4::createIdentity());
    std::mt19937 random(1);
    std::uniform_real_distribution<double> any(-3, 3);
    // The first pass leaves the boxes straight; the others turn both alike, with the moving one 5
    // along their common x axis. The layers must then go along that axis from the fixed box, and
    // against it from the moving one.
    for (int i = 0; i < 1000; ++i) {
        const Vector4 axis = Vector4(any(random), any(random), any(random), 0).normalized();
        const Matrix4 turn = i ? Matrix4::createRotation(axis, any(random)) : Matrix4::createIdentity();
        fixed->setTransformMatrix(turn);
        moving->setTransformMatrix(turn * Matrix4::createTranslation(5, 0, 0));
        const Vector4 x = turn * Vector4(1, 0, 0, 0);
        EXPECT_LT((directionOf(Grid::BoundingBoxStatic, fixed, moving) - x).length(), 1e-3);
        EXPECT_LT((directionOf(Grid::BoundingBoxMobile, fixed, moving) + x).length(), 1e-3);
    }
    // The normals of the y sides point inwards.
    fixed->setTransformMatrix(Matrix4::createTranslation(0, 5, 0));
    moving->setTransformMatrix(Matrix4::createIdentity());
    EXPECT_NEAR(directionOf(Grid::BoundingBoxStatic, fixed, moving)[1], 1, 1e-6);

    // Now only one box is turned, about the middle that both share. No pair of sides faces each
    // other, and the result is a ball.
    fixed->setTransformMatrix(Matrix4::createRotation(Vector4(1, 1, 1, 0).normalized(), 1));
    EXPECT_EQ(build(Grid::BoundingBoxStatic, fixed, moving)->getType(), Grid::FullSphere);
}

TEST_F(GridTest, UsesAnIndentationPlane)
{
    const auto fixed = addBox("fixed", Matrix4::createIdentity()), moving = addBox("moving", Matrix4::createIdentity());
    messages.clear();
    // There is no plane yet, so nothing is cut off and the whole ball of 7 remains. The type that
    // lies in the plane itself becomes a ball, and each of the three builds logs the missing
    // plane.
    EXPECT_EQ(build(Grid::HalfSphere, fixed, moving)->getPositions().size(), 7u);
    EXPECT_EQ(build(Grid::HalfSphere, fixed, moving)->getIndentationPlaneName(), "plane");
    EXPECT_EQ(build(Grid::IndentationPlane, fixed, moving)->getType(), Grid::FullSphere);
    EXPECT_EQ(messages.filter("indentation plane name not found or type wrong").size(), 3);

    const auto plane = addPlane(Matrix4::createIdentity());
    // Of the 7 positions the one above the plane is left; those in the plane itself are dropped as
    // well.
    EXPECT_THAT(toLists(build(Grid::HalfSphere, fixed, moving)->getPositions()), ElementsAre(ElementsAre(0, 0, 5, 1)));

    // Moves the element and the plane together, so the number of positions must not change. At
    // coordinates in the millions, rounding could otherwise put positions near the plane on its
    // other side.
    const auto countAt = [&](const Matrix4& place) {
        fixed->setTransformMatrix(place);
        plane->setTransformMatrix(place * Matrix4::createRotation({0.6, 0.8, 0, 0}, 0.7));
        return build(Grid::HalfSphere, fixed, moving, 5, 0.3)->getPositions().size();
    };
    EXPECT_EQ(countAt(Matrix4::createTranslation(456789, 5412345, 812)), countAt(Matrix4::createIdentity()));

    plane->setTransformMatrix(Matrix4::createTranslation(0, 0, 7));
    // The disc follows the plane and not the fixed element: 7 for the plane and 2 for the offset
    // give 9.
    const auto grid = build(Grid::IndentationPlane, fixed, moving, 1, 1, 2);
    EXPECT_THAT(toLists(grid->getPositions())[0], ElementsAre(0, 0, 9, 1));
    EXPECT_EQ(grid->getIndentationPlaneName(), "plane");

    // One that looks down has all of them below it.
    plane->setTransformMatrix(Matrix4::createRotation({1, 0, 0, 0}, M_PI));
    // The normal now points to -z, so the offset leads to -2 and the second layer, one distance
    // further, to -3.
    const auto down = toLists(build(Grid::IndentationPlane, fixed, moving, 1, 1, 2, 1)->getPositions());
    EXPECT_THAT(down[1], ElementsAre(1, 0, -2, 1));
    EXPECT_THAT(down[5], ElementsAre(0, 0, -3, 1));
}

TEST_F(GridTest, LaysDiscsAcrossAGroup)
{
    const auto moving = addBox("moving", Matrix4::createTranslation(0, 0, 9));
    EXPECT_EQ(build(Grid::TrajectoryGroupPlane, moving, moving)->getType(), Grid::FullSphere);
    EXPECT_THAT(messages, Contains("sceneElement moving is no trajectorygroup"));

    const ElementHandle group = new SceneTrajectoryGroup;
    scene->addElement(group.get());
    // The types as numbers, in the order in which they are offered.
    const auto offered = [&] {
        const auto types = GridBuilder::getPossibleGridTypes(group);
        return std::vector<int>(types.begin(), types.end());
    };
    group->addChild(addBox("a", Matrix4::createTranslation(1, 0, 0)), true);
    group->addChild(addBox("b", Matrix4::createTranslation(1, 5, 0)), true);
    // The middles of two children only make a line, which lies in many planes, so there is still a
    // ball.
    EXPECT_EQ(build(Grid::TrajectoryGroupPlane, group, moving)->getType(), Grid::FullSphere);
    EXPECT_THAT(offered(), ElementsAre(1, 16, 64, 128));
    // The third middle is off that line, and all three have x = 1, so they fix a plane across the
    // x axis. Together with the indentation plane this adds three types behind the four that were
    // offered before.
    group->addChild(addBox("c", Matrix4::createTranslation(1, 0, 5)), true);
    addPlane(Matrix4::createIdentity());
    EXPECT_THAT(offered(), ElementsAre(1, 16, 64, 128, 2, 32, 4));
    EXPECT_EQ(GridBuilder::getPossibleGridTypes(nullptr).size(), 4u);

    const auto grid = build(Grid::TrajectoryGroupPlane, group, moving);
    EXPECT_EQ(grid->getType(), Grid::TrajectoryGroupPlane);
    // The disc goes through the middle of the group and lies in the plane of its children, so x is
    // the same for each position.
    for (const Vector4& position : grid->getPositions())
        EXPECT_NEAR(position[0], group->getCenter()[0], 1e-5);
}

} // namespace
} // namespace zeb::indentation
