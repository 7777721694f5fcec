/*
 * Opens the property panels of scene elements and works them as a user would, then checks the
 * element; in the other direction it changes elements by calls, commands or other threads and
 * checks the controls. Changes from outside reach a panel later, through the event loop, so those
 * checks wait with EXPECT_SOON. Controls are found by type and number, which ties the tests to the
 * order of the controls in a panel. The last test does the same for the list of elements that a
 * command parameter offers.
 */
#include "kernel/gui/qcolorframe.h"
#include "kernel/main/form/parameterpanel.h"
#include "kernel/main/parameter/parameter.h"
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/lightsource.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/gui/sceneelementparameterpanelfactory.h"
#include "module_scene/gui/sceneelementparameterpanelnotifier.h"
#include "module_scene/tests/panels.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QSlider>
#include <QSpinBox>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::test;
using testing::Contains;
using testing::ElementsAre;
using zeb::gui::QColorFrame;

struct PropertyPanelTest : PanelTest
{
    template <class Element>
    Element* open(Element* element)
    {
        dock = element->getCustomGUI();
        return element;
    }
    /// In the order in which the panel has them.
    template <class Control>
    Control* control(int number = 0) const
    {
        // The number counts controls of this type through all nested groups. It has to exist, as
        // at() does not check it in release builds.
        return dock->findChildren<Control*>().at(number);
    }
    QStringList labels() const
    {
        QStringList texts;
        for (const QLabel* const label : dock->findChildren<QLabel*>())
            texts << label->text();
        return texts;
    }
    void pick(int frame, const QColor& color)
    {
        answerColor(color, [&] { QTest::mouseClick(control<QColorFrame>(frame), Qt::LeftButton); });
        // Carries out pending deleteLater calls now, so that nothing from this choice is still
        // around at the next one.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    // Becomes null by itself when the panel is destroyed, which lets a test wait for its end.
    QPointer<QWidget> dock;
};

TEST_F(PropertyPanelTest, TheModelPanelEditsTheLooks)
{
    SceneVCGModel* const model = addModel("A");
    model->setOpacity(0.25);
    open(model);
    // The slider shows transparency in percent: an opacity of 0.25 stands at 75, and 40 gives back
    // 0.6.
    EXPECT_EQ(control<QSlider>()->value(), 75);
    control<QSlider>()->setValue(40);
    // This is 0.6 rounded to single precision, the form in which the value comes back.
    EXPECT_EQ(model->getOpacity(), 0.6000000238418579);

    control<QCheckBox>()->click();
    control<QGroupBox>()->setChecked(true);
    control<QSlider>(1)->setValue(128);
    const QColor colors[] = {Qt::red, Qt::green, Qt::blue, Qt::yellow};
    for (int frame = 0; frame < 4; ++frame)
        pick(frame, colors[frame]);
    EXPECT_TRUE(model->isWireframeEnabled() && model->isAdvancedColoringEnabled());
    EXPECT_EQ(model->getShininess(), 128);
    EXPECT_THAT(colors, ElementsAre(model->getModelColor(), model->getAmbientColor(), model->getDiffuseColor(),
                                    model->getSpecularColor()));
}

TEST_F(PropertyPanelTest, TheModelPanelFollowsWithoutWritingBack)
{
    SceneVCGModel* const model = open(addModel("A"));
    control<QSlider>()->setValue(40);
    onOtherThread([&] { model->setShininess(10.5); });
    EXPECT_SOON(control<QSlider>(1)->value(), 10);
    // The slider holds whole numbers and shows 10. Had following the model written back, the model
    // would now have 10 as well.
    EXPECT_EQ(model->getShininess(), 10.5);
    EXPECT_EQ(control<QSlider>()->value(), 40);

    EXPECT_THAT(labels(), Contains("80 mm"));
    EXPECT_EQ(control<QSpinBox>()->maximum(), 1);
    scene->setMeasuring(25.4);
    // The length follows the measure: 80 units of 25.4 mm are 2032 mm, and in inches 80 again.
    EXPECT_SOON(labels(), Contains("2032 mm"));
    run("measuresystem(0)");
    EXPECT_SOON(labels(), Contains("80 inch"));
}

TEST_F(PropertyPanelTest, FaceColoursRuleOutTheModelColour)
{
    MeshModel* const mesh = makeTriangle();
    mesh->updateDataMask(MeshModel::DATA_FACE_COLOR);
    open(add(new SceneVCGModel(mesh, "Coloured")));
    // Both have to be disabled, as one enabled control already makes the condition true.
    EXPECT_FALSE(control<QColorFrame>()->isEnabled() || control<QSlider>()->isEnabled());
    EXPECT_TRUE(control<QGroupBox>()->isEnabled());

    open(add(new SceneVCGModel(nullptr, "Without mesh")));
    EXPECT_THAT(labels(), Contains("0").Times(2));
}

TEST_F(PropertyPanelTest, TheClippingPanelHasARowForEveryModelBelow)
{
    for (const char* const name : {"A", "B", "C"})
        addModel(name);
    add(new LightSource)->setName("Light");
    ClippingPlane* const plane = add(new ClippingPlane);
    run("addchild(Light,[B])");
    // B is now two levels below the plane, by way of the light. It still gets a row, while the
    // light itself gets none.
    run("addchild(ClippingPlane,[A,Light])");
    open(plane);
    EXPECT_THAT(labels(), ElementsAre("A", "B"));
    control<QCheckBox>()->click();
    EXPECT_TRUE(plane->isColoringEnabled());
    pick(1, Qt::red);
    EXPECT_EQ(static_cast<SceneVCGModel*>(find("B").get())->getClippingColor(), Qt::red);

    // A moves from the plane to the light and C joins it there. Both are still below the plane, so
    // the panel has three rows, and A keeps its place under its new name.
    run("addchild(Light,[A,C])");
    run("renamesceneelement(A,D)");
    EXPECT_SOON(labels(), ElementsAre("D", "B", "C"));

    // The models leave while a colour is being chosen for one.
    run("selectsceneelements([D,B,C])");
    QTest::mouseClick(control<QColorFrame>(), Qt::LeftButton);
    run("removesceneelement(MultipleElementsSelection)");
    // Stands for the answer that comes after the models have gone. It must reach none of them, and
    // the rows and the dialog have to disappear.
    emit control<QColorFrame>()->colorSelected(Qt::blue, nullptr);
    EXPECT_SOON(dock->findChildren<QColorFrame*>().size(), 0);
    EXPECT_FALSE(QApplication::activeModalWidget());
}

TEST_F(PropertyPanelTest, TheLightPanelKeepsFrameSlidersAndFieldsInStep)
{
    LightSource* const light = add(new LightSource);
    float* const color = light->getDiffuseColor();
    color[1] = color[3] = 0.5f;
    open(light);
    // 0.5 * 255 is 127.5, shown as 127. Opening the panel must not write 127 / 255 back, so the
    // element keeps exactly 0.5.
    EXPECT_EQ(control<QSpinBox>(1)->value(), 127);
    EXPECT_EQ(color[1], 0.5f);

    type(control<QSpinBox>(0), "30");
    // 300 is above the range and ends up as 255.
    type(control<QSpinBox>(2), "300");
    type(control<QSpinBox>(3), "45");
    EXPECT_SOON(control<QColorFrame>()->getColor(), QColor(30, 127, 255));
    EXPECT_EQ(*light->getSpreadAngle(), 45);

    pick(0, QColor(0, 51, 255));
    // 51 / 255 is 0.2. The fourth number is not part of the choice and stays at 0.5.
    EXPECT_THAT(std::vector(color, color + 4), ElementsAre(0, 0.2f, 1, 0.5f));
    EXPECT_EQ(control<QSpinBox>(1)->value(), 51);
}

TEST_F(PropertyPanelTest, TheLinesPanelEditsAndFollowsColourAndWidth)
{
    LinesSceneElement* const lines = add(new LinesSceneElement);
    lines->setWidth(2.7);
    open(lines);
    EXPECT_EQ(control<QSlider>()->value(), 2);
    // The slider shows 2 for a width of 2.7, and merely opening the panel must not round the
    // width.
    EXPECT_EQ(lines->getWidth(), 2.7);
    type(control<QSpinBox>(), "5");
    EXPECT_EQ(control<QSlider>()->value(), 5);
    EXPECT_EQ(lines->getWidth(), 5);

    pick(0, Qt::red);
    EXPECT_EQ(lines->getColor(), Qt::red);
    run("setlinecolor(Lines,0,1,0)");
    EXPECT_SOON(control<QColorFrame>()->getColor().name(), "#00ff00");
}

/// What touches a dead element shows under the address sanitizer.
TEST_F(PropertyPanelTest, APanelLeavesItsDeadElementAlone)
{
    for (SceneElement* const element : std::initializer_list<SceneElement*>{
             new SceneVCGModel(makeTriangle(), "A"), new ClippingPlane, new LightSource, new LinesSceneElement}) {
        open(element);
        // Leaves an update on its way to the panel when the element dies.
        element->triggerPropertyChange();
        // Only workers are served, so that the panel is still there afterwards.
        auto deleted = std::async(std::launch::async, [element] { delete element; });
        // Polls without blocking, so that this thread can serve workers while the other one runs
        // the destructor.
        while (deleted.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            zeb::main::WorkerQueue::serve(1);

        // Works every slider and box while the element is gone but its panel is not yet.
        for (QSlider* const slider : dock->findChildren<QSlider*>())
            slider->setValue(7);
        for (QCheckBox* const box : dock->findChildren<QCheckBox*>())
            box->click();
        EXPECT_SOON(dock.isNull(), true);
    }
}

TEST_F(PropertyPanelTest, AParameterOffersTheElementsOfItsTypes)
{
    using namespace zeb::main;
    const auto offered = [](ParameterPanel& panel) {
        const auto* const box = qobject_cast<QComboBox*>(panel.getEditorWidget());
        QStringList names;
        for (int i = 0; i < box->count(); ++i)
            names << box->itemText(i);
        return names;
    };
    addModel("b");
    addModel("C");
    add(new ClippingPlane);
    Parameter<QString> parameter("element", "An element");
    SceneElementParameterPanelFactory all{QStringList()};
    SceneElementParameterPanelFactory models(QStringList{"SceneVCGModel", "clippingplane"});
    // Only the second factory has a notifier. That is why its panel follows the changes below,
    // while the other still offers b and C at the end.
    const SceneElementParameterPanelNotifier notifier(&models);
    const std::unique_ptr<ParameterPanel> allPanel(all.createPanel(&parameter));
    const std::unique_ptr<ParameterPanel> modelsPanel(models.createPanel(&parameter));
    // Capitals sort before small letters, so C precedes b. The plane is not offered, as
    // clippingplane in small letters does not match it.
    EXPECT_THAT(offered(*modelsPanel), ElementsAre("C", "b"));

    onOtherThread([&] {
        addModel("A");
        run("removesceneelement(C)");
        run("renamesceneelement(b,B)");
    });
    EXPECT_SOON(offered(*modelsPanel), ElementsAre("A", "B"));
    EXPECT_THAT(offered(*allPanel), testing::IsSupersetOf({"b", "C", "ClippingPlane", "Coordinatesystem"}));
}

} // namespace
} // namespace zeb::scene
