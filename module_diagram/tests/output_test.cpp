/*
 * Paints, prints and saves whole forms and examines the results as pixels, as text taken from PDF
 * files and as page sizes. Forms come from the helpers of ReportTest, go through print or paint,
 * and are then searched with shows or with command line tools, which have to be installed. One
 * test starts this program again to compare its pictures under other screen settings. The later
 * tests load reports that name files, are very large or are damaged, and check what still appears.
 */
#include "module_diagram/graphics/graphicsscene.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/report/content/rasterimage.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/storage/formvalidator.h"
#include "module_diagram/tests/reporttest.h"
#include "tests/support/files.h"
#include "tests/support/hostedmodules.h"

#include <QPrinter>
#include <QProcess>
#include <QSvgGenerator>
#include <QSvgRenderer>
#include <QTcpServer>
#include <QXmlStreamWriter>

#include <random>

using namespace zeb::test;
using namespace zeb::diagram::report::graphics;

namespace {

const auto* const environment = hostModules<zeb::diagram::ModuleDiagram>();

// Looks for a pixel of exactly this colour and alpha, so blended edges do not count. The image
// must have 32 bits per pixel: its lines then have no padding and can be read as one array.
bool shows(const QImage& image, const QColor& color)
{
    const auto* const pixels = reinterpret_cast<const QRgb*>(image.constBits());
    return std::count(pixels, pixels + image.width() * image.height(), color.rgba()) > 0;
}

class OutputTest : public ReportTest
{
protected:
    // Writes to the same file on each call, so the result has to be read before printing again.
    // The flag chooses between sheets of the pages' own size and the printer's A4.
    QString print(const ZPointer<Form>& form, bool usePagePaperSize)
    {
        const std::unique_ptr<QPrinter> printer(form->createPrinter());
        printer->setOutputFormat(QPrinter::PdfFormat);
        printer->setOutputFileName(m_Folder.filePath("report.pdf"));
        printer->setPageSize(QPageSize(QPageSize::A4));
        EXPECT_TRUE(form->print(printer.get(), true, !usePagePaperSize, usePagePaperSize));
        return printer->outputFileName();
    }
};

TEST_F(OutputTest, PagesFillTheirSheets)
{
    for (const bool usePagePaperSize : {true, false}) {
        const QString pdf = print(load(everything()), usePagePaperSize);
        const QString sizes = runTool("pdfinfo", {"-l", "2", pdf});
        // 210 mm are 210 / 25.4 * 72 = 595 points and 297 mm are 842, so one of the first two
        // sheets is upright and one is landscape.
        EXPECT_TRUE(sizes.contains("595 x 842") && sizes.contains("842 x 595")) << qPrintable(sizes);
        EXPECT_TRUE(sizes.contains(QRegularExpression("PDF version: +1.6"))) << "for pages of more than 200 inches";
        const QString text = runTool("pdftotext", {pdf, "-"});
        EXPECT_TRUE(text.contains("123.456") && text.contains("Größe")) << qPrintable(text);
        // The box ends at 840 and 590 points, near the lower right corner of an 842x595 sheet: a
        // page shrunk or shifted would miss it.
        EXPECT_TRUE(runTool("pdftotext", {"-f", "2", "-x", "720", "-y", "540", "-W", "120", "-H", "50", pdf, "-"})
                        .contains("987.654"));
    }
}

TEST_F(OutputTest, TextsOfADiagramAreTextsOnPaper)
{
    QBuffer svg;
    svg.open(QIODevice::WriteOnly);
    QSvgGenerator generator;
    generator.setOutputDevice(&svg);
    QPainter painter(&generator);
    painter.fillRect(0, 0, 200, 100, Qt::transparent);
    painter.translate(50, 95);
    painter.rotate(-90);
    painter.drawText(0, 0, "Größe & 41.25");
    // QSvgGenerator completes its document when painting ends, so this has to come before the data
    // is read.
    painter.end();
    const QString pdf = print(loadPage("<svg width='200'>" + svg.data().toBase64() + "</svg>"), true);
    EXPECT_THAT(runTool("pdftotext", {pdf, "-"}).toStdString(), testing::HasSubstr("Größe & 41.25"));
}

TEST_F(OutputTest, ImagesHaveTheSizeOfTheirPages)
{
    const QImage a4 = load("<page/>")->createImage(300, 0, 0);
    // 210 / 25.4 * 300 = 2480.3 and 297 / 25.4 * 300 = 3507.9, both cut off rather than rounded.
    EXPECT_EQ(a4.size(), QSize(2480, 3507));
    EXPECT_EQ(a4.dotsPerMeterX(), 11811);

    const auto form = load(everything());
    // Pages are stacked: the widest gives the width, 297, and the heights add up, 297 + 210 = 507.
    // A range that is reversed or lies behind the last page counts as all pages.
    EXPECT_EQ(form->getMaxPageSize(2, 1), QSizeF(297, 507));
    EXPECT_EQ(form->getMaxPageSize(2, 2), QSizeF(297, 210));
    EXPECT_EQ(form->getMaxPageSize(3, 3), QSizeF(297, 507));
    const QImage image = paint(form, 100);
    EXPECT_EQ(image.pixelColor(image.width() - 5, 5).alpha(), 0);
    EXPECT_TRUE(shows(image, "teal") && shows(image, "orange") && shows(image, Qt::gray));
    EXPECT_FALSE(shows(image, Qt::red));
    EXPECT_EQ(image.pixelColor(0, 0), Qt::white) << "no frame";
    EXPECT_FALSE(form->isModified());

    QSvgGenerator generator;
    generator.setFileName(m_Folder.filePath("report.svg"));
    generator.setResolution(254);
    ASSERT_TRUE(form->save(&generator, 0, 0));
    EXPECT_EQ(QSvgRenderer(generator.fileName()).viewBoxF().size().toSize(), QSize(2970, 5070));
}

/// Also run by the next test, on screens of other resolutions.
TEST_F(OutputTest, PaintingIsRepeatable)
{
    const QImage image = paint(load(everything()), 100);
    EXPECT_EQ(paint(load(everything()), 100), image);
    const QByteArray sheets = runTool("pdftoppm", {"-r", "50", print(load(everything()), true)});
    // Hashes without a seed are equal from one process to another, so the next test can compare
    // them. It takes what stands between 'picture ' and ';', so both must stay.
    printf("picture %x %x;", qHashBits(image.constBits(), image.sizeInBytes()), qHash(sheets));
}

TEST_F(OutputTest, TheScreenPlaysNoPart)
{
    const auto paintWith = [](const QString& setting) {
        const QString output =
            runTool("env", {setting, QCoreApplication::applicationFilePath(), "--gtest_filter=*PaintingIsRepeatable"});
        return output.section("picture ", 1).section(';', 0, 0).toStdString();
    };
    const std::string picture = paintWith("QT_FONT_DPI=96");
    // Without this, runs that printed nothing would compare as equal.
    EXPECT_FALSE(picture.empty());
    EXPECT_EQ(paintWith("QT_FONT_DPI=144"), picture);

    QProcess server;
    // With -displayfd 1 Xvfb picks a free display and writes its number to standard output once it
    // is ready, so waiting for output also waits for the server.
    server.start("Xvfb", {"-displayfd", "1", "-dpi", "141"});
    ASSERT_TRUE(server.waitForReadyRead(120'000));
    EXPECT_EQ(paintWith("DISPLAY=:" + server.readLine().trimmed()), picture);
    server.terminate();
    server.waitForFinished();
}

TEST_F(OutputTest, APhotographStandsUpright)
{
    QImage lying(40, 20, QImage::Format_RGB32);
    lying.fill(Qt::white);
    QBuffer jpeg;
    jpeg.open(QIODevice::WriteOnly);
    ASSERT_TRUE(lying.save(&jpeg, "jpg"));
    // The camera's note that the picture is to be turned by a quarter.
    const auto note = QByteArray::fromHex("ffe10022457869660000"
                                          "4d4d002a00000008000101120003000000010006000000000000");
    // A JPEG starts with a two-byte marker, and the note has to follow right behind it.
    EXPECT_EQ(readRasterImage(jpeg.buffer().insert(2, note)).size(), QSize(20, 40));
}

TEST_F(OutputTest, ItemsFollowTheModel)
{
    const auto form = load("<page><group><group id='inner'><rect id='r' width='9' height='9'/></group>"
                           "<ellipse width='5' height='5' visible='false'/></group></page><page/>");
    std::set<const GraphicsItem*> gone;
    GraphicsScene scene(form);
    QObject::connect(&scene, &GraphicsScene::itemAboutToBeDeleted, [&](auto* item) { gone.insert(item); });
    // Gaps of 3 surround the pages: 3 + 210 + 3 = 216 and 3 + 297 + 3 + 297 + 3 = 603.
    EXPECT_EQ(scene.sceneRect(), QRectF(-3, -3, 216, 603));
    // Two pages, two groups and the rect; the hidden ellipse gets its item in Edit mode.
    EXPECT_EQ(scene.items().size(), 5);
    scene.setDisplayMode(DisplayMode::Edit);
    EXPECT_EQ(scene.items().size(), 6);

    auto* const outer = static_cast<ElementGroup*>(elementsOf(form)[0]);
    GraphicsElement* const rect = scene.findElementItem(outer->findElement("r").get());
    scene.findElementItem(outer)->setPos(10, 20);
    EXPECT_EQ(rect->pos(), QPointF(10, 20));
    // The item of the removed group goes together with that of its member, so two are told. From
    // here on rect is a mere key for the set and must not be dereferenced.
    outer->removeElement(outer->findElement("inner"));
    EXPECT_EQ(gone.size(), 2u);
    EXPECT_EQ(gone.count(rect), 1u);

    form->getPages().front()->setPageSize(100, 100);
    EXPECT_EQ(scene.getPageItems().back()->pos(), QPointF(0, 103));
    ASSERT_TRUE(form->load(inForm("<page/>"), nullptr));
    EXPECT_EQ(scene.items().size(), 1);
}

TEST_F(OutputTest, AStrangersReportIsHarmless)
{
    // What must not be reached is red, so a single red pixel gives away that a file was read.
    const QString secret = writeFile("secret.png", createPng(Qt::red));
    const QString style = writeFile("secret.css", "div, p { background-color: red }");
    const QByteArray linking = inSvg("<image width='40' height='20' xlink:href='" + secret.toUtf8() + "'/>");
    const QByteArray nested = "data:image/png;base64," + linking.toBase64();
    const auto svg = [](const QByteArray& data) { return "<svg>" + data.toBase64() + "</svg>"; };
    const auto text = [](const QString& html) { return "<text><![CDATA[" + html + "]]></text>"; };
    const QString invalid = "Given data is not valid svg!";
    // Each level uses the one below twice, so 40 levels stand for 2^40 rects in a few kilobytes.
    QByteArray doubling = "<g id='0'><rect width='9' height='9' fill='red'/></g>";
    for (int i = 0; i < 40; ++i) {
        const QByteArray use = "<use xlink:href='#" + QByteArray::number(i) + "'/>";
        doubling += "<g id='" + QByteArray::number(i + 1) + "'>" + use + use + "</g>";
    }
    // Content and the start of the expected warning; an empty one means that none may come. The P6
    // entry is a bare header that announces 32000 by 1000000 pixels without holding them. The gzip
    // entry shows that packed drawings are searched for links as well.
    const std::pair<QString, QString> cases[] = {
        {"<img src='" + secret + "'/>", "Could not load external image"},
        {"<script src='" + style + "'/>", "Could not open external script file"},
        {"<img>" + linking.toBase64() + "</img>", "Could not load embedded image"},
        {"<img>" + QByteArray("P6 32000 1000000 255 ").toBase64() + "</img>", "Could not load embedded image"},
        {svg(linking), invalid},
        {svg(runTool("gzip", {"-c", writeFile("linking.svg", linking)})), invalid},
        {svg(inSvg("<image width='40' height='20' xlink:href='" + nested + "'/>")), invalid},
        {svg("<?xml-stylesheet type='text/css' href='" + style.toUtf8() + "'?>" + inSvg("")), invalid},
        {svg("<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink'>" + doubling +
             "</svg>"),
         ""},
        {svg(inSvg(QByteArray("<rect/>").repeated(1'500'000))), ""},
        {text("<img src='" + secret + "'><img src='file://" + secret + "'><img src='" + nested + "'>"), ""},
        {text("<table background='" + secret + "'><tr><td>long text</table>"), ""},
        {text("<html><link rel='stylesheet' type='text/css' href='" + style + "'><p>long text</p></html>"), ""},
        {QString("<group>").repeated(5000) + QString("</group>").repeated(5000), "Groups are nested"}};
    // Follows the content of each case on its page: what is refused must not take the rest with
    // it.
    const QString harmless =
        "<text y='100'><![CDATA[<img src='data:image/png;base64," + createPng(Qt::green).toBase64() + "'>]]></text>";
    for (const auto& [content, warning] : cases) {
        SCOPED_TRACE(qPrintable(content.left(80)));
        m_Warnings.clear();
        const QImage image = paint(loadPage(content + harmless));
        EXPECT_FALSE(shows(image, Qt::red));
        EXPECT_TRUE(shows(image, Qt::green));
        // left(-1) returns the whole string, so without an expected warning there must be none at
        // all.
        EXPECT_EQ(m_Warnings.join(' ').left(warning.isEmpty() ? -1 : warning.size()), warning);
    }

    // Counterpart to the first case: with access to files the red does show, which proves that the
    // check above can fail.
    EXPECT_TRUE(shows(paint(loadPage(cases[0].first, FileAccess::RegularFiles)), Qt::red));
    EXPECT_TRUE(
        shows(paint(loadPage(svg(runTool("gzip", {"-c", writeFile("a.svg", inSvg("<circle r='9' fill='red'/>"))})))),
              Qt::red));
    m_Warnings.clear();
    // A device that never ends and is no regular file, so even this access has to refuse it with a
    // warning.
    loadPage("<script src='/dev/zero'/>", FileAccess::RegularFiles);
    EXPECT_EQ(m_Warnings.size(), 1);
}

TEST_F(OutputTest, AllPicturesOfAReportShareOneBudget)
{
    QImage flat(10'000, 10'000, QImage::Format_Mono);
    flat.fill(1);
    QBuffer png;
    flat.save(&png, "png");
    const QString picture = "<img>" + QString(png.data().toBase64()) + "</img>";
    const auto form = loadPage(picture.repeated(20));
    const auto& all = elementsOf(form);
    EXPECT_FALSE(static_cast<ElementImage&>(*all[0]).getImage().isNull());
    // Twenty pictures of 100 million pixels exceed the budget: the first is decoded, the last is
    // not.
    EXPECT_TRUE(static_cast<ElementImage&>(*all[19]).getImage().isNull());
    // What is not shown is not lost.
    QString xml;
    QXmlStreamWriter writer(&xml);
    EXPECT_TRUE(all[19]->save(writer));
    EXPECT_THAT(xml.toStdString(), testing::HasSubstr(png.data().toBase64().toStdString()));

    const ZPointer<Form> crowded = new Form;
    const QString sheet = "<rect width='1000' height='1000'/>";
    EXPECT_FALSE(crowded->load(inForm("<page>" + sheet.repeated(20'000) + "</page>"), nullptr));
    QImage photograph(2000, 1000, QImage::Format_RGB32);
    // Random pixels hardly compress, so the data is large for its number of pixels and is
    // estimated as no work.
    std::generate_n(reinterpret_cast<quint32*>(photograph.bits()), 2'000'000, std::mt19937());
    png.setData({});
    photograph.save(&png, "png");
    EXPECT_EQ(estimateWork(png.data()), 0) << "there may be any number of them";
}

TEST_F(OutputTest, ADrawingThatWouldTakeTooLongIsALineOfText)
{
    const auto drawing = [](int y, const QByteArray& shapes) {
        const QByteArray data = "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 100 20'>" + shapes + "</svg>";
        return QString("<svg y='%1' width='100'>%2</svg>").arg(y).arg(QString(data.toBase64()));
    };
    const QByteArray sheet = "<rect width='100' height='20' fill='red'/>";
    for (const QByteArray& shape : {sheet, QByteArray("<path d='M0 0L100 20' stroke='red'/>")}) {
        const QString crowd = drawing(20, shape.repeated(100'000));
        const auto form = loadPage("<rect width='100' height='9' fillcolor='green'/>" + crowd +
                                   drawing(40, "<rect width='100' height='20' fill='blue'/>"));
        // 254 dots per inch are ten pixels per millimetre, so rows 200 to 400 below are where the
        // crowded drawing lies, and the grey is the text that stands in for it.
        const QImage page = paint(form, 254);
        EXPECT_TRUE(shows(page, "green") && shows(page, "blue") && !shows(page, "red"));
        EXPECT_TRUE(shows(page.copy(0, 200, 1000, 200), Qt::darkGray)) << "no text";
        EXPECT_THAT(toXml(form).toStdString(), testing::HasSubstr(crowd.section('>', 1).toStdString()));
    }
    // 50,000 small dots are drawn, while 30,000 rects of full size on one page are too many below,
    // so the number of shapes alone does not decide.
    const QByteArray dots = QByteArray("<circle cx='50' cy='9' r='1' fill='red'/>").repeated(50'000);
    EXPECT_TRUE(shows(paint(loadPage(drawing(0, dots))), "red"));

    // All of a page share one budget.
    const auto isLastShown = [&](const QString& between) {
        const QString crowd = drawing(0, sheet.repeated(1500)) + between;
        const QImage pages = paint(loadPage(crowd.repeated(20) + drawing(270, sheet.repeated(1500))), 25);
        return pages.pixelColor(50, pages.height() - 15) == "red";
    };
    EXPECT_FALSE(isLastShown(""));
    // With a page for each crowd the same drawings fit, as the budget starts anew on the next
    // page.
    EXPECT_TRUE(isLastShown("</page><page>"));
}

TEST_F(OutputTest, ALongDocumentIsReadPageByPage)
{
    // A diagram of a long path is a strip with thousands of bars.
    QByteArray bars = "<svg xmlns='http://www.w3.org/2000/svg' width='100000' height='100'>";
    for (int i = 0; i < 8000; ++i)
        bars += QString("<rect x='%1' width='9' height='100' fill='red' stroke='red'/>").arg(i * 12).toLatin1();
    const QString diagram = "<svg width='200'>" + (bars + "</svg>").toBase64() + "</svg>";
    // The tags in the CDATA section and in the comment must not be taken for page borders when the
    // document is split.
    const auto form = load(everything() + "<page bgcolor='yellow'><text><![CDATA[</page>]]></text><!-- <page> -->" +
                           diagram + "</page><page/><page><rect width='9' height='9'/></page>");
    const ZPointer<Form> document = new Form;
    ASSERT_TRUE(document->loadDocument(toXml(form).toUtf8()));
    const auto& pages = document->getPages();
    // One of five pages is read after loading; the others wait until they are needed.
    EXPECT_EQ(std::count_if(pages.begin(), pages.end(), [](const auto& page) { return page->isRead(); }), 1);
    // What nobody has looked at is stored as it came, beside what the user has changed.
    for (const auto& changed : {form, document})
        changed->getPages().back()->getElements()[0]->setX(30);
    const ZPointer<Form> again = new Form;
    ASSERT_TRUE(again->load(toXml(document), nullptr));
    EXPECT_FALSE(pages.front()->isRead());
    EXPECT_EQ(toXml(again), toXml(form));
    EXPECT_EQ(paint(document), paint(form));
    EXPECT_TRUE(m_Warnings.isEmpty());

    const ZPointer<Form> damaged = new Form;
    // Loading the document succeeds despite the unknown entity. Painting shows the rect before it
    // and warns once, although it runs twice, and writing keeps the entity as it came.
    ASSERT_TRUE(
        damaged->loadDocument(inForm("<page><rect width='9' height='9' fillcolor='red'/>&unknown;</page>").toUtf8()));
    EXPECT_TRUE(shows(paint(damaged), "red") && shows(paint(damaged), "red"));
    EXPECT_EQ(m_Warnings.size(), 1);
    EXPECT_TRUE(toXml(damaged).contains("&unknown;"));
}

TEST_F(OutputTest, TheValidatorFetchesNothing)
{
    // Takes a free port of this machine, and the form names a schema there, so an attempt to fetch
    // it would show up as a connection.
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    EXPECT_TRUE(
        FormValidator().validate(QString("<form version='0.1' xmlns:i='http://www.w3.org/2001/XMLSchema-instance'"
                                         " i:noNamespaceSchemaLocation='http://127.0.0.1:%1/a.xsd'/>")
                                     .arg(server.serverPort())));
    EXPECT_FALSE(server.hasPendingConnections() || server.waitForNewConnection(0));
}

} // namespace
