/*
 * Checks the scene's two nodes of its own, the root and the selection node, through selecting,
 * emptying and replacing the tree. One selected element gets the focus itself; several become
 * children of the selection node, which is focused in their place. The tests also make sure that
 * the scene recovers when its root is gone or a new tree fails halfway.
 */
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/tests/fixtures.h"

namespace zeb::scene {
namespace {

using namespace fixtures;
using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(SceneTest, StartsWithRootAndSelectionNode)
{
    EXPECT_THAT(namesOf(scene->getElementList()), ElementsAre("Coordinatesystem", "MultipleElementsSelection"));
    EXPECT_TRUE(scene->isClean());
    EXPECT_TRUE(scene->isChanged());
    EXPECT_FALSE(scene->getFocusedNode());

    scene->setChanged(false);
    // A PlainElement is not saved with a project, so its coming and going must not mark the scene
    // as changed.
    scene->removeElement(add("a"));
    EXPECT_FALSE(scene->isChanged()) << "no project stores it";
}

TEST_F(SceneTest, SeveralSelectedElementsFormAGroupOfWhichTheyAreNoChildren)
{
    const ElementHandle a = add("a"), b = add("b");
    // The doubled a counts once. The group only refers to its members, so the root stays their
    // parent.
    select({a, a, b});
    EXPECT_EQ(scene->getFocusedNode(), scene->getSelectionNode());
    EXPECT_THAT(namesOf(scene->getSelectionNode()->getChilds()), ElementsAre("a", "b"));
    EXPECT_EQ(a->getParentSceneElement(), scene->getRootNode());

    select({b});
    EXPECT_EQ(scene->getFocusedNode(), b);
    EXPECT_THAT(scene->getSelectionNode()->getChilds(), IsEmpty());
}

TEST_F(SceneTest, CanBeEmptiedWithSelectedElements)
{
    select({add("a"), add("b"), add("c")});
    scene->removeElement(scene->getSceneElement("a").get());
    EXPECT_THAT(namesOf(scene->getSelectionNode()->getChilds()), ElementsAre("b", "c"));
    EXPECT_THAT(namesOf(scene->getSelectedElements()), ElementsAre("b", "c"));

    scene->cleanScene();
    EXPECT_THAT(scene->getSelectionNode()->getChilds(), IsEmpty());
    EXPECT_FALSE(scene->isChanged());
    select({add("a"), add("b")});
    // cleanScene() leaves the selection node in place, while this takes even the root.
    scene->clearScene();
    EXPECT_FALSE(scene->getRootNode());
    EXPECT_THAT(scene->getElementList(), IsEmpty());
}

TEST_F(SceneTest, AnElementThatHasLeftCannotBeSelected)
{
    const ElementHandle gone = add("gone"), staying = add("staying");
    // The handle keeps the element alive outside the scene. It is skipped, and the one that
    // remains is focused itself instead of a group.
    scene->removeElement(gone.get());
    select({gone, staying});
    EXPECT_THAT(namesOf(scene->getSelectedElements()), ElementsAre("staying"));
    EXPECT_EQ(scene->getFocusedNode(), staying);
}

TEST_F(SceneTest, GetsANewRootWhenAProjectLeftItWithoutOne)
{
    scene->clearScene();
    select({});
    const ElementHandle element = add("a");
    ASSERT_TRUE(scene->getRootNode());
    EXPECT_EQ(element->getParentSceneElement(), scene->getRootNode());
    EXPECT_TRUE(scene->getSelectionNode());
}

TEST_F(SceneTest, TakesElementsAgainAfterATreeThatFailed)
{
    // The function throws while the new tree is being taken over. Elements added during a takeover
    // have to wait, and that state must end with the exception, or a would never get in.
    scene->registerInitFunctionForElementName(
        "Coordinatesystem", [](SceneElement*, void*) { throw std::bad_alloc(); }, nullptr);
    EXPECT_THROW(scene->setRootNode(new SceneCoordinateSystem), std::bad_alloc);
    const ElementHandle element = add("a");
    EXPECT_EQ(element->getParentSceneElement(), scene->getRootNode());
    EXPECT_THAT(namesOf(scene->getElementList()), ElementsAre("Coordinatesystem", "MultipleElementsSelection", "a"));
}

TEST_F(SceneTest, TakesOverTheTreeOfAProject)
{
    add("old");
    const ElementHandle root = new SceneCoordinateSystem;
    const ElementHandle model = new PlainElement("model");
    const ElementHandle part = new PlainElement("part");
    root->addChild(model, true);
    model->addChild(part, true);
    // A listener that adds elements meanwhile has to wait.
    scene->registerInitFunctionForElementType(
        "Plain", [this](SceneElement* element, void*) { element->getName() == "part" ? void(add("late")) : void(); },
        nullptr);

    // An empty root and a model that is part of another tree are both refused, and the present
    // tree stays.
    scene->setRootNode({});
    scene->setRootNode(model);
    EXPECT_TRUE(scene->getSceneElement("old"));
    scene->setRootNode(root);
    EXPECT_EQ(scene->getRootNode(), root);
    // The element late is added while part is being announced, so it comes after the whole tree
    // and the selection node, below the new root.
    EXPECT_THAT(namesOf(scene->getElementList()),
                ElementsAre("Coordinatesystem", "model", "part", "MultipleElementsSelection", "late"));
    EXPECT_EQ(scene->getSceneElement("late")->getParentSceneElement(), root);
    EXPECT_FALSE(scene->isChanged());
}

} // namespace
} // namespace zeb::scene
