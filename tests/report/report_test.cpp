/*
 * Checks the reports that the program adds to a project after a trajectory. The built program
 * follows the path and saves the project; this process then takes the report out of the archive,
 * prints it to a PDF with the module's own Form, and reads pages and numbers back with pdfinfo and
 * pdftotext. Reports have to be switched on before the path starts, which the scripts do with
 * setautomatedreports(1).
 */
#include "module_diagram/modulediagram.h"
#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/form.h"
#include "module_diagram/report/storage/document.h"
#include "tests/support/builtprogram.h"
#include "tests/support/hostedmodules.h"
#include "tests/support/plytext.h"

#include <QBuffer>
#include <QPrinter>
#include <QRegularExpression>

#include <gmock/gmock.h>

using namespace testing;
using namespace zeb::diagram::report;

namespace {

// Initialised before main() can start a test. The report classes are used in this process too, not
// just in the program that run() starts.
const auto* const environment = zeb::test::hostModules<zeb::diagram::ModuleDiagram>();

// The cube goes 43.5 along x at a height of 1.3; the report numbers the timesteps of this path
// from 0 to 44.
constexpr char Path[] = "starttrajectory(cube,1,[-22,0,1.3,21.5,0,1.3])";

/// With a cube that slides over a sheet.
class PathReports : public zeb::test::BuiltProgram
{
protected:
    void SetUp() override
    {
        zeb::test::writeFile(path("sheet.ply"), zeb::test::makeSheet());
        zeb::test::writeFile(path("cube.ply"), zeb::test::makeCube());
    }

    // Puts the loading of both meshes and the choice of the collision handler before the script.
    // The surroundings are shell commands that come before the program; the default does nothing.
    int runOnScene(const QStringList& script, const QString& surroundings = "true")
    {
        return run(QStringList{"loadmodel(sheet.ply,1,inplace)", "loadmodel(cube.ply,1,inplace)",
                               "setcollisionhandler(octree kdtree threaded pool list global,0.8)"} +
                       script,
                   surroundings);
    }

    QStringList getReportNames(const QString& project) const
    {
        return zeb::test::findAll(QString::fromStdString(getEntry(project, "documents/master.xml")),
                                  "name=\"([^\"]*)\"");
    }

    // Takes the document with number 1, unpacks its container in memory and gives the report
    // inside, or an empty array if the container can't be loaded.
    QByteArray getReport(const QString& project) const
    {
        QByteArray container = QByteArray::fromStdString(getEntry(project, "documents/doc_1.bin"));
        QBuffer buffer(&container);
        buffer.open(QIODevice::ReadOnly);
        const std::optional<Document> document = Document::load(&buffer);
        return document ? document->getData() : QByteArray();
    }

    QString print(const QByteArray& report) const
    {
        const zeb::util::ZPointer<Form> form = new Form;
        EXPECT_TRUE(form->load(QString(report), nullptr));
        const std::unique_ptr<QPrinter> printer(form->createPrinter());
        printer->setOutputFormat(QPrinter::PdfFormat);
        printer->setOutputFileName(path("report.pdf"));
        EXPECT_TRUE(form->print(printer.get(), true, false, true));
        return printer->outputFileName();
    }

    /// "step area" of each region.
    QStringList getExportedAreas() const
    {
        // The first row is the header and is dropped. Going through a double removes trailing
        // zeros, as the report prints none: step 12 with an area of 3.500 becomes "12 3.5".
        QStringList areas;
        for (const QString& row :
             QString(zeb::test::readFile(path("areas.csv"))).split('\n', Qt::SkipEmptyParts).mid(1))
            areas << row.section(',', 0, 0) + " " + QString::number(row.section(',', 4, 4).toDouble());
        return areas;
    }
};

} // namespace

TEST_F(PathReports, EveryPathIsFollowedByOneThatHoldsAllItsAreas)
{
    // Switching the reports on twice must still give one report for a path. The second path adds
    // another, and the third, with reports off, adds none.
    ASSERT_EQ(runOnScene({"setautomatedreports(1)", "setautomatedreports(1)", Path, "saveproject(first.zebproject)",
                          "exportcollisiondata(areas.csv,1)", Path, "saveproject(second.zebproject)",
                          "setautomatedreports(0)", Path, "saveproject(third.zebproject)"}),
              0)
        << m_Output;
    const QStringList names = getReportNames("first.zebproject");
    ASSERT_EQ(names.size(), 1);
    EXPECT_THAT(names[0].toStdString(), AllOf(StartsWith("Report ("), EndsWith(")")));
    EXPECT_EQ(getReportNames("second.zebproject").size(), 2);
    EXPECT_EQ(getReportNames("third.zebproject"), getReportNames("second.zebproject"));

    const QString pdf = print(getReport("first.zebproject"));
    // With -l pdfinfo lists the size of each page up to the ninth, in points: one upright A4 page
    // and three lying ones.
    const QString sizes = zeb::test::runTool("pdfinfo", {"-l", "9", pdf});
    EXPECT_EQ(sizes.count("595 x 842"), 1) << qPrintable(sizes);
    EXPECT_EQ(sizes.count("842 x 595"), 3) << qPrintable(sizes);

    QStringList printed;
    int page = 1;
    // A page holds up to 20 timesteps, so 45 of them fill pages 2 and 3 and leave five for page 4.
    // Page 1 has no table to check.
    for (const char* steps : {"0 to 19", "20 to 39", "40 to 44"}) {
        const QString number = QString::number(++page);
        const QString text = zeb::test::runTool("pdftotext", {"-f", number, "-l", number, "-layout", pdf, "-"});
        EXPECT_TRUE(text.contains(QString("Timesteps %1\n").arg(steps))) << qPrintable(text);
        EXPECT_TRUE(text.contains(QString("Page %1 of 4\n").arg(page))) << qPrintable(text);
        // A row is a step and two areas: "3 12.5 7.25" gives "3 12.5" and "3 7.25". The space
        // around it is looked at but not consumed, so tables that stand side by side on one line
        // are found too.
        const QRegularExpression rows("(?<=^|\\s)(\\d+) +(\\d+\\.?\\d*) +(\\d+\\.?\\d*)(?=\\s|$)");
        for (auto all = rows.globalMatch(text.section("Timesteps", 1)); all.hasNext();) {
            const QRegularExpressionMatch row = all.next();
            printed << row.captured(1) + " " + row.captured(2) << row.captured(1) + " " + row.captured(3);
        }
    }
    // 45 timesteps with two areas each. The export and the printed report may come from different
    // runs of the path, but both follow the same Path.
    EXPECT_EQ(getExportedAreas().size(), 90);
    for (const QString& area : getExportedAreas())
        EXPECT_TRUE(printed.contains(area)) << qPrintable(area);
}

TEST_F(PathReports, ThereIsNoneOfAPathThatCouldNotStart)
{
    // At the origin the cube already touches the sheet, so the path is refused before its first
    // step and must leave no report behind.
    EXPECT_NE(
        runOnScene({"setautomatedreports(1)", "starttrajectory(cube,1,[0,0,0,9,0,0])", "saveproject(a.zebproject)"}),
        0);
    EXPECT_THAT(m_Output, HasSubstr("start position is in collision"));
    EXPECT_THAT(getReportNames("a.zebproject"), IsEmpty());
}

TEST_F(PathReports, TheScreenPlaysNoPart)
{
    QProcess server;
    // With -displayfd 1 the server picks a free display and writes its number to its output once
    // it is ready. Waiting for that line is thus also waiting for the server.
    server.start("Xvfb", {"-displayfd", "1", "-dpi", "141"});
    ASSERT_TRUE(server.waitForReadyRead(zeb::test::Patience));
    std::set<QByteArray> reports;
    for (const QString& surroundings : {QString("export QT_FONT_DPI=96"), QString("export QT_FONT_DPI=144"),
                                        "export DISPLAY=:" + QString(server.readLine()).trimmed()}) {
        ASSERT_EQ(runOnScene({"setautomatedreports(1)", Path, "saveproject(a.zebproject)"}, surroundings), 0);
        // Equal reports fall together in the set, so a size of 1 means that neither the font
        // resolution nor the 141 dpi display changed a byte.
        reports.insert(getReport("a.zebproject"));
    }
    EXPECT_EQ(reports.size(), 1u);
    server.terminate();
    server.waitForFinished();
}
