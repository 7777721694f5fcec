/*
 * Tests the scene's one reference plane: how the normals of regions and fitting planes are
 * measured against it, how it rides on the model or group that carries it, and what saving,
 * undoing, removing and locking do to it. Commands go in as text through run, and results are read
 * back from the scene, the console, written files and widgets. PlaneTest works on flat sheets;
 * ListedAnglesTest adds regions in two time steps and compares panel, table and export. Widgets
 * may follow a change late, so their content is polled with waitFor.
 */
#include "module_collision/groups/groupedits.h"
#include "module_collision/gui/groupstable.h"
#include "module_diagram/automatedreports.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/diagramhandler.h"
#include "module_diagram/diagrams/stereoplotdiagram.h"
#include "module_diagram/gui/diagramwidget.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_diagram/referenceplanedrawing.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_diagram/tests/hostedmodule.h"
#include "module_diagram/tests/pictures.h"
#include "module_diagram/util/angles.h"
#include "module_fittingtools/scenefittingplane.h"
#include "module_scene/tree/modelplacement.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/trajectoryhandler.h"
#include "tests/support/commandaction.h"

#include <QCheckBox>
#include <QScopeGuard>
#include <QTreeWidget>

namespace zeb::diagram {
namespace {

using namespace zeb::collision;
using namespace zeb::diagram::fixtures;
using namespace zeb::scene;
using testing::ElementsAre;
using testing::HasSubstr;
using zeb::main::Overseer;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::scene::diagram::SceneReferencePlane;
using zeb::scene::fittingtools::SceneFittingPlane;
using zeb::util::diagram::Angles;

// Sine and cosine of 45 degrees, so that {0, Half, Half} has length one.
const double Half = std::sqrt(0.5);

// Compares the first three components by distance and ignores the fourth, so it serves points and
// directions alike.
MATCHER_P3(IsAt, x, y, z, "")
{
    *result_listener << arg[0] << ", " << arg[1] << ", " << arg[2];
    return std::hypot(arg[0] - x, arg[1] - y, arg[2] - z) < 1e-6;
}

Vector4 slopingBy(double degrees)
{
    return {std::sin(degrees * M_PI / 180), 0, std::cos(degrees * M_PI / 180), 0};
}

// Joins the results into one text such as "45.0 90.0 up"; an angle that does not exist reads nan.
std::string anglesOf(const Angles& angles, const Vector4& normal, bool rightAligned = false)
{
    double dip, direction;
    bool upward;
    angles.calculate(&dip, &direction, normal, rightAligned, Matrix4::createIdentity(), &upward);
    return (Angles::toText(dip) + " " + Angles::toText(direction) + (upward ? " up" : "")).toStdString();
}

struct PlaneTest : ContactTest
{
    void SetUp() override
    {
        ContactTest::SetUp();
        m_Handler->setCollisionActivation(false);
        AutomatedReports::AreOn.write(false);
    }

    /// It measures 60 × 80, so that the scene's scale is 1.
    SceneElement* addSheet(const QString& name = "sheet")
    {
        auto* const sheet =
            new SceneVCGModel(zeb::scene::fixtures::makeMesh({{-30, -40, 0}, {30, -40, 0}, {30, 40, 0}, {-30, 40, 0}},
                                                             {{0, 1, 2}, {0, 2, 3}}),
                              name);
        m_Scene->addElement(sheet);
        return sheet;
    }
    // Looked up anew at each call, as tests remove the plane and load another; it is null when
    // there is none, so base() needs a plane.
    static auto plane() { return SceneReferencePlane::find(); }
    static Vector4 base() { return plane()->getPlaneBase(); }
    static void select(const SceneElement::List& elements) { fire(events::SCENE_ELEMENTS_SELECTION, &elements); }

    void pick(SceneElement* element, const std::vector<Vector4>& points)
    {
        for (const Vector4& point : points)
            m_Scene->addSelectedPoint(point, element);
    }
    static QAction* button() { return zeb::test::actionOf("addreferenceplane", 1); }
    /// Returns the line that a macro keeps of it.
    std::string pressButton()
    {
        // The macro stays open until the plane is there and the picked points are gone, so that
        // the command is in it. No earlier plane may exist, since the wait could not tell it from
        // the new one.
        run("startmacro");
        button()->trigger();
        EXPECT_TRUE(waitFor([] { return plane() && _GlobalScene()->getSelectedPoints().empty(); }));
        run(QString("stopmacro(%1)").arg(path("macro")));
        return readFile(path("macro")).trimmed().toStdString();
    }
};

TEST_F(PlaneTest, AnglesAreMeasuredInTheChosenStyle)
{
    EXPECT_EQ(anglesOf(Angles(), slopingBy(45)), "nan nan");
    addSheet();
    run("addreferenceplane(sheet,0,0,0,0,0,1)");
    // An Angles object keeps the style it was made with: this one goes on giving signed directions
    // after the style is changed below.
    const Angles withSign;
    run("setdipdirectionstyle(1)");
    for (const QString refused : {"2", "-1", "steep"})
        run("setdipdirectionstyle(" + refused + ")");
    const Angles fullCircle;
    // A level normal has no direction, a zero one has no angles at all. Beyond 90 degrees the dip
    // is what exceeds 90, so 100 gives 10 and straight down gives 90. Right alignment negates the
    // direction, and the full circle adds 360 to what is negative: 90 becomes -90 or 270.
    const struct
    {
        Vector4 normal;
        bool rightAligned;
        const char *withSign, *fullCircle;
    } cases[] = {{{0, 0, 1, 0}, false, "0.0 nan", "0.0 nan"},
                 {{0, 0, -1, 0}, false, "90.0 nan", "90.0 nan"},
                 {{0, 0, 0, 0}, false, "nan nan", "nan nan"},
                 {slopingBy(100), false, "10.0 0.0", "10.0 0.0"},
                 {{0, 1, 0, 0}, false, "90.0 90.0", "90.0 90.0"},
                 {{0, Half, Half, 0}, false, "45.0 90.0 up", "45.0 90.0 up"},
                 {{0, Half, Half, 0}, true, "45.0 -90.0 up", "45.0 270.0 up"},
                 {{-0.5, -0.5, Half, 0}, false, "45.0 -135.0 up", "45.0 225.0 up"},
                 {{0.016858, -0.004517, 0.999848, 0}, false, "1.0 -15.0 up", "1.0 345.0 up"}};
    for (const auto& each : cases) {
        EXPECT_EQ(anglesOf(withSign, each.normal, each.rightAligned), each.withSign);
        EXPECT_EQ(anglesOf(fullCircle, each.normal, each.rightAligned), each.fullCircle);
    }
    // 0 and 90 are left out: the first has no direction, the second does not count as upward.
    for (int dip = 1; dip < 90; ++dip)
        EXPECT_EQ(anglesOf(withSign, slopingBy(dip)), std::to_string(dip) + ".0 0.0 up");

    // The text has to be in range after rounding too: 359.96 gives 0.0 and not 360.0, -179.96
    // gives 180.0, and -0.04 loses its sign.
    const std::pair<double, const char*> texts[] = {
        {-0.04, "0.0"}, {359.96, "0.0"}, {-179.96, "180.0"}, {-0.06, "-0.1"}, {359.94, "359.9"}};
    for (const auto& [angle, text] : texts)
        EXPECT_EQ(Angles::toText(angle), text);

    // Written past the command's check, an unknown style falls back to signed directions and is
    // reported.
    Angles::Style.write(2);
    EXPECT_EQ(anglesOf(Angles(), {0, -Half, Half, 0}), "45.0 -90.0 up");
    EXPECT_THAT(takeConsole(), HasSubstr("Invalid DIP-Direction style!"));
}

TEST_F(PlaneTest, AnyNormalOfSomeLengthIsTaken)
{
    SceneReferencePlane plane(nullptr, "plane");
    plane.setPlaneBase({1, 2, 3, 1});
    plane.setPlaneNormal({3, 0, 4, 0});
    // (3, 0, 4) has length 5. The direction is the x axis laid into the plane: (1, 0, 0) less 0.6
    // times the normal is (0.64, 0, -0.48), which has length 0.8.
    EXPECT_THAT(plane.getPlaneNormal(), IsAt(0.6, 0, 0.8));
    EXPECT_THAT(plane.getDirection(), IsAt(0.8, 0, -0.6));
    plane.setPlaneNormal({0, 0, -2, 0});
    EXPECT_THAT(plane.getPlaneNormal(), IsAt(0, 0, -1));
    EXPECT_THAT(plane.getDirection(), IsAt(1, 0, 0));
    EXPECT_THAT(plane.getPlaneBase(), IsAt(1, 2, 3));
}

TEST_F(PlaneTest, WhatIsRefusedChangesNothing)
{
    addSheet();
    m_Scene->addElement(new zeb::scene::fixtures::PlainElement("other"));
    // In turn: no such element, an element that cannot carry a plane, a normal without length, and
    // a coordinate that is not a number.
    for (const auto& [arguments, warning] : {std::pair{"nothing,0,0,0,0,0,1", "is not part of this scene"},
                                             {"other,0,0,0,0,0,1", "only be added to a model or a group"},
                                             {"sheet,0,0,0,0,0,0", "Not a valid normal"},
                                             {"sheet,nan,0,0,0,0,1", "Parameter failure"}}) {
        run(QString("addreferenceplane(%1)").arg(arguments));
        EXPECT_THAT(takeConsole(), HasSubstr(warning));
        EXPECT_FALSE(plane());
    }
    run("addreferenceplane(sheet,1,2,3,0,0,1)");
    run("addreferenceplane(sheet,0,0,0,0,0,1)");
    EXPECT_THAT(takeConsole(), HasSubstr("There can only be one reference plane in the scene!"));
    EXPECT_THAT(base(), IsAt(1, 2, 3));
}

TEST_F(PlaneTest, ThePlaneGoesWhereTheSurfaceGoesAndNowhereElse)
{
    SceneElement* const sheet = addSheet();
    run("addreferenceplane(sheet,1,2,3,0,0,1)");
    std::atomic<int> moves{0};
    const Listener counter(events::SCENE_REFERENCEPLANE_TRANSFORMED, [&](auto) { ++moves; });
    run("translate(sheet,10,0,0,0)");
    sheet->setOrigin(sheet->getOrigin());
    EXPECT_THAT(base(), IsAt(11, 2, 3));
    EXPECT_EQ(moves, 1);
    run("undo");
    EXPECT_THAT(base(), IsAt(1, 2, 3));

    // A positive angle turns z onto y and y onto -z here, which takes (1, 2, 3) to (1, 3, -2).
    run("rotate(sheet,1,0,0,90,1,0)");
    EXPECT_THAT(base(), IsAt(1, 3, -2));
    moves = 0;
    // Moves the sheet's origin but not its surface, so the plane stays; the setOrigin below does
    // move the surface, by 4 along x.
    sheet->setOriginPosition(7, -5, 9);
    EXPECT_EQ(moves, 0);
    sheet->setOrigin(Matrix4::createTranslation(4, 0, 0) * sheet->getOrigin());
    EXPECT_THAT(base(), IsAt(5, 3, -2));

    // Moved by itself, it is carried on from there; selected with its model, it moves once.
    run("translate(SceneReferencePlane,0,0,2,0)");
    select({plane(), sheet});
    *m_Scene->getSelectionNode() += Matrix4::createTranslation(1, 0, 0);
    // 5 + 1 along x; a plane that followed both its own selection and its model would be at 7.
    EXPECT_THAT(base(), IsAt(6, 3, 0));

    // Both orders are tried, because the plane must be scaled once whether it comes before or
    // after its carrier.
    rescalePositions({plane(), sheet}, 2);
    EXPECT_THAT(base(), IsAt(12, 6, 0));
    rescalePositions({sheet, plane()}, 0.5);
    EXPECT_THAT(base(), IsAt(6, 3, 0));
}

TEST_F(PlaneTest, InAGroupItStaysWithTheModels)
{
    SceneElement* const first = addSheet("first");
    SceneElement* const second = addSheet("second");
    select({first, second});
    run("addtrajectorygroup");
    auto& group = static_cast<zeb::scene::trajectory::SceneTrajectoryGroup&>(*first->getParentSceneElement());
    run("addreferenceplane(TrajectoryGroup,1,2,3,0,0,1)");
    run("translate(TrajectoryGroup,10,0,0,0)");
    EXPECT_THAT(base(), IsAt(11, 2, 3));
    run("rotate(TrajectoryGroup,1,0,0,90,1,0)");
    EXPECT_THAT(plane()->getPlaneNormal(), IsAt(0, 1, 0));
    run("undo");
    EXPECT_THAT(plane()->getPlaneNormal(), IsAt(0, 0, 1));
    EXPECT_THAT(base(), IsAt(11, 2, 3));

    // As a path puts its models at a step.
    for (SceneElement* model : {first, second})
        model->setTransformMatrix(Matrix4::createTranslation(0, 5, 0));
    group.updateBoundingBox();
    // The matrices replace the earlier shift of 10 instead of adding to it: (1, 2, 3) plus 5 along
    // y.
    EXPECT_THAT(base(), IsAt(1, 7, 3));

    m_Scene->removeElement(first);
    second->setTransformMatrix(Matrix4::createTranslation(0, 6, 0));
    EXPECT_THAT(base(), IsAt(1, 8, 3));

    ASSERT_TRUE(save("group.zebproject") && load("group.zebproject"));
    run("translate(TrajectoryGroup,10,0,0,0)");
    EXPECT_THAT(base(), IsAt(11, 8, 3));
}

TEST_F(PlaneTest, AheadOfItsModelInAGroupItMovesOnce)
{
    SceneElement* const first = addSheet("first");
    SceneElement* const second = addSheet("second");
    select({first, second});
    run("addtrajectorygroup");
    run("addreferenceplane(TrajectoryGroup,1,2,3,0,0,1)");
    // The plane now precedes the models in the list of children, so a walk through the group
    // reaches it before the model that carries it along.
    first->getParentSceneElement()->reorderChilds({plane(), second, first});
    run("translate(second,0,5,0,0)");
    EXPECT_THAT(base(), IsAt(1, 7, 3));

    run("rotate(TrajectoryGroup,1,0,0,90,1,0)");
    run("undo");
    EXPECT_THAT(plane()->getPlaneNormal(), IsAt(0, 0, 1));
    EXPECT_THAT(base(), IsAt(1, 7, 3));

    select({plane(), second});
    *m_Scene->getSelectionNode() += Matrix4::createTranslation(1, 0, 0);
    EXPECT_THAT(base(), IsAt(2, 7, 3));
}

TEST_F(PlaneTest, ItsPanelEditsWhatTheProjectKeeps)
{
    addSheet();
    // The sheet has an offset before the plane is added, so a load that applied it again would
    // show: the last translation must give 11, not 21.
    run("translate(sheet,10,0,0,0)");
    run("addreferenceplane(sheet,1,2,3,0,3,4)");
    const auto boxes = [] { return plane()->getCustomGUI()->findChildren<QCheckBox*>(); };
    const auto ticks = [&] {
        std::string ticks;
        for (const QCheckBox* box : boxes())
            ticks += box->isChecked() ? 'x' : '-';
        return ticks;
    };
    EXPECT_EQ(ticks(), "xx---x-");
    plane()->setShowGrid(false);
    ASSERT_TRUE(waitFor([&] { return ticks() == "-x---x-"; }));
    // All but the grid's box are flipped: "-x---x-" becomes "--xxx-x", which the project has to
    // bring back.
    for (QCheckBox* box : boxes().mid(1))
        box->click();
    plane()->setPlaneColor(QColor(1, 2, 3));

    ASSERT_TRUE(save("plane.zebproject") && load("plane.zebproject"));
    EXPECT_EQ(ticks(), "--xxx-x");
    EXPECT_EQ(plane()->getPlaneColor(), QColor(1, 2, 3));
    EXPECT_THAT(plane()->getPlaneNormal(), IsAt(0, 0.6, 0.8));
    EXPECT_FALSE(m_Scene->isChanged());
    run("translate(sheet,10,0,0,0)");
    EXPECT_THAT(base(), IsAt(11, 2, 3));

    // Only a weak handle, so that the test itself does not keep the sheet alive; it has to be
    // freed after the removal.
    const auto sheet = m_Scene->getSceneElement("sheet")->getWeakHandle();
    run("removesceneelement(sheet)");
    EXPECT_FALSE(plane());
    EXPECT_TRUE(waitFor([&] { return !sheet.lock(); }));
}

TEST_F(PlaneTest, ItIsBoundByNameToOneElementAtATime)
{
    // Reads a plane whose carrier is known by name only, as no sheet exists yet. The reader has to
    // stand on the element before loadFrom is called.
    const auto loadPlane = [&] {
        const zeb::util::ZPointer plane(new SceneReferencePlane(nullptr, "plane"));
        QXmlStreamReader reader("<reference elementName='sheet'/>");
        reader.readNextStartElement();
        std::atomic<bool> abort{false};
        plane->loadFrom(&reader, nullptr, m_Scene.get(), abort);
        return plane;
    };
    // This plane is dropped at once, while its name is still unresolved; the arrival of the sheet
    // must not reach for it.
    loadPlane();
    const auto waiting = loadPlane();
    QString xml;
    QXmlStreamWriter writer(&xml);
    waiting->saveTo(&writer, nullptr, false);
    EXPECT_THAT(xml.toStdString(), HasSubstr("<reference elementName=\"sheet\"/>"));

    addSheet();
    run("translate(sheet,1,0,0,0)");
    // Binding to another element ends the first bond: the second move of the sheet is ignored and
    // x stays 1, while the other one adds 2 along y.
    waiting->initFunction(addSheet("other"));
    run("translate(sheet,1,0,0,0)");
    run("translate(other,0,2,0,0)");
    EXPECT_THAT(waiting->getPlaneBase(), IsAt(1, 2, 0));
}

TEST_F(PlaneTest, TheButtonLaysItThroughThePickedPoints)
{
    // The name holds a comma, brackets and a placeholder of QString::arg, to test that the
    // recorded command quotes it and leaves it intact.
    SceneElement* const sheet = addSheet("a,b(%3)");
    SceneElement* const other = addSheet();
    // One scene unit counts as 2 mm, so the centre at 1/3 is written as 0.666 in the command and
    // converted back.
    m_Scene->setMeasuring(2);
    select({sheet});
    pick(sheet, {{0, 0, 0, 1}, {0, 1, 0, 1}});
    // Two points do not span a plane yet, and a third does not help while it lies on another
    // element.
    EXPECT_FALSE(button()->isEnabled());
    pick(other, {{1, 0, 0, 1}});
    EXPECT_FALSE(button()->isEnabled());
    m_Scene->removeSelectedPoint(2u);
    pick(sheet, {{0, 2, 0, 1}});
    button()->trigger();
    EXPECT_THAT(takeConsole(), HasSubstr("lie on one line"));
    m_Scene->removeSelectedPoint(2u);
    pick(sheet, {{1, 0, 0, 1}});
    {
        const SceneLocker locker(m_Scene.get(), SceneLocker::LOCK_STRUCTURE);
        EXPECT_FALSE(button()->isEnabled());
    }
    EXPECT_EQ(pressButton(), "addreferenceplane(\"a,b(%3)\",0.6666666666666666,0.6666666666666666,0,0,0,1)") << "in mm";
    EXPECT_EQ(base(), Vector4(1.0 / 3, 1.0 / 3, 0, 1));
    EXPECT_EQ(plane()->getPlaneNormal(), Vector4(0, 0, 1, 0));
    EXPECT_EQ(plane()->getParentSceneElement().get(), sheet);

    // The scene takes one plane, so the first has to go. The points are now picked in the opposite
    // sense, which turns the normal to -z.
    run("removesceneelement(SceneReferencePlane)");
    select({other});
    pick(other, {{0, 0, 0, 1}, {1, 0, 0, 1}, {0, 1, 0, 1}});
    EXPECT_EQ(pressButton(), "addreferenceplane(sheet,0.6666666666666666,0.6666666666666666,0,0,0,-1)");
    EXPECT_EQ(plane()->getPlaneNormal(), Vector4(0, 0, -1, 0));
}

/// A plate that has a region "0" sloping towards y in step 0, and also a region "2" towards -x-y in step 1.
struct ListedAnglesTest : PlaneTest
{
    void SetUp() override
    {
        PlaneTest::SetUp();
        Overseer::getMainWindow()->show();
        addPlates();
        // Set by hand so that the expected angles are known: 45 and 90 for the first face, 45 and
        // -135 for the second.
        m_A->getMeshModel()->m_Mesh.face[0].N() = {0, Half, Half};
        m_A->getMeshModel()->m_Mesh.face[100].N() = {-0.5, -0.5, Half};
        const Region first{facesOf(m_A, {0}), {}}, second{facesOf(m_A, {100}), {}};
        m_Handler->appendTimeStep(m_Handler->getCollisionGroups(), {{m_A.get(), {first}}});
        m_Handler->appendTimeStep(m_Handler->getCollisionGroups(), {{m_A.get(), {first, second}}});
        m_Handler->syncTimeT();
        run("showcollisionviewer");
        m_Dock->show();
    }

    static QString rowsOf(const QAbstractItemModel& model, int nameColumn)
    {
        QStringList rows;
        const int last = model.columnCount() - 1;
        for (int row = 0; row < model.rowCount(); ++row) {
            const auto text = [&](int column) { return model.index(row, column).data().toString(); };
            // The panel names the model too.
            rows << text(nameColumn).section(": ", -1) + "," + text(last - 1) + "," + text(last);
        }
        rows.sort();
        return rows.join(' ');
    }
    QString panel() const { return rowsOf(*m_Dock->findChild<QTreeWidget*>()->model(), 0); }
    static QString table()
    {
        using zeb::gui::collision::GroupsTable;
        return rowsOf(*Overseer::getMainWindow()->findChild<GroupsTable*>()->model(), GroupsTable::Name);
    }
    QString exported()
    {
        run(QString("exportcollisiondata(%1,0)").arg(path("angles.csv")));
        QStringList rows;
        // Skips the header and takes the third field and the last two. Splitting at commas works
        // only while the decimal delimiter is a point.
        for (const QString& line :
             QString(readFile(path("angles.csv"))).split(QRegExp("[\r\n]"), Qt::SkipEmptyParts).mid(1))
            rows << line.section(',', 2, 2) + "," + line.section(',', -2);
        rows.sort();
        return rows.join(' ').remove('"');
    }

    void expectPanel(const QString& rows)
    {
        EXPECT_TRUE(waitFor([&] { return panel() == rows; })) << qPrintable(panel());
    }
    // The export is complete when its command returns, while table and panel may need time.
    // Without a reference plane the first two still list rows with empty angles, but the panel is
    // empty.
    void expectEverywhere(const QString& rows)
    {
        ASSERT_EQ(exported().toStdString(), rows.toStdString());
        EXPECT_TRUE(waitFor([&] { return table() == rows; })) << qPrintable(table());
        expectPanel(plane() ? rows : QString());
    }

    void addFittingPlane(const QString& name, const vcg::Point3<double>& normal)
    {
        auto* const fitted = new SceneFittingPlane(m_A.get(), {normal, {}, {}}, name);
        // The fitting plane goes into the scene first and is then put under its model, so removing
        // the model takes it along.
        m_Scene->addElement(fitted);
        m_A->addChild(fitted, true);
    }

    // Found while the fixture is constructed, thus before SetUp; the dock has to exist by then.
    QDockWidget* const m_Dock = Overseer::findDockWidget("Plane Orientation Angles");
};

TEST_F(ListedAnglesTest, PanelTableAndExportAgreeAfterEveryChange)
{
    expectEverywhere("0,, 2,,");
    run("addreferenceplane(B,0,0,0,0,0,1)");
    expectEverywhere("0,45.0,90.0 2,45.0,-135.0");
    run("setdipdirectionstyle(1)");
    expectEverywhere("0,45.0,90.0 2,45.0,225.0");
    // Turning the models leaves the listed angles alone, though one of them carries the plane;
    // turning the plane itself by 20 adds 20 to each direction.
    m_Handler->setCollisionActivation(false);
    run("rotate(B,0,0,1,30,1,0)");
    run("rotate(A,0,0,1,10,1,0)");
    expectEverywhere("0,45.0,90.0 2,45.0,225.0");
    run("rotate(SceneReferencePlane,0,0,1,20,1,0)");
    expectEverywhere("0,45.0,110.0 2,45.0,245.0");

    // Right alignment negates the direction: 110 becomes -110, shown as 250. The region of step 0
    // is not affected and stays at 110.
    edits::setRightAligned(groupsOf(m_A), 1, stepOf(m_A, 1)[0], true);
    edits::deleteGroups(groupsOf(m_A), 1, {stepOf(m_A, 1)[1]});
    m_Scene->triggerUpdate();
    expectEverywhere("0,45.0,250.0");
    m_Handler->getCollisionGui()->showTimestep(0);
    expectEverywhere("0,45.0,110.0");
    run("removesceneelement(SceneReferencePlane)");
    expectEverywhere("0,,");
}

TEST_F(ListedAnglesTest, APlaneInTheSamePlaceGoesWithItsOwnModel)
{
    // Both planes are laid at the same place in the scene, yet the regions belong to the model
    // turned by 90. Measured from a plane on that model, directions come out 90 less, so -135
    // becomes 135.
    m_Handler->setCollisionActivation(false);
    run("rotate(A,0,0,1,90,1,0)");
    run("addreferenceplane(B,0,0,0,0,0,1)");
    expectEverywhere("0,45.0,90.0 2,45.0,-135.0");
    run("removesceneelement(SceneReferencePlane)");
    run("addreferenceplane(A,0,0,0,0,0,1)");
    expectEverywhere("0,45.0,0.0 2,45.0,135.0");
}

TEST_F(ListedAnglesTest, TheExportHasTheUsersDecimalDelimiter)
{
    run("addreferenceplane(B,0,0,0,0,0,1)");
    setSetting("settings/setdecimaldelimiter", ",");
    // The result is not used, as exported() would split "45,0" at its comma; the raw file shows
    // that quotes hold the number together.
    exported();
    EXPECT_THAT(readFile(path("angles.csv")).toStdString(), HasSubstr(",\"45,0\",\"-135,0\"\r\n"));
}

TEST_F(ListedAnglesTest, TurningTheCarrierKeepsTheAnglesOfItsRegions)
{
    run("addreferenceplane(A,0,0,0,0,0,1)");
    run("rotate(A,1,2,3,77,1,0)");
    double dip, direction;
    Angles().getAnglesFor(&dip, &direction, stepOf(m_A, 1)[1], m_A.get(), 1);
    EXPECT_NEAR(dip, 45, 0.1);
    EXPECT_NEAR(direction, -135, 0.1);
}

TEST_F(ListedAnglesTest, NormalsAreDrawnForTheStepThatIsShown)
{
    const auto ends = [] {
        std::vector<Vector4> ends;
        // Rays are expected to end 50 from the origin, so this gives unit vectors.
        for (const auto& ray : zeb::scene::diagram::collectNormals(*plane()))
            ends.push_back(ray.end / 50);
        return ends;
    };
    addFittingPlane("level", {0, 0, 1});
    run("addreferenceplane(B,0,0,0,0,0,1)");
    EXPECT_THAT(ends(), ElementsAre());
    plane()->setShowFromCollisiongroups(false);
    plane()->setShowNormals(true);
    plane()->setShowProjectedNormals(true);
    plane()->setShowBackProjectedNormals(true);
    // This normal is also the plane's, so its projection has no length and one ray remains of
    // three.
    EXPECT_THAT(ends(), ElementsAre(IsAt(0, 0, 1)));

    m_Scene->getSceneElement("level")->setVisible(false);
    m_Handler->getCollisionGui()->showTimestep(0);
    plane()->setShowFromCollisiongroups(true);
    // The region's normal, its projection onto the plane and the line of fall, which is at right
    // angles to the normal.
    const auto areThoseOfTheStep = ElementsAre(IsAt(0, Half, Half), IsAt(0, Half, 0), IsAt(0, Half, -Half));
    EXPECT_THAT(ends(), areThoseOfTheStep);
    m_Handler->setCollisionActivation(false);
    run("rotate(A,1,0,0,30,1,0)");
    EXPECT_THAT(ends(), areThoseOfTheStep) << "though the model has left";

    // The line of fall of a mean lies in the mean surface.
    m_Handler->getCollisionGui()->showTimestep(1);
    // One colour for both regions lets them be merged: two times three rays become three for the
    // mean.
    edits::setColor(groupsOf(m_A), 1, stepOf(m_A, 1)[1], stepOf(m_A, 1)[0]->getColor());
    EXPECT_EQ(ends().size(), 6u);
    plane()->setAutoGroupCollisiongroupsByColor(true);
    ASSERT_EQ(ends().size(), 3u);
    EXPECT_NEAR(ends()[0].dot(ends()[2]), 0, 1e-6);
}

TEST_F(ListedAnglesTest, ThePlaneRidesAlongAPath)
{
    run("addreferenceplane(B,1,2,3,0,0,1)");
    const Vector4 offset = base() - m_B->getCenter();
    ASSERT_TRUE(run("starttrajectory(B,1,[0,0,0,-6,0,0])"));
    ASSERT_GT(m_Handler->getNumberOfTimeSteps(), 5u);
    run("showcollisionviewer");
    std::set<double> places;
    // At each step the plane must keep its distance from the carrier; the two different x values
    // at the end prove that the carrier did move in between.
    for (const unsigned long step : {1, 4}) {
        m_Handler->getCollisionGui()->showTimestep(step);
        EXPECT_THAT(base() - m_B->getCenter(), IsAt(offset[0], offset[1], offset[2]));
        places.insert(base()[0]);
        const QString rows = exported();
        EXPECT_THAT(rows.toStdString(), HasSubstr(",0.0,nan"));
        expectEverywhere(rows);
    }
    EXPECT_EQ(places.size(), 2u);
}

TEST_F(ListedAnglesTest, ThePanelListsFittingPlanesAndOutlivesWhatItShows)
{
    addFittingPlane("old", {1, 0, 1});
    run("addreferenceplane(B,0,0,0,0,0,1)");
    addFittingPlane("new", {0, -1, 1});
    expectPanel("0,45.0,90.0 2,45.0,-135.0 new,45.0,-90.0");
    EXPECT_EQ(m_Dock->findChild<QTreeWidget*>()->topLevelItem(0)->text(0), "A: 0");
    plane()->setShowFromCollisiongroups(false);
    expectPanel("new,45.0,-90.0 old,45.0,0.0");
    run("removesceneelement(old)");
    run("renamesceneelement(new,facet)");
    expectPanel("facet,45.0,-90.0");

    m_Handler->getCollisionGui()->showTimestep(0);
    plane()->setShowFromCollisiongroups(true);
    expectPanel("0,45.0,90.0");
    fire(events::LOCK_COLLISIONTOOLS);
    expectPanel("");
    EXPECT_FALSE(m_Dock->widget()->isEnabled());
    fire(events::UNLOCK_COLLISIONTOOLS);
    expectPanel("0,45.0,90.0");

    // Released before loading, which replaces the scene they belong to; from here on elements are
    // found by name.
    m_A = m_B = nullptr;
    ASSERT_TRUE(save("angles.zebproject") && load("angles.zebproject"));
    plane()->setShowFromCollisiongroups(false);
    expectPanel("facet,45.0,-90.0");
    run("removesceneelement(A)");
    expectPanel("");
}

TEST_F(ListedAnglesTest, AStereoPlotOfFittingPlanesOutlivesWhatItShows)
{
    using zeb::gui::diagram::DiagramWidget;
    // The model is looked up by name because loading replaces it. The pointer returned turns null
    // when the widget is destroyed, which expectClosed waits for.
    const auto openPlot = [&] {
        const auto groups = m_Handler->getCollisionGroup(m_Scene->getSceneElement("A").get());
        auto plot = DiagramHandler::getInstance()->createDiagram(
            &typeid(diagrams::StereoPlotDiagram), DiagramHandler::DiagramLegend,
            new model::ZebDiagramModel(groups, model::ZebDiagramModel::STEREOPLOT));
        setParameter(*plot, diagrams::StereoPlotDiagram::getFittingPlanesParameterName(), "1");
        const QPointer widget = new DiagramWidget(std::move(plot));
        widget->show();
        return widget;
    };
    const auto expectClosed = [](const QPointer<DiagramWidget>& plot) { EXPECT_TRUE(waitFor([&] { return !plot; })); };
    addFittingPlane("first", {1, 0, 1});
    addFittingPlane("second", {0, -1, 1});
    run("addreferenceplane(B,0,0,0,0,0,1)");
    plane()->setShowFromCollisiongroups(false);
    auto plot = openPlot();
    // Measured with two fitting planes; with one of them gone the plot has to shrink but stay
    // open, also when regions and time steps change.
    const int height = plot->sizeHint().height();
    run("removesceneelement(first)");
    edits::deleteGroups(groupsOf(m_A), 1, {stepOf(m_A, 1)[1]});
    ASSERT_TRUE(run("starttrajectory(B,1,[0,0,0,-6,0,0])"));
    expectPanel("second,45.0,-90.0");
    ASSERT_TRUE(plot);
    EXPECT_TRUE(waitFor([&] { return plot->sizeHint().height() < height; }));

    m_A = m_B = nullptr;
    ASSERT_TRUE(save("plot.zebproject"));
    // Each of these leaves nothing to plot: without the reference plane there is nothing to
    // measure against, the first model takes the fitting planes with it, and the second takes the
    // reference plane.
    for (const QString& end : {QString("removesceneelement(SceneReferencePlane)"), QString("removesceneelement(A)"),
                               QString("removesceneelement(B)")}) {
        ASSERT_TRUE(load("plot.zebproject"));
        expectClosed(plot);
        plot = openPlot();
        expectPanel("second,45.0,-90.0");
        run(end);
        expectPanel("");
        expectClosed(plot);
    }
}

} // namespace
} // namespace zeb::diagram
