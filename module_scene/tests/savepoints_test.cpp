/*
 * Takes savepoints of two square models, changes the scene and checks what a restore brings back.
 * Most tests go through the commands createsavepoint and restoresavepoint, with positions and
 * selection as the two types of data, and look at the stored text through HistoryHandler where its
 * form matters. They also cover renamed elements, damaged data, the events of a restore, and how
 * savepoints and the undo history react when elements come or go.
 */
#include "kernel/main/command/undoredomanager.h"
#include "module_history/historyhandler.h"
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/lightsource.h"
#include "module_scene/elements/sceneboundingbox.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"
#include "module_scene/tree/pose.h"

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using zeb::history::HistoryHandler;
using zeb::math::Matrix4;
using zeb::util::ZPointer;

struct SavepointTest : ProgramTest
{
    // Initialised after the base constructor has emptied the scene, and in this order, which the
    // stored text and the events follow.
    const ZPointer<SceneVCGModel> first = addSquare("first");
    const ZPointer<SceneVCGModel> second = addSquare("second");

    SceneVCGModel* addSquare(const QString& name)
    {
        // Two triangles, so the valid face indices are 0 and 1.
        auto* const model =
            new SceneVCGModel(makeMesh({{0, 0, 0}, {60, 0, 0}, {0, 80, 0}, {60, 80, 0}}, {{0, 1, 2}, {1, 3, 2}}), name);
        scene->addElement(model);
        return model;
    }

    static std::string getBlock(const QString& savepoint, const QString& type)
    {
        return HistoryHandler::getInstance()->getSavepoint(savepoint)->getData(type).toStdString();
    }

    /// As a project file may bring it.
    static void restoreBlock(const QString& type, const QByteArray& data)
    {
        const zeb::history::SavepointPtr savepoint = new zeb::history::Savepoint("stored");
        savepoint->addData(type, data);
        HistoryHandler::getInstance()->addSavepoint(savepoint);
        run("restoresavepoint(stored)");
        // Frees the name, so that the next call can store its block under it again.
        HistoryHandler::getInstance()->removeSavepoint(savepoint);
    }

    static std::vector<qint64> getSelection(const ZPointer<SceneVCGModel>& model)
    {
        std::vector<qint64> indices;
        // Turns the face's address into its index in the mesh, the form in which savepoints store
        // it.
        for (const CFaceO* face : model->copySelectedFaces())
            indices.push_back(model->getMeshModel()->m_Mesh.face.indexOf(face));
        return indices;
    }
};

TEST_F(SavepointTest, HoldsModelsLightsAndClippingPlanesInTheirStoredForm)
{
    scene->addElement(new LightSource);
    scene->addElement(new ClippingPlane);
    scene->addElement(new SceneBoundingBox);
    first->translate(12.5, 0, 0);
    second->addFaceSelection({1, 0});
    run("createsavepoint(A,[positions,selection])");

    const std::string positions = getBlock("A", "positions");
    // Two models, the light and the plane make four. The bounding box is in the scene too but is
    // not stored.
    EXPECT_EQ(QString::fromStdString(positions).count("<elementmatrix "), 4);
    EXPECT_THAT(positions, HasSubstr("<matricies>\n    <elementmatrix referencename=\"first\" "
                                     "origin=\"1 0 0 0 0 1 0 0 0 0 1 0 0 0 0 1\">\n"));
    EXPECT_THAT(positions, HasSubstr(R"(<column c="3" x="12.5" y="0" z="0" h="1"/>)"));
    // The faces were selected as 1, 0 and are written in ascending order.
    EXPECT_THAT(getBlock("A", "selection"),
                HasSubstr(R"(<selections><selection ref="first" count="0"/><selection ref="second" count="2">)"
                          "<face>0</face><face>1</face></selection></selections>"));
}

TEST_F(SavepointTest, BringsBackExactlyTheTypesThatAreAskedFor)
{
    first->rotate(1, 2, 3, 0.7);
    // Neither number has a short decimal form, so the exact comparison below holds only if the
    // stored text keeps every digit that a double needs.
    first->translate(1.0 / 3, 1e6 + 0.1, 0);
    const Matrix4 saved = first->getTransformMatrix();
    first->addFaceSelection(std::vector<unsigned>{1});
    run("createsavepoint(A,[positions,selection])");

    first->translate(5, 0, 0);
    // Face 1 was selected, so toggling both leaves face 0 alone, and the restore has to change
    // both faces.
    first->toggleFaceSelection({0, 1});
    run("restoresavepoint(A,[selection])");
    EXPECT_THAT(getSelection(first), ElementsAre(1));
    EXPECT_NEAR(first->getCenter()[0], 5, 1e-6);

    second->addFaceSelection({0, 1});
    EventRecorder events{SCENE_TRANSFORM_LOCKED, SCENE_ELEMENT_TRANSFORM_FINISHED, SCENE_TRANSFORM_UNLOCKED};
    run("restoresavepoint(A,[positions])");
    EXPECT_EQ(first->getTransformMatrix(), saved);
    EXPECT_THAT(getSelection(second), ElementsAre(0, 1));
    using Entry = EventRecorder::Entry;
    // One lock encloses the whole restore, and each model reports its end once in between, even
    // the second one, which had not moved.
    EXPECT_THAT(events.take(), ElementsAre(Entry(SCENE_TRANSFORM_LOCKED, nullptr, scene.get()),
                                           Entry(SCENE_ELEMENT_TRANSFORM_FINISHED, first.get(), first.get()),
                                           Entry(SCENE_ELEMENT_TRANSFORM_FINISHED, second.get(), second.get()),
                                           Entry(SCENE_TRANSFORM_UNLOCKED, nullptr, scene.get())));

    // Without a list of types everything in the savepoint comes back, so the faces selected since
    // then are dropped.
    run("restoresavepoint(A)");
    EXPECT_THAT(getSelection(second), IsEmpty());
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(SavepointTest, FindsElementsByTheirPresentNamesAlsoInAnotherProgram)
{
    second->addFaceSelection({1});
    run("createsavepoint(A,[positions,selection])");
    // The models swap names by way of a third one, so that no two share a name on the way.
    // Afterwards a lookup by the old names would mix them up.
    first->setName("third");
    second->setName("first");
    first->setName("second");
    const auto expectFound = [&] {
        // Different distances and only one selection make it show if the two models are confused.
        first->translate(1, 0, 0);
        second->translate(2, 0, 0);
        second->clearFaceSelection();
        run("restoresavepoint(A)");
        EXPECT_EQ(first->getCenter()[0] + second->getCenter()[0], 0);
        EXPECT_THAT(getSelection(first), IsEmpty());
        EXPECT_THAT(getSelection(second), ElementsAre(1));
    };
    expectFound();

    QByteArray record;
    HistoryHandler* const history = HistoryHandler::getInstance();
    QDataStream out(&record, QIODevice::WriteOnly);
    history->getSavepoint("A")->save(out);
    // Only the written record is left, so whatever is restored from here on comes from what was
    // loaded.
    history->deleteSavepoint("A");
    QDataStream in(record);
    history->addSavepoint(zeb::history::Savepoint::load(in));
    EXPECT_THAT(history->getSavepoint("A")->getTypes(), ElementsAre("positions", "selection"));
    // A rename after loading has to be followed as well, not just one in the program that made the
    // savepoint.
    second->setName("last");
    expectFound();
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(SavepointTest, WhatItReplacesComesBackInOneStepWithItsPivots)
{
    const auto getPoses = [this] { return std::pair(getPose(*first), getPose(*second)); };
    run("createsavepoint(A,[positions])");
    const auto saved = getPoses();
    zeb::main::UndoRedoManager::clear();
    first->setOriginPosition(5, 0, 0);
    second->translate(2, 0, 0);
    const auto placed = getPoses();
    run("restoresavepoint(A)");
    EXPECT_EQ(getPoses(), saved);
    // Nothing is left to change, so this adds no undo step: a single undo leads back to the placed
    // poses and empties the history.
    run("restoresavepoint(A)");
    zeb::main::UndoRedoManager::undo();
    EXPECT_EQ(getPoses(), placed);
    EXPECT_FALSE(zeb::main::UndoRedoManager::canUndo());
    zeb::main::UndoRedoManager::redo();
    EXPECT_EQ(getPoses(), saved);
}

TEST_F(SavepointTest, TheGroupOfSelectedElementsComesAlong)
{
    run("createsavepoint(A,[positions])");
    run("selectsceneelements([first,second])");
    const ElementHandle group = scene->getSelectionNode();
    const auto center = group->getCenter();
    *group += Matrix4::createTranslation(7, 0, 0);
    run("restoresavepoint(A)");
    EXPECT_EQ(group->getCenter(), center);
}

TEST_F(SavepointTest, GoesWithTheElementsThatItWouldNotFit)
{
    const auto survives = [this](const std::function<void()>& change) {
        run("createsavepoint(A,[positions])");
        change();
        // Returns whether the savepoint was still there, and clears the name for the next round.
        return HistoryHandler::getInstance()->deleteSavepoint("A");
    };
    // Positions do not cover bounding boxes, so one more of them leaves the savepoint valid.
    EXPECT_TRUE(survives([this] { scene->addElement(new SceneBoundingBox); }));
    EXPECT_FALSE(survives([this] { scene->addElement(new LightSource); }));
    EXPECT_FALSE(survives([this] { scene->addElement(new ClippingPlane); }));
    // Has to come last, as the model is gone afterwards.
    EXPECT_FALSE(survives([this] { scene->removeElement(first.get()); }));
}

TEST_F(SavepointTest, TakesFromADamagedBlockWhatIsSound)
{
    second->translate(2, 0, 0);
    restoreBlock("positions", R"(<matricies><elementmatrix referencename="first">
        <column c="-1" x="9" y="9" z="9" h="9"/><column c="4" x="9" y="9" z="9" h="9"/>
        <column c="3" x="3" y="nan" z="inf" h="1"/></elementmatrix><elementmatrix referencename="second"><colu)");
    // Columns -1 and 4 lie outside 0 to 3 and are ignored. Of column 3 only the 3 is finite; y and
    // z stay at 0. The second element breaks off before any column and keeps its place.
    EXPECT_EQ(first->getTransformMatrix(), Matrix4::createTranslation(3, 0, 0));
    EXPECT_EQ(second->getCenter()[0], 2);
    restoreBlock("positions", "<matricies><elementmatrix referencename='gone'/></matricies>");
    EXPECT_THAT(takeWarnings(), ElementsAre("Element with name 'gone' was not found!"));

    restoreBlock("selection", R"(<selections><selection ref="first" count="4294967295">
        <face>x</face><face>2</face><face>1</face></selection></selections>)");
    // The stated count is far beyond the three entries and does no harm. The x is passed over,
    // face 2 is refused with a warning, as the mesh ends at 1, and face 1 is taken.
    EXPECT_THAT(getSelection(first), ElementsAre(1));
    EXPECT_THAT(takeWarnings(), ElementsAre("Given face isn't part of that model! 'first' has no face 2."));
}

TEST_F(SavepointTest, TheUndoHistoryEndsWithAnyElementAndWithTheScale)
{
    const auto addLargerModel = [this] {
        // Its diagonal is 1000 where the squares have 100, which changes the scale of the scene.
        scene->addElement(new SceneVCGModel(makeMesh({{0, 0, 0}, {600, 0, 0}, {0, 800, 0}}, {{0, 1, 2}}), "large"));
    };
    const std::function<void()> ends[] = {[] { delete new PlainElement; }, addLargerModel};
    for (const auto& end : ends) {
        // Puts a step into the undo history, so that each round has something to lose.
        first->transformStart(true);
        ASSERT_TRUE(zeb::main::UndoRedoManager::canUndo());
        end();
        EXPECT_FALSE(zeb::main::UndoRedoManager::canUndo());
    }
}

} // namespace
} // namespace zeb::scene
