// Reports of paths with ten regions in every step, or with those of rough surfaces: each its diagram and its table.

#include "bench/hosting.h"
#include "bench/measuring.h"
#include "kernel/main/command/command.h"
#include "mesh/tests/shapes.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_diagram/graphics/graphicsscene.h"
#include "module_diagram/gui/editor/formcode.h"
#include "module_diagram/gui/editor/syntaxhighlighter.h"
#include "module_diagram/gui/viewer/reportviewer.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_diagram/report/storage/formvalidator.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/models.h"

#include <QPainter>
#include <QPrinter>
#include <QRegularExpression>
#include <QTextDocument>

using namespace zeb::collision;
using namespace zeb::diagram::report;
using namespace zeb::scene;
using zeb::main::Overseer;
using zeb::util::ZPointer;

namespace {

// One more than the ten regions that makeSteps gives a step by default. layOutBareTexts lays out
// this many texts for each step.
constexpr int Columns = 11;
// Turns pages into steps for paintOnePage: 100 pages need 2000 steps.
constexpr int StepsPerPage = 20;
/// So many times as long may a report take to open as the same one without its drawings.
constexpr double OpeningTarget = 2;

/// All regions are those of the sheet "lower".
void makeSteps(int count, int regionCount = Columns - 1)
{
    // Needs the "lower" model that main adds, with at least 800 triangles, and a regionCount above
    // zero.
    Handler& handler = *Handler::getInstance();
    const CollisionGroupsPtr groups = handler.getCollisionGroup("lower");
    const MeshModel& mesh = *groups->getSceneElement()->getMeshModel();
    std::vector<Region> regions(regionCount);
    // Deals the triangles out in turn, so neighbours in the list fall into different regions. Ten
    // regions get 80 each; of 110, the first 30 get eight and the others seven. The 800 are the
    // whole sheet: 2 * 20 * 20.
    for (int face = 0; face < 800; ++face)
        regions[face % regionCount].faces.insert(const_cast<CFaceO*>(&mesh.m_Mesh.face[face]));
    // Old steps go first, so that the report has exactly count steps. All of them share the same
    // regions.
    handler.deleteAllTimesteps();
    for (int step = 0; step < count; ++step)
        handler.appendTimeStep(handler.getCollisionGroups(), {{groups->getSceneElement(), regions}});
}

/// Returns the name of the document.
QString makeReport()
{
    // Runs inline, so that the document is there when its name is asked for. The first name is
    // taken, which is the new one only if the manager held no other document; callers therefore
    // remove theirs after use.
    Overseer::executeCommand("createreport", zeb::main::Command::Inline, false);
    return DocumentManager::getInstance()->getNames().value(0);
}

ZPointer<Form> createReport(int steps)
{
    // The form is loaded before its document is removed, and lives on through the returned
    // pointer. The manager is left as it was for the next makeReport.
    makeSteps(steps);
    const QString name = makeReport();
    const ZPointer<Form> form = DocumentManager::getInstance()->loadForm(name);
    DocumentManager::getInstance()->remove(name);
    return form;
}

QString createXml(int steps)
{
    QString xml;
    createReport(steps)->save(&xml, nullptr);
    return xml;
}

void layOutBareTexts(benchmark::State& state)
{
    // A yardstick for the table: one small document for each cell, so 1000 steps give 11,000.
    // Asking for the size makes Qt lay the text out.
    for (auto _ : state) {
        for (int cell = 0; cell < state.range() * Columns; ++cell) {
            QTextDocument document;
            document.setHtml("<div style='font: 10pt Arial;'>" + QString::number(cell / 7.0) + "</div>");
            benchmark::DoNotOptimize(document.size());
        }
    }
}

void createAndStore(benchmark::State& state)
{
    makeSteps(state.range());
    // Removing is part of the measured time. It also keeps the next makeReport from picking up
    // this document's name.
    for (auto _ : state)
        DocumentManager::getInstance()->remove(makeReport());
}

void storeWithoutDrawings(const QString& name, const QString& copy)
{
    QString xml;
    DocumentManager::getInstance()->loadForm(name)->save(&xml, nullptr);
    const ZPointer<Form> form = new Form;
    // Matches only an svg element whose content is plain text, since [^<]* stops at the first
    // child tag. The text is changed in place before the new form loads it.
    form->load(xml.remove(QRegularExpression("<svg [^<]*</svg>")), nullptr);
    DocumentManager::getInstance()->save(*form, copy);
}

/// Until its first pages stand.
double secondsToOpen(const QString& name)
{
    // The viewer is destroyed before the clock is read, so closing it counts as well. The events
    // must be processed here, because painting waits for them.
    return zeb::bench::secondsOf([&] {
        gui::ReportViewer viewer(DocumentManager::SourcePrefix + name);
        viewer.resize(1200, 900);
        viewer.show();
        QCoreApplication::processEvents();
    });
}

void openReport(benchmark::State& state)
{
    makeSteps(state.range(0), state.range(1));
    // The report has to be made before the copy is stored; otherwise the first name in the manager
    // could be that of the copy.
    const QString name = makeReport(), bare = "without drawings";
    storeWithoutDrawings(name, bare);
    zeb::bench::compareSeconds(
        state, [&] { return secondsToOpen(name); }, [&] { return secondsToOpen(bare); });
    state.counters["target"] = OpeningTarget;
    // Reads the ratio that compareSeconds has just set: 0.9 s against 0.5 s is 1.8 and leaves the
    // label empty, while 1.1 s against 0.5 s is 2.2 and is marked.
    state.SetLabel(state.counters["ratio"] <= OpeningTarget ? "" : "MISSED");
    // Both documents are still stored here; the next benchmark needs an empty manager.
    DocumentManager::getInstance()->clear();
}

void validate(benchmark::State& state)
{
    const QString xml = createXml(state.range());
    FormValidator validator;
    for (auto _ : state)
        validator.validate(xml);
}

void showCodeTab(benchmark::State& state)
{
    graphics::GraphicsScene scene(createReport(state.range()));
    gui::CodeEdit edit;
    // Attached to the editor's document, so colouring the new text is part of each round.
    const gui::SyntaxHighlighter highlighter(edit.document());
    gui::FormCode code(&edit, &scene, nullptr);
    edit.show();
    // Gets the first showing of the editor out of the way before the timing starts.
    QCoreApplication::processEvents();
    for (auto _ : state) {
        scene.getForm()->setModified(true);
        code.updateText();
        QCoreApplication::processEvents();
    }
}

void exportPdf(benchmark::State& state)
{
    const ZPointer<Form> form = createReport(state.range());
    const QTemporaryDir folder;
    for (auto _ : state) {
        // Each round owns a new printer and destroys it at the end, within the measured time. All
        // rounds write to the same file.
        const std::unique_ptr<QPrinter> printer(form->createPrinter());
        printer->setOutputFileName(folder.filePath("report.pdf"));
        form->print(printer.get(), true, false, true);
    }
}

void paintOnePage(benchmark::State& state)
{
    graphics::GraphicsScene scene(createReport(state.range() * StepsPerPage));
    scene.openPage(scene.getPageItems().front(), scene.sceneRect());
    // Four pixels for each unit of the scene: 297 * 4 = 1188 and 210 * 4 = 840. The shapes agree,
    // so the page fills the image.
    QImage image(1188, 840, QImage::Format_RGB32);
    QPainter painter(&image);
    const auto paint = [&] { scene.render(&painter, image.rect(), QRectF(0, 0, 297, 210)); };
    QCoreApplication::processEvents();
    // One painting ahead of the loop keeps work that is done only the first time out of the
    // result.
    paint();
    for (auto _ : state)
        paint();
}

} // namespace

BENCHMARK(layOutBareTexts)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(createAndStore)->Arg(200)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond)->MinWarmUpTime(0.1);
// The pairs are steps and regions per step. Manual time is needed, since compareSeconds reports
// the seconds of the full report alone and would otherwise have the yardstick counted in.
BENCHMARK(openReport)->Args({2000, 10})->Args({1000, 110})->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(showCodeTab)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond)->MinWarmUpTime(0.1);
BENCHMARK(exportPdf)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK(paintOnePage)->Arg(2)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK(validate)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
    // Qt reads this when the application object is created, so it has to be set before that.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    Overseer::setBatchMode();
    return zeb::bench::runIn<zeb::history::ModuleHistory, ModuleScene, zeb::project::ModuleProject, ModuleCollision,
                             zeb::diagram::ModuleDiagram>(argc, argv, [] {
        for (const char* const name : {"lower", "upper"})
            fixtures::addModel(zeb::mesh::shapes::sheet(21), name);
    });
}
