// The commands with their elements, dialog and panels, in a program with a window.

#include "kernel/gui/qcolorframe.h"
#include "mesh/tests/shapes.h"
#include "module_fittingtools/commands/fittoline.h"
#include "module_fittingtools/gui/fittolinegui.h"
#include "module_fittingtools/modulefittingtools.h"
#include "module_fittingtools/scenefittingline.h"
#include "module_fittingtools/scenefittingplane.h"
#include "module_scene/tests/models.h"
#include "module_scene/tests/panels.h"
#include "module_scene/view/scenepanel.h"

using namespace zeb::scene;
using namespace zeb::scene::fixtures;
using namespace zeb::scene::fittingtools;
using namespace testing;
using zeb::gui::QColorFrame;
using zeb::gui::fittingtools::FitToLineGUI;
using zeb::math::Vector4;

namespace {

// The pointer is not used again; what counts is that its initialiser runs before the tests do.
const auto* const g_Fitting = zeb::test::joinModules<zeb::fittingtools::ModuleFittingTools>();

// Two points and a normal, three numbers each. Together they describe the plane z = 0.25, which
// passes through the cube between z = -4 and z = 4.
const QString AcrossCube = "fittoline(M,[-4,0,0.25,4,0,0.25,0,0,1])";

// The enclosing element gives the written parts a single root, as load() expects. No archive is
// passed, so this suits only elements that do without one.
QString save(SceneElement& element)
{
    QString text;
    QXmlStreamWriter writer(&text);
    writer.writeStartElement("element");
    element.saveTo(&writer, nullptr, false);
    writer.writeEndElement();
    return text;
}

ElementHandle load(const QString& type, const QString& text)
{
    const ElementHandle element = SceneElementFactory::getInstance()->createElement(type);
    QXmlStreamReader reader(text);
    // Steps onto the root, so that the loop hands only the elements inside it to loadFrom().
    reader.readNextStartElement();
    std::atomic<bool> abort{false};
    while (!reader.atEnd())
        if (reader.readNext() == QXmlStreamReader::StartElement)
            element->loadFrom(&reader, nullptr, _GlobalScene().get(), abort);
    return element;
}

// Returns nothing because FAIL() may only be used in a void function.
void click(QWidget* parent, const QString& text)
{
    for (QAbstractButton* button : parent->findChildren<QAbstractButton*>())
        if (button->text().remove('&') == text)
            return button->click();
    FAIL() << "No button " << text.toStdString();
}

struct Fitting : PanelTest
{
    SceneVCGModel* addCube(const QString& name = "M") { return fixtures::addModel(zeb::mesh::shapes::cube(), name); }

    /// On the side z = 4 of a cube.
    SceneFittingPlane* addPlane(SceneVCGModel* cube)
    {
        // Selects the faces whose normal points straight along z, which are those of the upper
        // side.
        for (const CFaceO& face : cube->getMeshModel()->m_Mesh.face)
            if (face.N()[2] == 1)
                cube->addFaceSelection(&face);
        run("fittoplane(M)");
        return static_cast<SceneFittingPlane*>(cube->getChilds().back().get());
    }

    // Adds to the points already selected, so a test can build up three of them in several calls.
    void pick(SceneElement* model, const std::vector<vcg::Point3<double>>& points)
    {
        scene->setFocus(model);
        for (const auto& point : points)
            scene->addSelectedPoint(new SelectedPoint(model->getName(), point, scene.get()));
    }

    // Opens the entry as the user would, but without asking whether its action is enabled, so
    // refusals can be tested too.
    static void trigger(const QString& command)
    {
        auto* const entry = zeb::main::ModuleManager::getCommand(command)->getCommandGUIDescriptors().front();
        entry->getGUIOpenFunction()(entry->getQAction(), entry);
    }

    static FitToLineGUI* dialog()
    {
        // A dialog closed with deleteLater() exists until its event is handled; without this line
        // it would still be found.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        return zeb::main::Overseer::getMainWindow()->findChild<FitToLineGUI*>();
    }

    // Only what follows the tag is compared, so colour, length and reference do not matter.
    QString pointsOf(const QString& line) const { return save(*find(line)).section("<linesegments>", 1); }

    /// The pixels of a colour in a view of the scene.
    int countPixels(const QColor& color) const
    {
        // A new panel for each count, so nothing from an earlier drawing remains in the image.
        zeb::gui::ScenePanel panel(scene, nullptr);
        panel.resize(300, 300);
        const QImage image = panel.grabFramebuffer();
        int count = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                count += image.pixelColor(x, y).rgb() == color.rgb();
        return count;
    }
};

} // namespace

TEST_F(Fitting, RefusalsChangeNothing)
{
    auto* const cube = addCube();
    add(new PlainElement("P"));
    add(new SceneVCGModel(nullptr, "Empty"));
    // Drops what the preparations printed, so that the checks below see only the output of the
    // commands.
    takeConsole();
    const std::pair<const char*, const char*> cases[] = {
        {"fittoplane", "Parameter failure"},
        {"fittoplane(X)", "Scene element selected does not exist"},
        {"fittoplane(P)", "Scene element is not a model"},
        {"fittoplane(Empty)", "no faces selected"},
        {"fittoline(M,x)", "Parameter failure"},
        {"fittoline(M,45)", "You have to select two points"},
        {"fittoline(M,[-4,0,0.25,4,0,0.25,1,0,0])", "normal not allowed"},
        {"fittoline(M,[1,2,3,4,5,6,7,8])",
         "Parameter failure - the vector has to be [first point,second point,normal] like [x,y,z,x,y,z,x,y,z]"},
        {"exportplanes(M,unwritten.txt)", "There are no planes to export"}};
    for (const auto& [command, message] : cases) {
        run(command);
        EXPECT_THAT(takeConsole(), Contains(message)) << command;
    }
    // Unlike the cases above, these two are expected as warnings and not on the console.
    run("exportplanes(X,unwritten.txt)");
    run("exportplanes(P,unwritten.txt)");
    EXPECT_THAT(takeWarnings(), ElementsAre("No scenelement selected", "Selected sceneelement isn't a model"));

    // The plane z = 9 passes above the cube, which ends at z = 4.
    run("fittoline(M,[0,0,9,1,0,9,0,0,1])");
    EXPECT_THAT(takeConsole(), Contains("No line was found on 'M'"));
    run("fittoline(Empty,[0,0,0,1,0,0,0,0,1])");
    pick(cube, {{-4, 0, 1}, {4, 0, 1}});
    run("fittoline(Empty,0,0,1)");
    EXPECT_THAT(takeConsole(), Contains("The selected points are not on 'Empty'"));
    run("fittoline(X,0,0,1)");
    // The two points picked on the cube are expected to be gone, although no line came of them.
    EXPECT_THAT(scene->getSelectedPoints(), IsEmpty());
    EXPECT_THAT(scene->getSceneElementsOfType(SceneFittingLine::TypeName), IsEmpty());
    EXPECT_FALSE(scene->isStructureLocked());
}

TEST_F(Fitting, ACubeIsCutIntoTwoLinesThatComeBack)
{
    auto* const cube = addCube();
    run(AcrossCube);
    ASSERT_THAT(namesOf(cube->getChilds()), ElementsAre("left", "right"));
    // The right line has half the colour of the left one, in whole numbers: 255 / 2 gives 127 and
    // 153 / 2 gives 76.
    for (const auto& [name, color] : {std::pair("left", R"(r="255" g="153")"), {"right", R"(r="127" g="76")"}}) {
        const QString text = save(*find(name));
        // Each line runs around one half of the cube, from x = -4 to x = 4 at y = 0: 4 + 8 + 4 =
        // 16.
        EXPECT_THAT(text.toStdString(),
                    AllOf(HasSubstr(color + std::string(R"( b="0" length="16" width="2"/><reference elementName="M"/>)"
                                                        R"(<linesegments><point x="-4" y="0" z="0.25"/>)")),
                          HasSubstr(R"(<point x="4" y="0" z="0.25"/></linesegments>)")));
        // Thirty-three points bound 32 pieces, which average 0.5 over the length of 16.
        EXPECT_EQ(text.count("<point"), 33);
        EXPECT_EQ(save(*load(SceneFittingLine::TypeName, text)), text);
    }
    // Both have the same ends, so only the points between can tell the two sides apart.
    EXPECT_NE(pointsOf("left"), pointsOf("right"));
}

TEST_F(Fitting, EntriesFollowTheFocusAndThePoints)
{
    auto* const cube = addCube();
    auto* const other = addCube("N");
    const auto enabled = [] {
        return std::tuple(actionOf("fittoplane")->isEnabled(), actionOf("exportplanes")->isEnabled(),
                          actionOf("fittoline")->isEnabled());
    };
    EXPECT_THAT(enabled(), FieldsAre(false, false, false));
    trigger("fittoline");
    // Two equal points still enable the entry, which goes by their number; only triggering it
    // brings the warning.
    pick(cube, {{4, 1, 1}, {4, 1, 1}});
    EXPECT_THAT(enabled(), FieldsAre(true, true, true));
    trigger("fittoline");
    // The points lie on the first cube, so they do not serve the one now in focus.
    scene->setFocus(other);
    EXPECT_THAT(enabled(), FieldsAre(true, true, false));
    // A third point disables the entry again.
    pick(cube, {{-4, -1, -1}});
    EXPECT_THAT(enabled(), FieldsAre(true, true, false));
    trigger("fittoline");
    // Leaves (4, 1, 1) and (-4, -1, -1). They are opposite vectors, so their cross product is
    // zero.
    scene->removeSelectedPoint(0u);
    trigger("fittoline");
    EXPECT_THAT(takeWarnings(),
                ElementsAre("Focused element is not a model", "The two selected points are equal",
                            "Please select only two points", "The cross product of both points is zero"));
    // The refusals must leave the selection alone: three points less the one removed above.
    EXPECT_EQ(scene->getSelectedPoints().size(), 2u);
}

TEST_F(Fitting, TheDialogGivesTheLinesOfItsAngleWhateverTheName)
{
    // Comma, bracket and quote are signs of the command syntax, so the name would break a command
    // that was pieced together carelessly.
    auto* const cube = addCube("a,b)\"c");
    pick(cube, {{-4, 1, 0.25}, {4, 1, 0.25}});
    trigger("fittoline");
    ASSERT_TRUE(dialog());
    auto* const slider = dialog()->findChild<QSlider*>();
    auto* const degree = dialog()->findChild<QDoubleSpinBox*>();
    // The slider counts hundredths of a degree. In doubles 0.29 * 100 is slightly less than 29, so
    // 28 is expected.
    degree->setValue(0.29);
    EXPECT_EQ(slider->value(), 28);
    slider->setValue(56);
    // The same rounding would turn 0.57 back into 56. The slider has to stay at 57, or single
    // steps would get stuck here.
    slider->triggerAction(QSlider::SliderSingleStepAdd);
    EXPECT_THAT(std::pair(slider->value(), degree->value()), Pair(57, 0.57));
    // Stands for 30 degrees, the angle that the command below is given for the second cube.
    slider->setValue(3000);
    click(dialog(), "OK");
    EXPECT_FALSE(dialog());
    // The lines may arrive after the dialog has closed, so this waits for them.
    EXPECT_SOON(namesOf(cube->getChilds()), ElementsAre("left", "right"));

    cube->addFaceSelection({0u, 1u});
    trigger("fittoplane");
    EXPECT_SOON(namesOf(cube->getChilds()), ElementsAre("left", "right", "SceneFittingPlane"));

    auto* const other = addCube();
    pick(other, {{-4, 1, 0.25}, {4, 1, 0.25}});
    run("fittoline(M,30)");
    ASSERT_EQ(other->getChilds().size(), 2u);
    // Rounding gives other points twice.
    const auto distinct = [this](const QString& line) { return pointsOf(line).split('<'); };
    // Line by line, the dialog and the typed command must give the same points. The names of the
    // second pair are taken from the model, since "left" and "right" are already in use.
    for (auto [first, second] : {std::pair(distinct("left"), distinct(other->getChilds().front()->getName())),
                                 {distinct("right"), distinct(other->getChilds().back()->getName())}}) {
        first.removeDuplicates();
        second.removeDuplicates();
        EXPECT_EQ(first, second);
    }
}

TEST_F(Fitting, EveryEndOfTheDialogRemovesThePreviewAndFreesTheLock)
{
    auto* const cube = addCube();
    // Removing the model has to be the last case, because the other two still need the cube.
    const std::function<void()> ends[] = {[] { click(dialog(), "Abort"); }, [] { dialog()->parentWidget()->close(); },
                                          [] { run("removesceneelement(M)"); }};
    for (const auto& end : ends) {
        pick(cube, {{-4, 1, 0}, {4, 1, 0}});
        trigger("fittoline");
        EXPECT_TRUE(scene->isStructureLocked());
        // Pure yellow is the colour in which the preview draws its grid.
        EXPECT_GT(countPixels(QColor(255, 255, 0)), 100);
        // A second attempt must be refused while the first dialog is open.
        trigger("fittoline");
        EXPECT_THAT(takeWarnings(), ElementsAre("FitToLine for element 'M' is currently enabled"));
        end();
        EXPECT_SOON(dialog(), nullptr);
        EXPECT_FALSE(scene->isStructureLocked());
        EXPECT_FALSE(find("FitToLinePlane"));
        EXPECT_THAT(scene->getSceneElementsOfType(SceneFittingLine::TypeName), IsEmpty());
    }
}

TEST_F(Fitting, TheDialogEndsWithItsCommandAsAtTheEndOfTheProgram)
{
    {
        // Lives only in this block, so its destructor runs while the dialog is still open.
        zeb::commands::fittingtools::FitToLine command;
        pick(addCube(), {{-4, 1, 0}, {4, 1, 0}});
        command.getCommandGUIDescriptors().front()->getGUIOpenFunction()(nullptr, nullptr);
        ASSERT_TRUE(dialog());
    }
    EXPECT_FALSE(dialog());
    EXPECT_FALSE(scene->isStructureLocked());
    EXPECT_FALSE(find("FitToLinePlane"));
}

TEST_F(Fitting, PanelsEditAndFollowAndLetTheModelGo)
{
    auto* const cube = addCube();
    auto* const plane = addPlane(cube);
    QWidget* const planePanel = plane->getCustomGUI();
    EXPECT_EQ(planePanel->windowTitle(), "SceneFittingPlane [Fitting Plane]");
    // Each click flips a default: the grid gets hidden, the normal inverted and the alignment set
    // to the right.
    for (const char* text : {"Show plane", "Inverted", "Right aligned"})
        click(planePanel, text);
    // The last colour frame is that of the area, as the saved areaColor below confirms.
    emit planePanel->findChildren<QColorFrame*>().back()->colorSelected(QColor(1, 2, 3), nullptr);
    // An invalid colour must change nothing, so planeColor is still 0, 177, 0 in the text.
    plane->setPlaneColor(QColor());
    EXPECT_EQ(plane->getPlaneNormal(), Vector4(0, 0, -1, 0));
    const QString text = save(*plane);
    EXPECT_THAT(text.toStdString(), HasSubstr(R"(<areaColor r="1" g="2" b="3"/><planeColor r="0" g="177" b="0"/>)"
                                              R"(<visibleParts plane="0" area="1"/><inverted bool="1"/>)"
                                              R"(<rightaligned bool="1"/><planeBase )"));
    EXPECT_EQ(save(*load(SceneFittingPlane::TypeName, text)), text);
    // The setter runs outside the GUI thread, so the panel can only follow a little later. The
    // first radio button is the left one.
    onOtherThread([&] { plane->setRightAligned(false); });
    EXPECT_SOON(planePanel->findChild<QRadioButton*>()->isChecked(), true);

    run(AcrossCube);
    auto* const line = static_cast<SceneFittingLine*>(find("left").get());
    line->setLineWidth(2.5);
    const QPointer<QWidget> linePanel = line->getCustomGUI();
    // The slider knows whole numbers only and shows 2 for 2.5. Showing it must not write the 2
    // back, which the next check makes sure of.
    EXPECT_EQ(linePanel->findChild<QSlider*>()->value(), 2);
    EXPECT_EQ(line->getLineWidth(), 2.5);
    linePanel->findChild<QSlider*>()->setValue(7);
    EXPECT_EQ(line->getLineWidth(), 7);
    // With 25.4 mm to a unit, the length of 16 units is 406.4 mm, or 16 inch.
    scene->setMeasuring(25.4);
    run("measuresystem(0)");
    EXPECT_SOON(linePanel->findChild<QLabel*>()->text(), "Length: 16 inch");

    const auto weak = cube->getWeakHandle();
    onOtherThread([&] { scene->removeElement(cube); });
    // The open panels must not keep the model alive. It is gone at once, while the panel itself
    // may take until the GUI thread gets to it.
    EXPECT_FALSE(weak.lock());
    EXPECT_SOON(linePanel.isNull(), true);
}

TEST_F(Fitting, DamagedPlanesAreDrawnAndSavedAgain)
{
    const QColor area(177, 177, 0), grid(0, 177, 0);
    auto* const cube = addCube();
    const ElementHandle fitted = addPlane(cube);
    EXPECT_GT(countPixels(grid), 1000);
    const QString text = save(*fitted);
    scene->removeElement(fitted.get());

    // An infinite and an enormous extent: the grid must cope with both, while the area is still
    // drawn and the value is saved as it was read.
    for (const char* extent : {R"(xmax="inf")", R"(xmax="1e+30")"}) {
        const QString damaged = QString(text).replace(R"(xmax="4")", extent);
        const ElementHandle plane = load(SceneFittingPlane::TypeName, damaged);
        add(plane.get());
        EXPECT_GT(countPixels(area), 1000);
        // Also proves that the replacement took place, since the undamaged text holds neither
        // value.
        EXPECT_THAT(save(*plane).toStdString(), HasSubstr(extent));
        // Otherwise the next round would count the pixels of this plane as well.
        scene->removeElement(plane.get());
    }

    const QString unbound = QString(text).replace(R"(elementName="M")", R"(elementName="Late")");
    load(SceneFittingPlane::TypeName, unbound); // dies before its model comes
    const auto* const plane = add(static_cast<SceneFittingPlane*>(load(SceneFittingPlane::TypeName, unbound).get()));
    // Without its model the plane draws nothing, yet it must keep the missing name for the next
    // saving.
    EXPECT_EQ(countPixels(area), 0);
    EXPECT_EQ(save(*find(plane->getName())), unbound);
    EXPECT_EQ(plane->getPlaneNormal(), Vector4(0, 0, 0, 1));
    // The arrival of the model binds the plane, whose normal then comes from the loaded
    // orientation.
    addCube("Late");
    EXPECT_EQ(plane->getPlaneNormal(), Vector4(0, 0, 1, 0));
}
