// What a batch run tells of commands that do not do what was asked.

#include "tests/support/builtprogram.h"
#include "tests/support/plytext.h"

using Refusals = zeb::test::BuiltProgram;

namespace {

// The exit status of a script that ran to its end although a command in it was refused.
constexpr int Refused = 2;

} // namespace

TEST_F(Refusals, OneIsEnoughForTheStatusAndTakesOneLine)
{
    // Each command gets a run of its own, so the status can come from no other line, and its text
    // must be printed once, not repeated.
    const std::pair<const char*, const char*> cases[] = {
        {"translate(nobody,1,2,3,0)", "No selected element"},
        {"setcompressionrate(10)", "The compression rate can only be between 0 and 9 (inclusive)"},
        {"setselectionmode(9)", "Invalid mode specified"},
        {"help(nosuch)", "There is no command 'nosuch'"}};
    for (const auto& [line, text] : cases) {
        EXPECT_EQ(run({line}), Refused) << m_Output;
        EXPECT_EQ(QString::fromStdString(m_Output).count(text), 1) << m_Output;
    }
}

TEST_F(Refusals, NoneIsSilentAndTheScriptGoesOn)
{
    // These lines form one script on one scene, so their order counts: the entries that expect "No
    // selected element" stand before the one that selects Coordinatesystem. An entry with a line
    // break holds a command that prepares the refused one.
    const std::pair<const char*, const char*> cases[] = {
        {"undo", "There is no step to undo"},
        {"redo", "There is no step to redo"},
        {"hidesceneelement", "No selected element"},
        {"origintranslate(1,2,3)", "No selected element"},
        {"removesceneelement(MultipleElementsSelection)", "No selected element"},
        {"alignxy", "There is no active scene window"},
        {"alignpresetcenters", "at least two models"},
        {"addchild(nobody,[a])", "Element not found 'nobody'"},
        {"addlineofselectedpoints", "Couldn't add a line"},
        {"removeselectedpoint(0)", "The index must be between 0 and 0"},
        {"selectpoint(Coordinatesystem,0,0,0)", "Sceneelement is not a model"},
        {"transform(Coordinatesystem,[1,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1])", "is not transformable"},
        {"selectsceneelements([Coordinatesystem])\nshowbbox", "has no bounding box"},
        {"measuresystem(7)", "Only 1(metric) or 0(imperial)"},
        {"setstereomode(0,0)", "The disparity must be greater than 0"},
        {"createsavepoint([selection])", "Savepoint does not contain any data"},
        {"renamesavepoint(S,T)", "There is no such savepoint: 'S'"},
        {"createsavepoint(S,[positions])\nrestoresavepoint(S,[selection])", "holds nothing of type 'selection'"}};
    QStringList script;
    for (const auto& [line, text] : cases)
        script << line;
    EXPECT_EQ(run(script), Refused) << m_Output;
    std::size_t position = 0;
    for (const auto& [line, text] : cases) {
        // Searching on behind the last hit demands the messages in the order of the commands. "No
        // selected element" is expected three times, and a search from the start would find the
        // first one again each time.
        position = m_Output.find(text, position + 1);
        // Has to stop the test here: npos + 1 wraps to 0, and the next search would start over
        // from the beginning.
        ASSERT_NE(position, std::string::npos) << line << '\n' << m_Output;
    }
    EXPECT_NE(m_Output.find("That was line 4 of script1: origintranslate(1,2,3)\n"), std::string::npos) << m_Output;
}

TEST_F(Refusals, RemarksOnWorkThatWasDoneAreNone)
{
    // These commands print something or find little to do, but they do what was asked. The
    // savepoint is created first, so that restoring and deleting it succeed.
    EXPECT_EQ(run({"help", "help(rotate)", "upgradescene", "createsavepoint(S,[positions])", "restoresavepoint(S)",
                   "deletesavepoint(S)", "clearselection"}),
              0)
        << m_Output;
}

TEST_F(Refusals, TheSearchForContactsThatTheEndOfTheScriptStopsIsNone)
{
    // Both files hold the same surface, and the script shifts B by just 0.01 in z, so the two lie
    // close together over their whole extent.
    const QByteArray terrain = zeb::test::makeTerrain(40, [](double x, double y) { return 0.01 * x * y; });
    for (const char* const file : {"A.ply", "B.ply"})
        zeb::test::writeFile(path(file), terrain);
    // Nothing follows the translate, so the script can end while contacts are still searched.
    // Breaking off that search must not turn the status into a refusal.
    EXPECT_EQ(run({"activatecollision(1)", "setrealtimecollision(0,50)", "loadmodel(A.ply,1,inplace)",
                   "loadmodel(B.ply,1,inplace)", "translate(B,0,0,0.01,0)"}),
              0)
        << m_Output;
}
