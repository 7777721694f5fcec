/*
 * Checks how diagrams are written as XML definitions and read back, and how the report template in
 * the settings becomes diagrams. Small functions assemble the XML from sections, models and stubs;
 * generate() writes it to the settings and runs the handler on it, while other tests give a single
 * definition to loadFromString(). Results are compared by definition, by picture and by the chain
 * of types in a diagram. Reasons for a refusal are read from the console with takeConsole().
 */
#include "module_diagram/diagramhandler.h"
#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/gui/diagramsettingsdialog.h"
#include "module_diagram/models/multidiagramproxy.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_diagram/report/elements/elementsvgdiagram.h"
#include "module_diagram/tests/hostedmodule.h"
#include "module_diagram/tests/pictures.h"
#include "tests/support/userinput.h"

#include <QComboBox>
#include <QSlider>

namespace zeb::diagram {
namespace {

using namespace zeb::collision;
using namespace zeb::diagram::diagrams;
using namespace zeb::diagram::fixtures;
using namespace zeb::diagram::model;
using testing::HasSubstr;
using testing::IsEmpty;
using zeb::util::ZPointer;

const DiagramHandler& handler = *DiagramHandler::getInstance();

QString section(const QString& name, const QString& parameter = QString(), const QString& value = QString())
{
    // All three texts go in with one call, so a % sign within one of them is not taken for a place
    // to fill.
    return QString("<diagramsection name='%1'><parameterset><parameter name='%2' value='%3'/></parameterset>"
                   "</diagramsection>")
        .arg(name, parameter, value);
}

QString definition(const QString& source, const QString& sections = section("BarDiagram"),
                   const QString& scaling = "scalling='1'")
{
    return QString("<diagram from='0' to='1'><model %1>%2</model>%3</diagram>").arg(scaling, source, sections);
}

QString stub(int option)
{
    return QString("<zebtemplatestub option='%1' single='0'/>").arg(option);
}

std::string chainOf(const Diagram& diagram)
{
    QStringList names;
    for (const std::type_info* type : diagram.getTypes())
        names << getDiagramTypeName(type);
    return names.join(' ').toStdString();
}

/// Two plates with three steps.
struct DefinitionsTest : ContactTest
{
    void SetUp() override
    {
        ContactTest::SetUp();
        addPlates();
        // Tilted but still of length 1, as 0.36 + 0.64 = 1.
        m_A->getMeshModel()->m_Mesh.face[100].N() = {0.6, 0, 0.8};
        // Plate A gets one, three and four faces, plate B one in each step.
        for (const std::vector<int>& faces : {std::vector{0}, {0, 1, 100}, {1, 100, 101, 150}}) {
            addStep(groupsOf(m_A), faces);
            addStep(groupsOf(m_B), {faces.back()});
        }
        // Drops the messages of the set-up, so that a test finds only its own.
        takeConsole();
    }

    ZPointer<ZebDiagramModel> createModel(const ModelHandle& plate, int option)
    {
        const ZPointer model(new ZebDiagramModel(&groupsOf(plate), option));
        // One plate is coloured by group and the other with one colour, so both ways are saved and
        // loaded.
        plate == m_A ? model->useGroupColors() : model->useSingleColor(QColor(10, 120, 200));
        return model;
    }

    static DiagramHandler::Diagrams generate(const QString& text)
    {
        // The template stays in the settings until the next call writes another.
        DiagramHandler::ReportTemplate.write(text);
        return handler.generateFromSettings();
    }
    static DiagramHandler::Diagrams generateFrom(const QString& definitions)
    {
        return generate("<reporttemplate>" + definitions + "</reporttemplate>");
    }
};

TEST_F(DefinitionsTest, EveryKindLoadsBackToTheSamePicture)
{
    run("addreferenceplane(A,0,0,0,0,0,1)");
    // The decorations are bits: 13 is 15 without the 2, and goes with a chain that has no XYAxis.
    // A scaling of -1 stands for a model that uses none.
    const struct
    {
        std::string kind;
        int option, decorations, scaling;
    } cases[] = {{"BarDiagram", 1, 15, 0},         {"StackedBarDiagram", 2, 15, 1}, {"LineDiagram", 4, 15, 1},
                 {"AreaDiagram", 8, 15, 2},        {"HierarchyDiagram", 16, 15, 0}, {"CircleDiagram", 1, 13, -1},
                 {"StereoPlotDiagram", 32, 13, -1}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.kind);
        const DiagramHandler::Kind kind = getDiagramType(each.kind.c_str());
        DiagramHandler::ModelPtr model = createModel(m_A, each.option);
        if (each.option != ZebDiagramModel::HIERARCHY) {
            // The model becomes the first child of a new proxy, with plate B as the second. A
            // hierarchy keeps its single model.
            const auto first = std::exchange(model, new MultiDiagramProxy);
            model->addDiagramModel(first);
            model->addDiagramModel(createModel(m_B, each.option));
        }
        handler.alignModelToDiagram(kind, model);
        EXPECT_EQ(model->getUseScalling() ? model->getSumStepScalling() : -1, each.scaling);
        const auto made = handler.createDiagram(kind, handler.getAvailableOptions(kind), model);
        // The end is not included: a kind that shows a single step gets step 1, the others steps 1
        // and 2.
        made->setRangeLimit(1, made->isSingleStep() ? 2 : 3);
        made->updateParameters();
        made->calculatePaintBaseValues();

        const auto loaded = handler.loadFromString(definitionOf(*made));
        ASSERT_TRUE(loaded);
        EXPECT_EQ(handler.getOptions(loaded.get()), each.decorations);
        EXPECT_EQ(chainOf(*loaded),
                  each.kind + (each.decorations == 15 ? " XYAxis" : "") + " DiagramLegend HeadLine Background");
        // A parameter that was lost need not show in the picture, so the definitions are compared
        // as well.
        EXPECT_EQ(definitionOf(*loaded).toStdString(), definitionOf(*made).toStdString());
        EXPECT_TRUE(pictureOf(*loaded) == pictureOf(*made));
        EXPECT_THAT(takeConsole(), IsEmpty());
    }
    // The axis has a type but is only a decoration, so it gives no diagram of its own and -1 for
    // its options.
    EXPECT_FALSE(handler.createDiagram(getDiagramType("XYAxis"), 15, createModel(m_A, 1)));
    EXPECT_EQ(handler.getAvailableOptions(getDiagramType("XYAxis")), -1);
}

TEST_F(DefinitionsTest, ARefusalGivesItsReasonAndNoDiagram)
{
    const QString ofA = "<zebdiagrammodel modelname='A' option='1'/>";
    // From a missing source to wrong sizes, attributes, names and sections. In one case the proxy
    // announces two models and holds one; in another the axis stands where a kind of diagram has
    // to come first.
    const std::pair<QString, const char*> cases[] = {
        {definition(""), "malformed xml"},
        {definition("<table/>"), "malformed xml"},
        {definition("<multidiagramproxy/>"), "unknown model size"},
        {definition("<multidiagramproxy size='0'/>"), "invalid size"},
        {definition("<multidiagramproxy size='2'>" + ofA + "</multidiagramproxy>"), "malformed xml"},
        {definition("<zebdiagrammodel option='1'/>"), "missing attribute modelname"},
        {definition("<zebdiagrammodel modelname='A'/>"), "missing attribute option"},
        {definition("<zebdiagrammodel modelname='C' option='1'/>"), "Collisiongroups for element not found"},
        {definition("<zebdiagrammodel modelname='A' option='1'><singlemodelcolor/></zebdiagrammodel>"),
         "missing attribute color"},
        {definition("<zebtemplatestub option='1'/>"), "missing attribute single"},
        {definition(ofA, "<diagramsection/>"), "diagram with no name..."},
        {definition(ofA, section("bardiagram")), "unknown diagram"},
        {definition(ofA, section("XYAxis")), "malformed xml"},
        {definition(ofA, ""), "malformed xml"},
        {"<diagram to='1'>" + section("BarDiagram") + "</diagram>", "from not found - set 0"}};
    for (const auto& [text, reason] : cases) {
        SCOPED_TRACE(qPrintable(text));
        EXPECT_FALSE(handler.loadFromString(text));
        EXPECT_THAT(takeConsole(), HasSubstr(reason));
    }
}

TEST_F(DefinitionsTest, ATemplateBecomesDiagramsOfTheWholeScene)
{
    // Comes before generate(), which would replace the built-in template.
    const auto builtIn = handler.generateFromSettings();
    ASSERT_EQ(builtIn.size(), 1u);
    EXPECT_EQ(chainOf(*builtIn[0]), "BarDiagram XYAxis DiagramLegend");
    EXPECT_EQ(builtIn[0]->getRangeTo(), 3u);
    EXPECT_EQ(builtIn[0]->getValues(1).size(), 3u);
    EXPECT_EQ(builtIn[0]->getModel()->getScaleRate(), 400);

    const QString bars = definition(stub(1));
    // The hierarchy gives one diagram for each plate and the first bars give the third. The
    // definition without a source gives none, and the bars behind it do not appear either.
    const auto three = generateFrom(definition(stub(16), section("HierarchyDiagram")) + bars + definition("") + bars);
    ASSERT_EQ(three.size(), 3u);
    EXPECT_THAT(definitionOf(*three[0]).toStdString(), HasSubstr("modelname=\"A\""));
    EXPECT_THAT(definitionOf(*three[1]).toStdString(), HasSubstr("modelname=\"B\""));
    // The definition says 1, but a template covers all three steps of the scene.
    EXPECT_EQ(three[1]->getRangeTo(), 3u);
    EXPECT_EQ(chainOf(*three[2]), "BarDiagram");

    EXPECT_THAT(generate(""), IsEmpty());
    EXPECT_THAT(takeConsole(), HasSubstr("There is no reporttemplate defined!"));
    // This one is not empty but lacks the enclosing tag, which gives another message.
    EXPECT_THAT(generate(bars), IsEmpty());
    EXPECT_THAT(takeConsole(), HasSubstr("Not a valid reporttemplate!"));
}

TEST_F(DefinitionsTest, CurvesOfATemplateAreEasyToTellApartAndAlwaysTheSame)
{
    const QString lines = definition("<zebtemplatestub option='1' single='1'/>", section("LineDiagram"));
    // The same lines twice, so colours chosen at random would differ between the two.
    const auto twice = generateFrom(lines + lines);
    ASSERT_EQ(twice.size(), 2u);
    EXPECT_EQ(definitionOf(*twice[0]), definitionOf(*twice[1]));
    const auto colorOf = [&](int number) {
        return twice[0]->getModel()->getDiagramModels().at(number)->getModelColor()->getColor(0, 0).color();
    };
    EXPECT_GT(std::abs(colorOf(0).hue() - colorOf(1).hue()), 90);
}

TEST_F(DefinitionsTest, TheUnitOfATemplateFollowsTheUser)
{
    // Only a unit that fits the option changes: "mm" becomes "inch" with option 4 but stays with
    // option 1, and "cm²" stays too. Brackets are kept, and "In²" is recognised in spite of its
    // capital.
    const struct
    {
        int isMetric, option;
        const char *stored, *shown;
    } cases[] = {{0, 1, "qmm", "sq in"},   {0, 4, "mm", "inch"},   {0, 8, "1/mm", "1/inch"}, {0, 2, "qmm", "qmm"},
                 {0, 1, "mm", "mm"},       {0, 1, "cm²", "cm²"},   {0, 1, "mm²", "in²"},     {0, 1, "inch²", "inch²"},
                 {0, 1, "[mm²]", "[in²]"}, {1, 1, "sq in", "qmm"}, {1, 4, "inch", "mm"},     {1, 1, "In²", "mm²"},
                 {1, 4, "inches", "mm"}};
    for (const auto& each : cases) {
        run(QString("measuresystem(%1)").arg(each.isMetric));
        const auto diagrams = generateFrom(
            definition(stub(each.option), section("BarDiagram") + section("XYAxis", "Y-axis unit", each.stored)));
        EXPECT_THAT(definitionOf(*diagrams.at(0)).toStdString(),
                    HasSubstr(std::string("default=\"Y\" value=\"") + each.shown + '"'));
    }
}

TEST_F(DefinitionsTest, AnOldTemplateIsReadAsANewOne)
{
    // The number is the scaling that follows from the kind, although the template says 0 in
    // sumstepscalling; the grey axis colour becomes black.
    const std::tuple<const char*, int> kinds[] = {
        {"BarDiagram", 0}, {"StackedBarDiagram", 1}, {"LineDiagram", 1}, {"AreaDiagram", 2}};
    for (const auto& [kind, scaling] : kinds) {
        const auto diagrams = generateFrom(definition(
            stub(1), section(kind) + section("XYAxis", "Y-unit color", "#c0c0c0"), "scalling='1' sumstepscalling='0'"));
        EXPECT_EQ(diagrams.at(0)->getModel()->getSumStepScalling(), scaling);
        EXPECT_EQ(diagrams.at(0)->findParameter("Y-unit color")->toString(), "#000000");
    }
}

TEST_F(DefinitionsTest, AnElementKeepsThePictureOfADiagramAndCanEditTheOneItWasGiven)
{
    using report::ElementSvgDiagram;
    using zeb::gui::diagram::DiagramSettingsDialog;
    const ZPointer<ElementSvgDiagram> element = new ElementSvgDiagram;
    auto bars = handler.createDiagram(getDiagramType("BarDiagram"), 15, createModel(m_A, 1));
    // The vertical tab is not allowed in XML and has to vanish, and the & has to be escaped.
    bars->findParameter("Headline")->castString("Zähne\v& more");
    bars->updateParameters();
    element->setDiagram(std::move(bars));
    EXPECT_THAT(element->getSvgData().toStdString(), HasSubstr("Zähne&amp; more"));
    EXPECT_EQ(element->getSize(), QSizeF(element->getDiagram()->getSize()));
    const ZPointer<ElementSvgDiagram> copy = element->clone();
    EXPECT_EQ(copy->getSvgData(), element->getSvgData());
    // The copy has the picture but no diagram to edit. No answer() is prepared, so no dialog may
    // open here.
    copy->editDiagram({1000, 1000});

    const auto edit = [&](const QString& kind) {
        zeb::test::answer<DiagramSettingsDialog>(
            [&] {
                element->editDiagram({1000, 1000});
            },
            [&](DiagramSettingsDialog& dialog) {
                dialog.findChild<QComboBox*>("diagramType")->setCurrentText(kind);
                dialog.accept();
            });
        EXPECT_TRUE(element->isExplicitWidth());
        const QSizeF natural = element->getDiagram()->getSize();
        // However the box was set, the element takes the proportions of the new diagram.
        EXPECT_NEAR(element->getWidth() / element->getHeight(), natural.width() / natural.height(), 1e-3);
    };
    element->setWidth(100);
    edit("Linediagram");
    EXPECT_EQ(chainOf(*element->getDiagram()).substr(0, 11), "LineDiagram");
    EXPECT_NE(copy->getSvgData(), element->getSvgData());
    EXPECT_EQ(element->getWidth(), 100);
    // Now the height is the tighter limit, so it stays at 10 and the width gives way.
    element->setSize(100, 10);
    edit("Bardiagram");
    EXPECT_EQ(element->getHeight(), 10);

    // No answer() here either: with plate B gone, the refusal comes as a message without a dialog.
    run("removesceneelement(B)");
    element->editDiagram({1000, 1000});
    EXPECT_THAT(takeConsole(), HasSubstr("A diagram needs at least two models"));
}

TEST_F(DefinitionsTest, ADiagramWithAnotherRangeKeepsToItsPlace)
{
    // With the three of SetUp() this makes 30 steps, of which 29 is the last.
    for (int step = 3; step < 30; ++step) {
        addStep(groupsOf(m_A), {0});
        addStep(groupsOf(m_B), {0});
    }
    const ZPointer<report::ElementSvgDiagram> element = new report::ElementSvgDiagram;
    element->setDiagram(handler.createDiagram(getDiagramType("LineDiagram"), 15, createModel(m_A, 1)));
    const auto showUpTo = [&](int step, const QSizeF& room) {
        zeb::test::answer<zeb::gui::diagram::DiagramSettingsDialog>(
            [&] { element->editDiagram(room); },
            [&](QDialog& dialog) {
                dialog.findChild<QSlider*>("sliderTo")->setValue(step);
                dialog.accept();
            });
        return element->getSize();
    };
    // A height of 0 leaves it open, so the room decides with 80; otherwise the given 60 holds.
    for (const float height : {0, 60}) {
        element->setSize(100, height);
        const QSizeF few = showUpTo(1, {150, 80});
        EXPECT_FLOAT_EQ(few.height(), height ? height : 80);
        const QSizeF many = showUpTo(29, {150, 80});
        EXPECT_FLOAT_EQ(many.width(), 100);
        EXPECT_LT(many.height(), 50);
        // The flat picture before must not shrink the box for good: few steps get back their
        // former size.
        EXPECT_EQ(showUpTo(1, {150, 80}), few);
        EXPECT_FLOAT_EQ(showUpTo(29, {0, 0}).width(), few.width()) << "moved to the edge of the page";
    }
}

TEST_F(DefinitionsTest, DamagedTemplatesEndAtOnce)
{
    const QString source = "<multidiagramproxy size='1'><zebdiagrammodel modelname='A' option='1'><modelcolor>"
                           "<singlemodelcolor color='#102030'/></modelcolor></zebdiagrammodel></multidiagramproxy>";
    // Counts of two thousand million have to be limited, or drawing would hardly end.
    const QString sections =
        section("BarDiagram", "Decimal places", "2000000000") + section("XYAxis", "Cross beam count", "2000000000");
    const QString whole = "<reporttemplate>" + definition(source, sections);
    // Each beginning of the text, from nothing up to all but the last character, gives no diagram
    // at all.
    for (int length = 0; length < whole.size(); ++length)
        EXPECT_THAT(generate(whole.left(length)), IsEmpty()) << length;

    const QImage expected = pictureOf(*generateFrom(definition(source, sections)).at(0));
    // A limit that makes no sense has to give the same picture as none.
    for (const QString normMax : {"nan", "1e30", "-1"}) {
        const auto diagrams = generateFrom(definition(source, sections, "scalling='1' normmax='" + normMax + "'"));
        EXPECT_TRUE(pictureOf(*diagrams.at(0)) == expected) << qPrintable(normMax);
    }
}

} // namespace
} // namespace zeb::diagram
