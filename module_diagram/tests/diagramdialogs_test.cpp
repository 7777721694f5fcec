/*
 * Drives the settings dialog, the diagram widget, the report viewer and editor and the wizard
 * through real widgets, and judges the results by definitions, painted pictures and console text.
 * The fixture holds two plates with steps numbered 0 to 3 and one settings dialog. The tests set
 * that dialog up through small accessors and then take the finished diagram out of it. Those that
 * start from a console command drop this dialog first and answer the one the command opens.
 * Updates that follow the scene arrive through the event loop, so they are awaited and not read at
 * once.
 */
#include "module_diagram/commands/showdiagram.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/diagrams/decorators/xyaxis.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/gui/diagramsettingsdialog.h"
#include "module_diagram/gui/diagramwidget.h"
#include "module_diagram/gui/editor/editablesceneview.h"
#include "module_diagram/gui/editor/reporteditor.h"
#include "module_diagram/gui/reportwizard.h"
#include "module_diagram/gui/viewer/reportviewer.h"
#include "module_diagram/gui/viewer/sceneview.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_diagram/report/elements/elementdiagram.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementsvgdiagram.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_diagram/tests/hostedmodule.h"
#include "module_diagram/tests/pictures.h"
#include "module_scene/view/viewer.h"
#include "tests/support/userinput.h"

#include <QtWidgets>

using namespace testing;
using namespace zeb::diagram;
using namespace zeb::diagram::fixtures;
using namespace zeb::gui::diagram;
using diagrams::Diagram;
using zeb::test::findAll;

namespace {

// Runs during static initialization, so the command is known before the first test starts. The
// result is kept for the test that opens the samples.
const bool g_Registered = ModuleDiagram::ModuleDiagramFactory::getInstance()->registerPrimaryCommand(
    &zeb::commands::diagram::ShowDiagram::create);

// An empty name matches a child of any name, so the first widget of the type is returned. The
// search covers children at any depth and throws when nothing fits, which lets callers use the
// reference unchecked.
template <class Widget>
Widget& find(const QWidget& in, const QString& name = {})
{
    Widget* const widget = in.findChild<Widget*>(name);
    return widget ? *widget : throw std::runtime_error("no widget " + name.toStdString());
}

// The text has to match exactly, and the first match ends the search. FAIL() returns from this
// function alone, so the calling test carries on after a missing action.
void trigger(const QWidget& in, const QString& text)
{
    for (QAction* const action : in.findChildren<QAction*>())
        if (action->text() == text)
            return action->trigger();
    FAIL() << "no action " << text.toStdString();
}

// The part [^>]* cannot leave the tag, so the value belongs to the same element as the name.
// Several matches are joined with '|', so a parameter that occurs twice does not compare equal to
// a single value. The name goes into the pattern unescaped.
QString parameterOf(const Diagram& diagram, const QString& name)
{
    return findAll(definitionOf(diagram), "name=\"" + name + "\"[^>]*value=\"([^\"]*)").join('|');
}

// Finds a field by what it holds at the moment. Once the text has been changed, the next lookup
// has to use the new text.
QLineEdit& fieldWith(const QWidget& window, const QString& text)
{
    for (QLineEdit* field : window.findChildren<QLineEdit*>())
        if (field->text() == text)
            return *field;
    throw std::runtime_error("no field with " + text.toStdString());
}

/// Two plates with four steps, the first of them without contact.
class DiagramWindows : public ContactTest
{
protected:
    void SetUp() override
    {
        ContactTest::SetUp();
        addPlates();
        // Each list holds the faces of one step and is used for both plates. The four lists become
        // steps 0 to 3, and step 0 stays empty.
        for (const std::vector<int>& faces : {std::vector<int>{}, {0, 1, 50}, {0, 1, 2, 3, 50}, {0, 1, 2}})
            addSteps(faces);
        run("addreferenceplane(A,0,0,0,1,0,1)");
        m_Dialog = std::make_unique<DiagramSettingsDialog>();
        m_Dialog->show();
        // Discards the output of the setup, so that a later takeConsole() returns what the test
        // itself caused.
        takeConsole();
    }
    void TearDown() override
    {
        // The dialog goes before the base class takes down the scene whose models it offers.
        m_Dialog.reset();
        ContactTest::TearDown();
    }

    // Both plates receive their step before the handler is synchronized, so they have the same
    // number of steps when it looks at them.
    void addSteps(const std::vector<int>& faces)
    {
        addStep(groupsOf(m_A), faces);
        addStep(groupsOf(m_B), faces);
        m_Handler->syncTimeT();
    }
    // The measure comes first because it decides which kinds are offered. Without a kind, the one
    // the dialog picks for the measure stays. A text that is not in a read-only box changes
    // nothing, so a misspelt name shows up only in later checks.
    void choose(const QString& measure, const QString& kind = {})
    {
        find<QComboBox>(*m_Dialog, "diagramSelection").setCurrentText(measure);
        if (!kind.isEmpty())
            find<QComboBox>(*m_Dialog, "diagramType").setCurrentText(kind);
    }
    // The row must exist, because item() returns null for one out of range and the result is
    // dereferenced.
    QListWidgetItem& source(int row) const { return *find<QListWidget>(*m_Dialog, "listWidget").item(row); }
    QSlider& slider(const QString& name) const { return find<QSlider>(*m_Dialog, "slider" + name); }
    QPushButton& ok() const { return *find<QDialogButtonBox>(*m_Dialog).button(QDialogButtonBox::Ok); }
    // An accepted or rejected dialog is hidden, so it is shown again before the click. A disabled
    // Ok button ignores click(), so callers first bring the dialog into a valid state. The caller
    // owns the diagram that is returned.
    std::unique_ptr<Diagram> accept()
    {
        m_Dialog->show();
        ok().click();
        return m_Dialog->takeDiagram();
    }

    std::unique_ptr<DiagramSettingsDialog> m_Dialog;
};

} // namespace

TEST_F(DiagramWindows, EveryKindComesBackFromItsDefinitionAndFromASecondDialog)
{
    for (const diagrams::DiagramKind& kind : diagrams::getDiagramKinds()) {
        SCOPED_TRACE(qPrintable(kind.text));
        m_Dialog = std::make_unique<DiagramSettingsDialog>();
        const auto& measures = getMeasureChoices();
        // Skips the first choice and takes the first of the others whose bit is set in the mask of
        // the kind. The result is dereferenced without a check for the end, so a new kind needs at
        // least one such measure.
        choose(
            std::find_if(measures.begin() + 1, measures.end(), [&](auto& m) { return kind.measures & m.option; })->text,
            kind.text);
        // From and Set get different values, so that the check of the range below can tell which
        // of the two sliders a kind obeys.
        slider("From").setValue(1);
        slider("To").setValue(2);
        slider("Set").setValue(2);
        find<QDoubleSpinBox>(*m_Dialog, "scalling").setValue(kind.scaling ? 0.5 : 1);
        // The click clears a box that starts checked, which is why the expected options below lack
        // the headline.
        find<QCheckBox>(*m_Dialog, "showHeadLine").click();
        const auto diagram = accept();
        ASSERT_TRUE(diagram);
        EXPECT_EQ(*diagram->getType(), *kind.type);
        // The flag is removed by subtraction, which is right only while the decorations of the
        // kind contain it.
        EXPECT_EQ(DiagramHandler::getInstance()->getOptions(diagram.get()),
                  kind.decorations - DiagramHandler::HeadLine);
        // The end of a range is exclusive. From 1 and To 2 give the range 1 to 3, and a single
        // step 2 gives 2 to 3, so the end is 3 in both cases.
        EXPECT_EQ(diagram->getRangeFrom(), diagram->isSingleStep() ? 2u : 1u);
        EXPECT_EQ(diagram->getRangeTo(), 3u);

        // The definition alone has to be enough to paint the same picture again.
        const auto loaded = DiagramHandler::getInstance()->loadFromString(definitionOf(*diagram));
        ASSERT_TRUE(loaded);
        EXPECT_TRUE(pictureOf(*loaded) == pictureOf(*diagram));

        // A fresh dialog has no state left from the first one, so all that the second definition
        // contains must have come from the diagram.
        m_Dialog = std::make_unique<DiagramSettingsDialog>();
        m_Dialog->setDiagram(diagram.get());
        EXPECT_EQ(definitionOf(*accept()), definitionOf(*diagram));
    }
    EXPECT_EQ(takeConsole(), "");
}

TEST_F(DiagramWindows, ADiagramOfOneStepBeginsWithTheOneThatTheSceneShows)
{
    // The event carries the address of this variable, so a new value takes effect with the next
    // fire() and not with the assignment.
    unsigned long step = 2;
    zeb::main::fire(zeb::events::COLLISION_TIMET_CHANGED, &step);
    m_Dialog = std::make_unique<DiagramSettingsDialog>();
    choose("Area", "Circlediagram");
    EXPECT_EQ(accept()->getRangeFrom(), 2u);

    // A line diagram has a range and no chosen step. When it is turned into a circle diagram, the
    // step therefore comes from the scene, which shows 1 by then.
    choose("Area", "Linediagram");
    const auto line = accept();
    step = 1;
    zeb::main::fire(zeb::events::COLLISION_TIMET_CHANGED, &step);
    m_Dialog->setDiagram(line.get());
    choose("Area", "Circlediagram");
    const auto circle = accept();
    EXPECT_EQ(circle->getRangeFrom(), 1u);
    // The circle diagram already has step 1, and that must win over step 0, which the scene shows
    // now.
    step = 0;
    zeb::main::fire(zeb::events::COLLISION_TIMET_CHANGED, &step);
    m_Dialog->setDiagram(circle.get());
    EXPECT_EQ(accept()->getRangeFrom(), 1u) << "the one that was chosen";
}

TEST_F(DiagramWindows, KindsAndSourcesFollowTheMeasure)
{
    choose("Faces", "Bardiagram");
    EXPECT_EQ(parameterOf(*accept(), "Y-axis unit"), "triangles");
    // Makes A the source that was checked last, with B still checked. The hierarchy takes a single
    // source and is expected to keep A.
    source(0).setCheckState(Qt::Unchecked);
    source(0).setCheckState(Qt::Checked);
    choose("Hierarchy");
    EXPECT_EQ(m_Dialog->getDiagramTypeText(), "Hierarchydiagram");
    EXPECT_THAT(findAll(definitionOf(*accept()), "modelname=\"(\\w+)"), ElementsAre("A"));
    // Checking one source of a hierarchy unchecks the other.
    source(1).setCheckState(Qt::Checked);
    EXPECT_EQ(source(0).checkState(), Qt::Unchecked);

    choose("Area");
    EXPECT_EQ(m_Dialog->getDiagramTypeText(), "Linediagram");
    auto& colors = find<QTableWidget>(*m_Dialog);
    // Only B is still checked after the hierarchy, so the line diagram has one color row.
    ASSERT_EQ(colors.rowCount(), 1);
    // The double click opens a color dialog, which the helper answers with the given color.
    zeb::test::answerColor(QColor("#123456"), [&] { emit colors.itemDoubleClicked(colors.item(0, 1)); });
    const auto line = accept();
    EXPECT_EQ(parameterOf(*line, "Y-axis unit"), "qmm");
    EXPECT_EQ(line->getValues(1).at(0).color, QColor("#123456"));
    EXPECT_EQ(line->getValues(1).at(0).text, "B");
    // The unit follows the current measure system and not the one the diagram was made with, so
    // the same diagram changes from qmm to sq in.
    run("measuresystem(0)");
    m_Dialog->setDiagram(line.get());
    EXPECT_EQ(parameterOf(*accept(), "Y-axis unit"), "sq in");
    // Goes back to the metric units, so that the change does not reach what runs afterwards.
    run("measuresystem(1)");

    // B was the last checked source. Without any source there is nothing to accept.
    source(1).setCheckState(Qt::Unchecked);
    EXPECT_FALSE(ok().isEnabled());
    EXPECT_FALSE(find<QTabWidget>(*m_Dialog).isTabEnabled(1));
}

TEST_F(DiagramWindows, AnotherRunOffersTheModelsOfThatMoment)
{
    // This diagram is made while the scene has just A and B. The plate added and the name changed
    // below are news to it.
    const auto diagram = accept();
    addPlate("C");
    m_B->setName("Base");
    m_Dialog->setDiagram(diagram.get());
    // The renamed model is still a source of the diagram, while C is offered without being
    // checked.
    EXPECT_EQ(source(1).text(), "Base");
    const QString pattern = "modelname=\"(\\w+)";
    EXPECT_THAT(findAll(definitionOf(*accept()), pattern), ElementsAre("A", "Base"));
    source(2).setCheckState(Qt::Checked);
    EXPECT_THAT(findAll(definitionOf(*accept()), pattern), ElementsAre("A", "Base", "C"));

    choose("Hierarchy");
    // Replaces the source that the hierarchy had kept, so that the diagram belongs to A and C has
    // to come back unchecked.
    source(0).setCheckState(Qt::Checked);
    const auto ofTheFirst = accept();
    m_Dialog->setDiagram(ofTheFirst.get());
    EXPECT_EQ(source(0).checkState(), Qt::Checked);
    EXPECT_EQ(source(2).checkState(), Qt::Unchecked);
    EXPECT_TRUE(ok().isEnabled());
}

TEST_F(DiagramWindows, AReversedRangeIsNotTakenAndAnOpenOneGrows)
{
    // The sliders do not limit each other, so From 3 and To 1 can both be set. The dialog marks
    // the conflict in red and blocks Ok.
    slider("To").setValue(1);
    slider("From").setValue(3);
    EXPECT_THAT(slider("From").styleSheet().toStdString(), HasSubstr("255,0,0"));
    EXPECT_FALSE(ok().isEnabled());
    // A circle diagram ignores the range. The sliders keep their values meanwhile, so the conflict
    // is back with the line diagram.
    choose("Area", "Circlediagram");
    EXPECT_TRUE(ok().isEnabled()) << "has a step of its own";
    choose("Area", "Linediagram");
    EXPECT_FALSE(ok().isEnabled());

    // Step 3 is the last one, and a range that reaches it counts as open. After one more step its
    // exclusive end is 5 without any slider being moved.
    slider("To").setValue(3);
    EXPECT_EQ(slider("From").styleSheet(), "");
    addSteps({7});
    const auto diagram = accept();
    EXPECT_EQ(diagram->getRangeTo(), 5u);
    EXPECT_TRUE(diagram->isRangeToEnd());

    // As during a path: the diagram has not caught up yet, and another step comes while the dialog is open.
    addSteps({8});
    m_Dialog->setDiagram(diagram.get());
    m_Dialog->show();
    addSteps({9});
    // Four steps from the setup and three added here make 7, including the one that came while the
    // dialog was open.
    EXPECT_EQ(accept()->getRangeTo(), 7u);
}

TEST_F(DiagramWindows, CancelLeavesTheCallersDiagramAsItWas)
{
    choose("Perimeter", "Areadiagram");
    const auto diagram = accept();
    // Both are recorded before the dialog gets the diagram, as the state to compare with at the
    // end.
    const QString definition = definitionOf(*diagram);
    const QImage picture = pictureOf(*diagram);

    m_Dialog->setDiagram(diagram.get());
    m_Dialog->show();
    // This is no color, so Ok reports it on the console and leaves the dialog open.
    fieldWith(*m_Dialog, "#ff0000").setText("reddish");
    ok().click();
    EXPECT_TRUE(m_Dialog->isVisible());
    EXPECT_THAT(takeConsole(), HasSubstr("parameters could not be applied"));
    choose("Faces", "Bardiagram");
    slider("From").setValue(2);
    m_Dialog->reject();
    EXPECT_EQ(m_Dialog->getDiagram(), diagram.get());
    // The dialog is destroyed before the comparison, so that effects of its destruction on the
    // diagram would show as well.
    m_Dialog.reset();

    // No step was added in between, so catching up with the data must not change anything either.
    diagram->followData();
    EXPECT_EQ(definitionOf(*diagram), definition);
    EXPECT_TRUE(pictureOf(*diagram) == picture);
}

TEST_F(DiagramWindows, AWidgetFollowsTheStepsIsChangedByItsMenuAndGoesWithAModel)
{
    choose("Area", "Bardiagram");
    // The widget has no parent and is expected to delete itself when a model goes. The QPointer
    // turns null then, which the last check waits for.
    const QPointer<DiagramWidget> widget = new DiagramWidget(accept());
    widget->show();
    addSteps({7});
    EXPECT_TRUE(waitFor([&] { return widget->getDiagram()->getRangeTo() == 5; }));

    // The menu and the dialog are found as children of the widget. Calling trigger() on an action
    // does not close its menu as a real click would, so the menu is closed by hand. The dialog
    // does not block, so it can be looked up afterwards.
    const auto openSettings = [&] {
        QTest::mouseClick(widget, Qt::RightButton);
        find<QMenu>(*widget).actions().at(0)->trigger();
        find<QMenu>(*widget).close();
    };
    openSettings();
    find<DiagramSettingsDialog>(*widget).accept();
    EXPECT_TRUE(diagrams::findDiagramKind(widget->getDiagram()->getType())->hasColorPerModel);

    // The settings are left open on purpose: the removal of a model has to take the widget away
    // together with its open dialog.
    openSettings();
    run("removesceneelement(B)");
    EXPECT_TRUE(waitFor([&] { return !widget; }));
}

TEST_F(DiagramWindows, AWindowFollowsItsDiagramAlsoAfterAChangeAndClosesWithAModel)
{
    m_Dialog.reset();
    // The first function runs the command, and the second accepts the dialog that the command
    // opens.
    zeb::test::answer<DiagramSettingsDialog>([] { run("creatediagram"); }, [](auto& dialog) { dialog.accept(); });
    const QPointer viewer = &find<report::gui::ReportViewer>(*zeb::main::Overseer::getMainWindow());
    // The static cast relies on the command having put a diagram first on the page. The page size
    // is compared on each call, so it has to follow the diagram while steps are added.
    const auto shownSteps = [&] {
        const auto page = viewer->getForm()->getPages().front();
        const Diagram* const diagram = static_cast<report::ElementDiagram&>(**page->getElements().begin()).getDiagram();
        EXPECT_EQ(page->getPageSize(), QSizeF(diagram->getSize()));
        return diagram->getRangeTo();
    };
    // Returns while the dialog is still open. The modal widget is dereferenced unchecked, so the
    // action must have opened one.
    const auto change = [&]() -> QWidget& {
        trigger(*viewer, "Change");
        return *QApplication::activeModalWidget();
    };
    addSteps({7});
    EXPECT_TRUE(waitFor([&] { return shownSteps() == 5; }));

    auto& dialog = dynamic_cast<QDialog&>(change());
    find<QComboBox>(dialog, "diagramType").setCurrentText("Bardiagram");
    dialog.accept();
    EXPECT_EQ(viewer->parentWidget()->windowTitle(), "Bardiagram");
    // The sixth step shows that the window also follows the diagram that came out of the dialog.
    addSteps({8});
    EXPECT_TRUE(waitFor([&] { return shownSteps() == 6; }));

    // The dialog stays open during the removal, and both it and the viewer have to disappear.
    change();
    run("removesceneelement(B)");
    EXPECT_TRUE(waitFor([&] { return !viewer; }));
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    run("creatediagram");
    EXPECT_THAT(takeConsole(), HasSubstr("A diagram needs at least two models"));
}

TEST_F(DiagramWindows, AnExportOutlivesTheWindowAndItsData)
{
    m_Dialog.reset();
    zeb::test::answer<DiagramSettingsDialog>([] { run("creatediagram"); }, [](auto& dialog) { dialog.accept(); });
    const QPointer viewer = &find<report::gui::ReportViewer>(*zeb::main::Overseer::getMainWindow());
    // Holds the form beyond the life of the viewer. It sits on the heap so that another thread can
    // release it at a chosen moment.
    auto exported = std::make_unique<zeb::util::ZPointer<report::Form>>(viewer->getForm());
    auto& element = static_cast<report::ElementDiagram&>(*(*exported)->getPages().front()->getElements()[0]);
    // Atomic because the signal may come from a thread other than the one that reads the value.
    std::atomic<const QThread*> thread = nullptr;
    // The connection has no context object, so the lambda runs directly in the thread that
    // destroys the model and records that one.
    QObject::connect(element.getDiagram()->getModel().get(), &QObject::destroyed,
                     [&] { thread = QThread::currentThread(); });
    const auto paint = [&] {
        QImage image = (*exported)->createImage(25, 0, 0);
        EXPECT_TRUE((*exported)->save(&image, 0, 0));
        return image;
    };
    QImage before;
    // Runs while the dialog for the image is open. The picture is taken first, then the data and
    // the viewer go, and the export has to get by with what it holds.
    const auto loseData = [&](QDialog& dialog) {
        before = paint();
        run("removesceneelement(B)");
        EXPECT_TRUE(waitFor([&] { return !viewer; }));
        dialog.reject();
    };
    zeb::test::answer<QDialog>([&] { trigger(*viewer, "Save Image"); }, loseData);
    EXPECT_EQ(paint(), before);
    // The model still lives at this point, because the export keeps it.
    EXPECT_EQ(thread, nullptr);
    // Drops the last reference in another thread. The deletion is expected in the main thread,
    // whose event loop has to run for it, hence the wait below.
    std::thread([&] { exported.reset(); }).join();
    EXPECT_TRUE(waitFor([&] { return thread != nullptr; }));
    EXPECT_EQ(thread, qApp->thread()) << "which follows the scene with the data models";
}

TEST_F(DiagramWindows, AWindowFromBeforeThePathShowsItWhole)
{
    m_Dialog.reset();
    // The window has to open on an empty path, so the steps of the setup are removed.
    run("deletetimesteps");
    zeb::main::Overseer::getMainWindow()->show();
    zeb::test::answer<DiagramSettingsDialog>([] { run("creatediagram"); }, [](auto& dialog) { dialog.accept(); });
    const auto& view = find<report::gui::SceneView>(*zeb::main::Overseer::getMainWindow());
    // A scale above 1 shows that the view has enlarged the scene to fit its window. Steps added
    // earlier would not test the later adjustment.
    EXPECT_TRUE(waitFor([&] { return view.transform().m11() > 1; }));
    // Maps the scene to pixels and checks that none of it lies outside the visible area.
    const auto isWhole = [&] {
        return view.viewport()->rect().contains(view.mapFromScene(view.sceneRect()).boundingRect());
    };
    for (const std::vector<int>& faces : {std::vector<int>{}, {0, 1, 50}}) {
        addSteps(faces);
        // The width is read after the step was added, so the wait relies on the scene growing
        // later, from the event loop. An immediate update would make it time out.
        const double width = view.sceneRect().width();
        EXPECT_TRUE(waitFor([&] { return view.sceneRect().width() > width; }));
        EXPECT_TRUE(isWhole());
    }
}

TEST_F(DiagramWindows, TheReportEditorPlacesADiagramAndAPictureOfTheScene)
{
    m_Dialog.reset();
    // The braces matter: with round ones this line would declare a function.
    report::gui::ReportEditor editor{QString()};
    editor.resize(900, 800);
    editor.show();
    auto& surface = find<report::gui::EditableSceneView>(editor);
    // Compares just the beginning, so a tool is found even if its text goes on after the word.
    const auto tool = [&](const QString& text) -> QAction& {
        for (QAction* action : editor.findChildren<QAction*>())
            if (action->text().startsWith(text))
                return *action;
        throw std::runtime_error("no tool " + text.toStdString());
    };
    // The position is given in scene units and rounded to a pixel. A graphics view takes mouse
    // input through its viewport, so the click goes there. The new element is the last one in the
    // list.
    const auto place = [&](int y) -> report::Element& {
        const QPoint position = surface.mapFromScene(30, y);
        QTest::mouseClick(surface.viewport(), Qt::LeftButton, {}, position);
        const report::ElementList& elements = editor.getForm()->getPages().front()->getElements();
        return *elements[elements.size() - 1];
    };

    zeb::test::answer<DiagramSettingsDialog>([&] { tool("Diagram").trigger(); }, [](auto& dialog) { dialog.accept(); });
    const auto& diagram = dynamic_cast<report::ElementSvgDiagram&>(place(30));
    EXPECT_FALSE(diagram.getSvgData().isEmpty());
    // To the right margin, from a place that is exact to a pixel.
    EXPECT_NEAR(diagram.getWidth(), 160, 0.5);

    // Without a scene window there is nothing to take a picture of.
    EXPECT_FALSE(tool("Scene").isEnabled());
    zeb::gui::Viewer& viewer = *zeb::gui::Viewer::getInstance();
    zeb::main::Overseer::getMainWindow()->show();
    viewer.createSceneWindow();
    EXPECT_TRUE(waitFor([&] { return viewer.isFboAvailable(); }));
    tool("Scene").trigger();
    const QSize view = viewer.getActivePanel()->size();
    const QImage picture = dynamic_cast<report::ElementImage&>(place(150)).getImage();
    // The height follows the shape of the panel in integer arithmetic: a panel of 800 by 600 gives
    // 4960 * 600 / 800 = 3720.
    EXPECT_EQ(picture.size(), QSize(4960, 4960 * view.height() / view.width()));
    // This equals 600 dots per inch, since 600 / 0.0254 is 23622.05.
    EXPECT_EQ(picture.dotsPerMeterX(), 23622);
    EXPECT_EQ(qAlpha(picture.pixel(picture.rect().center())), 255);
    viewer.cleanUpWindows();
    EXPECT_TRUE(waitFor([&] { return !tool("Scene").isEnabled(); }));

    // One model is left, so the tool reports the problem and no dialog needs an answer.
    run("removesceneelement(B)");
    tool("Diagram").trigger();
    EXPECT_THAT(takeConsole(), HasSubstr("A diagram needs at least two models"));
}

TEST_F(DiagramWindows, AClickHitsTheNodeUnderThePointerOfAStretchedHierarchy)
{
    choose("Hierarchy");
    find<QCheckBox>(*m_Dialog, "showLegend").click();
    slider("From").setValue(3);
    DiagramWidget widget(accept());
    // Going through rgb() drops the alpha value and leaves 8 bits per channel, as in the pixels of
    // the picture. QColor compares exactly, so a finer value would not match.
    const QColor color = stepOf(m_B, 3)[0]->getColor().rgb();
    // Stretches the two directions differently, so a click has to be converted back separately for
    // width and height.
    widget.resize(widget.sizeHint().width() * 3, widget.sizeHint().height() / 2);
    const QImage picture = widget.grab().toImage();
    // Grows to the bounding rectangle of all pixels in this color. Nothing else in the picture may
    // be painted in it, or the center would miss the node.
    QRect node;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            if (picture.pixelColor(x, y) == color)
                node |= QRect(x, y, 1, 1);
    ASSERT_FALSE(node.isEmpty());

    int shown = 0;
    const Listener listener(zeb::events::SHOW_COLLISIONGROUP, [&](const zeb::main::Event*) { ++shown; });
    // The corner of the rectangle lies outside the node itself, so it must not count as a hit. The
    // center does.
    QTest::mouseClick(&widget, Qt::LeftButton, {}, node.topLeft());
    EXPECT_EQ(shown, 0);
    QTest::mouseClick(&widget, Qt::LeftButton, {}, node.center());
    EXPECT_EQ(shown, 1);
}

TEST_F(DiagramWindows, TheWizardStoresItsDiagramsOnlyWhenItIsFinished)
{
    // Selects a row on the page of the sources and on the page of the kinds, then leaves the
    // settings page. The list is searched in the current page, since other pages have lists too.
    const auto pass = [](ReportWizard& wizard, int source, int kind) {
        for (const int row : {source, kind}) {
            find<QListWidget>(*wizard.currentPage()).setCurrentRow(row);
            wizard.next();
        }
        EXPECT_FALSE(wizard.testOption(QWizard::HaveCustomButton1));
        wizard.next();
    };
    const auto compose = [&](QWizard::WizardButton last) {
        zeb::test::answer<ReportWizard>([] { run("setcollisionreport"); },
                                        [&](ReportWizard& wizard) {
                                            pass(wizard, 1, 0);
                                            // The invalid color has to hold the wizard on its
                                            // page, so the field is still there to be corrected
                                            // after the click.
                                            fieldWith(wizard, "#ff0000").setText("reddish");
                                            wizard.button(QWizard::CustomButton1)->click();
                                            zeb::test::type(&fieldWith(wizard, "reddish"), "#800000");
                                            EXPECT_TRUE(wizard.isVisible()) << "Enter ends the field";
                                            wizard.button(QWizard::CustomButton1)->click();
                                            pass(wizard, 5, 0);
                                            // Going back and forth must not store the second
                                            // diagram twice: three are expected at the end.
                                            wizard.back();
                                            wizard.next();
                                            wizard.button(QWizard::CustomButton1)->click();
                                            pass(wizard, 0, 1);
                                            wizard.button(last)->click();
                                        });
    };
    // Cancel comes first, while nothing has been stored yet. After the other run the key would
    // exist anyway.
    compose(QWizard::CancelButton);
    EXPECT_FALSE(zebSettings()->contains("settings/reporttemplate"));

    compose(QWizard::FinishButton);
    const QString stored = zebSettings()->value("settings/reporttemplate").toString();
    // The rows 1, 5 and 0 come back as the options 2, 32 and 1, which is 1 shifted by the row. The
    // group ends before the closing quote, so the expected texts lack it.
    EXPECT_THAT(findAll(stored, "stub (option=\"\\d+\" single=\"\\d)"),
                ElementsAre("option=\"2\" single=\"1", "option=\"32\" single=\"0", "option=\"1\" single=\"0"));
    const DiagramHandler::Diagrams diagrams = DiagramHandler::getInstance()->generateFromSettings();
    ASSERT_THAT(diagrams, SizeIs(3));
    EXPECT_EQ(parameterOf(*diagrams[0], "X-axis color"), "#800000");
    EXPECT_EQ(parameterOf(*diagrams[0], "Y-axis unit"), "triangles");
    EXPECT_EQ(DiagramHandler::getInstance()->getOptions(diagrams[2].get()), 15) << "a stereo plot has no axis";
    EXPECT_THAT(findAll(stored, "sumstepscalling=\"(\\d)"), ElementsAre("1", "0", "0")) << "those of the kinds";
}

TEST_F(DiagramWindows, AReportDoesNotGetIntoTheNextProject)
{
    run("createreport");
    report::DocumentManager& documents = *report::DocumentManager::getInstance();
    EXPECT_THAT(documents.getNames(), SizeIs(1));
    // Its viewer also adds pages.
    EXPECT_TRUE(waitFor(
        [] { return zeb::main::Overseer::getMainWindow()->findChild<report::gui::ReportViewer*>() != nullptr; }));

    // Starts a new project in the middle of building the second report, as soon as a page is
    // added. The check for names stops it from firing again once the documents are gone.
    const Listener listener(zeb::events::PAGE_ADDED, [&](const zeb::main::Event*) {
        if (!documents.getNames().empty())
            zeb::main::EventManager::fireEvent(zeb::main::Event(zeb::events::PROJECT_NEW, nullptr, nullptr));
    });
    run("createreport");
    EXPECT_THAT(documents.getNames(), IsEmpty());
    EXPECT_THAT(takeConsole(), HasSubstr("The report is dropped"));
}

TEST_F(DiagramWindows, TheSamplesOpenAndPaint)
{
    ASSERT_TRUE(g_Registered);
    for (const int usage : {-1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 15})
        run(QString("showdiagram(%1)").arg(usage));
    const auto widgets = zeb::main::Overseer::getMainWindow()->findChildren<DiagramWidget*>();
    // Sixteen widgets come from fifteen calls, so calls and widgets do not pair up one to one.
    EXPECT_THAT(widgets, SizeIs(4 + 12));
    // Painting happens within grab(), so its messages are on the console before the last check.
    for (DiagramWidget* widget : widgets)
        widget->grab();
    EXPECT_EQ(takeConsole(), "");
}
