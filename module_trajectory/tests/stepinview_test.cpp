/*
 * Checks which detected step is in view while models are moved, steps are chosen or deleted, and
 * states are undone, saved and restored. A small model of the expected behaviour, which knows just
 * whole numbers for places, is driven next to the real contacts by the same random actions, and
 * the two are compared after each round. Detection runs in the background, so the tests wait for
 * it before they compare, except where they act during it on purpose. Three short tests then fix
 * single sequences of events.
 */
#include "module_collision/collisionevents.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_history/commands/createsavepoint.h"
#include "module_trajectory/tests/resultfixture.h"

#include <gmock/gmock.h>

#include <random>

using namespace zeb::project::fixtures;
using namespace zeb::trajectory;
using zeb::math::Matrix4;

namespace {

/// What a user may expect of contacts, places and numbers, told with three numbers for the places of three models.
class PlainModel
{
public:
    using Places = std::array<int, 3>;
    struct Step
    {
        int comment;
        Places places;
        /// Found with another collision distance.
        bool isOutdated = false;
    };
    // All that a savepoint brings back. The step in view is an index into the steps, and 0 if
    // there are none.
    struct Stored
    {
        std::vector<Step> steps;
        std::size_t shown = 0;
        Places places{};
        double distance = zeb::collision::CollisionTypes::DefaultCollisionDistance;
    };

    // Compares places relative to the first model, as moving all three together changes nothing
    // between them: {0, 1, 0} and {2, 3, 2} are alike, {0, 1, 0} and {0, 3, 0} are not.
    static bool areAlike(const Places& a, const Places& b)
    {
        return a[1] - a[0] == b[1] - b[0] && a[2] - a[0] == b[2] - b[0];
    }
    // Without steps there is nothing to have left, and the check for that also guards the index.
    bool isLeft() const { return !now.steps.empty() && !areAlike(now.steps[now.shown].places, now.places); }

    /// By hand: the step in view stays, but a new one is shown to all who have not chosen an older one.
    void move(const Places& places, bool isDetected)
    {
        // Has to be worked out before the new places overwrite the old ones.
        const bool movesApart = !areAlike(now.places, places);
        now.places = places;
        // An outdated step does not count as known, so after a change of the distance the same
        // place yields a new step.
        const auto isKnown = [&places](const Step& step) { return !step.isOutdated && areAlike(step.places, places); };
        // Looks at the step in view and the last one only. Going back to the places of some other
        // step adds a step again.
        if (!isDetected || !movesApart ||
            (!now.steps.empty() && (isKnown(now.steps[now.shown]) || isKnown(now.steps.back()))))
            return;
        // Must be evaluated before the new step is added, since after that even the last step
        // would have one behind it.
        const bool staysThere = isChosen && now.shown + 1 < now.steps.size();
        now.steps.push_back({++lastComment, places});
        if (!staysThere) {
            now.shown = now.steps.size() - 1;
            isChosen = false;
        }
    }
    /// Undo, redo, or places from a savepoint: another step is shown if the models now stand there.
    void bringTo(const Places& places)
    {
        now.places = places;
        // A step that already fits stays in view, even if others fit as well, and remains chosen
        // if it was.
        if (!isLeft())
            return;
        const std::size_t before = now.shown;
        const auto distance = [before](std::size_t t) { return t < before ? before - t : t - before; };
        std::optional<std::size_t> nearest;
        // Takes the fitting step closest to the one in view, outdated or not. The strict
        // comparison lets the earlier one win a tie: from step 2, with 1 and 3 both fitting, it is
        // 1.
        for (std::size_t t = 0; t < now.steps.size(); ++t)
            if (areAlike(now.steps[t].places, places) && (!nearest || distance(t) < distance(*nearest)))
                nearest = t;
        if (nearest) {
            now.shown = *nearest;
            isChosen = false;
        }
    }
    void choose(std::size_t t)
    {
        now.shown = t;
        isChosen = true;
        now.places = now.steps[t].places;
    }
    // Deleting an earlier step shifts the index, so that the same step stays in view. Deleting the
    // one in view chooses its successor, or the new last step, and moves the models there: of four
    // steps with 3 in view, deleting 3 leads to min(3, 2) = 2.
    void remove(std::size_t t)
    {
        now.steps.erase(now.steps.begin() + long(t));
        if (t < now.shown)
            --now.shown;
        else if (t == now.shown && !now.steps.empty())
            choose(std::min(t, now.steps.size() - 1));
        else if (now.steps.empty())
            now.shown = 0;
    }
    // The collision distance is a setting of the present and survives. It is put back through
    // setDistance, so that steps stored under another distance become outdated.
    void restore(const Stored& stored)
    {
        const double present = now.distance;
        now = stored;
        isChosen = true;
        setDistance(present);
    }
    // Setting the same distance again changes nothing, and returning to an earlier one does not
    // make outdated steps current.
    void setDistance(double distance)
    {
        if (std::exchange(now.distance, distance) != distance)
            for (Step& step : now.steps)
                step.isOutdated = true;
    }

    Stored now;
    bool isChosen = false;
    // Kept outside of what is stored, so a number is not given out twice after a restore.
    int lastComment = 0;
};

class StepInView : public fixtures::ResultTest
{
protected:
    // In the order of the numbers in Places.
    static constexpr std::array<const char*, 3> Names{"sheet", "cube", "third"};

    // Detection is off while the models are first placed, so that no step comes from it and both
    // sides begin without any.
    void SetUp() override
    {
        ResultTest::SetUp();
        m_Scene->addElement(fixtures::makeCube().makeModel("third").get());
        m_Contacts.setCollisionActivation(false);
        place({0, 0, 0});
        m_Contacts.setCollisionActivation(true);
    }
    // Detections still under way have to end before the base class takes down what they work on.
    void TearDown() override
    {
        m_Contacts.waitForDetections();
        ResultTest::TearDown();
    }

    /// As a command does that places several.
    void place(const PlainModel::Places& places)
    {
        startPlacing(places);
        m_Contacts.waitForDetections();
    }
    // Returns while the detection may still run, which lets a test act in between. Only x varies;
    // the models stay at the heights 0, 10 and 20.
    void startPlacing(const PlainModel::Places& places)
    {
        zeb::scene::Poses poses;
        for (std::size_t i = 0; i < 3; ++i)
            poses[find(Names[i])].transform = Matrix4::createTranslation(places[i], 0, 10.0 * double(i));
        moveToPoses(poses, true);
    }
    PlainModel::Places getPlaces() const
    {
        PlainModel::Places places;
        std::transform(Names.begin(), Names.end(), places.begin(), [this](auto* name) { return int(xOf(name)); });
        return places;
    }
    // A step without a number reads as 0, which the plain model does not give out, as it counts
    // from 1.
    std::vector<int> getComments() const
    {
        std::vector<int> comments;
        for (unsigned long t = 0; t < m_Contacts.getNumberOfTimeSteps(); ++t)
            comments.push_back(m_Contacts.getComment(t).toInt());
        return comments;
    }

    QString m_Savepoint;
};

/// Each step is known by its comment, which goes with its contacts.
TEST_F(StepInView, belongsToWhatIsShownWhateverTheUserDoes)
{
    // The fixed seed makes each run take the same actions, so a failing round can be repeated.
    std::mt19937 random(7);
    const auto pick = [&random](std::size_t count) { return std::size_t(random() % count); };
    PlainModel model;
    PlainModel::Stored savepoint;
    std::string done;
    for (int round = 0; round < 400; ++round) {
        // The kinds weight the actions: 9 of 21 are moves, 3 undo. If a kind's condition fails,
        // the later branches are still tried, so 10 with nothing to undo becomes a redo or a
        // choice of a step.
        const std::size_t steps = model.now.steps.size(), kind = pick(21);
        const PlainModel::Places before = model.now.places;
        if (kind < 9) {
            const bool isDetected = pick(3) > 0;
            PlainModel::Places places = before;
            const int way = int(pick(5)) - 2;
            const std::size_t which = pick(4);
            // Moves one model, or all three if which is 3, by -2 to 2. Moving all, or by 0, must
            // not add a step.
            for (std::size_t i = 0; i < 3; ++i)
                places[i] += which == 3 || which == i ? way : 0;
            done = "move";
            m_Contacts.setCollisionActivation(isDetected);
            place(places);
            model.move(places, isDetected);
        } else if (kind < 12 && zeb::main::UndoRedoManager::canUndo()) {
            done = "undo";
            ASSERT_TRUE(run("undo"));
            // The plain model has no undo history and takes the places from the scene, so such a
            // round tests which step is shown for them.
            model.bringTo(getPlaces());
        } else if (kind < 13 && zeb::main::UndoRedoManager::canRedo()) {
            done = "redo";
            ASSERT_TRUE(run("redo"));
            model.bringTo(getPlaces());
        } else if (kind < 16 && steps > 0) {
            const unsigned long t = pick(steps);
            done = "choose " + std::to_string(t);
            zeb::main::fire(zeb::events::COLLISION_TIMET_CHANGED, &t);
            model.choose(t);
        } else if (kind == 16 && steps > 0) {
            const std::size_t t = pick(steps);
            done = "delete " + std::to_string(t);
            ASSERT_TRUE(run(QString("deletetimesteps(%1,%1)").arg(t)));
            model.remove(t);
        } else if (kind == 17) {
            const QString name = QString("s%1").arg(round);
            done = "savepoint";
            ASSERT_TRUE(run(zeb::commands::history::CreateSavepoint::getCommandString(name, {})));
            savepoint = model.now;
            m_Savepoint = name;
        } else if (kind == 18 && !m_Savepoint.isEmpty()) {
            const bool isWhole = pick(2);
            done = isWhole ? "restore" : "restore places";
            // Detection is off so that the restored places do not add a step of their own.
            m_Contacts.setCollisionActivation(false);
            ASSERT_TRUE(run(QString("restoresavepoint(%1%2)").arg(m_Savepoint, isWhole ? "" : ",[positions]")));
            isWhole ? model.restore(savepoint) : model.bringTo(savepoint.places);
        } else if (kind == 19 && pick(3) == 0) {
            done = "save and load";
            ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
            // Restoring the present state onto itself changes only that the step in view now
            // counts as chosen.
            model.restore(model.now);
        } else if (kind == 20) {
            const double distance = 0.1 * double(1 + pick(2));
            done = "distance " + std::to_string(distance);
            setProjectSetting("collisiondistance", distance);
            model.setDistance(distance);
        }
        // A new step is named by its number in the plain model.
        for (std::size_t t = steps; t < model.now.steps.size() && done == "move"; ++t)
            m_Contacts.setComment(t, QString::number(model.now.steps[t].comment));

        SCOPED_TRACE(std::to_string(round) + ": " + done);
        std::vector<int> comments;
        for (const PlainModel::Step& step : model.now.steps)
            comments.push_back(step.comment);
        ASSERT_EQ(getComments(), comments);
        ASSERT_EQ(getPlaces(), model.now.places);
        for (std::size_t t = 0; t < model.now.steps.size(); ++t)
            ASSERT_EQ(m_Contacts.isOutdated(t), model.now.steps[t].isOutdated) << t;
        if (comments.empty())
            continue;
        ASSERT_EQ(m_Contacts.getCurrentCollisionTimeT(), model.now.shown);
        ASSERT_EQ(m_Contacts.haveModelsLeft(model.now.shown), model.isLeft());
    }
}

// Choosing step 0 moves the models to its places. Undoing that has to bring back both the places
// of the last move and step 1, which belongs to them.
TEST_F(StepInView, comesBackWithTheHandsPlaceByUndo)
{
    const PlainModel::Places placed{0, 3, 0};
    place({0, 1, 0});
    place(placed);
    const unsigned long first = 0;
    zeb::main::fire(zeb::events::COLLISION_TIMET_CHANGED, &first);
    ASSERT_EQ(getPlaces(), (PlainModel::Places{0, 1, 0}));
    ASSERT_TRUE(run("undo"));
    EXPECT_EQ(getPlaces(), placed);
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 1);
}

// The detection still adds its step, making two, but the models are back at the places of step 0
// by then, so that one stays in view.
TEST_F(StepInView, isNotThatOfAMoveThatWasTakenBackDuringItsDetection)
{
    place({0, 1, 0});
    startPlacing({0, 3, 0});
    ASSERT_TRUE(run("undo"));
    m_Contacts.waitForDetections();
    ASSERT_EQ(m_Contacts.getNumberOfTimeSteps(), 2);
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 0);
}

// Step 1 is the last one when it is chosen. The detection then adds step 2, which must neither
// come into view nor pull the models from the chosen places.
TEST_F(StepInView, staysTheOneThatIsChosenDuringADetection)
{
    const PlainModel::Places placed{0, 3, 0};
    place({0, 1, 0});
    place(placed);
    startPlacing({0, 2, 0});
    const unsigned long last = 1;
    zeb::main::fire(zeb::events::COLLISION_TIMET_CHANGED, &last);
    m_Contacts.waitForDetections();
    ASSERT_EQ(m_Contacts.getNumberOfTimeSteps(), 3);
    EXPECT_EQ(getPlaces(), placed);
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), last);
}

} // namespace
