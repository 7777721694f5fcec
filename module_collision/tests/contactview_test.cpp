/*
 * Draws one plate seen from above into a ScenePanel and reads pixels back to check how contacts
 * are shown. Tests change the groups directly, through the handler or by commands, then map a
 * point of the plate to a pixel, grab a fresh picture and compare its colour with that of a group,
 * the gradient or the plain surface, which is sampled before there are contacts. A new step
 * appears only after the view has heard of it, through syncTimeT or an event. The handler is
 * shared by the whole program, so the gradient and distance field settings are put back after each
 * test.
 */
#include "kernel/main/event/zobserver.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/tests/fixtures.h"
#include "module_scene/view/scenepanel.h"
#include "tests/support/commandaction.h"
#include "tests/support/userinput.h"

#include <future>

namespace zeb::collision {
namespace {

using namespace zeb::collision::fixtures;
using namespace zeb::scene;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::test::actionOf;

constexpr int ViewSide = 300;

/// Both faces of each cell of a square of the plate.
FaceSet squareOf(const SceneVCGModel& plate, int x, int y, int side)
{
    FaceSet faces;
    // A row of the plate has 20 faces, two for each of ten cells, so cell (x, y) owns face 20 * y
    // + 2 * x and the one after it. For (4, 4) with side 2 that gives 88 to 91 and 108 to 111. x +
    // side must not exceed 10, or the faces spill into the next row.
    for (int row = y; row < y + side; ++row)
        for (int face = 2 * x; face < 2 * (x + side); ++face)
            faces.insert(&meshOf(plate).face[20 * row + face]);
    return faces;
}

MATCHER_P(IsColor, expected, testing::PrintToString(QColor(expected).name()))
{
    const QColor color(expected);
    *result_listener << arg.name().toStdString();
    // The channel that differs most decides, so rounding may cost each one up to 2 of 255. Alpha
    // is not compared.
    return std::max({std::abs(arg.red() - color.red()), std::abs(arg.green() - color.green()),
                     std::abs(arg.blue() - color.blue())}) <= 2;
}

// Searches the pixel and its eight neighbours, since pixelOf cuts off fractions and a thin border
// may land one pixel aside. The red itself has to match exactly.
bool isRedAround(const QImage& picture, QPoint pixel)
{
    for (int i = 0; i < 9; ++i)
        if (picture.pixelColor(pixel + QPoint(i % 3 - 1, i / 3 - 1)) == Qt::red)
            return true;
    return false;
}

/// A view from above on one plate, with opaque contacts.
struct ContactViewTest : ContactTest
{
    SceneVCGModel* plate = nullptr;
    CollisionGroups* groups = nullptr;
    zeb::gui::ScenePanel view{m_Scene, nullptr};
    // Read while the fixture is constructed, before a test can change it, so that TearDown can
    // restore it.
    const zeb::util::ColorGradient usualGradient = m_Handler->getGradient();
    QColor surface;

    void SetUp() override
    {
        ContactTest::SetUp();
        m_Handler->setCollisionActivation(false);
        m_Handler->setCollisionAlpha(1);
        plate = addPlate("a,b(1)").get();
        groups = &groupsOf(plate);
        m_Scene->getRootNode()->setVisible(false); // its grid lies in the plate
        view.resize(ViewSide, ViewSide);
        // Has to follow the resize, because pixelOf reckons with ViewSide, and to precede the
        // first contact.
        surface = colorAt(4.5, 4.5);
    }
    void TearDown() override
    {
        m_Handler->setGradientSteps(0);
        m_Handler->setShowDistanceField(false);
        m_Handler->setGradient(usualGradient);
        ContactTest::TearDown();
    }

    void addStep(std::vector<Region> regions)
    {
        // syncTimeT brings the new step into view, so a test can draw right after this.
        // appendTimeStep alone leaves the picture as it was.
        groups->appendTimeStep(std::move(regions));
        m_Handler->syncTimeT();
    }
    Region square(int x, int y, int side = 2) const { return {squareOf(*plate, x, y, side), {}}; }
    CollisionGroup& group(int t, int n) const { return *(*groups->getCollisionGroupTimeT(t))[n]; }
    static void announce(unsigned long t) { fire(events::COLLISION_TIMET_CHANGED, &t); }

    /// Where the view shows a point of the plate.
    QPoint pixelOf(double x, double y) const
    {
        // Follows the camera's projection by hand. The fourth coordinate of 1 lets translations
        // act on the point. The camera looks along negative z, hence the sign of the distance.
        // With a square view one zoom serves both axes, and y is subtracted because pixel rows
        // count downwards; a point on the axis lands at (150, 150).
        auto point =
            view.getScaledTransformMatrix() * plate->getCompleteTransformMatrix() * SceneElement::Vector(x, y, 0, 1);
        const double distance = -(point[2] + SceneDrawer::ZOBJECTCENTER);
        const double zoom = Camera::getProjection(1)(0, 0) / distance * ViewSide / 2;
        return {int(ViewSide / 2 + point[0] * zoom), int(ViewSide / 2 - point[1] * zoom)};
    }
    // Renders on each call, so changes show without waiting for a repaint. For the same reason it
    // cannot tell whether a repaint was requested.
    QColor colorAt(double x, double y) { return view.grabFramebuffer().pixelColor(pixelOf(x, y)); }
};

TEST_F(ContactViewTest, AModelBehindAHiddenOneDoesNotCoverItsContacts)
{
    const auto behind = addPlate("behind");
    behind->translate(plate->getCenter() - SceneElement::Vector(0, 0, 5, 0));
    addStep({square(4, 4)});
    // A step without regions gives the other model a step 0 too, but no contacts of its own.
    groupsOf(behind.get()).appendTimeStep({});
    announce(0);
    plate->setVisible(false);
    EXPECT_THAT(colorAt(5, 5), IsColor(group(0, 0).getColor()));
    EXPECT_THAT(colorAt(2, 2), testing::Not(IsColor(QColor(0x4c, 0x4c, 0x4c)))) << "the other model is there";
}

TEST_F(ContactViewTest, ThePictureFollowsEveryChangeOfTheGroups)
{
    // Goes past addStep on purpose, as that would already announce the step.
    groups->appendTimeStep({square(1, 1), square(6, 6)});
    EXPECT_THAT(colorAt(2, 2), IsColor(surface)) << "no step has been announced";
    announce(0);
    EXPECT_THAT(colorAt(2, 2), IsColor(group(0, 0).getColor()));
    EXPECT_THAT(colorAt(7, 7), IsColor(group(0, 1).getColor()));
    EXPECT_THAT(colorAt(4.5, 4.5), IsColor(surface));

    group(0, 0).setColor(Qt::blue);
    EXPECT_THAT(colorAt(2, 2), IsColor(Qt::blue));
    // The first group takes over the faces of the second before that one is deleted, so (7, 7)
    // must turn blue, the colour of the survivor. From here on the step has only group 0.
    group(0, 0).merge(&group(0, 1));
    groups->deleteGroup(&group(0, 1), 0);
    EXPECT_THAT(colorAt(7, 7), IsColor(Qt::blue));
    m_Handler->setCollisionAlpha(0.25);
    // A quarter of pure blue over three quarters of the surface: red and green keep 0.75 of their
    // value, blue gains 0.25.
    EXPECT_THAT(colorAt(7, 7), IsColor(QColor::fromRgbF(0.75 * surface.redF(), 0.75 * surface.greenF(),
                                                        0.25 + 0.75 * surface.blueF())));
    m_Handler->setCollisionAlpha(1);

    groups->setUseOverlayColor(true);
    EXPECT_THAT(colorAt(2, 2), IsColor(groups->getOverlayColorTimeT(0)));
    // The name needs quotes because it contains a comma and parentheses. After it come the step,
    // 0, and the colour 0, 255, 0.
    run(R"x(setelementtimestepcolor("a,b(1)",0,0,255,0))x");
    EXPECT_THAT(colorAt(2, 2), IsColor(Qt::green));

    // The command is given no name, so the plate gets the focus first. Running it a second time
    // shows the contacts again.
    m_Scene->setFocus(plate);
    run("hidecollision");
    EXPECT_THAT(colorAt(2, 2), IsColor(surface));
    run("hidecollision");
    plate->setVisible(false);
    EXPECT_THAT(colorAt(2, 2), IsColor(Qt::green));
    plate->setVisible(true);
    run("deletetimesteps");
    EXPECT_THAT(colorAt(2, 2), IsColor(surface));
}

TEST_F(ContactViewTest, DeletingStepsAsksForARedrawAndShowsTheStepThatMovedUp)
{
    addStep({square(1, 1)});
    addStep({square(6, 6)});
    announce(0);
    EXPECT_THAT(colorAt(7, 7), IsColor(surface));
    struct Redraws : zeb::util::ZObserver
    {
        int count = 0;
        void update(void*, void*) override { ++count; }
    } redraws;
    // Counts requests only while the command runs; the pictures grabbed below would be right even
    // if nobody had asked for a redraw. It is detached before the local observer goes away.
    m_Scene->attachObserver(&redraws);
    run("deletetimesteps(0,0)");
    m_Scene->detachObserver(&redraws);
    EXPECT_GT(redraws.count, 0);
    EXPECT_THAT(colorAt(2, 2), IsColor(surface));
    // The former step 1 is now step 0, and the view shows it without a further announcement from
    // the test.
    EXPECT_THAT(colorAt(7, 7), IsColor(group(0, 0).getColor()));
}

TEST_F(ContactViewTest, TheGradientShowsTheLastStepsWithTheNewestOnTop)
{
    for (int t = 0; t < 6; ++t)
        addStep({square(t + 1, 4)});
    m_Handler->setGradientSteps(3);
    // Entry x stands for the cell that starts at x + 1; its value is the age of the step on top,
    // or -1 for plain surface. Step t covers the cells t + 1 and t + 2. With steps 5, 4 and 3
    // shown, cell 6 belongs to both 5 and 4 and must have age 0, the newer one.
    const auto expectAges = [&](const std::vector<int>& ages) {
        for (std::size_t x = 0; x < ages.size(); ++x)
            EXPECT_THAT(colorAt(x + 1.5, 5),
                        IsColor(ages[x] < 0 ? surface : m_Handler->getGradient().interpolate(ages[x])))
                << x;
    };
    expectAges({-1, -1, -1, 2, 1, 0, 0, -1});
    announce(1);
    // Only steps 1 and 0 exist up to here, so the third place of the gradient stays unused.
    expectAges({1, 0, 0, -1});
    announce(NoTimeStep);
    expectAges({-1, -1, -1});
}

TEST_F(ContactViewTest, DistanceColorsFadeOutInTheRimAndNeedDistances)
{
    Region measured = square(1, 1, 3);
    for (const CFaceO* face : measured.faces)
        for (int corner = 0; corner < 3; ++corner)
            measured.distances[face->V(corner)] = 0;
    // The second region has no distances and therefore has to look like plain surface at (7, 7),
    // although it is a contact.
    addStep({measured, square(6, 6)});
    zeb::util::ColorGradient gradient;
    gradient.addStop(0, Qt::blue);
    gradient.addStop(1, Qt::green);
    m_Handler->setGradient(gradient);
    m_Handler->setShowDistanceField(true);

    // Distance 0 is blue in this gradient. The surface's own blue is expected instead of 255, so
    // the gradient tints the surface rather than replacing it.
    EXPECT_THAT(colorAt(2.5, 2.5), IsColor(QColor(0, 0, surface.blue())));
    // The corners at x = 4 have a distance, those at x = 5 have none. Across this cell the red
    // therefore climbs from 0 towards that of the surface, which is reached beyond x = 5.
    EXPECT_GT(colorAt(4.2, 2.9).red(), 0);
    EXPECT_GT(colorAt(4.6, 2.9).red(), colorAt(4.2, 2.9).red());
    EXPECT_LT(colorAt(4.6, 2.9).red(), surface.red() - 10);
    EXPECT_THAT(colorAt(5.5, 2.5), IsColor(surface));
    EXPECT_THAT(colorAt(7, 7), IsColor(surface));

    group(0, 0).setHighlighted(true);
    EXPECT_THAT(colorAt(2.5, 1), IsColor(Qt::red)) << "borders are not lit";
    group(0, 0).setHighlighted(false);
    EXPECT_THAT(colorAt(2.5, 1), testing::Not(IsColor(Qt::red)));
}

TEST_F(ContactViewTest, ContactsAndBordersStayAboveTheirSurfaceFromAllSides)
{
    addStep({square(2, 2, 6)});
    group(0, 0).setColor(Qt::blue);
    group(0, 0).setHighlighted(true);
    plate->setOriginPosition(3.3, 7.7, 1.1);
    for (int turn = 0; turn < 12; ++turn) {
        // Odd turns add half a rotation, which brings up the other side. The small rest grows with
        // the cube of the turn, from 0.0004 at turn 1 to about 0.53 at turn 11, so the views
        // differ.
        plate->rotate(std::sin(turn), std::cos(turn), 0.3, turn % 2 * M_PI + 0.0004 * turn * turn * turn);
        const QImage picture = view.grabFramebuffer();
        int holes = 0, gaps = 0;
        // The contact spans 2 to 8. Samples for holes stay half a cell inside, clear of the red
        // border, while those for gaps run along its edge y = 2. One picture serves all of them,
        // about 2500 per turn.
        for (double x = 2.5; x < 7.5; x += 0.1) {
            gaps += !isRedAround(picture, pixelOf(x, 2));
            for (double y = 2.5; y < 7.5; y += 0.1)
                holes += picture.pixelColor(pixelOf(x, y)) != Qt::blue;
        }
        EXPECT_EQ(holes, 0) << "turn " << turn;
        EXPECT_EQ(gaps, 0) << "turn " << turn;
    }
}

TEST_F(ContactViewTest, DrawingDoesNotWaitForADeletion)
{
    addStep({square(1, 1)});
    group(0, 0).setColor(Qt::blue);
    EXPECT_THAT(colorAt(2, 2), IsColor(Qt::blue));

    std::promise<void> hasLocks, mayEnd;
    // Holds both locks until told to end, and the two promises fix the order: drawing starts after
    // the locks are taken, and they are released only after the checks. A check that left the test
    // early would destroy a running thread and end the program, so these are EXPECTs.
    std::thread deleter([&] {
        const std::unique_lock deleting(m_Handler->getGuiDeleteLock()), writing(groups->getLock());
        hasLocks.set_value();
        mayEnd.get_future().wait();
    });
    hasLocks.get_future().wait();
    announce(0);
    EXPECT_THAT(colorAt(2, 2), IsColor(Qt::blue)) << "the same step needs no new picture";
    // A new alpha forces the contacts to be prepared again. That cannot be done while the locks
    // are held, so the frame shows the surface instead of waiting. 0.999 is still blue within the
    // tolerance of IsColor.
    m_Handler->setCollisionAlpha(0.999);
    EXPECT_THAT(colorAt(2, 2), IsColor(surface));
    mayEnd.set_value();
    deleter.join();
    EXPECT_THAT(colorAt(2, 2), IsColor(Qt::blue));
}

TEST_F(ContactViewTest, OtherGroupsOfItsOwnModelAreShownFromTheNextAnnouncementOn)
{
    addStep({square(1, 1)});
    const CollisionGroupsPtr others = new CollisionGroups(plate);
    others->appendTimeStep({square(6, 6)});
    // Names the root node as the owner, so the plate must keep its present groups.
    EventManager::fireEvent(Event(events::COLLISIONGROUPS_CHANGED, others.get(), m_Scene->getRootNode().get()));
    EXPECT_THAT(colorAt(2, 2), IsColor(group(0, 0).getColor()));
    // Now the plate is the owner. The old groups vanish at once, but the new ones need a step to
    // be announced before they appear.
    EventManager::fireEvent(Event(events::COLLISIONGROUPS_CHANGED, others.get(), static_cast<SceneElement*>(plate)));
    EXPECT_THAT(colorAt(2, 2), IsColor(surface));
    EXPECT_THAT(colorAt(7, 7), IsColor(surface));
    announce(0);
    EXPECT_THAT(colorAt(7, 7), IsColor((*others->getCollisionGroupTimeT(0))[0]->getColor()));
}

TEST_F(ContactViewTest, AClickOnAContactSelectsItsRow)
{
    addStep({square(1, 1), square(6, 6)});
    zeb::main::Overseer::getMainWindow()->show();
    actionOf("selectcollision")->trigger();
    EXPECT_EQ(m_Scene->getCurrentSelectionCommand(), "selectcollision");
    EXPECT_FALSE(actionOf("setselectionmode")->isChecked());
    const auto clickAt = [&](double x, double y) {
        QTest::mouseClick(&view, Qt::LeftButton, {}, pixelOf(x, y));
        QCoreApplication::processEvents();
    };

    clickAt(4.5, 4.5);
    // A click beside the contacts and one on a contact while the handler is locked must both pass
    // without bringing up the collision window.
    m_Handler->lock();
    clickAt(7, 7);
    m_Handler->unLock();
    EXPECT_FALSE(m_Handler->getCollisionGui()->isInitialized());

    clickAt(7, 7);
    EXPECT_SOON(group(0, 1).isHighLighted(), true);
    EXPECT_FALSE(group(0, 0).isHighLighted());
    // The border at y = 6 turns red once the click has highlighted the group.
    EXPECT_THAT(colorAt(7, 6), IsColor(Qt::red));
    EXPECT_EQ(takeConsole(), "");
}

} // namespace
} // namespace zeb::collision
