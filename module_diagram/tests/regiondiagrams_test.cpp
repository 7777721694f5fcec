/*
 * Checks diagrams built on the collision time steps of two plates, "A" and "B". A test appends
 * steps of face regions through the fixture, wraps the groups of one or both plates in a model,
 * and opens a View on it. The View refreshes its diagram at each signal it listens to and notes
 * the signal, so a test usually changes the data, waits for signals and then compares values or
 * painted texts, lines and shapes. Console output is part of the result: what a test does not take
 * fails it in TearDown.
 */
#include "kernel/main/command/commandprogress.h"
#include "module_collision/groups/groupedits.h"
#include "module_diagram/automatedreports.h"
#include "module_diagram/diagramhandler.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/models/multidiagramproxy.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_diagram/report/form.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_diagram/tests/hostedmodule.h"
#include "module_diagram/tests/pictures.h"
#include "module_fittingtools/scenefittingplane.h"

#include <QSvgGenerator>
#include <QSvgRenderer>

#include <future>

namespace zeb::diagram {
namespace {

using namespace zeb::collision;
using namespace zeb::scene;
using namespace diagrams;
using namespace fixtures;
using namespace model;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;
using zeb::scene::fittingtools::SceneFittingPlane;
using zeb::util::ZPointer;
using Faces = std::vector<int>;

/// Keeps a diagram up to date as a window does, and notes the model's signals.
struct View : QObject
{
    // The model is aligned to the kind of diagram before its steps are counted for the range. A
    // View opened on a model without steps starts with the range 0 to 0 and grows through
    // followData.
    View(const QString& kind, const Diagram::ModelPtr& model, int decorations = 0)
        : diagram(DiagramHandler::getInstance()->createDiagram(getDiagramType(kind), decorations, model))
    {
        DiagramHandler::getInstance()->alignModelToDiagram(getDiagramType(kind), model);
        diagram->setRangeLimit(0, model->getStepCount());
        diagram->followData();
        // The first pair fixes the type of the list, so the others can be plain braces. With the
        // View as context, the connections end with it, and a signal emitted in another thread is
        // delivered in the View's own.
        for (const auto& [signal, name] : {std::pair(&DiagramModel::dataAdded, "added "),
                                           {&DiagramModel::dataDeleted, "deleted "},
                                           {&DiagramModel::dataChanged, "changed "},
                                           {&DiagramModel::dataSourceRemoved, "removed "}})
            connect(model.get(), signal, this, [this, name = name] {
                heard += name;
                diagram->followData();
            });
    }

    // Waits for at least one signal, then hands out all names noted so far and clears them, so
    // that the next call sees new signals only. If none comes in time, the expectation fails and
    // the result is empty.
    std::string awaitSignals()
    {
        EXPECT_TRUE(waitFor([this] { return !heard.empty(); }));
        return std::exchange(heard, {});
    }
    Picture paint() { return Picture(*diagram); }
    // Draws into an SVG in memory and reads back the size that the SVG itself declares, so that
    // tests can compare it with the size of the diagram.
    QSize getSizeOfSvg()
    {
        QBuffer buffer;
        QSvgGenerator generator;
        generator.setOutputDevice(&buffer);
        QPainter painter(&generator);
        diagram->draw(&painter);
        // The generator writes its document when painting ends; without this, the buffer would
        // still be empty when it is read.
        painter.end();
        return QSvgRenderer(buffer.data()).defaultSize();
    }
    // Joins the painted texts with blanks in the order in which Picture lists them, so one
    // comparison covers content and order.
    std::string getTexts() { return paint().getTexts().join(' ').toStdString(); }

    DiagramHandler::DiagramPtr diagram;
    // Names of the signals since the last awaitSignals, each with a trailing blank: two changes
    // read "changed changed ".
    std::string heard;
};

// Offers steps with regions of known size, models on the groups of the plates, and helpers for
// normals and fitting planes.
struct RegionDiagramsTest : ContactTest
{
    void SetUp() override
    {
        ContactTest::SetUp();
        // Collision activation is off before the plates are added, and a test that moves a plate
        // by commands turns it on again.
        m_Handler->setCollisionActivation(false);
        AutomatedReports::AreOn.write(false);
        addPlates();
    }
    void TearDown() override
    {
        // Output that is left over fails the test, so a test that provokes messages has to take
        // them itself.
        EXPECT_EQ(takeConsole(), "");
        ContactTest::TearDown();
    }

    /// Regions of "A", whose faces have the area 0.5; "B" gets the first of them.
    void appendStep(const std::vector<Faces>& regions)
    {
        // The map is keyed by the raw model pointers. Without regions it stays empty, yet a step
        // is appended all the same; tests use this for steps whose value is 0.
        ModelRegionsMap byModel;
        for (const Faces& faces : regions)
            byModel[m_A.get()].push_back({facesOf(m_A, faces), {}});
        if (!regions.empty())
            byModel[m_B.get()].push_back({facesOf(m_B, regions.front()), {}});
        m_Handler->appendTimeStep(m_Handler->getCollisionGroups(), byModel);
        m_Handler->syncTimeT();
    }
    // Each call creates a model of its own, so a change to its colours or scaling does not touch
    // another View's model.
    ZPointer<ZebDiagramModel> modelOf(const ModelHandle& mesh, int option = ZebDiagramModel::AREA)
    {
        const ZPointer<ZebDiagramModel> model = new ZebDiagramModel(&groupsOf(mesh), option);
        model->useGroupColors();
        return model;
    }
    // "A" is added before "B", so within a step the values of "A" come first.
    Diagram::ModelPtr modelOfBoth(int option = ZebDiagramModel::AREA)
    {
        const Diagram::ModelPtr proxy = new MultiDiagramProxy;
        proxy->addDiagramModel(modelOf(m_A, option));
        proxy->addDiagramModel(modelOf(m_B, option));
        return proxy;
    }

    // Replaces just the stored normal and leaves the vertices alone, so the areas stay as they are
    // while the direction of the region changes.
    void tilt(int face, const vcg::Point3<double>& normal) { m_A->getMeshModel()->m_Mesh.face[face].N() = normal; }
    // Makes the plane a child of "A" and also an element of the scene. The result is a plain
    // pointer, so a caller who wants to watch the plane's end takes a weak handle before removing
    // it.
    SceneFittingPlane* addFittingPlane(const QString& name, const vcg::Point3<double>& normal)
    {
        auto* const plane = new SceneFittingPlane(m_A.get(), {normal, {}, {}}, name);
        m_A->addChild(plane, true);
        m_Scene->addElement(plane);
        return plane;
    }
};

TEST_F(RegionDiagramsTest, ValuesAreInTheUsersUnitsAndFollowThem)
{
    // Turns lengths of 1 into 25.4, which is one inch in millimetres. The two faces then form a
    // square of one inch: area 25.4 * 25.4 = 645.16, perimeter 4 * 25.4 = 101.6, quotient 101.6 /
    // 645.16 = 0.15748.
    for (CVertexO& vertex : m_A->getMeshModel()->m_Mesh.vert)
        vertex.P() = vertex.P() * 25.4;
    appendStep({{0, 1}});
    View area("BarDiagram", modelOf(m_A), DiagramHandler::XYAxis),
        faces("BarDiagram", modelOf(m_A, ZebDiagramModel::FACES)),
        perimeter("BarDiagram", modelOf(m_A, ZebDiagramModel::PERIMETER)),
        quotient("BarDiagram", modelOf(m_A, ZebDiagramModel::PERIMETER_AREA_QUOTIENT));
    // Reads the first value of step 0 from the four diagrams, in the order area, number of faces,
    // perimeter and quotient.
    const auto getValues = [&] {
        QStringList values;
        for (const View* view : {&area, &faces, &perimeter, &quotient})
            values << QString::number(view->diagram->getValues(0).at(0).value);
        return values.join(' ').toStdString();
    };
    EXPECT_EQ(getValues(), "645.16 2 101.6 0.15748");
    // The unit chosen here does not outlast the change of the system: the axis must show "sq in"
    // afterwards.
    setParameter(*area.diagram, "Y-axis unit", "qmm");
    setSetting("settings/metricsystem", false);
    EXPECT_EQ(area.awaitSignals(), "changed ");
    EXPECT_EQ(getValues(), "1 2 4 4");
    EXPECT_THAT(area.getTexts(), testing::EndsWith("sq in"));
    // Lengths count double now: the perimeter goes from 4 to 8, the area from 1 to 4 and the
    // quotient from 4 to 8 / 4 = 2, while the number of faces stays 2.
    m_Scene->setMeasuring(2);
    EXPECT_EQ(area.awaitSignals(), "changed ");
    EXPECT_EQ(getValues(), "4 2 8 2");
    EXPECT_EQ(area.diagram->getContentHeight(), 400);
}

TEST_F(RegionDiagramsTest, OpenDiagramFollowsStepsAndEdits)
{
    // Opened before there are steps, so whatever it shows has to come in through signals.
    View view("BarDiagram", modelOfBoth());
    appendStep({{0}, {50, 51}});
    appendStep({{0, 1, 2}});
    appendStep({{0, 1, 2, 3}});
    // Three steps in two models are heard as a single "added ", so a burst of changes is reported
    // once.
    EXPECT_EQ(view.awaitSignals(), "added ");
    // Step 0 has 0.50 and 1.00 of "A" and 0.50 of "B", which copies the first region only. Steps 1
    // and 2 have one region in each model, of three and four faces.
    EXPECT_EQ(view.getTexts(), "0.50 1.00 0.50 1.50 1.50 2.00 2.00");

    m_Handler->deleteTimestep(1);
    // Paints between the deletion and its signal, when the diagram has not yet followed the data.
    view.paint();
    EXPECT_EQ(view.awaitSignals(), "deleted ");
    EXPECT_EQ(view.getTexts(), "0.50 1.00 0.50 2.00 2.00");

    // The step of four faces has moved from index 2 to 1. Losing face 0 takes "A" from 2.00 to
    // 1.50, and "B" keeps its 2.00.
    edits::removeFaces(groupsOf(m_A), 1, facesOf(m_A, {0}));
    fire(events::COLLISION_APPEARANCE_CHANGED);
    EXPECT_EQ(view.awaitSignals(), "changed ");
    EXPECT_EQ(view.getTexts(), "0.50 1.00 0.50 1.50 2.00");

    const unsigned long shown = 0;
    fire(events::COLLISION_TIMET_CHANGED, &shown);
    // Silence can't be awaited, so a second View serves as a clock: its change is triggered after
    // the event, and once it has been heard, a signal caused by the event should have come too.
    View witness("BarDiagram", modelOf(m_A));
    static_cast<ZebDiagramModel&>(*witness.diagram->getModel()).triggerDataChanged();
    witness.awaitSignals();
    EXPECT_EQ(view.heard, "") << "choosing a step changes no data";

    m_Handler->deleteAllTimesteps();
    for (int step = 0; step < 3; ++step)
        appendStep({{7}});
    // Deleting everything and appending at once is heard as "added " alone, without a "deleted ".
    EXPECT_EQ(view.awaitSignals(), "added ");
    EXPECT_EQ(view.getTexts(), "0.50 0.50 0.50 0.50 0.50 0.50");
    EXPECT_EQ(view.diagram->getContentHeight(), 400);
}

TEST_F(RegionDiagramsTest, ARangeKeepsItsStepsWhenOthersAreDeleted)
{
    // The steps have the areas 0.5, 1, 1.5, 2 and 2.5, so a value tells which step it belongs to.
    for (const Faces& faces : {Faces{0}, {0, 1}, {0, 1, 2}, {0, 1, 2, 3}, {0, 1, 2, 3, 4}})
        appendStep({faces});
    View one("CircleDiagram", modelOfBoth()), some("BarDiagram", modelOf(m_A));
    // The upper limit is exclusive: this shows the step with 1.5 alone, and the next range shows
    // those with 1 and 1.5.
    one.diagram->setRangeLimit(2, 3);
    some.diagram->setRangeLimit(1, 3);
    // Deleting the first step moves both ranges down by one. The step then at index 3, with 2.5,
    // lies behind both ranges and must not change them.
    m_Handler->deleteTimestep(0);
    m_Handler->deleteTimestep(3);
    one.awaitSignals();
    EXPECT_EQ(one.diagram->getValues(int(one.diagram->getRangeFrom())).at(0).value, 1.5);
    EXPECT_EQ(some.getTexts(), "1.00 1.50");
    // The next one takes the place of its own.
    m_Handler->deleteTimestep(1);
    one.awaitSignals();
    // With 1.5 gone, the steps 1 and 2 remain. The range of one step moves on to 2, whereas the
    // longer range shrinks to what is left of it.
    EXPECT_EQ(one.diagram->getValues(int(one.diagram->getRangeFrom())).at(0).value, 2);
    EXPECT_EQ(some.getTexts(), "1.00");
}

TEST_F(RegionDiagramsTest, ValuesEqualTheExportThroughPathsAndCommands)
{
    View view("BarDiagram", modelOf(m_A));
    // Runs a command, exports the steps of "A" and waits until the diagram shows the same list. An
    // ASSERT in here leaves just the lambda, so the commands after it still run.
    const auto expectAgreement = [&](const QString& command) {
        SCOPED_TRACE(command.toStdString());
        ASSERT_TRUE(move(command));
        ASSERT_TRUE(m_Handler->exportTimesteps(Handler::AllTimeSteps, true, path("export.csv"), "A"));
        QStringList exported;
        // Skips the heading row and joins the first and fifth columns, step and value, to texts
        // such as "0:0.5", the form in which the shown values are built below.
        for (const QString& row : QString(readFile(path("export.csv"))).split('\n', Qt::SkipEmptyParts).mid(1))
            exported << row.section(',', 0, 0) + ":" + row.section(',', 4, 4);
        // Makes sure that agreement is not reached by comparing lists with next to nothing in
        // them.
        ASSERT_GT(exported.size(), 2);
        EXPECT_TRUE(waitFor([&] {
            QStringList shown;
            for (unsigned long step = 0; step < view.diagram->getRangeTo(); ++step)
                for (const DiagramValue& entry : view.diagram->getValues(step))
                    shown << QString("%1:%2").arg(step).arg(entry.value);
            return shown == exported;
        }));
    };
    m_Handler->setCollisionActivation(true);
    expectAgreement("starttrajectory(B,1,[0,0,0,-4,0,0])");
    expectAgreement("deletetimesteps(1,1)");
    // The command on the next line works on the selected faces, so the selection has to come
    // first.
    m_A->addFaceSelection(&meshOf(*m_A).face[19]);
    expectAgreement("deletefacesfromtimesteps");
    expectAgreement("measuresystem(0)");
    expectAgreement("starttrajectory(B,1,[-4,0,0,-4,7,0])");
    // Drops what the commands have printed, which TearDown would otherwise count as a failure.
    takeConsole();
}

TEST_F(RegionDiagramsTest, StepsFromAnotherThreadAllArriveWhileItIsPainted)
{
    View lines("LineDiagram", modelOfBoth(), 15),
        tree("HierarchyDiagram", modelOf(m_A, ZebDiagramModel::HIERARCHY), 15);
    // Appends 300 steps and deletes one each at the steps 50, 150 and 250, which leaves 297. Index
    // 10 exists by then in each case.
    auto path = std::async(std::launch::async, [this] {
        for (int step = 0; step < 300; ++step) {
            appendStep({{step % 40}, {100, 101}});
            if (step % 100 == 50)
                m_Handler->deleteTimestep(10);
        }
        return modelOfBoth()->getMaxBaseSum();
    });
    // Paints again and again while the other thread works. Asking with a timeout of 0 never
    // blocks, and the wait ends when the thread is done and the line diagram has caught up.
    ASSERT_TRUE(waitFor([&] {
        lines.paint();
        tree.paint();
        return path.wait_for(std::chrono::seconds(0)) == std::future_status::ready &&
               lines.diagram->getRangeTo() == 297;
    }));
    // The largest sum of a step is 0.5 + 1 of "A" plus 0.5 of "B".
    EXPECT_EQ(path.get(), 2);
    EXPECT_EQ(tree.diagram->getRangeTo(), 297u);
}

TEST_F(RegionDiagramsTest, ReportIsStoredWholeOrNotAtAll)
{
    const auto getReports = [] { return report::DocumentManager::getInstance()->getNames().size(); };
    for (int step = 0; step < 400; ++step)
        appendStep({{step % 40}, {100, 101}});

    // Tells the stopping thread to end. It is atomic because both threads use it at the same time.
    std::atomic<bool> isOver{false};
    // Aborts over and over instead of once, so that an abort also hits while the command is
    // running, whenever that begins.
    auto stops = std::async(std::launch::async, [&] {
        while (!isOver)
            zeb::main::ModuleManager::getCommand("createreport")->getProgress()->abort();
    });
    EXPECT_FALSE(run("createreport"));
    isOver = true;
    stops.wait();
    EXPECT_EQ(getReports(), 0);

    // Replaces steps while reports are made: each round appends one and deletes one, so the number
    // stays at 400.
    auto path = std::async(std::launch::async, [this] {
        for (int step = 0; step < 100; ++step) {
            appendStep({{step % 40}});
            m_Handler->deleteTimestep(10);
        }
    });
    for (int reports = 1; reports <= 3; ++reports) {
        EXPECT_TRUE(run("createreport"));
        EXPECT_EQ(getReports(), reports);
    }
    // The thread has to be done before "B" is removed below, since appendStep uses both plates.
    ASSERT_TRUE(waitFor([&] { return path.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));

    // The exchanged handle lives until the end of the statement, so the plate outlasts the call,
    // and the fixture keeps no handle afterwards.
    m_Scene->removeElement(std::exchange(m_B, nullptr).get());
    // Clears the output so far, so that the next take returns the message of the command alone.
    takeConsole();
    run("createreport");
    EXPECT_EQ(takeConsole(), "A diagram needs at least two models");
    EXPECT_EQ(getReports(), 3);
}

TEST_F(RegionDiagramsTest, RemovedModelIsFreedAndLeavesNoSteps)
{
    appendStep({{0}});
    const auto model = modelOf(m_A, ZebDiagramModel::HIERARCHY);
    View tree("HierarchyDiagram", model, 15);
    const auto single = modelOf(m_A);
    single->useSingleColor(Qt::red);
    // With a single colour the text is the name of the model, even for a step and region that do
    // not exist.
    EXPECT_EQ(single->getText(5, 5), "A");

    const SceneElement::WeakHandle mesh = m_A->getWeakHandle();
    m_Scene->removeElement(std::exchange(m_A, nullptr).get());
    // The steps are gone at once, before the View has heard of the removal, and painting in that
    // state has to work.
    EXPECT_EQ(model->getStepCount(), 0);
    tree.paint();
    EXPECT_EQ(tree.awaitSignals(), "removed ");
    // Two diagram models and a View on the plate are still alive here, so this shows that none of
    // them owns it.
    EXPECT_TRUE(waitFor([&] { return !mesh.lock(); }));
    EXPECT_EQ(single->getText(0, 0), "");
}

TEST_F(RegionDiagramsTest, GroupColoursWarnOfEntriesThatDoNotExist)
{
    appendStep({{0}});
    const auto model = modelOf(m_A);
    // Step 0 has one region, so substep 1 is out of range: the answer is black, along with a
    // message.
    EXPECT_EQ(model->getModelColor()->getColor(0, 1), QBrush(Qt::black));
    EXPECT_EQ(takeConsole(), "Color requested for irregular timestep/substep");
    EXPECT_EQ(model->getModelInfoText()->getText(1, 0), "");
    EXPECT_NE(takeConsole(), "");
}

TEST_F(RegionDiagramsTest, CurvesTakeTheColourOfTheFirstRegion)
{
    // The empty first step has no region to take a colour from, so the colour has to come from the
    // first region of step 1.
    appendStep({});
    appendStep({{0}, {50}});
    const QColor color = stepOf(m_A, 1)[0]->getColor();
    View lines("LineDiagram", modelOf(m_A), DiagramHandler::DiagramLegend),
        areas("AreaDiagram", modelOfBoth(), DiagramHandler::DiagramLegend);
    EXPECT_EQ(lines.paint().lines.at(0).second, color);
    EXPECT_EQ(lines.paint().shapes.at(0).color, color);
    std::vector<QColor> areasAndBoxes;
    for (const Picture::Shape& shape : areas.paint().shapes)
        areasAndBoxes.push_back(shape.color);
    const QColor ofB = stepOf(m_B, 1)[0]->getColor();
    // The areas come first, that of "B" before that of "A", followed by the boxes of the legend in
    // the order of the models.
    EXPECT_THAT(areasAndBoxes, ElementsAre(ofB, color, color, ofB));
    // An empty step still has an entry, with the value 0.
    EXPECT_EQ(lines.diagram->getValues(0).at(0).value, 0);
    EXPECT_EQ(areas.diagram->getValues(0).at(0).value, 0);
}

TEST_F(RegionDiagramsTest, TheCurveOfAQuotientCountsAllRegionsOfAStepAsOne)
{
    appendStep({{0, 1}, {50}});
    const auto model = modelOf(m_A, ZebDiagramModel::PERIMETER_AREA_QUOTIENT);
    // Bars add up the quotients of the regions: the square has 4 / 1 and the single triangle, with
    // sides 1, 1 and the root of 2, has 3.414 / 0.5, about 10.83 together.
    EXPECT_FLOAT_EQ(View("StackedBarDiagram", model).diagram->getModel()->getBaseSum(0), 4 + (2 + std::sqrt(2)) / 0.5);
    const auto whole = modelOf(m_A, ZebDiagramModel::PERIMETER_AREA_QUOTIENT);
    whole->useSingleColor(Qt::blue);
    // A curve divides the sum of the perimeters by the sum of the areas: (4 + 3.414) / 1.5, about
    // 4.94.
    EXPECT_FLOAT_EQ(View("LineDiagram", whole).diagram->getValues(0).at(0).value, (4 + 2 + std::sqrt(2)) / 1.5);
}

TEST_F(RegionDiagramsTest, CurvesShowAStepThatStandsAlone)
{
    appendStep({{0}});
    // With one step there is no second point to draw towards, so each model must still get a shape
    // of visible size, narrow for lines and wide for areas.
    for (const auto& [kind, width] : {std::pair("LineDiagram", 6), {"AreaDiagram", 60}}) {
        const auto shapes = View(kind, modelOfBoth()).paint().shapes;
        ASSERT_EQ(shapes.size(), 2u);
        EXPECT_NEAR(shapes[0].box().width(), width, 3);
        EXPECT_GT(shapes[0].box().height(), 5);
    }
}

TEST_F(RegionDiagramsTest, RegionsOfSeveralModelsTellTheirs)
{
    appendStep({{0}});
    m_B->setName("patient 12, lower jaw, scan");
    const auto getLegend = [](const Diagram::ModelPtr& model) {
        // Leaves out the first text, so that the entries of the legend remain.
        return View("CircleDiagram", model, DiagramHandler::DiagramLegend).paint().getTexts().mid(1).join('|');
    };
    // With several models, entries start with the model's name, and a long name is shortened in
    // its middle so that both ends stay readable.
    EXPECT_THAT(getLegend(modelOfBoth()).toStdString(), testing::EndsWith("A: 0|patient 12\u2026jaw, scan: 0"));
    EXPECT_EQ(getLegend(modelOf(m_A)), "0");
    ASSERT_TRUE(run("addreferenceplane(A,0,0,0,0,0,1)"));
    EXPECT_THAT(View("StereoPlotDiagram", modelOfBoth()).getTexts(), testing::HasSubstr("Dip-Direction A: 0 "));
}

TEST_F(RegionDiagramsTest, HierarchyJoinsPredecessorsAndNamesOnlyLivingGroups)
{
    // The square {0, 1} falls into {0} and {1} in the next step, {50} ends, and {90} begins and
    // lives on in the third step.
    appendStep({{0, 1}, {50}});
    appendStep({{0}, {1}, {90}});
    appendStep({{90}});
    edits::rename(groupsOf(m_A), 0, stepOf(m_A, 0)[1], "zzzzzzzzzzzzzzzzzzzzzzzzzzzzzz");
    const auto model = modelOf(m_A, ZebDiagramModel::HIERARCHY);
    View tree("HierarchyDiagram", model);
    // Three steps share a width of 400, less 4 for each: 388 / 3 is about 129.3.
    EXPECT_NEAR(tree.paint().shapes.at(0).box().width(), (400 - 3 * 4) / 3., 1e-3);

    model->setUseScalling(false, 0, 400);
    const Picture picture = tree.paint();
    // Without scaling, a step is 160 wide and a row 104 high: 3 * 160 = 480, and three rows make
    // 312.
    EXPECT_EQ(picture.size, QSize(480, 312 + 4));
    EXPECT_EQ(picture.shapes.at(0).box().center(), QPointF(80, 54));
    EXPECT_EQ(picture.shapes.at(0).color, stepOf(m_A, 0)[1]->getColor()) << "by descending name";
    EXPECT_TRUE(picture.texts.at(0).text.startsWith("zzz") && picture.texts.at(0).box.width() <= 51);
    std::vector<QLineF> lines;
    for (const auto& line : picture.lines)
        lines.push_back(line.first);
    // Lines run from a group back to its predecessor: both parts of the square in the second
    // column lead to its one box in the first, and {90} in the third leads to itself in the
    // second. {50} has no line.
    EXPECT_THAT(lines, ElementsAre(QLineF(190, 158, 131, 158), QLineF(190, 262, 131, 158), QLineF(350, 54, 291, 54)));

    std::vector<const void*> shown;
    const Listener listener(events::SHOW_COLLISIONGROUP, [&](const auto* event) { shown.push_back(event->getData()); });
    // The clicks below use positions of the picture painted before this deletion.
    m_Handler->deleteTimestep(1);
    // Hits the box of a group that has just been deleted, and the next click falls into the gap
    // between two columns; neither may name a group.
    tree.diagram->clicked(240, 54);
    tree.diagram->clicked(160, 54);
    EXPECT_THAT(shown, IsEmpty());
    // Hits {90} in the third column, whose step has moved to index 1.
    tree.diagram->clicked(450, 54);
    EXPECT_THAT(shown, ElementsAre(stepOf(m_A, 1)[0]));
}

TEST_F(RegionDiagramsTest, StereoPlotPutsVectorsWhereItsTableSays)
{
    const double half = std::sqrt(0.5);
    // With the plane's normal along z, the dip is the angle to z and the direction that of the x
    // and y parts: (0, h, h) gives 45 and 90, (-0.5, -0.5, h) gives 45 and -135, (1, 0, 0) gives
    // 90 and 0. An upright normal has no direction, hence "nan".
    tilt(0, {0, half, half});
    tilt(10, {-0.5, -0.5, half});
    tilt(20, {1, 0, 0});
    appendStep({{0}, {10}, {20}, {30}});
    ASSERT_TRUE(run("addreferenceplane(A,0,0,0,0,0,1)"));
    View plot("StereoPlotDiagram", modelOf(m_A, ZebDiagramModel::STEREOPLOT));
    EXPECT_EQ(plot.getTexts(),
              "0 1 2 67.5° 45° 22.5° Name Dip Dip-Direction 0 45.0 90.0 1 45.0 -135.0 2 90.0 0.0 3 0.0 nan");
    EXPECT_TRUE(plot.paint().isLegible());

    setParameter(*plot.diagram, "Show angles", "0");
    const auto isTip = [](float x, float y) { return testing::Pair(FloatNear(x, 1.1), FloatNear(y, 1.1)); };
    const auto getTip = [&](int vector) {
        // Each vector takes three lines, and the first of them runs from the centre to the tip.
        const QLineF line = plot.paint().lines.at(3 * vector).first;
        return std::pair<float, float>(line.dx(), line.dy());
    };
    EXPECT_EQ(plot.paint().size, QSize(530, 530));
    // The radius grows evenly with the dip, so 45 degrees give 125. For the direction -135 that is
    // 125 * 0.7071 = 88.4 to the left and upwards.
    EXPECT_THAT(getTip(0), isTip(0, 125));
    EXPECT_THAT(getTip(1), isTip(-88.4, -88.4));
    EXPECT_EQ(plot.paint().shapes.at(0).box().center(), QPointF(265, 265)) << "the dot of the upright region";
    setParameter(*plot.diagram, "Align Top", "1");
    // Aligning to the top turns the plot by a quarter: the tip that pointed down now points left.
    EXPECT_THAT(getTip(0), isTip(-125, 0));

    edits::rename(groupsOf(m_A), 0, stepOf(m_A, 0)[0], QString(60, 'w'));
    setParameter(*plot.diagram, "Show angles", "1");
    EXPECT_TRUE(plot.paint().isLegible());
}

// Forty vectors with a dip of 0.02 radians, about 1.1 degrees, end in nearly one spot, the hardest
// case for placing names.
TEST_F(RegionDiagramsTest, NamesOfAStereoPlotCoverNoOtherText)
{
    std::vector<Faces> regions;
    for (int face = 0; face < 40; ++face) {
        // Nearly level, so that all tips lie before the right inscription.
        tilt(face, {std::sin(0.02), 0, std::cos(0.02)});
        regions.push_back({face});
    }
    appendStep(regions);
    ASSERT_TRUE(run("addreferenceplane(A,0,0,0,0,0,1)"));
    View plot("StereoPlotDiagram", modelOf(m_A, ZebDiagramModel::STEREOPLOT));
    setParameter(*plot.diagram, "Right", "buccal");
    EXPECT_THAT(plot.getTexts(), testing::StartsWith("0 1 10 "));
    EXPECT_TRUE(plot.paint().isLegible());
}

TEST_F(RegionDiagramsTest, StereoPlotFollowsFittingPlanesAndKeepsNoneAlive)
{
    appendStep({});
    appendStep({});
    ASSERT_TRUE(run("addreferenceplane(A,0,0,0,0,0,1)"));
    SceneFittingPlane* const first = addFittingPlane("first", {1, 0, 1});
    View plot("StereoPlotDiagram", modelOfBoth(ZebDiagramModel::STEREOPLOT), DiagramHandler::DiagramLegend);
    setParameter(*plot.diagram, "Use Scene fitting planes", "1");
    // The steps have no regions, so the plane is the one entry, first in the table and then in the
    // legend. Its normal (1, 0, 1) gives a dip of 45 and the direction 0.
    EXPECT_THAT(plot.getTexts(), testing::EndsWith("Dip-Direction first 45.0 0.0 first"));

    SceneFittingPlane* const second = addFittingPlane("second", {0, 1, 1});
    plot.awaitSignals();
    second->setAreaColor(Qt::blue);
    plot.awaitSignals();
    EXPECT_EQ(plot.paint().shapes.back().color, Qt::blue);
    // A hidden plane leaves the plot although it stays in the scene.
    first->setVisible(false);
    plot.awaitSignals();
    EXPECT_THAT(plot.getTexts(), testing::EndsWith("Dip-Direction second 45.0 90.0 second"));

    const SceneElement::WeakHandle removed = second->getWeakHandle();
    m_Scene->removeElement(second);
    // Both models behind the proxy report the change, so it is heard twice.
    EXPECT_EQ(plot.awaitSignals(), "changed changed ");
    // The plot has shown this plane and is still open, yet must not keep it alive.
    EXPECT_TRUE(waitFor([&] { return !removed.lock(); }));
    EXPECT_THAT(plot.getTexts(), testing::EndsWith("Dip-Direction"));

    m_Scene->removeElement(zeb::scene::diagram::SceneReferencePlane::find().get());
    EXPECT_EQ(plot.awaitSignals(), "removed removed ");
    EXPECT_THAT(takeConsole(), testing::HasSubstr("no reference plane found"));
}

TEST_F(RegionDiagramsTest, AReportHasThePresentFittingPlanesOnce)
{
    ASSERT_TRUE(run("addreferenceplane(A,0,0,0,0,0,1)"));
    addFittingPlane("first", {1, 0, 1});
    View plot("StereoPlotDiagram", modelOfBoth(ZebDiagramModel::STEREOPLOT));
    setParameter(*plot.diagram, "Use Scene fitting planes", "1");
    // Makes the stereo plot, with its setting for fitting planes, the whole template of the
    // reports.
    DiagramHandler::ReportTemplate.write("<reporttemplate>" + definitionOf(*plot.diagram) + "</reporttemplate>");
    auto& documents = *report::DocumentManager::getInstance();
    for (int reports = 1; reports <= 2; ++reports) {
        ASSERT_TRUE(run("createreport"));
        ASSERT_EQ(documents.getNames().size(), reports);
        // The first report is made without steps and the second with two, yet both have two pages,
        // so the planes are not repeated for each step.
        EXPECT_EQ(documents.loadForm(documents.getNames().last())->getPages().size(), 2u);
        appendStep({{0}});
        appendStep({{0}});
    }
}

TEST_F(RegionDiagramsTest, EveryKindPaintsNothingAndACrowd)
{
    std::vector<Faces> crowd;
    for (int face = 0; face < 150; ++face)
        crowd.push_back({face});
    // The first entry is spelled out because the type of the list is deduced from it. The cases
    // are no step, two empty steps, one region, and a crowd of 150 regions.
    for (const std::vector<std::vector<Faces>>& steps :
         {std::vector<std::vector<Faces>>(), {{}, {}}, {{{0}}}, {crowd}}) {
        m_Handler->deleteAllTimesteps();
        for (const auto& regions : steps)
            appendStep(regions);
        for (const DiagramKind& kind : getDiagramKinds()) {
            SCOPED_TRACE(std::string(kind.name) + " of steps: " + std::to_string(steps.size()));
            // Hierarchy kinds get a model of "A" alone, the others the proxy of both plates.
            const Diagram::ModelPtr model =
                kind.measures == ZebDiagramModel::HIERARCHY ? modelOf(m_A, ZebDiagramModel::HIERARCHY) : modelOfBoth();
            // The plain diagram lives until the end of the if. Its size is compared only when
            // there are steps.
            if (View bare(kind.name, model); !steps.empty()) {
                EXPECT_EQ(bare.getSizeOfSvg(), bare.diagram->getSize());
            }
            View view(kind.name, model, kind.decorations);
            const Picture picture = view.paint();
            EXPECT_TRUE(picture.isLegible());
            EXPECT_EQ(view.getSizeOfSvg(), picture.size);
            // Shapes without extent are let through, and each of the others has to lie fully
            // inside the picture.
            for (const Picture::Shape& shape : picture.shapes)
                EXPECT_TRUE(shape.box().isEmpty() || QRectF(QPointF(), picture.size).contains(shape.box()));
        }
    }
}

} // namespace
} // namespace zeb::diagram
