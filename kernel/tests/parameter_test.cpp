/*
 * Follows values from text to typed memory and back. A cast class turns a text into an allocated
 * value, a Parameter holds the pointer and keeps bound client pointers in step, and TypeSolver
 * passes values from one parameter to another. Sets of parameters are then saved to XML and read
 * back, and grouped in a CustomDataObject. Much of it is about ownership: which parameter frees a
 * value, and which one merely shares it.
 */
#include "kernel/main/parameter/customdataobject.h"
#include "kernel/main/parameter/parameter.h"
#include "kernel/main/parameter/parameterset.h"
#include "kernel/main/parameter/typesolver.h"

#include <gmock/gmock.h>

#include <limits>

using namespace zeb::main;
using testing::ElementsAre;
using testing::Pointee;

namespace {

/// Converts to and from numbers, and counts what it has to free.
class CountingCastClass : public IntegerCastClass
{
public:
    // Makes the parameter free its values through deleteValue, where they are counted.
    CountingCastClass() { m_NeedsSpecialDeletion = true; }

    // One text fails by an exception, which parameters treat differently from the null of an
    // ordinary failure; other texts go to the base class.
    void* fromString(const QString& text) override
    {
        if (text == "throw")
            throw std::runtime_error("No number");
        return IntegerCastClass::fromString(text);
    }
    void deleteValue(void* value) override
    {
        ++freed;
        IntegerCastClass::deleteValue(value);
    }

    int freed = 0;
};

// One row of the table below. The reference to the type is good for the whole run, as typeid
// objects live until the program ends.
struct Conversion
{
    const std::type_info& type;
    const char* text;
    /// Null when the text does not convert.
    const char* written;
};

// Puts the set inside a "diagram" element, since update() expects a reader that stands on the
// element around the set.
QString saveToXml(const ParameterSet& set)
{
    QString xml;
    QXmlStreamWriter writer(&xml);
    writer.writeStartElement("diagram");
    EXPECT_TRUE(set.save(writer));
    writer.writeEndElement();
    return xml;
}

} // namespace

TEST(Converters, ReadAndWriteTexts)
{
    // Several rows sit just past a limit: 2147483648 is one more than the largest int, and 1e40
    // fits a double but not a float. Lists of numbers need their brackets, whereas a list of texts
    // also takes a bare "a, b". A colour is written with its alpha in front only when it is not
    // opaque.
    const Conversion cases[] = {
        {typeid(bool), "1", "1"},
        {typeid(bool), " false ", "0"},
        {typeid(bool), "2", nullptr},
        {typeid(bool), "", nullptr},
        {typeid(int), " -7 ", "-7"},
        {typeid(int), "1.5", nullptr},
        {typeid(int), "2147483648", nullptr},
        {typeid(unsigned int), "4294967295", "4294967295"},
        {typeid(unsigned int), "-1", nullptr},
        {typeid(double), "0.1", "0.1"},
        {typeid(double), "1e-300", "1e-300"},
        {typeid(double), "1,5", nullptr},
        {typeid(double), "nan", nullptr},
        {typeid(double), "inf", nullptr},
        {typeid(double), "1e999", nullptr},
        {typeid(float), "0.1", "0.1"},
        {typeid(float), "1e40", nullptr},
        {typeid(QColor), "red", "#ff0000"},
        {typeid(QColor), "\"#2a7fbf\"", "#2a7fbf"},
        {typeid(QColor), "transparent", "#00000000"},
        {typeid(QColor), "#802a7fbf", "#802a7fbf"},
        {typeid(QColor), "reddish", nullptr},
        {typeid(QStringList), "a, b", "[a,b]"},
        {typeid(QStringList), "[]", "[]"},
        {typeid(QStringList), "", "[]"},
        {typeid(std::vector<QString>), "/data/a.ply", "[/data/a.ply]"},
        {typeid(std::vector<QString>), "[\"a,b\",c]", "[\"a,b\",c]"},
        {typeid(std::vector<double>), "[1.5, 2,3]", "[1.5,2,3]"},
        {typeid(std::vector<double>), "1.5,2", nullptr},
        {typeid(std::vector<double>), "[1,x]", nullptr},
        {typeid(std::vector<double>), "[]", nullptr},
        {typeid(std::vector<unsigned int>), "[1,-1]", nullptr},
        {typeid(std::vector<int>), "[1,-1]", "[1,-1]"},
    };
    for (const Conversion& c : cases) {
        const zeb::util::ZPointer<CastClass> converter(CastClassManager::createCastClassForType(c.type));
        ASSERT_TRUE(converter);
        // isCastable has to agree with fromString, which returns null for what it refuses.
        EXPECT_EQ(converter->isCastable(c.text), c.written != nullptr) << c.type.name() << " " << c.text;
        void* const value = converter->fromString(c.text);
        ASSERT_EQ(value != nullptr, c.written != nullptr) << c.type.name() << " " << c.text;
        if (value) {
            EXPECT_EQ(converter->toString(value), c.written);
            // The value is a void pointer, so it goes back to the converter that made it and knows
            // its type.
            converter->deleteValue(value);
        }
    }
    EXPECT_EQ(CastClassManager::createCastClassForType(typeid(char)), nullptr);
}

// The text needs as many digits as it takes to get the same bits back: -0.1 - 0.2 is
// -0.30000000000000004, not -0.3. The double 5e-324 is the smallest above zero. 16777217 has no
// float of its own and is already 16777216 before it is written.
TEST(Converters, NumbersReadBackExactly)
{
    DoubleCastClass doubles;
    for (const double number : {1.0 / 3, 12345678.9, 5e-324, std::numeric_limits<double>::max(), -0.1 - 0.2})
        EXPECT_EQ(doubles.toString(&number).toDouble(), number);
    FloatCastClass floats;
    for (const float number : {1.0f / 3, 16777217.0f, std::numeric_limits<float>::min()})
        EXPECT_EQ(floats.toString(&number).toFloat(), number);
}

// bind() gets the address of the client's pointer, and the parameter rewrites that pointer
// whenever its value is set, replaced or deleted. The client therefore reads the parameter's own
// memory and must not free it.
TEST(Parameter, BoundPointerFollowsTheValue)
{
    bool* client = nullptr;
    Parameter<bool> parameter("flag", "");
    static_cast<AbstractParameter&>(parameter).bind(&client);
    EXPECT_TRUE(parameter.castString("1"));
    EXPECT_THAT(client, Pointee(true));
    EXPECT_EQ(client, parameter.getValuePointer());

    // What does not convert leaves the parameter unset.
    EXPECT_TRUE(parameter.castString("perhaps"));
    // castString still returned true: false is kept for a conversion that throws, as the next test
    // shows.
    EXPECT_EQ(client, nullptr);
    EXPECT_FALSE(parameter.hasValue());
    EXPECT_EQ(parameter.toString(), QString());

    // The client's present value is taken over.
    int* number = new int(5);
    Parameter<int> numeric("number", "");
    numeric.bind(&number);
    EXPECT_EQ(numeric.toString(), "5");
    // Deleting also clears the bound pointer, so the client is not left with the address of freed
    // memory.
    numeric.deleteValue();
    EXPECT_EQ(number, nullptr);

    double* wrongType = nullptr;
    // The base class lets a pointer of another type through at compile time. The mismatch is found
    // at run time: wrongType stays null, and the int bound earlier goes on following.
    static_cast<AbstractParameter&>(numeric).bind(&wrongType);
    numeric.castString("6");
    EXPECT_EQ(wrongType, nullptr);
    EXPECT_THAT(number, Pointee(6));
    numeric.deleteValue();
}

// The counter goes up once when "2" replaces "1", and once more when "3" is deleted at the end. In
// between, the failed conversion, the taker's deleteValue and the replacement of 2 must leave it
// at 1.
TEST(Parameter, ReplacedValuesAreFreedOnce)
{
    // Declared before the parameters, so it is destroyed after them; they get a plain pointer to
    // it.
    const zeb::util::ZPointer<CountingCastClass> converter(new CountingCastClass);
    Parameter<int> parameter("number", "");
    parameter.setCastClass(converter.get());
    parameter.castString("1");
    parameter.castString("2");
    EXPECT_EQ(converter->freed, 1);

    // A conversion that fails by an exception leaves the value.
    EXPECT_FALSE(parameter.castString("throw"));
    EXPECT_EQ(parameter.toString(), "2");

    // A value that was taken over stays the other's.
    Parameter<int> taker("noName", "noDesc");
    taker.setCastClass(converter.get());
    taker.takeValue(&parameter);
    // Taking from itself must change nothing; the pointer is still the shared one afterwards.
    taker.takeValue(&taker);
    EXPECT_EQ(taker.getValuePointer(), parameter.getValuePointer());
    // The taker merely lets go of the value, which parameter still holds and will free.
    taker.deleteValue();
    EXPECT_EQ(converter->freed, 1);

    Parameter<double> otherType("noName", "noDesc");
    // An int cannot be shared as a double, so this one stays without a value; converting is the
    // job of TypeSolver.
    otherType.takeValue(&parameter);
    EXPECT_FALSE(otherType.hasValue());

    // Takes over the 2 while the parameter still points to it. That is right only because deletion
    // is switched off before "3" replaces it; otherwise it would be freed twice.
    const std::unique_ptr<int> kept(parameter.getValue<int>());
    parameter.disableDeleteOnSet();
    parameter.castString("3");
    EXPECT_EQ(converter->freed, 1);
    EXPECT_EQ(*kept, 2);

    // Switched on again, so that the 3, which nobody else holds, is freed and counted.
    parameter.disableDeleteOnSet(false);
    parameter.deleteValue();
    EXPECT_EQ(converter->freed, 2);
}

// The first argument receives, the second gives. A source without a value fails; the same type
// shares the pointer, and another type gets a converted value of its own, here the double 1.5 from
// the text "1.5".
TEST(TypeSolver, SharesValuesOfOneTypeAndConvertsOthers)
{
    Parameter<QString> text("text", "");
    Parameter<QString> sameType("noName", "noDesc");
    Parameter<double> number("noName", "noDesc");
    EXPECT_FALSE(TypeSolver::solve(&sameType, &text));

    text.castString("1.5");
    EXPECT_TRUE(TypeSolver::solve(&sameType, &text));
    EXPECT_EQ(sameType.getValuePointer(), text.getValuePointer());
    EXPECT_TRUE(TypeSolver::solve(&number, &text));
    EXPECT_EQ(*number.getValue<double>(), 1.5);

    text.castString("wide");
    EXPECT_FALSE(TypeSolver::solve(&number, &text));
    // sameType is left out because its value is borrowed from text; number has its own.
    text.deleteValue();
    number.deleteValue();
}

// Three parameters without values in a set. They are allocated here and handed to the set, whose
// recycle() has to be called at the end, as the fixture deletes none of them itself.
class ParameterSetXml : public testing::Test
{
protected:
    ParameterSetXml()
        : set(4, "XY-axis options")
    {
        set.addParameter(name);
        set.addParameter(isShown);
        set.addParameter(width);
    }
    ~ParameterSetXml() override { set.recycle(); }

    Parameter<QString>* name = new Parameter<QString>("name", "Name of the axis", "Which?");
    Parameter<bool>* isShown = new Parameter<bool>("shown", "");
    Parameter<double>* width = new Parameter<double>("width", "");
    ParameterSet set;
};

// Parameters appear in the order in which they were added. One without a value is written with an
// empty value, and its default stands apart: width has the default "2" and still no value.
TEST_F(ParameterSetXml, HoldsEverythingAsText)
{
    name->castString("x <mm>");
    width->setDefaultParameterForDefaultGUI("2");
    EXPECT_EQ(saveToXml(set),
              "<diagram><parameterset name=\"XY-axis options\" id=\"4\">"
              "<parameter name=\"name\" description=\"Name of the axis\" question=\"Which?\" default=\"\""
              " value=\"x &lt;mm&gt;\"/>"
              "<parameter name=\"shown\" description=\"\" question=\"\" default=\"\" value=\"\"/>"
              "<parameter name=\"width\" description=\"\" question=\"\" default=\"2\" value=\"\"/>"
              "</parameterset></diagram>");
}

// Saved while nothing was set, so reading it has to clear the values given afterwards rather than
// skip the empty ones.
TEST_F(ParameterSetXml, UnsetValuesComeBackUnset)
{
    const QString xml = saveToXml(set);
    isShown->castString("1");
    width->castString("7");

    QXmlStreamReader reader(xml);
    reader.readNextStartElement();
    EXPECT_TRUE(set.update(reader));
    EXPECT_FALSE(isShown->hasValue());
    EXPECT_FALSE(width->hasValue());
}

// Unknown elements and the unknown parameter "gone" are passed over, and "name", which is not
// mentioned, keeps its value. So does width: "broad" is no number, and unlike castString, update()
// leaves the old 3 in place.
TEST_F(ParameterSetXml, ReadingStaysInsideTheElementAround)
{
    name->castString("old");
    width->castString("3");
    QXmlStreamReader reader("<report><diagram><note>x</note><parameterset>"
                            "<parameter name='gone' value='1'/><parameter name='shown' value='1'><more/></parameter>"
                            "<parameter name='width' value='broad'/></parameterset></diagram><next/></report>");
    reader.readNextStartElement();
    // The first call enters "report", this one "diagram", where update() has to start.
    reader.readNextStartElement();
    EXPECT_TRUE(set.update(reader));
    EXPECT_EQ(name->toString(), "old");
    EXPECT_EQ(isShown->toString(), "1");
    EXPECT_EQ(width->toString(), "3");

    // Works only if update() stopped inside "diagram". Had it read past the end, this would skip
    // the rest of "report", and "next" would not be found.
    reader.skipCurrentElement();
    EXPECT_TRUE(reader.readNextStartElement());
    EXPECT_EQ(reader.name(), "next");

    // Without a set inside, nothing beyond the element is read.
    QXmlStreamReader without("<report><diagram/><parameterset/></report>");
    without.readNextStartElement();
    without.readNextStartElement();
    EXPECT_FALSE(set.update(without));
    // The empty "diagram" has been read to its end, so the set that follows it is still there for
    // the caller.
    EXPECT_TRUE(without.readNextStartElement());
    EXPECT_EQ(without.name(), "parameterset");
}

// A parameter is found by name and group together, so "width" can exist twice. Hiding takes it out
// of the normal lookup and out of its group's list, but it can still be asked for as hidden. The
// groups come back with "Area" first, although "Line" was added first.
TEST(CustomDataObject, KeepsParametersInGroups)
{
    zeb::util::CustomDataObject object;
    auto* const width = new Parameter<double>("width", "");
    auto* const colour = new Parameter<QColor>("colour", "");
    auto* const otherWidth = new Parameter<double>("width", "");
    object.addParameter(width, "Line");
    object.addParameter(colour, "Line");
    object.addParameter(otherWidth, "Area");
    EXPECT_EQ(object.getParameter("width", "Line"), width);
    EXPECT_EQ(object.getParameter("width", "Area"), otherWidth);
    EXPECT_EQ(object.getParameter("colour", "Area"), nullptr);

    object.hideParameter("width", "Line");
    EXPECT_EQ(object.getParameter("width", "Line"), nullptr);
    EXPECT_EQ(object.getHiddenParameter("width", "Line"), width);

    const auto sets = object.getParameterSets();
    ASSERT_EQ(sets.size(), 2u);
    EXPECT_EQ(sets[0]->getParameterSetName(), "Area");
    EXPECT_THAT(sets[1]->getParameterList(), ElementsAre(colour));
    // A copy starts without any sets; the parameters stay with the original.
    EXPECT_TRUE(zeb::util::CustomDataObject(object).getParameterSets().empty());
}
