/*
 * Checks how strings become commands: which parameter set is chosen for the arguments and which
 * texts come out of the filled values. registerCommands() has to run first, since runString()
 * finds its command by name among the registered ones. A case then goes through the interpreter,
 * and a work that is put into the registered command writes the chosen set and its values into a
 * Filled, which the test compares with its table.
 */
#include "kernel/main/running/simplecommandinterpreter.h"
#include "kernel/tests/host.h"

using namespace zeb::main;

namespace {

using Text = QString;
using Texts = std::vector<QString>;
using Numbers = std::vector<double>;

/// Commands with the parameter sets of the program's own ones.
void registerCommands()
{
    const auto add = [](const char* name) { return &registerCommand(new TestCommand(name, Command::Inline)); };

    add("selectsceneelements")->withSet(1, {parameter<Texts>()})->withSet(2, {});
    add("translate")
        ->withSet(0,
                  {parameter<Text>(), parameter<double>(), parameter<double>(), parameter<double>(), parameter<bool>()})
        ->withSet(1, {parameter<double>(), parameter<double>(), parameter<double>(), parameter<bool>()});
    add("selectpoint")
        ->withSet(0, {parameter<Text>(), parameter<double>(), parameter<double>(), parameter<double>()})
        ->withSet(1, {parameter<double>(), parameter<double>(), parameter<double>()})
        ->withSet(2, {parameter<Text>(), parameter<Numbers>(), parameter<unsigned int>()});
    add("fittoline")
        ->withSet(0, {parameter<Text>(), parameter<double>(), parameter<double>(), parameter<double>()})
        ->withSet(1, {parameter<Text>(), parameter<Numbers>()})
        ->withSet(2, {parameter<Text>(), parameter<double>()});
    add("loadmodel")
        ->withSet(0, {parameter<Text>(), parameter<Text>()})
        ->withSet(1, {parameter<Texts>()})
        ->withSet(2, {parameter<Text>(), parameter<bool>(), parameter<Text>()});
    add("removesceneelement")->withSet(0, {parameter<Text>()});
    add("createsavepoint")
        ->withSet(0, {parameter<QStringList>()})
        ->withSet(1, {parameter<Text>(), parameter<QStringList>()});
    add("playtrajectory")->withSet(0, {parameter<int>(), parameter<int>()})->withSet(1, {parameter<double>()});
    // The empty set takes alignmodels() as set 1. The command registered after it has no empty
    // set, so renamesceneelement() ends in set 0 with an empty text.
    add("alignmodels")->withSet(0, {parameter<double>()})->withSet(1, {});
    add("renamesceneelement")->withSet(0, {parameter<Text>()})->withSet(1, {parameter<Text>(), parameter<Text>()});
    add("measure")
        ->withSet(0, {parameter<double>()})
        ->withSet(1, {parameter<double>(), parameter<Numbers>(), parameter<Numbers>()});
    // Both sets could take three arguments, as a text may contain a comma: selectface(a,b,7) ends
    // in set 0 with a,b as its text, selectface(M1,[a,b],7) in set 1, where [a,b] stays without a
    // value because it has no numbers.
    add("selectface")
        ->withSet(0, {parameter<Text>(), parameter<unsigned int>()})
        ->withSet(1, {parameter<Text>(), parameter<Numbers>(), parameter<unsigned int>()});
    add("undo");

    AbstractParameter* const file = parameter<Text>();
    // A text that converts, against "many" for an int, which doesn't: export(3) gives 3, grid.xml
    // and a third parameter without a value.
    file->setDefaultParameterForDefaultGUI("grid.xml");
    AbstractParameter* const count = parameter<int>();
    count->setDefaultParameterForDefaultGUI("many");
    add("export")->withSet(0, {parameter<int>(), file, count});
}

// Can't be mistaken for a set: the numbers registered here go from 0 to 2, and -1 is expected from
// a command without sets.
constexpr int Refused = -2;
const QString Unset = "(unset)";

struct Filled
{
    int set = Refused;
    QStringList values;
};

Filled runString(const QString& text)
{
    Filled result;
    bool known = false, refused = false;
    Command* const run = SimpleCommandInterpreter().interpretCommand(text, known, refused);
    if (!run)
        return result;
    EXPECT_TRUE(known && !refused);
    // The cast rests on registerCommands(), which makes the commands of these strings as
    // TestCommand.
    auto* const command = static_cast<TestCommand*>(ModuleManager::getCommand(run->getName()));
    // The work refers to the local result, which holds because mode Inline finishes the run before
    // this function returns; each accepted string puts in a work of its own.
    command->work = [&result](TestCommand& self) {
        result.set = self.getSelectedID();
        // A run without a chosen set leaves the list empty, as the cases with undo expect.
        if (const ParameterSet* set = self.getSelectedParameterSet())
            for (AbstractParameter* value : set->getParameterList())
                result.values.append(value->hasValue() ? value->toString() : Unset);
    };
    Overseer::getCommandProcessor()->processCommand(run, Command::Inline);
    return result;
}

} // namespace

TEST(CommandStrings, ChooseAndFillAParameterSet)
{
    registerCommands();
    struct Case
    {
        const char* text;
        int set;
        QStringList values;
    };
    // Arguments are matched by number and by type. translate(1,2,3,1) has four, which fit set 1.
    // loadmodel(/data/scan (2), left.ply,1,inplace) has one comma more than set 2 needs, and the
    // surplus goes to the leading text. removesceneelement(a,b) keeps a,b whole, as its parameter
    // is a text, while playtrajectory(1,2,3) has no text to take the surplus and is refused. An
    // argument that doesn't convert, such as x for a double, leaves its parameter without a value
    // but doesn't refuse the string.
    const Case cases[] = {
        {"selectsceneelements", 2, {}},
        {"selectsceneelements([M1,Sphere])", 1, {"[M1,Sphere]"}},
        {R"(selectsceneelements(["A,B",C]))", 1, {R"(["A,B",C])"}},
        {"translate(Model1,1.5,0,-2,0)", 0, {"Model1", "1.5", "0", "-2", "0"}},
        {"translate(1,2,3,1)", 1, {"1", "2", "3", "1"}},
        {"translate(Model1,x,0,0,0)", 0, {"Model1", Unset, "0", "0", "0"}},
        {"selectpoint(1,2,3)", 1, {"1", "2", "3"}},
        {"selectpoint(M1,[1,2,3],7)", 2, {"M1", "[1,2,3]", "7"}},
        {"fittoline(M1,[0,0,0,1,0,0,0,0,1])", 1, {"M1", "[0,0,0,1,0,0,0,0,1]"}},
        {"fittoline(M1,45)", 2, {"M1", "45"}},
        {"loadmodel(/data/a.ply,1,inplace)", 2, {"/data/a.ply", "1", "inplace"}},
        {"loadmodel(/data/scan (2), left.ply,1,inplace)", 2, {"/data/scan (2), left.ply", "1", "inplace"}},
        {R"(loadmodel("/data/scan (2), left.ply",1,inplace))", 2, {"/data/scan (2), left.ply", "1", "inplace"}},
        {"loadmodel(/data/a.ply)", 1, {"[/data/a.ply]"}},
        // Blanks around an argument don't belong to it, unless they stand in its quotes.
        {"loadmodel( /data/scan (2), left.ply, 1, inplace )", 2, {"/data/scan (2), left.ply", "1", "inplace"}},
        {"renamesceneelement(a, b)", 1, {"a", "b"}},
        {R"(renamesceneelement(a, " b "))", 1, {"a", " b "}},
        {"createsavepoint(S, [positions, selection])", 1, {"S", "[positions,selection]"}},
        {"selectface(M1, [a,b], 7)", 1, {"M1", Unset, "7"}},
        {"alignmodels( )", 1, {}},
        {"removesceneelement(a,b)", 0, {"a,b"}},
        {"selectface(a,b,7)", 0, {"a,b", "7"}},
        {"selectface(M1,[a,b],7)", 1, {"M1", Unset, "7"}},
        {"createsavepoint(Fri Dec 18 02:40:09 2026,[positions])", 1, {"Fri Dec 18 02:40:09 2026", "[positions]"}},
        {"playtrajectory(100,2)", 0, {"100", "2"}},
        {"playtrajectory(2)", 1, {"2"}},
        {"alignmodels(2.5)", 0, {"2.5"}},
        {"alignmodels()", 1, {}},
        {"renamesceneelement()", 0, {""}},
        {"measure(nan)", 0, {Unset}},
        {" undo ", -1, {}},
        {"undo()", -1, {}},
        // Missing arguments take their default texts, where those convert.
        {"export(3)", 0, {"3", "grid.xml", Unset}},
        {"undo(1)", Refused, {}},
        {"playtrajectory(1,2,3)", Refused, {}},
        {"translate(1,2,3,1", Refused, {}},
        {"translate(1,2,3,1) or not", Refused, {}},
        {"Translate(1,2,3,1)", Refused, {}},
        {"", Refused, {}},
    };
    for (const Case& c : cases) {
        const Filled filled = runString(c.text);
        EXPECT_EQ(filled.set, c.set) << c.text;
        EXPECT_EQ(filled.values, c.values) << c.text << "\n" << filled.values.join(" | ").toStdString();
    }
}
