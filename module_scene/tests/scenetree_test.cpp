/*
 * Drives the SceneTree widget with a live scene in both directions: changes of the scene have to
 * show in the rows, and clicks, edits and drags on the rows have to become commands. The fixture
 * turns the tree into short texts, finds rows by name and plays the events of a drag. The list in
 * commands holds what the widget issues, not what a test starts with run(), so an empty list shows
 * that the tree only followed.
 */
#include "kernel/main/command/undoredomanager.h"
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/gui/scenetree.h"
#include "module_scene/tests/panels.h"

#include <QMimeData>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::test;
using testing::ElementsAre;
using testing::IsEmpty;

struct SceneTreeTest : PanelTest
{
    SceneTreeTest()
    {
        tree.updateTree(nullptr);
        // The size matters to tests that point by position: {200, 380} has to lie below the last
        // row.
        tree.resize(400, 400);
        tree.show();
    }

    /// "A B(C D)"
    static QString describe(const QTreeWidgetItem* parent)
    {
        QStringList children;
        for (int i = 0; i < parent->childCount(); ++i) {
            const QTreeWidgetItem* const child = parent->child(i);
            children << child->text(0) + (child->childCount() ? "(" + describe(child) + ")" : "");
        }
        return children.join(' ');
    }
    QString belowRoot() const { return describe(tree.topLevelItem(0)); }

    // The index is invalid if no row has the name. A change of the tree may outdate it, so tests
    // ask for it anew instead of keeping it.
    QModelIndex row(const QString& name) const
    {
        const QAbstractItemModel* const model = tree.model();
        return model->match(model->index(0, 0), Qt::DisplayRole, name, 1, Qt::MatchExactly | Qt::MatchRecursive)
            .value(0);
    }
    QPoint place(const QString& name)
    {
        // A row in a closed branch has no visual rectangle, so all branches are opened first, and
        // they stay open.
        tree.expandAll();
        return tree.visualRect(row(name)).center();
    }
    QStringList selected() const
    {
        QStringList names;
        for (const QTreeWidgetItem* const item : tree.selectedItems())
            names << item->text(0);
        names.sort();
        return names;
    }

    /// Drags what is selected from one row to another, as far as the tree lets it. The mouse may have left the row by
    /// the time that the drag begins.
    void drag(const QString& from, const QString& to, const QString& beginsAbove = QString())
    {
        const std::unique_ptr<QMimeData> data(tree.model()->mimeData({row(from)}));
        QDragEnterEvent enter(place(beginsAbove.isEmpty() ? from : beginsAbove), Qt::MoveAction, data.get(),
                              Qt::LeftButton, {});
        QDragMoveEvent move(place(to), Qt::MoveAction, data.get(), Qt::LeftButton, {});
        QDropEvent drop(place(to), Qt::MoveAction, data.get(), Qt::LeftButton, {});
        QDragLeaveEvent leave;
        const auto isTaken = [this](QEvent& event) {
            return QApplication::sendEvent(tree.viewport(), &event) && event.isAccepted();
        };
        // Each step needs the one before to be accepted: a refused move skips the drop, and the
        // tree gets the leave event instead. After a refused enter it gets nothing more.
        if (isTaken(enter) && !(isTaken(move) && isTaken(drop)))
            isTaken(leave);
    }

    // As a member of the derived struct the tree is destroyed before the scene, which belongs to a
    // base.
    zeb::gui::SceneTree tree{scene};
};

TEST_F(SceneTreeTest, FollowsTheSceneFromAnyThread)
{
    EXPECT_EQ(belowRoot(), "");
    onOtherThread([&] {
        addModel("A");
        addModel("B");
        add(new LinesSceneElement);
        add(new ClippingPlane);
    });
    EXPECT_EQ(belowRoot(), "A B ClippingPlane");

    onOtherThread([] { run("addchild(ClippingPlane,[A,B])"); });
    EXPECT_SOON(belowRoot(), "ClippingPlane(A B)");
    run("selectsceneelements([A])");
    run("reorderchilds(ClippingPlane,[B,A])");
    run("renamesceneelement(B,C)");
    EXPECT_SOON(belowRoot(), "ClippingPlane(C A)");
    EXPECT_EQ(tree.currentIndex(), row("A"));

    onOtherThread([&] { scene->removeElement(find("ClippingPlane").get()); });
    EXPECT_EQ(belowRoot(), "");
    // This takes the root as well. belowRoot() needs a root item, so the count is checked here
    // until the next element brings a new root.
    scene->clearScene();
    EXPECT_SOON(tree.topLevelItemCount(), 0);
    addModel("D");
    EXPECT_SOON(row("D").isValid(), true);
    EXPECT_THAT(commands.take(), IsEmpty());
}

TEST_F(SceneTreeTest, RowsShowVisibilityAndPlace)
{
    SceneElement* const model = addModel("A");
    // QIcon has no comparison operator, but copies of one icon share their cache key.
    const auto icon = [this] { return row("A").data(Qt::DecorationRole).value<QIcon>().cacheKey(); };
    EXPECT_EQ(icon(), zeb::gui::getVisibilityIcon(true).cacheKey());
    model->setVisible(false);
    EXPECT_EQ(icon(), zeb::gui::getVisibilityIcon(false).cacheKey());

    run("translate(A,12.5,0,-3,1)");
    EXPECT_THAT(row("A").data(Qt::ToolTipRole).toString().toStdString(),
                testing::StartsWith("Position:\n(12.5, 0, -3) mm\n\nTransformMatrix (1 mm = 1)\n"
                                    "[   1.000,   0.000,   0.000,  12.500]\n"));
}

TEST_F(SceneTreeTest, SelectionGoesBothWays)
{
    addModel("A");
    // Brackets and the comma have a meaning in commands, so the name has to arrive in quotes. The
    // %2 would be replaced if the name were part of a text on which QString::arg() is called
    // again.
    addModel("my(1),%2");
    click(tree, row("A"));
    click(tree, row("my(1),%2"), Qt::ControlModifier);
    EXPECT_THAT(namesOf(scene->getSelectedElements()), ElementsAre("A", "my(1),%2"));
    click(tree, row("A"), Qt::ControlModifier);
    click(tree, row("my(1),%2"), Qt::ControlModifier);
    EXPECT_THAT(commands.take(), ElementsAre("selectsceneelements([A])", "selectsceneelements([A,\"my(1),%2\"])",
                                             "selectsceneelements([\"my(1),%2\"])", "selectsceneelements"));

    run("selectsceneelements([A,Coordinatesystem])");
    EXPECT_SOON(selected(), ElementsAre("A", "Coordinatesystem"));
    run("selectsceneelements");
    EXPECT_SOON(selected(), IsEmpty());
    EXPECT_THAT(commands.take(), IsEmpty());
}

TEST_F(SceneTreeTest, RenamesTheEditedElementAlsoInAGroup)
{
    addModel("A");
    addModel("B");
    click(tree, row("A"));
    editCurrent(tree, "C");
    // An element that is selected alone is renamed without being named in the command. In a group
    // the command has to say which one is meant: B, clicked last, and not C.
    click(tree, row("B"), Qt::ControlModifier);
    editCurrent(tree, "D");
    EXPECT_THAT(commands.take().filter("rename"), ElementsAre("renamesceneelement(C)", "renamesceneelement(B,D)"));
    EXPECT_EQ(belowRoot(), "C D");
}

TEST_F(SceneTreeTest, RefusesNamesThatCannotBe)
{
    addModel("A.ply");
    addModel("B");
    click(tree, row("A.ply"));
    commands.take();
    EXPECT_EQ(answerBox(QMessageBox::Ok, [&] { editCurrent(tree, "a/b"); }),
              "Element can only contain alphanumeric signs, '_', '-' and spaces.");
    EXPECT_EQ(answerBox(QMessageBox::Ok, [&] { editCurrent(tree, "B"); }),
              "A element with the given name does already exists.");
    // An unchanged name has to pass before its signs are checked, since the dot in A.ply is not
    // among those allowed. An empty name is dropped too, and neither gives a command.
    editCurrent(tree, "A.ply");
    editCurrent(tree, "");
    EXPECT_THAT(commands.take(), IsEmpty());
    EXPECT_EQ(belowRoot(), "A.ply B");
}

TEST_F(SceneTreeTest, DropsBecomeCommands)
{
    addModel("A");
    add(new ClippingPlane)->setName("P");
    add(new ClippingPlane)->setName("Q");
    click(tree, row("P"));
    // The target P is now selected as well, but it cannot go into itself, so the command may name
    // only A.
    click(tree, row("A"), Qt::ControlModifier);
    drag("A", "P");
    EXPECT_SOON(belowRoot(), "P(A) Q");
    click(tree, row("Q"));
    drag("Q", "P");
    EXPECT_SOON(belowRoot(), "P(A Q)");
    EXPECT_THAT(commands.take().filter("addchild"), ElementsAre("addchild(P,[A])", "addchild(P,[Q])"));

    // Onto itself, below itself, onto a leaf, and the root at all.
    for (const auto& [from, to] : {std::pair("P", "P"), {"P", "Q"}, {"Q", "A"}, {"Coordinatesystem", "P"}}) {
        click(tree, row(from));
        drag(from, to);
    }
    EXPECT_THAT(commands.take().filter("addchild"), IsEmpty());
}

TEST_F(SceneTreeTest, AGroupIsDraggedWithItsMembers)
{
    addModel("A");
    addModel("B");
    add(new ClippingPlane)->setName("P");
    add(new ClippingPlane)->setName("Q");
    run("addchild(P,[A])");
    EXPECT_SOON(belowRoot(), "B P(A) Q");
    click(tree, row("P"));
    // A already goes along inside P. If it were also moved by itself, the result would be Q(P A)
    // instead of Q(P(A)).
    click(tree, row("A"), Qt::ControlModifier);
    drag("P", "Q");
    EXPECT_SOON(belowRoot(), "B Q(P(A))");

    // The root stays, whatever is selected below it.
    tree.selectAll();
    drag("B", "Q");
    EXPECT_SOON(belowRoot(), "Q(P(A) B)");
}

TEST_F(SceneTreeTest, ADragMayBeginAboveItsRow)
{
    addModel("A");
    add(new ClippingPlane)->setName("P");
    click(tree, row("A"));
    drag("A", "P", "Coordinatesystem");
    EXPECT_SOON(belowRoot(), "P(A)");
}

TEST_F(SceneTreeTest, TheMenuFocusesWhatIsNotSelected)
{
    SceneElement* const model = addModel("A");
    EXPECT_FALSE(openMenu(tree, {200, 380}));
    EventRecorder focus{zeb::events::SCENE_ELEMENT_FOCUSED};
    // At the second opening A already has the focus, so only the first one gives an event.
    for (int i = 0; i < 2; ++i) {
        QMenu* const menu = openMenu(tree, place("A"));
        ASSERT_TRUE(menu);
        menu->close();
    }
    EXPECT_THAT(focus.take(),
                ElementsAre(EventRecorder::Entry{zeb::events::SCENE_ELEMENT_FOCUSED, model, scene.get()}));
}

TEST_F(SceneTreeTest, ADoubleClickOpensTheProperties)
{
    addModel("A");
    doubleClick(tree, row("A"));
    const QDockWidget* const dock = zeb::main::Overseer::findDockWidget("A [Element setup]");
    ASSERT_TRUE(dock);
    EXPECT_FALSE(dock->isHidden());
}

TEST_F(SceneTreeTest, OnlyShownElementsOpenABranchAgain)
{
    SceneElement* const model = addModel("A");
    scene->setFocus(model);
    EXPECT_SOON(selected(), ElementsAre("A"));
    QTreeWidgetItem* const root = tree.topLevelItem(0);
    root->setExpanded(false);
    // Lines have no row in the tree, so adding them must leave the closed root as it is. Waiting
    // for the cleared selection lets the tree catch up before that is checked; the model B does
    // get a row and opens the root.
    add(new LinesSceneElement);
    run("selectsceneelements");
    EXPECT_SOON(selected(), IsEmpty());
    EXPECT_FALSE(root->isExpanded());
    addModel("B");
    EXPECT_SOON(root->isExpanded(), true);
}

TEST_F(SceneTreeTest, AReplacedRootTakesNoLaterUndoStepWithIt)
{
    const SceneElement::WeakHandle former = scene->getRootNode()->getWeakHandle();
    scene->setRootNode(new SceneCoordinateSystem);
    EXPECT_FALSE(former.lock());
    addModel("A");
    // This step can be undone from here on. The tree is then left to catch up with the new root,
    // and dropping the rows of the old one must not take the step away.
    run("translate(A,1,0,0,0)");
    EXPECT_SOON(belowRoot(), "A");
    EXPECT_TRUE(zeb::main::UndoRedoManager::canUndo());
}

TEST_F(SceneTreeTest, AnElementRemovedByItsMenuBesideAGroupDiesAtOnce)
{
    addModel("A");
    addModel("B");
    // Only a weak handle is kept, so lock() tells whether anything still holds C. The menu focuses
    // C while A and B stay selected as a group, and neither may keep it alive after its removal.
    const SceneElement::WeakHandle removed = addModel("C")->getWeakHandle();
    run("selectsceneelements([A,B])");
    openMenu(tree, place("C"))->close();
    run("removesceneelement(C)");
    EXPECT_FALSE(removed.lock());
}

} // namespace
} // namespace zeb::scene
