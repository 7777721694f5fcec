// Random pieces of work, which the program must be able to take back, to keep and to repeat.
//
// A longer run by hand; each round has the seed after that of the round before:
//
//     TAMSOR_SEED=7 TAMSOR_ROUNDS=100 scripts/with-virtual-display build/tests/program_repeats_test

#include "kernel/main/commandline.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "tests/support/builtprogram.h"
#include "tests/support/commandaction.h"
#include "tests/whole/entries.h"
#include "tests/whole/longruns.h"
#include "tests/whole/terrains.h"

#include <iostream>
#include <random>

using namespace zeb::test;

namespace {

/// What people do with two or three scans.
const QStringList Work = {
    "translate(%model,%step,%step,%step,0)",
    "translate(%model,%step,%step,%step,0)",
    "translate(%model,%step,%step,0.6,1)",
    "translate(%step,%step,%step,0)",
    "rotate(%model,%step,%step,1,%angle,1,0)",
    "rotate(0,%step,1,%angle,1,0)",
    "transform(%model,[1,0,0,0,0,1,0,0,0,0,1,0,%step,%step,0.3,1])",
    "origintranslate(%step,%step,%step)",
    "selectsceneelements([%model])",
    "selectsceneelements([hills,bowl])",
    "selectsceneelements([bowl,dish])",
    "selectsceneelements([hills,bowl,dish])",
    "selectsceneelements([TrajectoryGroup])",
    "alignpresetcenters",
    "alignmodels(0.1)",
    "loadmodel(dish.ply)",
    "removesceneelement(%element)",
    "addtrajectorygroup",
    "addclippingplane",
    "addlightsource",
    "addindentationplane",
    "addselectionplane",
    "addsphere",
    "addboundingbox",
    "addchild(%element,[%model])",
    "reorderchilds(Coordinatesystem,[dish,bowl])",
    "hidesceneelement",
    "renamesceneelement(bowl,Später)",
    "renamesceneelement(Später,bowl)",
    "measure(%size)",
    "upgradescene",
    "measuresystem(%switch)",
    "setlod(%model,0.5)",
    "setrealtimecollision(%switch,50)",
    "setcollisiongroupsettings(%switch,%switch)",
    "setcollisionhandler(octree kdtree threaded pool list global,%size)",
    "createsavepoint(%savepoint,[positions])",
    "createsavepoint(%savepoint,[positions,selection,collisions])",
    "restoresavepoint(%savepoint)",
    "restoresavepoint(%savepoint,[positions])",
    "deletesavepoint(%savepoint)",
    "starttrajectory(%model,0.4,[-1,0,1.5,%step,0,0.9])",
    "starttrajectory(TrajectoryGroup,0.4,[0,%step,1.5,0,0,0.9])",
    "starttriangletrajectory(%model,0.5,[-1,0,3,1,0,3,0,2,3,0,0,2,2,0,2,1,2,2],0,0,0,0)",
    "addscenepathpoint(%step,%step,1.5)",
    "addscenetriangle(-1,0,3,1,0,3,0,2,3,%model)",
    "importpoints(path.txt,1)",
    "clearpoints",
    "converge(%model)",
    "startindentation([hills,TrajectoryGroup],2,90,90,0,90,0,90,[0,0,1],16,40,0.25,1,5,-5,5)",
    "deletetimesteps(%count,%count)",
    "selectface(%model,[%count,11,12,13,14],1)",
    "createtimestepfromselection",
    "deletefacesfromtimesteps(0,%count)",
    "setelementtimestepcolor(%model,%count,10,20,30)",
    "subordinateFaces",
    "clearselection",
    "selectpoint(%model,%step,%step,%step)",
    "selectpoint(%model,%step,%step,%step)",
    "addlineofselectedpoints",
    "removeselectedpoint(%count)",
    "fittoplane(%model)",
    "fittoline(%model,[-0.5,0,0.3,0.5,0,0.3,0,%step,1])",
    "addreferenceplane(%model,0,0,0,%step,0.1,1)",
    "createreport",
    "createdocument",
    "clearscene\nloadproject(kept.zebproject)",
};

/// What cannot be repeated after a load: the history is new, and files that are read later must stay as they are.
const QStringList OnlyBefore = {"undo", "undo", "redo", "exportpoints(path.txt)", "saveproject(kept.zebproject)"};

/// Settings of the user, which no project keeps.
const QStringList Settings = {"setrealtimecollision(0,50)", "setcollisiongroupsettings(1,0)", "measuresystem(1)"};

// The texts that may stand for each placeholder. One listed twice is drawn twice as often: "bowl"
// fills %model in two of five cases. No value may contain a placeholder, or the replacing in
// invent() might not end.
const std::vector<std::pair<QString, QStringList>> Values = {
    {"%model", {"hills", "bowl", "bowl", "dish", "Später"}},
    {"%element", {"dish", "ClippingPlane", "LightSource", "TrajectoryGroup", "Coordinatesystem"}},
    {"%step", {"0", "0.1", "-0.15", "0.3", "-0.4", "0.0625"}},
    {"%angle", {"3", "-10", "45", "180"}},
    {"%size", {"0.2", "0.25", "0.5"}},
    {"%switch", {"0", "0", "1"}},
    {"%savepoint", {"Early", "Late"}},
    {"%count", {"0", "1", "3", "10"}},
};

/// Files keep fewer digits of some numbers than the program has.
bool areClose(const QString& a, const QString& b, double tolerance = 1e-5)
{
    // Finds numbers with or without sign, fraction and exponent, such as -0.15 or 1.5e-07.
    const QRegularExpression number(R"(-?\d+(\.\d+)?(e[-+]\d+)?)");
    auto ofA = number.globalMatch(a), ofB = number.globalMatch(b);
    while (ofA.hasNext() && ofB.hasNext()) {
        const double x = ofA.next().captured().toDouble(), y = ofB.next().captured().toDouble();
        // The tolerance grows with the number: with 1e-5, a value of 100 may differ by 0.00101,
        // and one near 0 by about 0.00001. The negated form also refuses a difference that is not
        // a number, which a plain "greater than" would let pass.
        if (!(std::abs(x - y) <= tolerance * (1 + std::abs(x))))
            return false;
    }
    // With the numbers taken out, what stands between them must be the same letter for letter.
    return QString(a).remove(number) == QString(b).remove(number);
}

// Makes up scripts, has them done by a program in a process of its own, and compares the files
// which that has saved. The link between both processes is the folder: the script goes in, and
// projects and tables come out. All choices are drawn from m_Random, so a seed stands for one
// certain piece of work.
class RandomWork : public BuiltProgram
{
protected:
    RandomWork()
    {
        // The terrains must be there before a script runs. The dish is a shallow bowl, 0.3 high in
        // the middle and 0.5 at a distance of 1.
        writeTerrains(m_Folder.path(), 6);
        writeFile(path("dish.ply"), makeTerrain(2, [](double x, double y) { return 0.3 + 0.2 * (x * x + y * y); }));
    }

    // The standard fixes the numbers of mt19937 but not those of its distributions, so the plain
    // remainder gives the same choice with every library. The list must not be empty.
    QString choose(const QStringList& texts) { return texts[int(m_Random() % unsigned(texts.size()))]; }

    // What is in more is put into the same draw as Work, entry by entry, so its chance depends on
    // how often it is listed.
    QStringList invent(int count, const QStringList& more = {})
    {
        QStringList commands;
        while (commands.size() < count) {
            QString command = choose(Work + more);
            for (const auto& [placeholder, values] : Values)
                for (int at; (at = command.indexOf(placeholder)) >= 0;)
                    command.replace(at, placeholder.size(), choose(values));
            // An entry that holds two lines counts as one piece here, but becomes two commands in
            // the script.
            commands << command;
        }
        return commands;
    }

    // The files share one name, which the comparing functions take: "made" gives made.zebproject,
    // made.csv, made.essentials, made.planes and made.txt.
    static QStringList save(const QString& name)
    {
        return QStringList{"saveproject(%1.zebproject)", "exportcollisiondata(%1.csv,1)",
                           "saveessentials(%1.essentials)", "exportplanes(hills,%1.planes)", "exportpoints(%1.txt)"}
            .replaceInStrings("%1", name);
    }

    /// In a program of its own.
    void follow(const QStringList& script)
    {
        writeFile(path("script"), script.join('\n').toUtf8());
        QProcess program;
        program.setProcessChannelMode(QProcess::MergedChannels);
        program.setWorkingDirectory(m_Folder.path());
        // Starts this very test program again with just the test at the end of the file. The first
        // flag is needed because GoogleTest leaves out disabled tests even when the filter names
        // them. The script is found through the working directory.
        program.start(QCoreApplication::applicationFilePath(),
                      {"--gtest_also_run_disabled_tests", "--gtest_filter=*.DISABLED_ProgramWithDetection"});
        EXPECT_EQ(finish(program), 0) << m_Output;
    }

    /// Without the comments, which tell the time.
    QString readTable(const QString& name) const
    {
        // The multiline option lets the pattern match at each line. The line ends stay, so a
        // comment leaves an empty line behind.
        return QString(readFile(path(name))).remove(QRegularExpression("^#.*$", QRegularExpression::MultilineOption));
    }

    // Entries are compared pair by pair, so both projects must hold the same ones in the same
    // order. The tables must agree exactly, whatever the tolerance.
    void expectSameProject(const QString& a, const QString& b, double tolerance) const
    {
        const auto ofA = readEntries(path(a + ".zebproject")), ofB = readEntries(path(b + ".zebproject"));
        ASSERT_EQ(ofA.size(), ofB.size()) << qPrintable(a + " and " + b);
        // Entries that are equal byte for byte need no reading of numbers. With a tolerance of 0 a
        // number may still be written in another way, such as 1.0 for 1, but must have the same
        // value.
        for (std::size_t i = 0; i < ofA.size(); ++i)
            EXPECT_TRUE(ofA[i] == ofB[i] ||
                        (ofA[i].first == ofB[i].first && areClose(ofA[i].second, ofB[i].second, tolerance)))
                << qPrintable(a + " and " + b + ": " + ofA[i].first);
        for (const QString& type : Tables)
            EXPECT_EQ(readTable(a + type).toStdString(), readTable(b + type).toStdString()) << qPrintable(type);
    }

    /// Compares all but names, colours and reports, which tell when the work was done.
    void expectSameResults(const QString& a, const QString& b) const
    {
        // Only the tree of elements and the description of the path are taken from the projects,
        // with the wider tolerance that areClose() has by default.
        for (const char* const entry : {"scenetree.xml", "trajectory/infos.xml"})
            EXPECT_TRUE(areClose(QString::fromStdString(getEntry(a + ".zebproject", entry)),
                                 QString::fromStdString(getEntry(b + ".zebproject", entry))))
                << entry;
        for (const QString& type : Tables)
            EXPECT_TRUE(areClose(readTable(a + type), readTable(b + type))) << qPrintable(type);
    }

    // The endings that save() writes beside the project; a new table there is compared only when
    // it is listed here too.
    const QStringList Tables = {".csv", ".essentials", ".planes", ".txt"};
    std::mt19937 m_Random;
};

} // namespace

// Each round asks three questions. Does undoing and redoing lead back to the same project? Does a
// loaded project equal the one that was saved? And does the same further work give the same
// results after a load as without one?
TEST_F(RandomWork, IsTakenBackKeptAndRepeated)
{
    // By default seeds 1 and 2 are done.
    const unsigned first = readNumber("TAMSOR_SEED", 1), rounds = readNumber("TAMSOR_ROUNDS", 2);
    for (unsigned seed = first; seed < first + rounds; ++seed) {
        // Seeding anew in each round makes it independent of those before, so a seed that failed
        // can be run alone.
        m_Random.seed(seed);
        // No project keeps what is selected. The last move leaves nothing to redo.
        const QStringList before = QStringList{"loadmodel(hills.ply,1,inplace)", "loadmodel(bowl.ply,1,inplace)",
                                               "loadmodel(dish.ply,1,inplace)", "saveproject(kept.zebproject)"} +
                                   Settings + invent(25, OnlyBefore) + Settings +
                                   QStringList{"translate(hills,0,0,-0.01,0)", "clearselection"};
        // Begins with a fixed selection, because one program comes here with what it had selected
        // and the other from a fresh load.
        const QStringList after =
            QStringList{"selectsceneelements", "selectsceneelements([hills])"} + Settings + invent(15);
        QStringList back, forth;
        // Draws 0 to 5 steps. With 3, three times undo is followed by three times redo, which
        // should end where it began.
        for (unsigned steps = m_Random() % 6; steps > 0; --steps) {
            back << "undo";
            forth << "redo";
        }
        // The first program saves before and after the way back and forth, then goes on working
        // without a load.
        follow(before + save("made") + back + forth + save("redone") + after + save("next"));
        // The second program knows only the file: it sets the settings by itself, loads, saves at
        // once and then does the same further work.
        follow(Settings + QStringList{"loadproject(made.zebproject)"} + save("loaded") + after + save("repeated"));
        // Makes sure that there is a scene to compare, as two empty ones would agree in
        // everything.
        ASSERT_THAT(getEntry("made.zebproject", "scenetree.xml"), testing::HasSubstr("\"hills\""));
        // A reference plane that has followed its model there and back may have another last digit.
        expectSameProject("made", "redone", 1e-12);
        // No tolerance here: a load followed by a save must not change the value of a number.
        expectSameProject("made", "loaded", 0);
        expectSameResults("next", "repeated");
        // Stops at the first seed that fails and prints its commands, before the next round writes
        // over the files.
        ASSERT_FALSE(HasFailure()) << "Seed " << seed << ":\n" << qPrintable((before + back + after).join('\n'));
    }
}

/// Only a button switches detection on, so the work is done by the program inside this one.
TEST(RandomWorkOf, DISABLED_ProgramWithDetection)
{
    const zeb::main::CommandLine commandLine({"tamsor", "--settings", "settings.ini", "--batch"});
    const zeb::main::Program program(QCoreApplication::applicationDirPath() + "/../bin/modules");
    // Triggered before the first line of the script, so all of the work is done with detection on.
    actionOf("activatecollision")->trigger();
    // Random work is often refused, and a script would end there.
    for (const QString& command : QString(readFile("script")).split('\n')) {
        // Written and flushed before the command runs, so if the program dies, the last line of
        // the output names the command it died in.
        std::cout << "> " << command.toStdString() << std::endl;
        zeb::main::CommandStep().run(command);
    }
}
