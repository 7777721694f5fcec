// Random paths over random terrains, at the origin and far away. A longer run by hand; each terrain has the seed after
// that of the one before:
//
//     TAMSOR_SEED=7 TAMSOR_ROUNDS=100 scripts/with-virtual-display build/tests/trajectory_anywhere_test

#include "module_collision/detection/collisiontypes.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/search/stepgeometry.h"
#include "module_trajectory/tests/panelfixture.h"
#include "module_trajectory/tests/shapes.h"
#include "tests/whole/longruns.h"

#include <random>

using namespace zeb::trajectory;
using namespace zeb::trajectory::fixtures;
using namespace zeb::project::fixtures;
using zeb::scene::Poses;
using zeb::scene::SceneElement;
using zeb::scene::trajectory::SceneTrajectoryGroup;
using zeb::test::readNumber;

namespace {

// The mover goes in for %1 and the joined coordinates for %2. The 0.3 is the step length in the
// user's lengths, and runAt() uses the same number for its check of the end, so both have to
// change together.
constexpr char Points[] = "starttrajectory(%1,0.3,[%2])";
constexpr char Triangles[] = "starttriangletrajectory(%1,0.3,[%2],0,0,0,0)";

/// In the user's lengths, of which no whole number fits into the scene's.
using Path = std::vector<Point>;

struct Steps
{
    // One entry per step, with the poses of all models in it.
    std::deque<Poses> poses;
    /// For every step and model the number of faces in contact.
    std::vector<std::size_t> contacts;
};

class Anywhere : public ProjectTest
{
protected:
    // The sheet stays out of getModels(), so neither its pose nor its contacts are compared
    // between runs.
    void SetUp() override
    {
        ProjectTest::SetUp();
        m_Contacts->setCollisionActivation(false);
        run("setpropermotionsettings(1,1,0,1)");
        setProjectSetting("collisiondistance", 0.56);
        m_Scene->setMeasuring(0.7);
        // The scene scales its largest model to a diagonal of 100.
        add(makeSheet(), "largest")->setTransformMatrix(Matrix4::createTranslation(0, 0, -500));
    }

    ElementHandle add(const Shape& shape, const QString& name)
    {
        const ElementHandle model = shape.makeModel(name).get();
        m_Scene->addElement(model.get());
        return model;
    }
    void addModels()
    {
        m_Ball = add(makeBall(), "ball");
        m_Rider = add(makeBall(16), "rider");
        // Separate declarators are evaluated from left to right, so a seed gives the same terrain
        // each time. As arguments of one call the draws could come in any order. Sine and cosine
        // keep the height within plus or minus steepness, thus within 0.9.
        const double a = any(0.5, 1.5), b = any(0.5, 1.5), phase = any(0, 6), steepness = any(0.2, 0.9);
        m_Terrain =
            add(makeTerrain(14, 10,
                            [&](double x, double y) { return steepness * std::sin(a * x + phase) * std::cos(b * y); }),
                "terrain");
    }
    ElementHandle letGiveWay(const QString& name, const std::vector<ElementHandle>& models)
    {
        auto* const group = new SceneTrajectoryGroup;
        m_Scene->addElement(group);
        group->setName(name);
        for (const ElementHandle& model : models) {
            group->addChild(model.get(), true);
            group->setRadius(*model, 0.2);
            group->setStepping(*model, 0.04);
        }
        return group;
    }
    // This order is also the layout of Steps::contacts, three numbers per step: ball, rider,
    // terrain. The terrain in step 2 is at index 2 * 3 + 2 = 8.
    SceneElement::List getModels() const { return {m_Ball, m_Rider, m_Terrain}; }

    // The product is a double before it is divided, so no integer division cuts it to 0. Both ends
    // can come out: the generator's largest number gives exactly the share 1.
    double any(double from, double to) { return from + (to - from) * m_Random() / m_Random.max(); }
    /// With the digits that a person types.
    double anyTyped(double from, double to) { return std::round(any(from, to) * 100) / 100; }

    Matrix4 toScene(const Point& place) const
    {
        const auto length = [this](double users) { return zeb::scene::toSceneLength(*m_Scene, users); };
        return Matrix4::createTranslation(length(place[0]), length(place[1]), length(place[2]));
    }

    /// One undo must give the scene from before the run.
    Steps runAt(const Point& place, const char* command, const QString& mover, const Path& path)
    {
        // The models are placed directly and not by a command. The poses taken below as `before`
        // therefore include this placing, and the undo has to lead back to it, not to the end of
        // the run before.
        m_Terrain->setTransformMatrix(toScene(place));
        m_Ball->setTransformMatrix(toScene(place + path.front()));
        m_Rider->setTransformMatrix(toScene(place + path.front() + Point(-0.4, 1.9, 0.3)));
        zeb::scene::refitGroups(getModels());
        // Coordinates are typed with two decimals, which rounds the corners of turned triangles.
        // The places are whole numbers, so the rounding falls alike everywhere: 0.456 becomes 0.46
        // at the origin and, at -40, -39.544 becomes -39.54, which is again 0.46 further.
        QStringList coordinates;
        for (const Point& point : path)
            for (int i = 0; i < 3; ++i)
                coordinates << QString::number(place[i] + point[i], 'f', 2);
        const Poses before = zeb::scene::getPoses(getModels());
        // Throws away what earlier commands have written, so that the search below sees the text
        // of this run alone.
        takeConsole();
        EXPECT_TRUE(run(QString(command).arg(mover, coordinates.join(','))));
        // Walker still calls an end near at 1.01 step lengths, after it has dropped useless steps.
        // The limit of 1.02 is just above that: 0.306 for a step of 0.3. A group as mover is left
        // out, since the ball is then one member of it.
        if (takeConsole().find("less than a step before its last point") != std::string::npos && mover == "ball")
            EXPECT_LE((m_Ball->getCenter() - toScene(place + path.back()) * Vector4(0, 0, 0, 1)).length(),
                      1.02 * zeb::scene::toSceneLength(*m_Scene, 0.3));

        // Poses and contacts have to be copied before the undo below, which takes the run back.
        const auto matrices = TrajectoryHandler::getInstance()->getCurrentResult()->getMatrixMapList();
        Steps steps{{matrices.begin(), matrices.end()}, {}};
        for (std::size_t step = 0; step < steps.poses.size(); ++step)
            for (const ElementHandle& model : getModels())
                steps.contacts.push_back(
                    m_Contacts->getCollisionGroup(model.get())->getCollidingFacesForTimestep(step));
        EXPECT_EQ(m_Contacts->getNumberOfTimeSteps(), steps.poses.size());
        run("undo");
        EXPECT_TRUE(zeb::scene::getPoses(getModels()) == before);
        return steps;
    }

    // Compares a run with the one at the origin: the same number of steps, each pose shifted by
    // the same translation, and nearly the same contacts.
    testing::AssertionResult areMoved(const Steps& steps, const Point& by, const Steps& original) const
    {
        // Has to come first. The loops index the original by the step numbers of this run, and the
        // std::equal below gets no end for its second range.
        if (steps.poses.size() != original.poses.size())
            return testing::AssertionFailure() << steps.poses.size() << " steps, not " << original.poses.size();
        const Matrix4 shift = toScene(by);
        for (std::size_t step = 0; step < steps.poses.size(); ++step)
            for (const ElementHandle& model : getModels()) {
                // The shift stands on the left, so it moves the model along the axes of the scene,
                // however the model is turned.
                const Matrix4 expected = shift * original.poses[step].at(model).transform;
                // The comparison is negated so that a NaN fails too; `off >= 1e-4` would let it
                // pass.
                for (unsigned i = 0; i < 16; ++i)
                    if (const double off = steps.poses[step].at(model).transform[i] - expected[i];
                        !(std::abs(off) < 1e-4))
                        return testing::AssertionFailure() << "step " << step << " is off by " << off;
            }
        // Far away, rounding decides about a face at the very edge of the collision distance.
        const auto areClose = [](std::size_t a, std::size_t b) { return std::max(a, b) - std::min(a, b) <= 2; };
        // Up to two faces more or fewer are accepted: 5 against 7 passes, 5 against 8 does not.
        // The smaller count is subtracted from the larger because a negative difference of
        // unsigned numbers would wrap round to a huge one.
        return std::equal(steps.contacts.begin(), steps.contacts.end(), original.contacts.begin(), areClose)
                   ? testing::AssertionSuccess()
                   : testing::AssertionFailure() << "other contacts";
    }

    zeb::collision::Handler* const m_Contacts = zeb::collision::Handler::getInstance();
    ElementHandle m_Ball, m_Rider, m_Terrain;
    std::mt19937 m_Random;
};

/// Level triangles with the first joint at each of the points, about which all but the first are turned.
Path trianglesAt(const Path& points, double angle)
{
    Path corners;
    for (const Point& p : points) {
        // The list is empty just for the first point, so the first triangle keeps angle 0 and the
        // path has to turn on its way to the second.
        const double sine = corners.empty() ? 0 : std::sin(angle), cosine = corners.empty() ? 1 : std::cos(angle);
        // Both legs have length 1 and meet at p in a right angle. Angle 0 gives p, p + (1, 0, 0)
        // and p + (0, 1, 0). As p comes first, path.front() is the same starting point for both
        // commands.
        corners.insert(corners.end(), {p, p + Point(cosine, sine, 0), p + Point(-sine, cosine, 0)});
    }
    return corners;
}

TEST_F(Anywhere, APathGivesTheSameStepsAndOneUndoTakesItBack)
{
    // Seed 7 with 100 rounds runs the seeds 7 to 106.
    const unsigned first = readNumber("TAMSOR_SEED", 1), rounds = readNumber("TAMSOR_ROUNDS", 4);
    for (unsigned seed = first; seed < first + rounds; ++seed) {
        // Seeding anew in each round makes terrain and path depend on this number alone, so a
        // failure can be repeated with the seed from its message and a single round.
        m_Random.seed(seed);
        addModels();
        const Path points{{-2.8, anyTyped(-0.7, 0.7), 1.8},
                          {2.8, anyTyped(-0.7, 0.7), anyTyped(-0.6, 0.9)},
                          {3.5, 0, anyTyped(-0.3, 1.7)}};
        const std::pair<const char*, Path> runs[] = {
            {Points, points}, {Triangles, trianglesAt(points, 0)}, {Triangles, trianglesAt(points, any(-1, 1))}};
        // Each call makes nine runs: three paths, each at the origin first and then at two other
        // places, which are compared with it.
        const auto expectSameStepsOf = [&](const char* mover, const char* groups) {
            for (const auto& [command, path] : runs) {
                const Steps original = runAt({}, command, mover, path);
                for (const Point& place : {Point(300, -40, 7), Point(5000000, 456789, 812)})
                    EXPECT_TRUE(areMoved(runAt(place, command, mover, path), place, original))
                        << "seed " << seed << groups << command << " at " << place[0];
            }
        };
        // The three stages build on each other: no groups, then a terrain that gives way, then
        // ball and rider in a group as well. Between them the two groups hold all three models, so
        // removing both at the end clears the scene for the next addModels().
        expectSameStepsOf("ball", ", ");
        const ElementHandle soft = letGiveWay("soft", {m_Terrain});
        expectSameStepsOf("ball", ", giving way, ");
        const ElementHandle movers = letGiveWay("movers", {m_Ball, m_Rider});
        expectSameStepsOf("movers", ", all giving way, ");
        // With their members.
        for (const ElementHandle& group : {soft, movers})
            m_Scene->removeElement(group.get());
    }
}

} // namespace
