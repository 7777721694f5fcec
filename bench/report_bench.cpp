#include "module_diagram/graphics/graphicsscene.h"
#include "module_diagram/gui/editor/formcode.h"
#include "module_diagram/gui/editor/syntaxhighlighter.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/simplepage.h"
#include "module_diagram/report/storage/formvalidator.h"

#include <QApplication>
#include <QPainter>
#include <QPrinter>
#include <QTemporaryDir>
#include <QTextDocument>

#include <benchmark/benchmark.h>

using namespace zeb::diagram::report;
using zeb::util::ZPointer;

namespace {

constexpr int Columns = 11;
constexpr int StepsPerPage = 20;

/// A table with a row for each step.
ZPointer<Form> createReport(int steps)
{
    const ZPointer<Form> form = new Form;
    SimplePage* page = nullptr;
    for (int step = 0; step < steps; ++step) {
        if (step % StepsPerPage == 0)
            form->addPage(page = new SimplePage(297, 210));
        for (int column = 0; column < Columns; ++column) {
            auto* const cell = new ElementText;
            cell->setText(QString::number(step + column / 7.0));
            cell->useExplicitSize(true);
            cell->setPosition(20 + column * 20, 20 + step % StepsPerPage * 6);
            page->getContent()->addElement(cell);
        }
    }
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
    for (auto _ : state) {
        for (int cell = 0; cell < state.range() * Columns; ++cell) {
            QTextDocument document;
            document.setHtml("<div style='font: 10pt Arial;'>" + QString::number(cell / 7.0) + "</div>");
            benchmark::DoNotOptimize(document.size());
        }
    }
}

void buildAndSave(benchmark::State& state)
{
    for (auto _ : state)
        createXml(state.range());
}

void openReport(benchmark::State& state)
{
    const QString xml = createXml(state.range());
    for (auto _ : state) {
        const ZPointer<Form> form = new Form;
        form->load(xml, nullptr);
        const graphics::GraphicsScene scene(form);
        QCoreApplication::processEvents();
    }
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
    const gui::SyntaxHighlighter highlighter(edit.document());
    gui::FormCode code(&edit, &scene, nullptr);
    edit.show();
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
        const std::unique_ptr<QPrinter> printer(form->createPrinter());
        printer->setOutputFileName(folder.filePath("report.pdf"));
        form->print(printer.get(), true, false, true);
    }
}

void paintOnePage(benchmark::State& state)
{
    graphics::GraphicsScene scene(createReport(state.range() * StepsPerPage));
    QImage image(1188, 840, QImage::Format_RGB32);
    QPainter painter(&image);
    const auto paint = [&] { scene.render(&painter, image.rect(), QRectF(0, 0, 297, 210)); };
    QCoreApplication::processEvents();
    paint();
    for (auto _ : state)
        paint();
}

} // namespace

BENCHMARK(layOutBareTexts)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(buildAndSave)->Arg(200)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK(openReport)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK(showCodeTab)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK(exportPdf)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK(paintOnePage)->Arg(2)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK(validate)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
