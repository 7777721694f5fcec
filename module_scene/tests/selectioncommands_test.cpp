/*
 * Runs the selection commands as a user would type or click them and checks the scene, the
 * warnings, the events, the state of the buttons and the recorded macros. SelectionCommandsTest
 * offers models and readers for their selected faces; RegionTest adds a plane and two bands to
 * select faces by region. Taking the console or the warnings also empties them, so a check sees
 * only what came since the last one. Region runs end later than the click that starts them, so
 * their results are read only after a last queued command.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/command/functioncommand.h"
#include "kernel/main/command/future.h"
#include "kernel/main/running/macrorecorder.h"
#include "mesh/tests/shapes.h"
#include "module_scene/commands/select/setselectionmode.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/elements/sceneselectionplane.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using namespace zeb::main;
using testing::ElementsAre;
using testing::IsEmpty;
using Faces = std::vector<unsigned>;

struct SelectionCommandsTest : ProgramTest
{
    // Drops what the start of the program has written, so that tests find only their own lines.
    SelectionCommandsTest() { takeConsole(); }

    SceneVCGModel* addModel(MeshModel* mesh, const QString& name)
    {
        auto* const model = new SceneVCGModel(mesh, name);
        scene->addElement(model);
        return model;
    }

    SceneVCGModel* addBox(const QString& name = "box")
    {
        return addModel(makeMesh(zeb::mesh::shapes::BoxPoints, zeb::mesh::shapes::boxTriangles()), name);
    }

    static Faces selectedFacesOf(const SceneVCGModel* model)
    {
        Faces faces;
        for (const CFaceO* face : model->copySelectedFaces())
            faces.push_back(model->getMeshModel()->m_Mesh.face.indexOf(face));
        return faces;
    }

    void expectRefused(const std::vector<std::pair<QString, QString>>& commandsAndWarnings)
    {
        // Each command has to give exactly one warning. Whether the scene stayed as it was is for
        // the caller to check.
        for (const auto& [command, warning] : commandsAndWarnings) {
            run(command);
            EXPECT_THAT(takeWarnings(), ElementsAre(warning)) << command.toStdString();
        }
    }

    /// With the lines that only the log has, not the console.
    static std::string logOf(const QString& command)
    {
        return zeb::test::logOf([&] { run(command); });
    }
};

TEST_F(SelectionCommandsTest, ElementsAreSelectedAllOrNotAtAll)
{
    addBox("A");
    addBox("B,1");
    run("selectsceneelements([\"B,1\",A])");
    EXPECT_THAT(namesOf(scene->getSelectedElements()), ElementsAre("B,1", "A"));
    EXPECT_EQ(scene->getFocusedNode(), scene->getSelectionNode());
    run("selectsceneelements([A])");
    EXPECT_EQ(scene->getFocusedNode(), find("A"));

    EventRecorder events{SCENE_ELEMENTS_SELECTION};
    // The first name exists, but one missing name refuses the whole command, so not even an event
    // may come.
    expectRefused({{"selectsceneelements([\"B,1\",Missing])", "Sceneelement 'Missing' to select does not exists"}});
    EXPECT_THAT(events.take(), IsEmpty());
    run("selectsceneelements");
    EXPECT_THAT(scene->getSelectedElements(), IsEmpty());
    EXPECT_FALSE(scene->getFocusedNode());
}

TEST_F(SelectionCommandsTest, FacesAreToggledSelectedAndUnselected)
{
    const SceneVCGModel* const box = addBox();
    run("selectface(box,[1,2,99],1)");
    EXPECT_THAT(takeWarnings(), ElementsAre("Given face isn't part of that model! 'box' has no face 99."));
    const QString noList = "Parameter failure: faces are given as a list of their numbers, such as [12,13]";
    // The steps build on each other, beginning with faces 1 and 2. Without a mode or with 0 faces
    // are toggled, with 1 selected and with 2 unselected. In the second step 7 is toggled twice
    // and so stays selected; in the last one 0 was not selected and only 3 goes, which leaves 1
    // and 4.
    const std::pair<const char*, Faces> steps[] = {
        {"selectface(box,7)", {1, 2, 7}},       {"selectface(box,[7,7],0)", {1, 2, 7}},
        {"selectface(box,7)", {1, 2}},          {"selectface(box,[2,3],0)", {1, 3}},
        {"selectface(box,[3,4],1)", {1, 3, 4}}, {"selectface(box,[0,3],2)", {1, 4}}};
    for (const auto& [command, faces] : steps) {
        run(command);
        EXPECT_EQ(selectedFacesOf(box), faces) << command;
    }
    // A negative number alone fails as a parameter, within a list it fails the list. None of these
    // commands may change the selection, which is checked at the end.
    expectRefused({{"selectface(box,[1],3)", "Invalid mode"},
                   {"selectface(box,-1)", "Parameter failure"},
                   {"selectface(box,[1],x)", "Parameter failure"},
                   {"selectface(box,[1,-2],1)", noList},
                   {"selectface(box,[],1)", noList},
                   {"selectface(nobody,1)", "Sceneelement 'nobody' was not found"},
                   {"selectface(Coordinatesystem,1)", "Sceneelement is not a model"}});
    EXPECT_EQ(selectedFacesOf(box), Faces({1, 4}));
}

TEST_F(SelectionCommandsTest, ClearingTakesTheFacesOfAllModelsAndNothingElse)
{
    SceneVCGModel* const models[] = {addBox("A"), addBox("B")};
    // Faces of hidden models are cleared too, while the selected point and element stay.
    models[1]->setVisible(false);
    for (const char* command :
         {"selectface(A,1)", "selectface(B,2)", "selectpoint(A,1,2,3)", "selectsceneelements([A])", "clearselection"})
        run(command);
    for (const SceneVCGModel* model : models)
        EXPECT_FALSE(model->isFaceSelected());
    EXPECT_EQ(scene->getSelectedPoints().size(), 1u);
    EXPECT_EQ(scene->getSelectedElements().size(), 1u);
}

TEST_F(SelectionCommandsTest, ButtonsChooseWhatAClickSelects)
{
    // An action of another part of the program can join the group of mode buttons. Only one of the
    // group is checked at a time, so triggering this one releases button 0.
    QAction foreign;
    foreign.setCheckable(true);
    zeb::commands::scene::SetSelectionMode::registerActionForGroup(&foreign);
    EXPECT_TRUE(actionOf("setselectionmode", 0)->isChecked());
    foreign.trigger();
    EXPECT_FALSE(actionOf("setselectionmode", 0)->isChecked());

    // Each entry holds the mode, its command and its selection type. Modes 3 and 4 share a command
    // and have the types 4 and 3, so mode and type must not be mixed up. Even modes are set by
    // their button, odd ones by command, and the buttons have to follow both ways.
    const std::tuple<int, QString, int> modes[] = {
        {1, "selectsceneelements", 1}, {2, "selectface", 2}, {3, "selectpoint", 4}, {4, "selectpoint", 3}, {0, "", 0}};
    for (const auto& [mode, command, type] : modes) {
        if (mode % 2 == 0)
            actionOf("setselectionmode", mode)->trigger();
        else
            run(QString("setselectionmode(%1)").arg(mode));
        for (const char* refused : {"setselectionmode(5)", "setselectionmode(-1)", "setselectionmode(x)"})
            run(refused);
        EXPECT_THAT(takeConsole(),
                    ElementsAre("Invalid mode specified", "Invalid mode specified", "Parameter failure"));
        EXPECT_EQ(scene->getCurrentSelectionCommand(), command);
        EXPECT_EQ(scene->getCurrentSelectionType(), type);
        for (int button = 0; button < 5; ++button)
            EXPECT_EQ(actionOf("setselectionmode", button)->isChecked(), button == mode);
        EXPECT_FALSE(foreign.isChecked());
    }
}

TEST_F(SelectionCommandsTest, OnlyPointsOnTheSelectedModelAreInLengthsOfTheUser)
{
    const SceneVCGModel* const model = addModel(makeTriangle(30, 40), "M");
    // The triangle measures 50 across, and 100 / 50 = 2.
    ASSERT_EQ(scene->getGlobalScalingFactor(), 2);
    scene->setMeasuring(4);
    EXPECT_FALSE(actionOf("selectpoint")->isEnabled());
    run("selectsceneelements([M])");
    EXPECT_TRUE(actionOf("selectpoint")->isEnabled());

    // With a model named, lengths are divided by the scale of the scene: 2 / 2 = 1. Without one
    // the point goes to the selected model and lengths are divided by the measure: 4 / 4 = 1. The
    // 0.1 shows that coordinates keep the precision of a double, since a detour through float
    // would miss 0.05 by more than the check allows.
    const std::tuple<const char*, zeb::math::Vector3, unsigned long> cases[] = {
        {"selectpoint(M,0.1,4,6)", {0.1 / 2, 2, 3}, SelectedPoint::NoFace},
        {"selectpoint(M,[2,4,6],99)", {1, 2, 3}, 99},
        {"selectpoint(4,8,12)", {1, 2, 3}, SelectedPoint::NoFace}};
    for (const auto& [command, unscaled, face] : cases) {
        scene->clearSelectedPoints();
        run(command);
        ASSERT_EQ(scene->getSelectedPoints().size(), 1u) << command;
        const SelectedPoint& point = *scene->getSelectedPoints().back();
        for (unsigned axis = 0; axis < 3; ++axis)
            EXPECT_DOUBLE_EQ(point.getPoint()[axis], unscaled[axis]) << command;
        EXPECT_EQ(point.getAssociatedFaceIndex(), face) << command;
        EXPECT_EQ(point.getElement(), model);
    }
}

TEST_F(SelectionCommandsTest, PointsNeedAModelAndAFinitePlace)
{
    addBox();
    // An array needs exactly three coordinates. The value -1e39 is finite as a double but beyond
    // the range of a float, and it is refused like nan.
    expectRefused({{"selectpoint(box,[1,2],5)", "Invalid array"},
                   {"selectpoint(box,[1,2,3,4],5)", "Invalid array"},
                   {"selectpoint(box,[1,2,3],-5)", "Parameter failure"},
                   {"selectpoint(box,nan,0,0)", "Parameter failure"},
                   {"selectpoint(box,0,-1e39,0)", "Parameter failure"},
                   {"selectpoint(nobody,1,2,3)", "Sceneelement 'nobody' not found"},
                   {"selectpoint(1,2,3)", "Please select an model"}});
    run("selectsceneelements([Coordinatesystem,box])");
    expectRefused({{"selectpoint(1,2,3)", "Please select an model"}});
    EXPECT_THAT(logOf("selectpoint(Coordinatesystem,1,2,3)"), testing::HasSubstr("Sceneelement is not a model"));
    EXPECT_THAT(scene->getSelectedPoints(), IsEmpty());
}

TEST_F(SelectionCommandsTest, PointsAreRemovedByTheirPosition)
{
    addBox();
    for (const char* face : {"0", "1", "2"})
        run(QString("selectpoint(box,[0,0,0],%1)").arg(face));
    for (const char* command : {"removeselectedpoint(3)", "removeselectedpoint(-1)"})
        EXPECT_THAT(logOf(command), testing::HasSubstr("The index must be between 0 and 3"));
    expectRefused({{"removeselectedpoint(x)", "Parameter failure"}});
    // The points share one place and differ only in their face. After the first removal the faces
    // 1 and 2 have moved up, so position 1 now means face 2, and face 1 remains.
    run("removeselectedpoint(0)");
    run("removeselectedpoint(1)");
    ASSERT_EQ(scene->getSelectedPoints().size(), 1u);
    EXPECT_EQ(scene->getSelectedPoints().front()->getAssociatedFaceIndex(), 1u);
}

TEST_F(SelectionCommandsTest, TheRadiusOfPointsIsStoredAndOffered)
{
    // The parameter is fetched once and asked twice: it has to offer the present setting, not the
    // one from the time it was made.
    const AbstractParameter* const radius =
        ModuleManager::getCommand("setselectedpointradius")->getParameterSets().front().getParameterList().front();
    EXPECT_EQ(radius->getDefaultParameterForDefaultGUI(), "1");
    EventRecorder events{SETTINGS_CHANGED};
    run("setselectedpointradius(0.1234567)");
    // This changes nothing and is not announced, so one event is expected in all. The setting
    // keeps the whole number, while the one offered is rounded to six significant digits.
    run("setselectedpointradius(abc)");
    EXPECT_EQ(zebSettings()->value("settings/pointradius").toDouble(), 0.1234567);
    EXPECT_EQ(radius->getDefaultParameterForDefaultGUI(), "0.123457");
    EXPECT_EQ(events.take().size(), 1u);
    EXPECT_THAT(takeWarnings(), IsEmpty());
    // Settings outlive the test, so the value is removed to let others find the default again.
    zebSettings()->remove("settings/pointradius");
}

TEST_F(SelectionCommandsTest, TwoPointsMakeALineThatGoesWithItsModel)
{
    addBox();
    run("selectpoint(box,1,2,3)");
    run("addlineofselectedpoints()");
    EXPECT_THAT(takeConsole(), ElementsAre("Couldn't add a line. Please selected at least two points."));
    EXPECT_FALSE(actionOf("addlineofselectedpoints")->isEnabled());
    // The button needs two points and an unlocked structure. The second point comes during the
    // lock, so the unlocking itself has to enable the button.
    scene->structureLock();
    run("selectpoint(box,4,5,6)");
    EXPECT_FALSE(actionOf("addlineofselectedpoints")->isEnabled());
    scene->structureUnlock();
    EXPECT_TRUE(actionOf("addlineofselectedpoints")->isEnabled());

    const Scene::PointList points = scene->getSelectedPoints();
    run("addlineofselectedpoints()");
    EXPECT_THAT(takeConsole(), ElementsAre("Added a line with 2 points"));
    EXPECT_THAT(scene->getSelectedPoints(), IsEmpty());
    EXPECT_FALSE(actionOf("addlineofselectedpoints")->isEnabled());
    const zeb::util::ZPointer<LinesSceneElement> line = dynamic_cast<LinesSceneElement*>(find("Lines").get());
    ASSERT_TRUE(line);
    EXPECT_EQ(line->getPoints(), points);

    expectRefused({{"setlinecolor(Lines,255,0,0)", "Invalid color"},
                   {"setlinecolor(Lines,0,-0.1,0)", "Invalid color"},
                   {"setlinecolor(Lines,red,0,0)", "Parameter failure"},
                   {"setlinecolor(box,1,0,0)", "Given element isn't a Line!"},
                   {"setlinecolor(nobody,1,0,0)", "Element not found"}});
    EXPECT_EQ(line->getColor(), QColor(0, 0, 204));
    run("setlinecolor(Lines,1,0,0)");
    EXPECT_EQ(line->getColor(), QColor(255, 0, 0));

    // Removing the model by command takes along the line on it and its selected point.
    // Scene::removeElement() alone leaves such a point selected, on which a region test below
    // relies.
    run("selectpoint(box,1,2,3)");
    run("removesceneelement(box)");
    EXPECT_FALSE(find("box"));
    EXPECT_FALSE(find("Lines"));
    EXPECT_THAT(scene->getSelectedPoints(), IsEmpty());
}

/// Two bands of six squares, two faces each. Their ends lie above the plane z = 0, the two squares
/// in the middle below it. The scale of the scene is 1.
struct RegionTest : SelectionCommandsTest
{
    RegionTest()
    {
        // The members band and other are initialised before this body runs, so both bands are
        // already in the scene when the plane is added and selected.
        scene->addElement(new SceneSelectionPlane("plane"));
        run("selectsceneelements([plane])");
    }

    SceneVCGModel* addBand(const QString& name)
    {
        std::vector<vcg::Point3<double>> points;
        std::vector<std::array<int, 3>> triangles;
        for (int i = 0; i <= 6; ++i) {
            // The columns 0, 1, 5 and 6 lie at 32 and the columns 2 to 4 at -32, so squares 1 and
            // 4 cross the plane. Square i has the faces 2i and 2i + 1. A band measures 60 by 48 by
            // 64, which is 100 across and gives the scale 1.
            const double z = std::abs(i - 3) > 1 ? 32 : -32;
            points.insert(points.end(), {{10.0 * i, 0, z}, {10.0 * i, 48, z}});
            if (i < 6)
                triangles.insert(triangles.end(), {{2 * i, 2 * i + 2, 2 * i + 1}, {2 * i + 1, 2 * i + 2, 2 * i + 3}});
        }
        MeshModel* const mesh = makeMesh(points, triangles);
        // Links each face to its neighbours and each vertex to its faces, by which connected faces
        // can be followed.
        mesh->updateDataMask(MeshModel::DATA_FACE_FACE | MeshModel::DATA_VERTEX_FACE);
        return addModel(mesh, name);
    }

    /// Returns the lines of the macro when the runs that the entry has started are over.
    static QStringList record(int entry)
    {
        CommandProcessor* const processor = Overseer::getCommandProcessor();
        processor->getMacroRecorder()->start();
        actionOf("selectface", entry)->trigger();
        processor->getMacroRecorder()->stop();

        // An ordered command comes after the runs that the entry has started, so waiting for it
        // means waiting for them. It lives on the stack and must be done before this function
        // returns. The check after it makes sure that no busy cursor is left behind.
        zeb::util::FunctionCommand last([] {}, true, nullptr);
        last.getFuture()->setWait(true, 16);
        processor->processCommand(&last, Command::Ordered);
        last.getFuture()->wait();
        EXPECT_EQ(QApplication::overrideCursor(), nullptr);
        QStringList lines = processor->getMacroRecorder()->getLines();
        // The runs for several models may end in any order. Sorted, the line of "a,b" comes first
        // because of its quote.
        lines.sort();
        return lines;
    }

    static constexpr int Select = 0;
    static constexpr int Unselect = 1;
    SceneVCGModel* band = addBand("band");
    SceneVCGModel* other = addBand("a,b");
};

TEST_F(RegionTest, APlaneSelectsOnEveryModelAndItsMacroDoesTheSame)
{
    // Squares 0, 1, 4 and 5. The two that cross the plane belong to it with both faces, even where
    // only one corner lies above.
    const Faces above{0, 1, 2, 3, 8, 9, 10, 11};
    const QStringList macro = record(Select);
    EXPECT_THAT(macro,
                ElementsAre("selectface(\"a,b\",[0,1,2,3,8,9,10,11],1)", "selectface(band,[0,1,2,3,8,9,10,11],1)"));
    EXPECT_EQ(selectedFacesOf(band), above);
    EXPECT_EQ(selectedFacesOf(other), above);
    record(Unselect);
    EXPECT_THAT(selectedFacesOf(other), IsEmpty());
    run(macro.value(0));
    EXPECT_EQ(selectedFacesOf(other), above);
}

TEST_F(RegionTest, PointsNarrowTheFacesToWhatHangsTogetherWithThem)
{
    struct Case
    {
        std::vector<const char*> points;
        QString faces;
        QStringList warnings = {};
    };
    // A given face decides alone, whatever the coordinates: face 10 stands for the connected faces
    // 8 to 11. Several points add their regions in turn, so the third case part, face 8, repeats
    // those of face 10. Face 5 lies below the plane and gives nothing. Without a face the nearest
    // one is sought, even 0.5 off the surface, but not from far away. Face 12 is one past the
    // last; it is warned about and the next point still counts.
    const Case cases[] = {{{"[0,0,0],10"}, "8,9,10,11"},
                          {{"[0,0,0],10", "[0,0,0],2", "[0,0,0],8"}, "8,9,10,11,0,1,2,3,8,9,10,11"},
                          {{"[0,0,0],5"}, ""},
                          {{"53,7,32"}, "8,9,10,11"},
                          {{"0,0,32"}, "0,1,2,3"},
                          {{"3,7,32.5"}, "0,1,2,3"},
                          {{"500,500,500"}, "", {"Could not find intersecting face."}},
                          {{"[0,0,0],12", "[0,0,0],0"}, "0,1,2,3", {"Index of face overflows size."}}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.points.front());
        scene->clearSelectedPoints();
        for (const char* point : each.points)
            run(QString("selectpoint(band,%1)").arg(point));
        takeConsole();
        // Only band may appear: once points are selected, the other model gets no faces, though
        // the plane reaches it too.
        EXPECT_EQ(record(Select).join('\n'), each.faces.isEmpty() ? "" : "selectface(band,[" + each.faces + "],1)");
        EXPECT_EQ(takeConsole().join('\n').contains("there are none around 'band: ("), each.faces.isEmpty());
        EXPECT_EQ(takeWarnings(), each.warnings);
    }
}

TEST_F(RegionTest, APointWhoseModelIsGoneMarksNoRegion)
{
    run("selectpoint(band,[0,0,0],0)");
    // The point stays selected without its model. It must neither pass to the new band nor count
    // as no point at all, for then the plane would select faces on both remaining models.
    scene->removeElement(band);
    addBand("new");
    ASSERT_EQ(scene->getSelectedPoints().size(), 1u);
    EXPECT_THAT(record(Select), IsEmpty());
}

TEST_F(RegionTest, SpheresMarkFacesBoxesDoNotYetAndModelsOfferNothing)
{
    run("addsphere");
    run("selectsceneelements([Sphere])");
    find("SphereDragger")->translate(35, 0, 0);
    // Both bands stand at the same place, so this one is moved out of the sphere's reach to leave
    // a single line.
    other->translate(500, 0, 0);
    EXPECT_THAT(record(Select), ElementsAre("selectface(band,[0,1,2],1)"));

    run("addboundingbox");
    run("selectsceneelements([BoundingBox])");
    EXPECT_THAT(record(Select), IsEmpty());
    EXPECT_THAT(takeWarnings(), ElementsAre("BoundingBox selection is not (yet) available!"));

    run("selectsceneelements([band])");
    EXPECT_FALSE(actionOf("selectface", Select)->isEnabled());
    EXPECT_FALSE(actionOf("selectface", Unselect)->isEnabled());
}

} // namespace
} // namespace zeb::scene
