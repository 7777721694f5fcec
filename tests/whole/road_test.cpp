// One road through all modules, from two meshes to all that leaves the program.

#include "tests/whole/entries.h"
#include "tests/whole/terrains.h"

#include <QRegularExpression>

#include <gmock/gmock.h>

using namespace zeb::test;
using testing::HasSubstr;
using testing::Not;
using testing::SizeIs;

namespace {

/// The areas of each time step, as they are written.
typedef std::map<std::string, std::multiset<std::string>> Areas;

// Sends scripts through the built program and reads what they leave behind. Each follow() is a new
// run, so only the files in the folder pass from one to the next. Areas are read from the two
// tables and from the report into the same form, which lets them be compared directly.
class Road : public BuiltProgram
{
protected:
    /// 125,000 triangles together.
    void SetUp() override { writeTerrains(m_Folder.path(), 28); }

    // A script has to succeed and do so without a warning. A failure here ends only this function;
    // the test itself goes on.
    void follow(const QStringList& script)
    {
        ASSERT_EQ(run(script), 0) << m_Output;
        EXPECT_THAT(m_Output, Not(HasSubstr("WARN")));
    }

    /// Tables of all time steps, and the path.
    static QStringList writeTables(const QString& name)
    {
        // The name goes in for %1: "made" gives made.csv, made.essentials, made.planes and
        // made.txt.
        return QStringList{"exportcollisiondata(%1.csv,1)", "saveessentials(%1.essentials)",
                           "exportplanes(hills,%1.planes)", "exportpoints(%1.txt)"}
            .replaceInStrings("%1", name);
    }
    /// What shows the current time step, and the project.
    static QStringList writePictures(const QString& name)
    {
        return QStringList{
            "selectsceneelements([hills,bowl])", "savemodel(%1.ply,1,1)",     "fittoview", "grabimage(%1.png,400)",
            "grabvideo(%1.mp4,160,120,1)",       "saveproject(%1.zebproject)"}
            .replaceInStrings("%1", name);
    }

    /// Without the comments, which tell the time.
    QByteArray readFile(const QString& name) const
    {
        // Hides the function of the same name in zeb::test, which is why that one is called in
        // full here. Only the text files have comment lines to drop.
        return name.endsWith(".txt") ? runTool("sed", {"/^#/d", path(name)}) : zeb::test::readFile(path(name));
    }
    void expectSameFiles(const QString& a, const QString& b, const QStringList& types) const
    {
        for (const QString& type : types) {
            // Two files that are both empty would count as the same, so each must have content
            // first.
            EXPECT_FALSE(readFile(a + type).isEmpty()) << qPrintable(a + type);
            EXPECT_TRUE(readFile(a + type) == readFile(b + type)) << qPrintable(a + " and " + b + type);
        }
    }

    /// From a table with the areas in this column.
    Areas readAreas(const QString& table, int column) const
    {
        Areas areas;
        // Skips the heading, then takes the first column as the time step. A row "3,a,b,c,1.5"
        // read with column 4 adds "1.5" to step "3". The set ignores the order of rows but keeps
        // equal areas apart, and texts are compared, so the digits must agree too.
        for (const QString& row : QString(zeb::test::readFile(path(table))).split('\n', Qt::SkipEmptyParts).mid(1))
            areas[row.section(',', 0, 0).toStdString()].insert(row.section(',', column, column).toStdString());
        return areas;
    }
    Areas readAreasOfReport(const QString& project) const
    {
        const QByteArray container = QByteArray::fromStdString(getEntry(project, "documents/doc_1.bin"));
        QDataStream stream(container);
        qint32 magic, version, type;
        QString name;
        QByteArray compressed;
        // The stream has no field names, so the order and the types must be those in which the
        // report was written.
        stream >> magic >> version >> name >> type >> compressed;
        // qUncompress() expects the length in front of the data, as qCompress() puts it. With the
        // tags gone, a row is a plain text like "[3 : 1.5, 2.25]".
        const QString report = QString(qUncompress(compressed)).remove(QRegularExpression("<[/a-z][^>]*>"));

        Areas areas;
        // From "[3 : 1.5, 2.25]" the first group is the step 3, and the second is split into the
        // areas 1.5 and 2.25.
        for (auto rows = QRegularExpression(R"(\[(\d+) : ([\d., ]+)\])").globalMatch(report); rows.hasNext();) {
            const QRegularExpressionMatch row = rows.next();
            // A step without contacts has a 0 here, and no row in a table.
            for (const QString& area : row.captured(2).split(", "))
                if (area != "0")
                    areas[row.captured(1).toStdString()].insert(area.toStdString());
        }
        return areas;
    }
};

} // namespace

// The search is a run of its own, because the name of its job must be read from the saved project
// before it can be refined. The next run writes tables before and after loading its own project,
// and the last one loads that project afresh and writes all of it again.
TEST_F(Road, LeadsFromTwoMeshesToFilesThatASecondProgramRepeats)
{
    follow({"loadmodel(hills.ply,1,inplace)", "loadmodel(bowl.ply,1,inplace)",
            "setcollisionhandler(octree kdtree threaded pool list global,0.3)", "selectsceneelements([bowl])",
            "addtrajectorygroup",
            "startindentation([hills,TrajectoryGroup],2,20,20,0,20,0,90,[0,0,1],16,40,0.25,1,5,-5,5)",
            "saveproject(searched.zebproject)"});

    // A job is named after the minute of its start.
    const QRegularExpression title("<job name=\"([^\"]+)\"");
    const QString job =
        title.match(QString::fromStdString(getEntry("searched.zebproject", "indentation/*"))).captured(1);
    follow(QStringList{"loadproject(searched.zebproject)", "refine(\"" + job + "\",1,5,0.2,2,0.2,0.5,2,1,1,1)",
                       "starttrajectory(TrajectoryGroup,0.3,[-4,0,4.62,3.4,0,4.1])",
                       "selectface(hills,[6400,6401,6402,6403,6404,6405,6406,6407],1)", "fittoplane(hills)",
                       "clearselection", "addreferenceplane(hills,0,0,0,0,0.1,1)",
                       "createsavepoint(Arrived,[positions])", "createreport", "viewscene"} +
           writeTables("made") +
           // The contacts of the first time step are shown from now on.
           QStringList{"saveproject(made.zebproject)", "loadproject(made.zebproject)"} + writeTables("first") +
           writePictures("first"));
    // Starts from the file alone, so whatever the project does not keep would show as a
    // difference.
    follow(QStringList{"loadproject(first.zebproject)"} + writeTables("second") + writePictures("second"));

    const QStringList tables = {".csv", ".essentials", ".planes", ".txt"};
    // Pictures are compared only below, since none were written under the name "made".
    expectSameFiles("made", "first", tables);
    expectSameFiles("first", "second", tables + QStringList{".ply", ".png", ".mp4"});
    const auto entries = readEntries(path("first.zebproject"));
    EXPECT_TRUE(entries == readEntries(path("second.zebproject")));
    // Two models with their contacts, and two jobs.
    for (const auto& [folder, count] : {std::pair("models/", 2), {"collision/?", 2}, {"indentation/?", 2}})
        EXPECT_EQ(std::count_if(entries.begin(), entries.end(),
                                [&](const auto& entry) { return entry.first.startsWith(QString(folder)); }),
                  count)
            << folder;

    // The same areas stand in three places: the fifth column of one table, the fourth of the
    // other, and the report. Asking for more than 20 steps keeps three empty readings from
    // agreeing.
    const Areas areas = readAreas("made.csv", 4);
    EXPECT_THAT(areas, SizeIs(testing::Gt(20)));
    EXPECT_EQ(readAreas("made.essentials", 3), areas);
    EXPECT_EQ(readAreasOfReport("made.zebproject"), areas);

    // Both models were selected when the file was written, so it holds the triangles of the two
    // together.
    EXPECT_THAT(runTool("assimp", {"info", path("first.ply"), "-r"}).toStdString(),
                testing::ContainsRegex("Faces: +125440\n"));
    // Gives one line with codec, width, height and the number of frames actually decoded, such as
    // "h264,160,120,25".
    const auto probe = [this](const QString& file) {
        return runTool("ffprobe", {"-v", "error", "-count_frames", "-show_entries",
                                   "stream=codec_name,width,height,nb_read_frames", "-of", "csv=p=0", path(file)})
            .toStdString();
    };
    EXPECT_THAT(probe("first.png"), testing::StartsWith("png,400,"));
    // The pattern wants two digits or more, so a video of fewer than ten frames fails.
    EXPECT_THAT(probe("first.mp4"), testing::MatchesRegex("h264,160,120,[1-9][0-9]+\n"));
}
