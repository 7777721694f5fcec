/*
 * Checks that the list widgets for points and lines follow the scene, and that clicks, menus and
 * editing on their rows come back as changes or commands. The scene changes first, partly from
 * another thread, and the rows catch up later, hence the waiting EXPECT_SOON on their texts. A
 * LinesListTest starts with one line whose row is already clicked.
 */
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/gui/setuplinesgui.h"
#include "module_scene/gui/setuppointsgui.h"
#include "module_scene/tests/panels.h"

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::test;
using testing::ElementsAre;
using testing::IsEmpty;

template <class List>
struct ListTest : PanelTest
{
    ListTest() { list.show(); }

    QStringList rows() const
    {
        QStringList texts;
        for (int row = 0; row < list.count(); ++row)
            texts << list.item(row)->text();
        return texts;
    }
    QModelIndex row(int number) const { return list.model()->index(number, 0); }

    List list{scene};
};

struct PointsListTest : ListTest<zeb::gui::SetupPointsGUI>
{
    /// At x = 0, 1, …
    void addPoints(int count)
    {
        SceneElement* const model = addModel("A");
        for (int x = 0; x < count; ++x)
            scene->addSelectedPoint({double(x), 0, 0, 1}, model);
        EXPECT_SOON(list.count(), count);
    }
    std::vector<bool> flags(bool (SelectedPoint::*flag)() const)
    {
        std::vector<bool> values;
        for (const auto& point : scene->getSelectedPoints())
            values.push_back(((*point).*flag)());
        return values;
    }
};

TEST_F(PointsListTest, FollowsThePointsAndOutlivesTheirModel)
{
    addModel("A");
    onOtherThread([] {
        run("selectpoint(A,[1,2,0],0)");
        run("selectpoint(A,[3,4,0],0)");
    });
    EXPECT_SOON(rows(), ElementsAre("A: (1, 2, 0) mm", "A: (3, 4, 0) mm"));
    // Moves the model by 5 in z. With the factor 2 set below, the point (1, 2, 0) becomes (1, 2,
    // 5) and is shown as (2, 4, 10). The name %2 would spoil the row if it were inserted before
    // the remaining numbered placeholders are filled.
    run("translate(A,0,0,5,0)");
    find("A")->setName("%2");
    scene->setMeasuring(2);
    EXPECT_SOON(rows(), ElementsAre("%2: (2, 4, 10) mm", "%2: (6, 8, 10) mm"));

    // The points stay listed with name and place after their model is gone, and swapping them must
    // then swap the rows.
    onOtherThread([&] { scene->removeElement(find("%2").get()); });
    const Scene::PointList points = scene->getSelectedPoints();
    scene->replaceSelectedPoints({points.back(), points.front()});
    EXPECT_SOON(rows(), ElementsAre("%2: (6, 8, 10) mm", "%2: (2, 4, 10) mm"));
    run("measuresystem(0)");
    // The values shown in millimetres are divided by 25.4, for example 6 / 25.4 = 0.23622.
    EXPECT_SOON(rows(),
                ElementsAre("%2: (0.23622, 0.314961, 0.393701) inch", "%2: (0.0787402, 0.15748, 0.393701) inch"));
    run("measuresystem(1)");
    scene->clearSelectedPoints();
    EXPECT_SOON(rows(), IsEmpty());
}

TEST_F(PointsListTest, SelectsHidesAndDeletesRows)
{
    addPoints(4);
    click(list, row(1));
    click(list, row(3), Qt::ControlModifier);
    EXPECT_THAT(flags(&SelectedPoint::isSelected), ElementsAre(false, true, false, true));

    scene->setChanged(false);
    // Row 1 is one of the selected rows, so the entry acts on rows 1 and 3 together.
    chooseFromMenu(list, row(1), "Hidden");
    EXPECT_TRUE(scene->isChanged());
    EXPECT_THAT(flags(&SelectedPoint::isHidden), ElementsAre(false, true, false, true));
    EXPECT_EQ(list.item(3)->icon().cacheKey(), zeb::gui::getVisibilityIcon(false).cacheKey());
    chooseFromMenu(list, row(3), "Hidden");
    EXPECT_THAT(flags(&SelectedPoint::isHidden), testing::Each(false));

    chooseFromMenu(list, row(1), "Delete");
    // The higher index goes first: with 1 removed before it, index 3 would lie past the end of the
    // three points left.
    EXPECT_THAT(commands.take(), ElementsAre("removeselectedpoint(3)", "removeselectedpoint(1)"));
    EXPECT_SOON(rows(), ElementsAre("A: (0, 0, 0) mm", "A: (2, 0, 0) mm"));
}

TEST_F(PointsListTest, FollowsWhileTheSceneIsBusy)
{
    addPoints(1);
    onOtherThread([&] {
        // Held until the list has emptied on its own thread, so a refresh that waited for this
        // lock would never get done.
        scene->lock();
        scene->clearSelectedPoints();
        std::promise<void> seen;
        QMetaObject::invokeMethod(&list, [&] {
            EXPECT_SOON(rows(), IsEmpty());
            seen.set_value();
        });
        seen.get_future().wait();
        scene->unlock();
    });
}

struct LinesListTest : ListTest<zeb::gui::SetupLinesGUI>
{
    LinesListTest()
    {
        // The points lie 25.4 mm apart on two models, so the tests can stretch the line by moving
        // B: another 25.4 mm makes 50.8 mm, or 2 inch.
        scene->addSelectedPoint({0, 0, 0, 1}, addModel("A"));
        scene->addSelectedPoint({25.4, 0, 0, 1}, addModel("B"));
        run("addlineofselectedpoints");
        EXPECT_SOON(rows(), ElementsAre("Lines (25.4 mm)"));
        click(list, row(0));
    }
};

TEST_F(LinesListTest, FollowsLengthUnitAndScene)
{
    run("translate(B,25.4,0,0,0)");
    run("measuresystem(0)");
    EXPECT_SOON(rows(), ElementsAre("Lines (2 inch)"));
    onOtherThread([] { run("removesceneelement(B)"); });
    EXPECT_SOON(rows(), IsEmpty());
}

TEST_F(LinesListTest, EditsTheBareName)
{
    EXPECT_EQ(editCurrent(list, "Lines"), "Lines");
    // The model A already has this name, so a box appears and no command is issued.
    EXPECT_EQ(answerBox(QMessageBox::Ok, [&] { editCurrent(list, "A"); }),
              "A element with the given name does already exists.");
    editCurrent(list, "Gap");
    EXPECT_THAT(commands.take(), ElementsAre("renamesceneelement(Lines,Gap)"));
    EXPECT_THAT(rows(), ElementsAre("Gap (25.4 mm)"));
}

TEST_F(LinesListTest, TheMenuColoursAndDeletes)
{
    find("Lines")->setName("a,%3");
    // An invalid colour stands for a cancelled dialog and must issue nothing. The second answer
    // becomes 1, 0.2, 0 in the command, as 51 / 255 = 0.2.
    answerColor(QColor(), [&] { chooseFromMenu(list, row(0), "Change color"); });
    answerColor(QColor(255, 51, 0), [&] { chooseFromMenu(list, row(0), "Change color"); });
    EXPECT_EQ(list.item(0)->background().color().name(), "#ff3300");
    chooseFromMenu(list, row(0), "Delete");
    EXPECT_THAT(commands.take(), ElementsAre("setlinecolor(\"a,%3\",1,0.2,0)", "removesceneelement(\"a,%3\")"));
    EXPECT_SOON(rows(), IsEmpty());
}

TEST_F(LinesListTest, LetsARemovedLineDieAtOnce)
{
    const SceneElement::WeakHandle lines = find("Lines")->getWeakHandle();
    scene->removeElement(find("Lines").get());
    // The list must not keep the element alive: the last strong handle is gone right after the
    // removal, while the row stays, blank, until the next refresh.
    EXPECT_FALSE(lines.lock());
    EXPECT_THAT(rows(), ElementsAre(""));
    EXPECT_SOON(rows(), IsEmpty());
}

} // namespace
} // namespace zeb::scene
