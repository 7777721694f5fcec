/*
 * Finds the contacts of two overlapping plates in this process, saves them as a project and a
 * table, and lets the built program load that project and write both again. The table and the
 * stored contacts have to match byte for byte. The Program of this process lives only inside
 * findContacts(), so it has ended before run() starts the built one.
 */
#include "kernel/main/overseer.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "tests/support/builtprogram.h"
#include "tests/support/commandaction.h"
#include "tests/support/plytext.h"

#include <gmock/gmock.h>

using namespace zeb::main;
using zeb::test::readFile;

namespace {

/// Only a button switches detection on, so the contacts are found by the program inside this test, and the
/// built one gets their project.
class ContactFiles : public zeb::test::BuiltProgram
{
protected:
    // The plate has ten by ten unit squares parallel to the x-y plane; only its offset in x and
    // its height vary.
    void writePlate(const QString& name, double x, double z) const
    {
        const auto at = [&](double i, double j) { return zeb::test::Grids::Point{x + i, j, z}; };
        zeb::test::writeFile(path(name + ".ply"), zeb::test::Grids().add(10, 10, at).toPly());
    }

    // A failed assertion in the loop leaves only this method, so the caller has to wrap the call
    // in ASSERT_NO_FATAL_FAILURE to stop as well.
    void findContacts()
    {
        writePlate("A", 0, 0);
        // B shares the strip from x = 5 to 10 with A. The translation by -0.001 further down
        // narrows the gap from 0.125 to 0.124.
        writePlate("B", 5, 0.125);
        zebSettings()->setValue("settings/realtimecollision", false);
        const Program program(QCoreApplication::applicationDirPath() + "/../bin/modules");
        zeb::test::actionOf("activatecollision")->trigger();
        for (const QString& command :
             {"loadmodel(" + path("A.ply") + ",1,inplace)", "loadmodel(" + path("B.ply") + ",1,inplace)",
              QString("translate(B,0,0,-0.001,0)"), "saveproject(" + path("first.zebproject") + ")",
              "exportcollisiondata(" + path("first.csv") + ",1)"})
            ASSERT_TRUE(CommandStep().run(command)) << qPrintable(command);
    }

    /// The colours of each model's first group and of its first overlay.
    std::vector<int> readHues() const
    {
        QDataStream models(QByteArray::fromStdString(getEntry("first.zebproject", "*.zebcollision")));
        QDataStream overlays(QByteArray::fromStdString(getEntry("first.zebproject", "collision/overlaycolors.bin")));
        // Half the size is one entry only while both entries are equally long, as they are with
        // names of one letter and equal contacts.
        const qint64 entrySize = models.device()->size() / 2;
        // The overlays are read straight through, so each model must have exactly one: the count
        // is read only to get past it.
        overlays.skipRawData(4);
        std::vector<int> hues;
        for (int model = 0; model < 2; ++model) {
            QString text;
            qint32 count = 0;
            QColor group, overlay;
            // Magic, version, visibility, two counts and the time come before the name.
            models.device()->seek(model * entrySize + 21);
            models >> text >> text >> group;
            overlays >> text >> count >> overlay;
            hues.insert(hues.end(), {group.hue(), overlay.hue()});
        }
        return hues;
    }
};

} // namespace

TEST_F(ContactFiles, AreTheSameInEveryRunAndComeBackExactly)
{
    ASSERT_NO_FATAL_FAILURE(findContacts());
    // Each triangle is half a unit square, so 120 of them have an area of 60, which is six columns
    // of ten squares: the five in the shared strip and the one that touches its edge.
    const QByteArray table = readFile(path("first.csv"));
    // Other modules may add columns.
    EXPECT_THAT(table.toStdString(), testing::MatchesRegex("Timestep,Model,Name,Triangles,Area,Comment[^\n]*\n"
                                                           "0,A,0,120,60,[^\n]*\n0,B,0,120,60,[^\n]*\n"));
    // The order is group of A, overlay of A, group of B, overlay of B. Colours drawn at random
    // would not meet fixed numbers.
    EXPECT_THAT(readHues(), testing::ElementsAre(293, 48, 326, 300));

    EXPECT_EQ(
        run({"loadproject(first.zebproject)", "exportcollisiondata(second.csv,1)", "saveproject(second.zebproject)"}),
        0)
        << m_Output;
    EXPECT_EQ(readFile(path("second.csv")), table);
    EXPECT_EQ(getEntry("second.zebproject", "*.zebcollision"), getEntry("first.zebproject", "*.zebcollision"));

    EXPECT_NE(run({"loadproject(first.zebproject)", "exportcollisiondata(missing/table.csv,1)"}), 0);
    EXPECT_THAT(m_Output, testing::HasSubstr("could not be written"));

    // Spreadsheets expect the numbers of the desktop, unless the user has chosen.
    const auto getAreas = [this](const QString& delimiter) {
        // Field 4 of the first row is the area of A. Format 1 separates by commas and keeps the
        // decimal point, while format 3 separates by semicolons and takes its decimal sign from
        // the locale or the user.
        run({"measuresystem(0)", "loadproject(first.zebproject)", delimiter, "exportcollisiondata(plain.csv,1)",
             "exportcollisiondata(excel.csv,3)"},
            "export LC_ALL=de_DE.UTF-8");
        const QString plain = readFile(path("plain.csv")), excel = readFile(path("excel.csv"));
        return plain.section("\r\n", 1, 1).section(',', 4, 4) + ' ' + excel.section("\r\n", 1, 1).section(';', 4, 4);
    };
    // The 60 square millimetres come out in square inches here: 60 / 645.16 = 0.0930002.
    EXPECT_EQ(getAreas(""), "0.0930002 0,0930002");
    EXPECT_EQ(getAreas("setdecimaldelimiter(.)"), "0.0930002 0.0930002");
    EXPECT_EQ(getAreas("setdecimaldelimiter(default)"), "0.0930002 0,0930002");
}
