/*
 * Checks that names survive the way into a command string and back. The splitter is tried on fixed
 * texts first; then awkward names are quoted, joined with a further argument, split and unquoted
 * again, both alone and as part of a list.
 */
#include "kernel/main/parameter/castclass.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"

#include <gmock/gmock.h>

using namespace zeb::main;
using namespace zeb::util;
using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

std::vector<std::string> split(const char* text)
{
    std::vector<std::string> parts;
    for (const QString& part : ParameterStringAnalyzer::findParameters(text))
        parts.push_back(part.toStdString());
    return parts;
}

struct Splitting
{
    const char* text;
    std::vector<std::string> parts;
};

} // namespace

TEST(Quoting, TextsSplitAtCommasOutsideListsAndQuotes)
{
    // An empty text has no parts, but a comma at the end adds an empty one, and spaces are kept:
    // "a, b ," gives "a", " b " and "". Quotes count inside lists too, so the bracket in "a,]b"
    // does not close its list.
    const Splitting cases[] = {
        {"", {}},
        {"a", {"a"}},
        {"a, b ,", {"a", " b ", ""}},
        {"M1,[1,2,3],7", {"M1", "[1,2,3]", "7"}},
        {"[[1,2],[3,4]],5", {"[[1,2],[3,4]]", "5"}},
        {R"("a,b",c)", {R"("a,b")", "c"}},
        {R"(["a,]b",c],d)", {R"(["a,]b",c])", "d"}},
        {R"("a\",b",c)", {R"("a\",b")", "c"}},
        // What is never closed, or stands inside a word, is an ordinary character.
        {"a [1,b,c", {"a [1", "b", "c"}},
        {R"("a,b)", {R"("a)", "b"}},
        {R"(5" pipe,6" pipe)", {R"(5" pipe)", R"(6" pipe)"}},
        {"a],b", {"a]", "b"}},
    };
    for (const Splitting& c : cases)
        EXPECT_THAT(split(c.text), ElementsAreArray(c.parts)) << c.text;
}

TEST(Quoting, EveryNameComesBackFromACommandString)
{
    const QStringList names{"a,b",   "x(1)", "[y]", "5\" pipe", "back\\slash", "ä ß",  " lead",
                            "a\nb",  "\"",   "\\",  "\\n",      "a\\",         "[",    "]",
                            "\"a\"", "\"a",  ",",   "a\",\"b",  "trail ",      "#fff", ""};
    for (const QString& name : names) {
        const std::string shown = name.toStdString();
        // The added "1" shows whether the quoting holds: a name that leaks a comma or a quote
        // changes the number of parts.
        const auto alone = ParameterStringAnalyzer::findParameters(quoteArgument(name) + ",1");
        ASSERT_EQ(alone.size(), 2u) << shown;
        EXPECT_EQ(ParameterStringAnalyzer::unquote(alone[0]), name) << shown;
        EXPECT_EQ(alone[1], "1");

        const std::vector<QString> list{"first", name, "last"};
        // The converter quotes the elements itself, and the whole list must still pass as one
        // argument.
        QStringVectorCastClass converter;
        const QString text = converter.toString(&list);
        const auto inList = ParameterStringAnalyzer::findParameters(text + ",1");
        ASSERT_EQ(inList.size(), 2u) << shown;
        // fromString returns newly allocated memory, which the caller has to free.
        const std::unique_ptr<std::vector<QString>> read(
            static_cast<std::vector<QString>*>(converter.fromString(inList[0])));
        EXPECT_EQ(*read, list) << shown;
    }
}

// Spaces, slashes, colons and umlauts need no quotes; a comma does.
TEST(Quoting, PlainNamesStayAsTheyAre)
{
    for (const char* name : {"Model 1", "/data/a-b_c.ply", "12:30", "Übung"})
        EXPECT_EQ(quoteArgument(name), name);
    EXPECT_EQ(quoteArgument("a,b"), "\"a,b\"");
}
