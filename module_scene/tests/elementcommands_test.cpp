#include "module_scene/commands/renamesceneelement.h"
#include "module_scene/commands/reorderchilds.h"
#include "module_scene/linessceneelement.h"
#include "module_scene/scenesphere.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::events;
using testing::ElementsAre;
using testing::IsEmpty;
using zeb::main::Event;
using zeb::main::EventManager;

struct ElementCommandsTest : ProgramTest
{
    SceneElement* add(SceneElement* element)
    {
        scene->addElement(element);
        return element;
    }
    SceneVCGModel* addModel(const QString& name)
    {
        return static_cast<SceneVCGModel*>(add(new SceneVCGModel(makeTriangle(60, 80), name)));
    }
    std::size_t count(const QString& type) const { return scene->getSceneElementsOfType(type).size(); }
};

TEST_F(ElementCommandsTest, OpenGLLimitsPlanesAndLights)
{
    for (int i = 0; i < 8; ++i) {
        run("addclippingplane");
        run("addlightsource");
    }
    EXPECT_EQ(count("ClippingPlane"), 6u);
    EXPECT_EQ(count("Lightsource"), 7u);
    run("removesceneelement(ClippingPlane)");
    run("addclippingplane");
    EXPECT_EQ(count("ClippingPlane"), 6u);
}

TEST_F(ElementCommandsTest, ASphereEnclosesTheFirstModel)
{
    const auto radius = [this] { return static_cast<SceneSphere*>(find("Sphere").get())->getRadius(); };
    run("addsphere");
    EXPECT_EQ(radius(), 50);
    scene->cleanScene();
    addModel("M")->translate(10, 0, 0);
    run("addsphere");
    EXPECT_DOUBLE_EQ(radius(), 50.01);
    EXPECT_EQ(find("Sphere")->getCenter()[0], 10);
}

TEST_F(ElementCommandsTest, RemovingTakesPointsAndLinesAlong)
{
    SceneVCGModel* const models[] = {addModel("A"), addModel("B")};
    for (SceneVCGModel* model : models) {
        scene->addSelectedPoint(new SelectedPoint(model, {1, 0, 0}, 0));
        scene->addSelectedPoint(new SelectedPoint(model, {2, 0, 0}, 0));
        auto* const lines = new LinesSceneElement;
        lines->setPoints({std::prev(scene->getSelectedPoints().end(), 2), scene->getSelectedPoints().end()});
        add(lines);
    }
    run("removesceneelement(A)");
    EXPECT_EQ(scene->getSelectedPoints().size(), 2u);
    EXPECT_EQ(scene->getSelectedPoints().front()->getElement(), models[1]);
    EXPECT_EQ(count("Lines"), 1u);
    run("removesceneelement(A)");
    run("removesceneelement(Coordinatesystem)");
    EXPECT_EQ(takeWarnings().first(), "Sceneelement 'A' not found");
    EXPECT_TRUE(scene->getRootNode());
}

TEST_F(ElementCommandsTest, RemovingTheGroupRemovesWhatIsSelected)
{
    SceneElement* const parent = add(new PlainElement("parent"));
    const ElementHandle child = new PlainElement("child");
    parent->addChild(child, true);
    add(child.get());
    add(new PlainElement("other"));
    const SceneElement::List selected{parent, child};
    EventManager::fireEvent(Event(SCENE_ELEMENTS_SELECTION, &selected, nullptr));
    run("removesceneelement(MultipleElementsSelection)");
    EXPECT_FALSE(find("parent"));
    EXPECT_FALSE(find("child"));
    EXPECT_TRUE(find("other"));
    EXPECT_TRUE(find("MultipleElementsSelection"));
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(ElementCommandsTest, OnlyGoodNewNamesAreTaken)
{
    add(new PlainElement("box"));
    add(new PlainElement("other"));
    EventRecorder events{SCENE_ELEMENTS_RENAMED};
    const std::pair<const char*, const char*> refused[] = {
        {"renamesceneelement(box,a.b)",
         "Cannot rename element from 'box' to 'a.b', because an invalid character was found."},
        {"renamesceneelement(box,box)", "Cannot rename element from 'box' to 'box', because it already exists"},
        {"renamesceneelement(nobody,x)", "Sceneelement 'nobody' not found"},
        {"renamesceneelement(x)", "no element selected"}};
    for (const auto& [command, warning] : refused) {
        run(command);
        EXPECT_THAT(takeWarnings(), ElementsAre(QString(warning)));
    }
    EXPECT_THAT(events.take(), IsEmpty());
    run("renamesceneelement(box,New name-1)");
    scene->setFocus(find("other").get());
    run(zeb::commands::scene::RenameSceneElement::getCommandString("Ähre"));
    EXPECT_TRUE(find("New name-1"));
    EXPECT_TRUE(find("Ähre"));
    EXPECT_EQ(events.take().size(), 2u);
}

TEST_F(ElementCommandsTest, ElementsMoveInTheTreeButNotBelowThemselves)
{
    run("addclippingplane");
    run("addclippingplane");
    for (const char* name : {"A", "B", "C"})
        add(new PlainElement(name));
    const QString outer = "ClippingPlane";
    const QString inner = scene->getSceneElementsOfType("ClippingPlane").back()->getName();
    EventRecorder events{SCENE_ELEMENTS_REPARENTED};
    run(QString("addchild(%1,[%2])").arg(outer, inner));
    run(QString("addchild(%1,[A,nobody,B,C])").arg(inner));
    EXPECT_THAT(takeWarnings(), ElementsAre(QString("Element not found 'nobody'")));
    run(QString("addchild(%1,[%2,Coordinatesystem])").arg(inner, outer));
    EXPECT_EQ(takeWarnings().size(), 2);
    EXPECT_TRUE(find(outer)->isChildOf(scene->getRootNode()));

    const ElementHandle parent = find(inner);
    run(zeb::commands::scene::ReorderChilds::buildCommand(parent, {find("C"), find("A")}));
    EXPECT_THAT(namesOf(parent->getChilds()), ElementsAre("C", "A", "B"));
    run(QString("reorderchilds(%1,[A,%2])").arg(inner, outer));
    EXPECT_THAT(namesOf(parent->getChilds()), ElementsAre("C", "A", "B"));
}

TEST_F(ElementCommandsTest, EntriesShowTheStateOfTheFocusedElement)
{
    const auto entryOf = [](const char* command) {
        QCoreApplication::processEvents();
        return zeb::main::ModuleManager::getCommand(command)->getCommandGUIDescriptors().front()->getQAction();
    };
    SceneVCGModel* const model = addModel("M");
    for (const char* command : {"hidesceneelement", "showbbox", "removesceneelement"})
        EXPECT_FALSE(entryOf(command)->isEnabled()) << command;
    scene->setFocus(model);
    for (const char* command : {"hidesceneelement", "showbbox", "removesceneelement"})
        EXPECT_TRUE(entryOf(command)->isEnabled()) << command;
    run("hidesceneelement");
    EXPECT_FALSE(model->isVisible());
    EXPECT_TRUE(entryOf("hidesceneelement")->isChecked());
    EXPECT_EQ(entryOf("hidesceneelement")->text(), "Shows a scene element");
    model->setVisible(true);
    model->showBoundingBox(true);
    EXPECT_FALSE(entryOf("hidesceneelement")->isChecked());
    EXPECT_TRUE(entryOf("showbbox")->isChecked());

    scene->structureLock();
    EXPECT_FALSE(entryOf("removesceneelement")->isEnabled());
    scene->structureUnlock();
    EXPECT_TRUE(entryOf("removesceneelement")->isEnabled());
    scene->setFocus(scene->getRootNode().get());
    EXPECT_FALSE(entryOf("removesceneelement")->isEnabled());
}

} // namespace
} // namespace zeb::scene
