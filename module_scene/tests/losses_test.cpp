// What the user hears before a change of the scene takes his work, and what goes with an element.

#include "kernel/main/event/listen.h"
#include "kernel/main/window/commandinput.h"
#include "module_history/historyhandler.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"
#include "module_scene/tree/losses.h"
#include "tests/support/files.h"
#include "tests/support/plytext.h"
#include "tests/support/userinput.h"

#include <QFileDialog>
#include <QTemporaryDir>

namespace zeb::scene {
namespace {

using namespace fixtures;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using zeb::history::HistoryHandler;
using zeb::test::answerBox;
// The lambdas below hand these to answerBox as the button that it presses in the question.
constexpr auto Yes = QMessageBox::Yes;
constexpr auto No = QMessageBox::No;

// A bare element set up as a parent node, so that the tests can hang models, lights and planes
// below it with addChild.
class Folder : public PlainElement
{
public:
    explicit Folder(const QString& name)
        : PlainElement(name)
    {
        m_AParentNode = true;
        m_Serializable = true;
    }
};

/// A module holds three time steps until a model comes or goes.
class Losses : public ProgramTest
{
protected:
    // Both events lead to the same handler, because a model that comes costs the time steps just
    // as one that goes.
    Losses()
    {
        zeb::main::listen(this, zeb::events::SCENE_ELEMENT_ADDED, &Losses::elementChanged);
        zeb::main::listen(this, zeb::events::SCENE_ELEMENT_REMOVED, &Losses::elementChanged);
    }
    // The handlers are registered with this fixture as their target, so they have to go before it
    // does; an event of a later test would otherwise reach a destroyed object.
    ~Losses() override { zeb::main::EventManager::unregisterAllEventFunctionsOf(this); }

    // Clears the steps only for a SceneVCGModel; folders, lines, lights and planes leave them
    // alone. The data is cast unchecked, so this may listen only to events that carry a
    // SceneElement.
    void elementChanged(const zeb::main::Event* event)
    {
        if (static_cast<const SceneElement*>(event->getData())->getTypeName() == SceneVCGModel::TypeName)
            m_HasSteps = false;
    }

    // Tests set m_HasSteps after their last call of this, since the arrival of a model clears it
    // again.
    ElementHandle addModel(const QString& name, const ElementHandle& parent = {})
    {
        const ElementHandle model = new SceneVCGModel(makeTriangle(60, 80), name);
        // The link to the parent is made first, so the model already stands in its place when the
        // scene takes it in.
        if (parent)
            parent->addChild(model, true);
        scene->addElement(model.get());
        return model;
    }
    // Puts one point on each given element, so the line lies on all of them and depends on each.
    void addLine(const std::vector<ElementHandle>& through, const QString& name)
    {
        LinesSceneElement::PointList points;
        for (const auto& element : through)
            points.emplace_back(new SelectedPoint(element.get(), {1, 0, 0}, 0));
        const zeb::util::ZPointer<LinesSceneElement> lines(new LinesSceneElement);
        lines->setPoints(points);
        lines->setName(name);
        scene->addElement(lines.get());
    }
    static std::size_t countSavepoints() { return HistoryHandler::getInstance()->getSavepoints().size(); }
    static void trigger(const char* command) { actionOf(command)->trigger(); }

    std::atomic<bool> m_HasSteps{false};
    // Looks at the flag when it is asked, not when it is built. It has something to tell only if
    // the change concerns models, so a new light or plane costs no time steps even while
    // m_HasSteps is true.
    const LossTeller m_Steps{10, [this](const SceneChange& change) {
                                 return m_HasSteps && change.concerns(SceneVCGModel::TypeName) ? QString("3 time steps")
                                                                                               : QString();
                             }};
};

TEST_F(Losses, TheKeysForLightsAndPlanesAskWhileThereAreSavepoints)
{
    addModel("A");
    m_HasSteps = true;
    for (const char* const command : {"addlightsource", "addclippingplane"}) {
        // Counted anew in each round, as the first command leaves two elements behind.
        const std::size_t before = scene->getElementList().size();
        run("createsavepoint(S,[positions])");
        // Drops what the script printed, so that the check at the end of the round sees only the
        // lines about losses.
        takeConsole();
        // The refused command leaves savepoint and elements as they were. Only the savepoint is
        // named, though the time steps exist too.
        EXPECT_THAT(answerBox(No, [&] { trigger(command); }).toStdString(), HasSubstr("\none savepoint."));
        EXPECT_EQ(countSavepoints(), 1u);
        EXPECT_EQ(scene->getElementList().size(), before);
        answerBox(Yes, [&] { trigger(command); });
        EXPECT_EQ(countSavepoints(), 0u);
        trigger(command); // nothing left to ask about
        // One element comes from the command that was agreed to and one from the repeat without a
        // question; the refused one added nothing.
        EXPECT_EQ(scene->getElementList().size(), before + 2);
        // A single line for three triggers: neither the refusal nor the repeat with nothing to
        // lose reports anything.
        EXPECT_THAT(takeConsole(), ElementsAre("Lost with this change of the scene: one savepoint"));
    }
}

TEST_F(Losses, AScriptIsToldAndAPersonWhoTypesIsAsked)
{
    addModel("A");
    run("createsavepoint(S,[positions])");
    run("createsavepoint(T,[positions])");
    m_HasSteps = true;
    zeb::main::CommandInput input;
    // Typing into the command line brings up the question, and No keeps the model and with it the
    // steps and both savepoints.
    answerBox(No, [&] { zeb::test::type(&input, "removesceneelement(\"A\")"); });
    EXPECT_TRUE(find("A"));
    takeConsole();
    // The same command from a script goes through without a question; the losses are only printed,
    // joined into one line.
    run("removesceneelement(A)");
    EXPECT_THAT(takeConsole(), ElementsAre("Lost with this change of the scene: 3 time steps and 2 savepoints"));
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(Losses, SeveralFilesAreOneQuestion)
{
    const QTemporaryDir folder;
    for (const char* const name : {"a.ply", "b.ply"})
        zeb::test::writeFile(folder.filePath(name), zeb::test::makePly({"0 0 0", "1 0 0", "0 1 0"}, {"3 0 1 2"}));
    // Triggers the loading and fills in the file dialog that it opens, with both files chosen at
    // once.
    const auto choose = [&] {
        zeb::test::answer<QFileDialog>([] { trigger("loadmodel"); },
                                       [&](QFileDialog& dialog) {
                                           dialog.setDirectory(folder.path());
                                           // Qt's own dialog takes several files as quoted names
                                           // with spaces between them.
                                           dialog.findChild<QLineEdit*>("fileNameEdit")->setText(R"("a.ply" "b.ply")");
                                           // accept() is protected in QFileDialog but public in
                                           // QDialog. The call is virtual, so the file dialog's
                                           // own version still runs.
                                           static_cast<QDialog&>(dialog).accept();
                                       });
    };
    m_HasSteps = true;
    EXPECT_THAT(answerBox(No, choose).toStdString(), HasSubstr("\n3 time steps."));
    EXPECT_TRUE(m_HasSteps);
    answerBox(Yes, choose);
    // The models arrive some time after the dialog has closed, so the check waits for them.
    EXPECT_SOON(scene->getSceneElementsOfType(SceneVCGModel::TypeName).size(), 2u);
}

TEST_F(Losses, WhatStandsBelowOrLiesOnAnElementGoesAtAnyDepthAndIsNamed)
{
    const ElementHandle folder = new Folder("group");
    scene->addElement(folder.get());
    const ElementHandle inner = new Folder("inner");
    folder->addChild(inner, true);
    scene->addElement(inner.get());
    // The tree is now group > inner > A, with B and C outside of it. The line 'across' will touch
    // A and B, 'outside' only B and C.
    const ElementHandle a = addModel("A", inner), b = addModel("B"), c = addModel("C");
    addLine({a, b}, "across");
    addLine({b, c}, "outside");
    for (const auto& element : {a, b})
        scene->addSelectedPoint(new SelectedPoint(element.get(), {1, 0, 0}, 0));
    m_HasSteps = true;

    scene->setFocus(folder.get());
    // The focused group is named in the question itself, the list holds what follows it: its
    // child, its grandchild and the line on A. 'outside' is missing since nothing below the group
    // carries it.
    EXPECT_EQ(answerBox(No, [] { trigger("removesceneelement"); }),
              "Are you sure you want delete the element with name 'group'?\n\n"
              "This will be lost too:\n'inner', 'A', 'across' and 3 time steps.");
    EXPECT_TRUE(m_HasSteps && find("A") && find("across"));
    answerBox(Yes, [] { trigger("removesceneelement"); });
    EXPECT_SOON(bool(find("group")), false);
    // Of the two selected points the one on A went with its model, the one on B stays.
    EXPECT_SOON(scene->getSelectedPoints().size(), 1u);
    EXPECT_FALSE(find("A") || find("across"));
    EXPECT_TRUE(find("outside"));

    run("selectsceneelements([B,C])");
    // No time steps are named this time: the removal of A has already cleared m_HasSteps.
    // 'outside' is listed once, although both of its models go.
    EXPECT_EQ(answerBox(Yes, [] { trigger("removesceneelement"); }),
              "Are you sure you want delete the 2 selected elements?\n\nThis will be lost too:\n'outside'.");
    EXPECT_SOON(scene->isClean(), true);
}

TEST_F(Losses, APlaneAndALightGiveTheirChildrenBack)
{
    const ElementHandle folder = new Folder("group");
    scene->addElement(folder.get());
    // The order matters: plane and light must exist before they are linked. With the model added
    // next, the chain is group > ClippingPlane > Lightsource > A.
    for (const char* const line : {"addclippingplane", "addlightsource", "addchild(group,[ClippingPlane])",
                                   "addchild(ClippingPlane,[Lightsource])"})
        run(line);
    const ElementHandle model = addModel("A", find("Lightsource"));
    scene->addSelectedPoint(new SelectedPoint(model.get(), {1, 0, 0}, 0));
    m_HasSteps = true;
    run("removesceneelement(ClippingPlane)");
    // The light moves up to the parent of the removed plane instead of going with it.
    EXPECT_TRUE(find("Lightsource")->isChildOf(folder));
    run("removesceneelement(Lightsource)");
    // The model moves up in the same way. It never leaves the scene, so no removal of a model is
    // announced, the steps live on and its selected point stays.
    EXPECT_TRUE(m_HasSteps && model->isChildOf(folder));
    EXPECT_EQ(scene->getSelectedPoints().size(), 1u);
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

} // namespace
} // namespace zeb::scene
