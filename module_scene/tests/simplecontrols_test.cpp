/*
 * Operates the control panel as a user would, by typing into its fields and clicking its buttons,
 * and checks the command texts this produces, the focused element's position and the information
 * text. Input becomes a command, the command moves the element, and the panel then refreshes its
 * text. That refresh can come later, so the tests wait for it before they go on.
 */
#include "module_scene/gui/simplecontrolgui.h"
#include "module_scene/tests/panels.h"

#include <QAbstractButton>
#include <QDoubleSpinBox>
#include <QPlainTextEdit>
#include <QScrollBar>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::test;
using testing::ElementsAre;
using testing::HasSubstr;

struct SimpleControlsTest : PanelTest
{
    // The panel is built before the model is added, so it has to notice the change of focus
    // itself.
    SimpleControlsTest()
    {
        panel.show();
        scene->setFocus(addModel("A"));
    }

    QWidget* control(const char* name) const { return panel.findChild<QWidget*>(name); }
    std::string info() const { return panel.findChild<QPlainTextEdit*>()->toPlainText().toStdString(); }
    void press(const char* name) const { panel.findChild<QAbstractButton*>(name)->click(); }
    /// Returns when the element has moved and the panel is ready again.
    void move(const char* button)
    {
        // The old text must be read before the click. A disabled button ignores click(), and a
        // move that leaves the text unchanged fails here too.
        const std::string before = info();
        press(button);
        EXPECT_SOON(info() != before && !scene->isTransformLocked() && control(button)->isEnabled(), true);
    }

    zeb::gui::SimpleControlGUI panel;
};

TEST_F(SimpleControlsTest, ButtonsMoveTheFocusedElement)
{
    // While the fields are linked, Y is disabled and takes the value of X, so the Y button moves
    // by 2.5. Once unlinked, typing 1 into X leaves the 4 in Z alone.
    type(control("sbTranslateX"), "2.5");
    EXPECT_FALSE(control("sbTranslateY")->isEnabled());
    move("btnTranslateYp");
    press("btnLockTranslate1");
    type(control("sbTranslateZ"), "4");
    type(control("sbTranslateX"), "1");
    move("btnTranslateZm");
    EXPECT_THAT(info(), HasSubstr("Position\n(0, 2.5, -4) mm\n"));

    EXPECT_FALSE(control("btnRotate")->isEnabled());
    press("chkRotateZ");
    type(control("sbRotateAngle"), "-90");
    move("btnRotate");
    type(control("txtPosX"), "0.1");
    move("btnAbsTranslate");
    type(control("sbAbsAngle"), "30");
    move("btnAbsRotate");
    // The last argument is 0 for a relative change and 1 for an absolute one.
    EXPECT_THAT(commands.take(),
                ElementsAre("translate(A,0,2.5,0,0)", "translate(A,0,0,-4,0)", "rotate(A,0,0,1,-90,1,0)",
                            "translate(A,0.1,0,0,1)", "rotate(A,1,0,0,30,1,1)"));
}

TEST_F(SimpleControlsTest, AnyNameIsMoved)
{
    // Parentheses and commas delimit command arguments, and %2 is a place marker to QString::arg,
    // so pasting this name into a command unescaped would break it.
    scene->setFocus(addModel("my(1),%2"));
    move("btnTranslateXp");
    EXPECT_EQ(find("my(1),%2")->getCenter()[0], 1);
}

TEST_F(SimpleControlsTest, ButtonsNeedAnElementNumbersAndAnUnlockedScene)
{
    // An unfinished number disables only the buttons that use its field. A decimal comma is
    // accepted.
    type(control("txtPosY"), "1,5,");
    type(control("sbTranslateX"), "-");
    EXPECT_FALSE(control("btnAbsTranslate")->isEnabled());
    EXPECT_FALSE(control("btnTranslateXp")->isEnabled());
    EXPECT_TRUE(control("btnAbsRotate")->isEnabled());
    type(control("txtPosY"), "1,5");
    type(control("sbTranslateX"), "0,5");
    EXPECT_TRUE(control("btnAbsTranslate")->isEnabled());

    panel.activateWindow();
    // Disabling a widget takes its keyboard focus away, so the panel has to give it back after the
    // unlock.
    control("btnTranslateXp")->setFocus();
    EXPECT_SOON(control("btnTranslateXp")->hasFocus(), true);
    onOtherThread([&] { scene->transformLock(); });
    EXPECT_SOON(control("grpAbsolute")->isEnabled(), false);
    EXPECT_TRUE(control("grpInfo")->isEnabled());
    scene->transformUnlock();
    EXPECT_SOON(control("btnTranslateXp")->hasFocus(), true);

    scene->setFocus(scene->getRootNode().get());
    EXPECT_FALSE(control("btnTranslateXp")->isEnabled());
    EXPECT_FALSE(control("btnAbsRotate")->isEnabled());
    EXPECT_EQ(info(), "");
}

TEST_F(SimpleControlsTest, TheInformationFollowsTheElement)
{
    // The edges are 60, 80 and 100 long, which gives the average of 80.
    EXPECT_EQ(
        info(),
        "Name\nA\n\nPosition\n(0, 0, 0) mm\n\nSize of bounding Box\n(60, 80, 0) mm\n\nComplete-Matrix (1 mm = 1)\n"
        "[   1.000,   0.000,   0.000,   0.000]\n[   0.000,   1.000,   0.000,   0.000]\n"
        "[   0.000,   0.000,   1.000,   0.000]\n[   0.000,   0.000,   0.000,   1.000]\n"
        "\n# Verticies: 3\n# Faces: 1\nAvg. edge length: 80 mm\nMemory used: ~0 MiB\n");
    QScrollBar* const scrolled = panel.findChild<QPlainTextEdit*>()->verticalScrollBar();
    scrolled->setValue(3);
    run("renamesceneelement(B)");
    EXPECT_SOON(info(), HasSubstr("Name\nB\n"));
    EXPECT_EQ(scrolled->value(), 3);

    // A larger model scales the scene, which the numbers do not show.
    add(new SceneVCGModel(makeTriangle(600, 800), "Large"));
    // The new model is ten times as large, hence the factor 0.1.
    EXPECT_SOON(info(), HasSubstr("[   0.100,"));
    EXPECT_THAT(info(), HasSubstr("(60, 80, 0)"));
    onOtherThread([] { run("removesceneelement(B)"); });
    EXPECT_EQ(info(), "");
}

TEST_F(SimpleControlsTest, TakesTheLengthsThatItShows)
{
    // One scene unit now stands for 5 mm, so the average edge is 80 * 5 / 25.4 = 15.748 inch.
    // Commands still carry millimetres: 1 inch is sent as 25.4. Back at 1 mm per unit, the -50.8
    // mm typed as -2 inch reads -50.8 / 5 = -10.16.
    scene->setMeasuring(5);
    run("measuresystem(0)");
    EXPECT_SOON(info(), HasSubstr("Avg. edge length: 15.748 inch"));
    EXPECT_THAT(info(), HasSubstr("Size of bounding Box\n(11.811, 15.748, 0) inch\n"));
    EXPECT_EQ(panel.findChild<QDoubleSpinBox*>("sbTranslateX")->text(), "1.00 inch");
    move("btnTranslateXp");
    EXPECT_THAT(info(), HasSubstr("Position\n(1, 0, 0) inch\n"));
    type(control("txtPosX"), "-2");
    move("btnAbsTranslate");
    EXPECT_THAT(info(), HasSubstr("Position\n(-2, 0, 0) inch\n"));
    run("measuresystem(1)");
    scene->setMeasuring(1);
    EXPECT_SOON(info(), HasSubstr("Position\n(-10.16, 0, 0) mm\n"));
    EXPECT_THAT(commands.take(), ElementsAre("translate(A,25.4,0,0,0)", "translate(A,-50.8,0,0,1)"));
}

} // namespace
} // namespace zeb::scene
