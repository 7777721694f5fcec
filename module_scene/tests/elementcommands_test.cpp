/*
 * Runs the commands of the module as text, the way a user or a script would, and checks what they
 * leave in the scene. A test puts elements into the scene of the fixture, runs commands or
 * triggers their menu entries, and then looks at elements, warnings, events and the undo history.
 * Warnings are collected until they are taken, so a test that provokes one takes it before
 * expecting the next. Many commands fall back on the focused or selected element, so selection
 * steps decide what later steps act on.
 */
#include "kernel/main/command/dockcommand.h"
#include "kernel/main/command/undoredomanager.h"
#include "module_scene/commands/element/renamesceneelement.h"
#include "module_scene/commands/element/reorderchilds.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/elements/sceneselectionplane.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"

#include <QMessageBox>
#include <QTimer>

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
    // The scene keeps the element; the pointer returned does not own it and is good as long as the
    // element stays in the scene.
    SceneElement* add(SceneElement* element)
    {
        scene->addElement(element);
        return element;
    }
    SceneVCGModel* addModel(const QString& name)
    {
        // The sides 60 and 80 give a diagonal of 100. That is the size at which the scene needs no
        // scaling, so coordinates in these tests stay as written.
        return static_cast<SceneVCGModel*>(add(new SceneVCGModel(makeTriangle(60, 80), name)));
    }
    std::size_t count(const QString& type) const { return scene->getSceneElementsOfType(type).size(); }
};

TEST_F(ElementCommandsTest, OpenGLLimitsPlanesAndLights)
{
    // OpenGL promises at least six clipping planes and eight lights. Eight attempts go beyond what
    // the scene accepts of either kind.
    for (int i = 0; i < 8; ++i) {
        run("addclippingplane");
        run("addlightsource");
    }
    EXPECT_EQ(count("ClippingPlane"), 6u);
    EXPECT_EQ(count("Lightsource"), 7u);
    // Removing a plane must free its place: the count goes from 6 to 5, and the next plane is
    // accepted again.
    run("removesceneelement(ClippingPlane)");
    run("addclippingplane");
    EXPECT_EQ(count("ClippingPlane"), 6u);
}

TEST_F(ElementCommandsTest, SphereAndPlaneGoToTheFirstModel)
{
    const auto radius = [this] { return static_cast<SceneSphere*>(find("Sphere").get())->getRadius(); };
    run("addsphere");
    // With no model to go by, the sphere gets a fixed radius.
    EXPECT_EQ(radius(), 50);
    scene->cleanScene();
    addModel("M")->translate(10, 0, 0);
    run("addsphere");
    // Half the diagonal of 100 is 50, and the small addition keeps the sphere just outside the
    // corners of the model.
    EXPECT_DOUBLE_EQ(radius(), 50.01);
    EXPECT_EQ(find("Sphere")->getCenter()[0], 10);
    addModel("Second")->translate(20, 0, 0);
    run("addselectionplane");
    // The second model lies at 20, so 10 shows that the plane went to the first one.
    EXPECT_EQ(static_cast<SceneSelectionPlane&>(*find("SelectionPlane")).getPlaneBase()[0], 10);
}

TEST_F(ElementCommandsTest, RemovingTakesPointsAndLinesAlong)
{
    SceneVCGModel* const models[] = {addModel("A"), addModel("B")};
    for (SceneVCGModel* model : models) {
        scene->addSelectedPoint(new SelectedPoint(model, {1, 0, 0}, 0));
        scene->addSelectedPoint(new SelectedPoint(model, {2, 0, 0}, 0));
        auto* const lines = new LinesSceneElement;
        const Scene::PointList points = scene->getSelectedPoints();
        // The last two points are the ones just added for this model, so the lines depend on one
        // model alone.
        lines->setPoints({std::prev(points.end(), 2), points.end()});
        add(lines);
    }
    run("removesceneelement(A)");
    // Both points of A and the lines through them are gone, while those of B have to remain.
    EXPECT_EQ(scene->getSelectedPoints().size(), 2u);
    EXPECT_EQ(scene->getSelectedPoints().front()->getElement(), models[1]);
    EXPECT_EQ(count("Lines"), 1u);
    // A second attempt has to end in a warning, and the root must survive an attempt to remove it.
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
    // The event carries a pointer to the list, not the list itself, so the list has to live until
    // the listeners have run.
    EventManager::fireEvent(Event(SCENE_ELEMENTS_SELECTION, &selected, nullptr));
    // The child is selected along with its parent. Whichever goes first, the other must still be
    // removed without a warning that it was not found. The element that stands for the selection
    // stays in the scene.
    run("removesceneelement(MultipleElementsSelection)");
    EXPECT_FALSE(find("parent"));
    EXPECT_FALSE(find("child"));
    EXPECT_TRUE(find("other"));
    EXPECT_TRUE(find("MultipleElementsSelection"));
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(ElementCommandsTest, WhatStaysKeepsItsPlaceWhenTheScaleChanges)
{
    // The diagonal of 200 halves the scale of the scene, and it has to be there before the small
    // model is placed. Once it is removed, the factor returns from 0.5 to 1 and lengths in the
    // scene double: the place (1, 2, 3) becomes (2, 4, 6), and the shift of 5 in the origin
    // becomes 10.
    add(new SceneVCGModel(makeTriangle(120, 160), "large"));
    SceneVCGModel* const small = addModel("small");
    small->translate(1, 2, 3);
    small->setOrigin(SceneElement::Matrix::createTranslation(5, 0, 0));
    run("removesceneelement(large)");
    EXPECT_EQ(scene->getGlobalScalingFactor(), 1);
    EXPECT_EQ(small->getCenter(), SceneElement::Vector(2, 4, 6, 1));
    EXPECT_EQ(small->getOrigin()[12], 10);
}

TEST_F(ElementCommandsTest, TheButtonAsksBeforeItRemoves)
{
    const auto clickAndAnswer = [](QMessageBox::StandardButton answer) {
        QAction* const action = actionOf("removesceneelement");
        QTimer user;
        // Triggering the action blocks while the question is open, so the answer has to come from
        // the event loop of the dialog. The timer has no interval and keeps firing; as long as no
        // question is open it does nothing.
        user.callOnTimeout([answer] {
            if (auto* const question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget()))
                question->button(answer)->click();
        });
        user.start();
        action->trigger();
    };
    // The comma, brackets and quotes have a meaning in commands, and %1 has one for QString::arg.
    // The button must pass the name on so that none of them is interpreted.
    const QString name = "a,b (2) \"%1\"";
    scene->setFocus(addModel(name));
    clickAndAnswer(QMessageBox::No);
    EXPECT_TRUE(find(name));
    clickAndAnswer(QMessageBox::Yes);
    EXPECT_FALSE(find(name));

    scene->setFocus(addModel(name));
    // With this setting off no question appears, so the prepared No is never clicked and the model
    // goes at once. The setting is removed again because it would outlast the test.
    zebSettings()->setValue("settings/minorsecurityquestions", false);
    clickAndAnswer(QMessageBox::No);
    zebSettings()->remove("settings/minorsecurityquestions");
    EXPECT_FALSE(find(name));
}

TEST_F(ElementCommandsTest, OnlyGoodNewNamesAreTaken)
{
    add(new PlainElement("box"));
    add(new PlainElement("other"));
    EventRecorder events{SCENE_ELEMENTS_RENAMED};
    // Pairs of a command and the one warning it must give. A name of blanks counts as empty, and
    // the form with one argument needs a focused element, which does not exist yet.
    const std::pair<const char*, const char*> refused[] = {
        {"renamesceneelement(box,a.b)",
         "Cannot rename element from 'box' to 'a.b', because an invalid character was found."},
        {"renamesceneelement(box,box)", "Cannot rename element from 'box' to 'box', because it already exists"},
        {"renamesceneelement(box,)", "Cannot rename element 'box', because the new name is empty."},
        {"renamesceneelement(box,\" \")", "Cannot rename element 'box', because the new name is empty."},
        {"renamesceneelement(nobody,x)", "Sceneelement 'nobody' not found"},
        {"renamesceneelement(x)", "no element selected"}};
    for (const auto& [command, warning] : refused) {
        run(command);
        EXPECT_THAT(takeWarnings(), ElementsAre(QString(warning)));
    }
    EXPECT_THAT(events.take(), IsEmpty());
    // Here the umlaut is written as a plain letter followed by a combining mark. The mark is no
    // letter by itself but has to be accepted as part of a name.
    EXPECT_TRUE(zeb::commands::scene::RenameSceneElement::isAllowed(QString("Za\u0308hne_2")));
    run("renamesceneelement(box,New name-1)");
    scene->setFocus(find("other").get());
    // Built from a new name alone, the command renames the focused element, here the one called
    // other.
    run(zeb::commands::scene::RenameSceneElement::getCommandString("Ähre"));
    EXPECT_TRUE(find("New name-1"));
    EXPECT_TRUE(find("Ähre"));
    // One event for each of the two renamings that worked.
    EXPECT_EQ(events.take().size(), 2u);
}

TEST_F(ElementCommandsTest, ElementsMoveInTheTreeButNotBelowThemselves)
{
    run("addclippingplane");
    run("addclippingplane");
    for (const char* name : {"A", "B", "C,1"})
        add(new PlainElement(name));
    const QString outer = "ClippingPlane";
    // The first plane has taken the plain name, so the second was given another one, which is
    // looked up here rather than assumed.
    const QString inner = scene->getSceneElementsOfType("ClippingPlane").back()->getName();
    run(QString("addchild(%1,[%2])").arg(outer, inner));
    EventRecorder events{SCENE_ELEMENTS_REPARENTED};
    // A plain element takes no children by command, although the method addChild itself would
    // allow it.
    run("addchild(A,[B])");
    EXPECT_THAT(takeWarnings(), ElementsAre(QString("Target Element is not a parent node!")));
    // A name that is not found costs a warning but does not stop the others from moving. The
    // quotes keep the comma inside the third name.
    run(QString("addchild(%1,[A,nobody,B,\"C,1\"])").arg(inner));
    EXPECT_THAT(takeWarnings(), ElementsAre(QString("Element not found 'nobody'")));
    // Three elements have moved, but listeners hear of it once, with neither data nor sender, so
    // they have to look at the whole tree.
    EXPECT_THAT(events.take(), ElementsAre(EventRecorder::Entry(SCENE_ELEMENTS_REPARENTED, nullptr, nullptr)));
    // Both named elements lie above the target, the plane directly and the root further up. Each
    // would close a ring and is refused with its own warning.
    run(QString("addchild(%1,[%2,Coordinatesystem])").arg(inner, outer));
    EXPECT_EQ(takeWarnings().size(), 2);
    EXPECT_TRUE(find(outer)->isChildOf(scene->getRootNode()));

    const ElementHandle parent = find(inner);
    // Named children come first in the order given, and B, which is not named, follows.
    run(zeb::commands::scene::ReorderChilds::buildCommand(parent, {find("C,1"), find("A")}));
    EXPECT_THAT(namesOf(parent->getChilds()), ElementsAre("C,1", "A", "B"));
    // The outer plane is no child of the inner one, and the command then leaves the order alone.
    // Had it moved A anyway, the list would begin with A.
    run(QString("reorderchilds(%1,[A,%2])").arg(inner, outer));
    EXPECT_THAT(namesOf(parent->getChilds()), ElementsAre("C,1", "A", "B"));
}

TEST_F(ElementCommandsTest, EntriesShowTheStateOfTheFocusedElement)
{
    SceneVCGModel* const model = addModel("M");
    // These entries need a focused element, and adding a model does not give it the focus.
    for (const char* command : {"hidesceneelement", "showbbox", "removesceneelement"})
        EXPECT_FALSE(actionOf(command)->isEnabled()) << command;
    scene->setFocus(model);
    for (const char* command : {"hidesceneelement", "showbbox", "removesceneelement"})
        EXPECT_TRUE(actionOf(command)->isEnabled()) << command;
    run("hidesceneelement");
    EXPECT_FALSE(model->isVisible());
    EXPECT_TRUE(actionOf("hidesceneelement")->isChecked());
    // The text tells what the next click would do, while the check mark tells that the element is
    // hidden now.
    EXPECT_EQ(actionOf("hidesceneelement")->text(), "Shows a scene element");
    // A change made on the model directly, not by a command, must reach the entries as well.
    model->setVisible(true);
    model->showBoundingBox(true);
    EXPECT_FALSE(actionOf("hidesceneelement")->isChecked());
    EXPECT_TRUE(actionOf("showbbox")->isChecked());

    // While the structure is locked nothing may be removed. Each lock needs its unlock, or the
    // entry would stay disabled.
    scene->structureLock();
    EXPECT_FALSE(actionOf("removesceneelement")->isEnabled());
    scene->structureUnlock();
    EXPECT_TRUE(actionOf("removesceneelement")->isEnabled());
    // The root can have the focus but cannot be removed.
    scene->setFocus(scene->getRootNode().get());
    EXPECT_FALSE(actionOf("removesceneelement")->isEnabled());
}

TEST_F(ElementCommandsTest, SeveralElementsAreHiddenOrShownEachOnItsOwn)
{
    addModel("A");
    addModel("B")->setVisible(false);
    run("selectsceneelements([A,B])");
    EXPECT_FALSE(actionOf("showbbox")->isEnabled());
    // Every selected element is flipped from its own state: A was visible and is hidden, B was
    // hidden and is shown. A mixed selection has no common state, so the entry is neither checked
    // nor worded as show or hide.
    actionOf("hidesceneelement")->trigger();
    EXPECT_FALSE(find("A")->isVisible());
    EXPECT_TRUE(find("B")->isVisible());
    EXPECT_FALSE(actionOf("hidesceneelement")->isChecked());
    EXPECT_EQ(actionOf("hidesceneelement")->text(), "Toggle visibility");
}

/// Shows or hides what is below it as well.
struct Family : PlainElement
{
    using PlainElement::PlainElement;
    // Passes the state on, so a member that is also selected gets changed by two routes, once from
    // here and once by the command.
    void setVisible(bool visible) override
    {
        PlainElement::setVisible(visible);
        for (const auto& child : getChilds())
            child->setVisible(visible);
    }
};

TEST_F(ElementCommandsTest, AGroupIsHiddenTogetherWithItsSelectedMembers)
{
    const ElementHandle group = new Family("Group");
    scene->addElement(group.get());
    for (const char* name : {"A", "B"})
        group->addChild(addModel(name), true);
    // If the command read each state just before flipping it, the group would hide A and the step
    // for A would show it again. Both orders of selection are tried, first hiding and then
    // showing, and the three must agree each time.
    for (const char* selection : {"selectsceneelements([Group,A,B])", "selectsceneelements([B,Group])"})
        for (const bool visible : {false, true}) {
            run(selection);
            run("hidesceneelement");
            for (const char* name : {"Group", "A", "B"})
                EXPECT_EQ(find(name)->isVisible(), visible) << selection << ' ' << name;
        }
}

/// Notes the element that has the focus whenever it is told of a change.
struct FocusWatcher : zeb::commands::scene::SceneCommand
{
    FocusWatcher()
        : SceneCommand(new zeb::main::CommandDescriptor("", "watcher"), nullptr)
    {
    }
    void execute() override {}
    // Keeps bare addresses for comparing, not handles, since a handle would itself keep a removed
    // element alive.
    void focusChanged() override { seen.push_back(getFocusedElement().get()); }

    std::vector<const SceneElement*> seen;
};

TEST_F(ElementCommandsTest, CommandsHearOfEachNewFocusOnceAndKeepNoRemovedElement)
{
    const FocusWatcher watcher;
    const SceneElement* const model = addModel("M");
    run("selectsceneelements([M])");
    // Selecting the same model again is no new focus and must not be told.
    run("selectsceneelements([M])");
    EventRecorder events{SCENE_ELEMENT_DELETED};
    // Removal takes the focus away and is told as null. The empty selection that follows changes
    // nothing more, hence two entries in total.
    scene->removeElement(find("M").get());
    run("selectsceneelements");
    EXPECT_THAT(watcher.seen, ElementsAre(model, nullptr));
    // The last reference may be dropped by the event loop. The deletion shows that no command
    // still holds the model; its address is merely compared.
    QCoreApplication::processEvents();
    EXPECT_THAT(events.take(), testing::Contains(EventRecorder::Entry(SCENE_ELEMENT_DELETED, nullptr, model)));
}

TEST_F(ElementCommandsTest, UndoOutlastsWhatCannotMove)
{
    using zeb::main::UndoRedoManager;
    addModel("M");
    addModel("Other");
    // Leaves the one undo step that the rest of the test watches.
    run("translate(M,1,2,3,0)");
    // Removing a coordinate system or lines must not cost the user the undo history. Removing a
    // model empties it, even though the step recorded here belongs to another model.
    scene->removeElement(add(new SceneCoordinateSystem));
    scene->removeElement(add(new LinesSceneElement));
    EXPECT_TRUE(UndoRedoManager::canUndo());
    run("removesceneelement(Other)");
    EXPECT_FALSE(UndoRedoManager::canUndo());
}

TEST_F(ElementCommandsTest, ListsOfPointsAndLinesShareAPlaceAndTheirButtonsFollowThem)
{
    const auto dockOf = [](const char* command) {
        // The cast is to a reference, so a command without a dock ends the test with an exception
        // instead of a null pointer.
        return dynamic_cast<zeb::main::DockCommand&>(*zeb::main::ModuleManager::getCommand(command)).getWidget();
    };
    QMainWindow* const window = zeb::main::Overseer::getMainWindow();
    // A widget counts as visible when its window is shown too, so without this the checks below
    // could not succeed.
    window->show();
    for (const char* command : {"setuppoints", "setuplines", "showsimplecontrols"}) {
        EXPECT_FALSE(dockOf(command)->isVisible()) << command;
        run(command);
        EXPECT_TRUE(dockOf(command)->isVisible()) << command;
    }
    EXPECT_THAT(window->tabifiedDockWidgets(dockOf("setuppoints")), testing::Contains(dockOf("setuplines")));
    EXPECT_TRUE(actionOf("setuppoints")->isChecked());
    // Closing the dock itself, as its own button would, has to uncheck the entry.
    dockOf("setuppoints")->close();
    EXPECT_FALSE(actionOf("setuppoints")->isChecked());
    // The dock is open, so triggering its entry closes it.
    actionOf("setuplines")->trigger();
    EXPECT_FALSE(dockOf("setuplines")->isVisible());
    run("viewscenetree");
    EXPECT_TRUE(dockOf("viewscenetree")->isVisible());
    window->hide();
}

TEST_F(ElementCommandsTest, WhatAProjectBringsBackMarksItAsChanged)
{
    SceneVCGModel* const model = addModel("A");
    addModel("B");
    for (const char* line :
         {"addclippingplane", "addsphere", "selectpoint(A,0,0,0)", "selectpoint(A,1,0,0)", "addlineofselectedpoints"})
        run(line);
    // Pairs of a command and whether it must mark the project as changed. The order matters, since
    // rows build on earlier ones: C exists after B has been renamed, T after S, and hiding acts on
    // what was selected last. The root gets its name back at the end.
    const std::pair<const char*, bool> cases[] = {{"selectsceneelements([A,B])", false},
                                                  {"selectsceneelements([A])", false},
                                                  {"selectface(A,0)", false},
                                                  {"clearselection", false},
                                                  {"renamesceneelement(Sphere,Ball)", false},
                                                  {"renamesceneelement(B,C)", true},
                                                  {"hidesceneelement", true},
                                                  {"showbbox", true},
                                                  {"reorderchilds(Coordinatesystem,[C,A])", true},
                                                  {"addchild(ClippingPlane,[C])", true},
                                                  {"setlinecolor(Lines,1,0,0)", true},
                                                  {"createsavepoint(S,[selection])", true},
                                                  {"restoresavepoint(S)", false},
                                                  {"renamesavepoint(S,T)", true},
                                                  {"deletesavepoint(T)", true},
                                                  {"selectsceneelements([Coordinatesystem])", false},
                                                  {"hidesceneelement", true},
                                                  {"renamesceneelement(Coordinatesystem,Root)", true},
                                                  {"renamesceneelement(Root,Coordinatesystem)", true}};
    for (const auto& [line, marks] : cases) {
        // Cleared before each command, so a mark belongs to that command and not to an earlier
        // one.
        scene->setChanged(false);
        run(line);
        EXPECT_EQ(scene->isChanged(), marks) << line;
    }
    // A command that failed would also leave the mark unset and pass for one that is expected to.
    // Without warnings, the rows with false mean something.
    EXPECT_THAT(takeWarnings(), IsEmpty());

    scene->setChanged(false);
    // Showing normals is a matter of the view and does not mark the project, whereas the colour of
    // the model does.
    model->setRenderNormals(true);
    EXPECT_FALSE(scene->isChanged());
    model->setModelColor(Qt::red);
    EXPECT_TRUE(scene->isChanged());
}

} // namespace
} // namespace zeb::scene
