/*
 * Checks diagrams by what they draw. A test builds models from small tables, in which a row is a
 * step, wraps them in a diagram and its decorators, and lets Picture record shapes, lines and
 * texts to compare with positions, colours and sizes worked out by hand. Heights in these pictures
 * count upward from the lower edge. Other tests read scale rates, ranges or the saved XML
 * directly. The fixture gathers logged warnings meanwhile, and a test that provokes one has to
 * take it out before it ends, or the destructor fails it.
 */
#include "module_diagram/diagrams/areadiagram.h"
#include "module_diagram/diagrams/bardiagram.h"
#include "module_diagram/diagrams/circlediagram.h"
#include "module_diagram/diagrams/decorators/background.h"
#include "module_diagram/diagrams/decorators/diagramlegend.h"
#include "module_diagram/diagrams/decorators/headline.h"
#include "module_diagram/diagrams/decorators/xyaxis.h"
#include "module_diagram/diagrams/linediagram.h"
#include "module_diagram/diagrams/stackedbardiagram.h"
#include "module_diagram/models/multidiagramproxy.h"
#include "module_diagram/models/vectordiagrammodel.h"
#include "module_diagram/tests/pictures.h"

#include <QSignalSpy>

#include <gmock/gmock.h>

namespace zeb::diagram {
namespace {

using namespace diagrams;
using namespace fixtures;
using namespace model;
using testing::ElementsAre;
using testing::IsEmpty;
using ModelPtr = DiagramModel::tDiagramModelPtr;
using Table = VectorDiagramModel::Table;

struct DiagramsTest : testing::Test
{
    DiagramsTest()
    {
        // The listener holds a pointer to this fixture, so the destructor has to take it away
        // before the fixture is gone.
        zeb::log::Logger::setListener([this](int, const char*, const QString& text) { m_Warnings << text; });
    }
    ~DiagramsTest() override
    {
        zeb::log::Logger::setListener({});
        // Warnings that a test expects have been taken out by then, so what is left here is a
        // surprise and fails the test.
        EXPECT_EQ(takeWarnings(), "");
    }
    // Empties the list while reading it, so the next call returns just what was logged in between.
    // Several warnings are joined with "|".
    std::string takeWarnings() { return std::exchange(m_Warnings, {}).join('|').toStdString(); }

    // The model gets a heap copy of the table, handed over with true. A test that keeps the table
    // itself and changes it later passes its address with false instead.
    static ModelPtr of(const Table& table, const QColor& color = Qt::green)
    {
        const ModelPtr model = new VectorDiagramModel(new Table(table), true);
        model->setModelColor(new SingleModelColor(color));
        return model;
    }
    /// The first is green, the second blue.
    static ModelPtr ofBoth(const Table& first, const Table& second)
    {
        // The order of adding decides the indices: the values of the second model follow those of
        // the first, and the second is getDiagramModels().back().
        const ModelPtr proxy = new MultiDiagramProxy;
        proxy->addDiagramModel(of(first));
        proxy->addDiagramModel(of(second, Qt::blue));
        return proxy;
    }

    static std::vector<QRectF> boxesOf(const Picture& picture)
    {
        std::vector<QRectF> boxes;
        for (const Picture::Shape& shape : picture.shapes)
            boxes.push_back(shape.box());
        return boxes;
    }
    // Reads the numbers that the diagram reports for one step. They are those of the model,
    // without the scale rate that the drawing uses.
    static std::vector<double> valuesOf(const Diagram& diagram, int step)
    {
        std::vector<double> values;
        for (const DiagramValue& entry : diagram.getValues(step))
            values.push_back(entry.value);
        return values;
    }
    static std::string toXml(const Diagram& diagram)
    {
        QString xml;
        QXmlStreamWriter writer(&xml);
        EXPECT_TRUE(diagram.save(writer));
        return xml.toStdString();
    }

    QStringList m_Warnings;
};

TEST_F(DiagramsTest, ScalingTakesTheChosenMaximumToTheNormMax)
{
    const ModelPtr plain = of({{10, 30}, {20, 25}});
    const ModelPtr multi = ofBoth({{10, 30}, {20, 25}}, {{35}, {-1}});
    // Mode 0 takes the largest value, 1 the largest sum of a step within one model, 2 the largest
    // sum of a step across the models. In the pair, step 0 sums to 40 and 35, step 1 to 45 and -1,
    // so the maxima are 35, 45 and 40 + 35 = 75. The plain model has one sum per step, so modes 1
    // and 2 agree on 45.
    for (const auto& [mode, ofPlain, ofMulti] : {std::tuple(0, 30, 35), {1, 45, 45}, {2, 45, 75}}) {
        plain->setUseScalling(true, mode, 400);
        multi->setUseScalling(true, mode, 400);
        EXPECT_EQ(plain->getScaleRate(), 400.f / ofPlain);
        // Read from the second sub-model, whose own values end at 35: the rate comes from the
        // whole proxy and is shared by its sub-models.
        EXPECT_EQ(multi->getDiagramModels().back()->getScaleRate(), 400.f / ofMulti);
    }
    auto& proxy = static_cast<MultiDiagramProxy&>(*multi);
    EXPECT_TRUE(proxy.checkIntegrity());
    // A factor set on one sub-model behind the proxy's back makes the rates differ, which is what
    // checkIntegrity() reports.
    multi->getDiagramModels().back()->setScallingFactor(2);
    EXPECT_FALSE(proxy.checkIntegrity());

    // Mode 0 is taken over from these calls, but the rate is worked out as if 400 had been passed.
    // The saved text still shows the value that was set, here nan.
    for (const float unusable : {0.f, -1.f, 1e30f, NAN}) {
        plain->setUseScalling(true, 0, unusable);
        EXPECT_EQ(plain->getScaleRate(), 400.f / 30);
    }
    EXPECT_THAT(toXml(BarDiagram(plain)), testing::HasSubstr("normmax=\"nan\""));

    plain->setUseScalling(false, 2, 50);
    plain->setScallingFactor(1);
    plain->setScallingFactor(0.09f);
    // The unknown mode switches scaling off and puts the mode back to 0, so the rate is 1. The
    // factor 0.09 before it is refused and the 1 stays.
    plain->setUseScalling(true, -1, 400);
    EXPECT_EQ(takeWarnings(), "factor for scalling to small|unknown sumstepscalling");
    EXPECT_EQ(std::tuple(plain->getUseScalling(), plain->getSumStepScalling(), plain->getScaleRate()),
              std::tuple(false, 0, 1));
    plain->setScallingFactor(2);
    // The factor multiplies the rate: 2 * 400 / 30. The 400 came with the refused mode and still
    // replaced the 50 set before.
    EXPECT_EQ(plain->getScaleRate(), 800.f / 30);

    // Neither -3 nor the empty step gives a positive maximum to divide by, so the rate stays 1.
    const ModelPtr negative = of({{-3}, {}});
    negative->setUseScalling(true, 1, 400);
    EXPECT_EQ(negative->getScaleRate(), 1);
}

TEST_F(DiagramsTest, ProxyJoinsSubModelsOfEqualLength)
{
    const ModelPtr multi = ofBoth({{1, 2}}, {{3, 4, 5}});
    // The first model has two values, so index 3 is index 3 - 2 = 1 of the second, the 4. Index 5
    // lies behind the five values and yields 0 with a warning.
    EXPECT_EQ(multi->getBaseValue(0, 3), 4);
    EXPECT_EQ(multi->getColor(0, 2).color(), Qt::blue);
    EXPECT_EQ(multi->getBaseValue(0, 5), 0);
    // Two steps against the one step of the others: the model is refused, so its values are
    // missing from the sum 1 + 2 + 3 + 4 + 5 = 15 below.
    multi->addDiagramModel(of({{1}, {2}}));
    EXPECT_EQ(takeWarnings(),
              "value not found in multi model|could not add diagram model to model deque because of unequal steps");

    EXPECT_EQ(multi->getMaxBaseSum(), 15);
    const QSignalSpy added(multi.get(), &DiagramModel::dataAdded);
    // The proxy holds the signal back while just its first sub-model has new data, and sends a
    // single one after the last has reported too.
    emit multi->getDiagramModels().front()->dataAdded();
    EXPECT_EQ(added.size(), 0);
    emit multi->getDiagramModels().back()->dataAdded();
    EXPECT_EQ(added.size(), 1);
    multi->addDiagramModel(of({{10}}));
    // The sum was already read once, so a remembered 15 has to be given up when a model joins.
    EXPECT_EQ(multi->getMaxBaseSum(), 25);
}

TEST_F(DiagramsTest, RangeFollowsNewStepsOnlyWhenItReachedTheEnd)
{
    // The model reads this table through its address, so the table is declared first and thereby
    // outlives the model and the diagrams.
    Table table(10, {1});
    const ModelPtr model = new VectorDiagramModel(&table, false);
    Background following(new BarDiagram(model)), fixed(new BarDiagram(model)), single(new CircleDiagram(model));
    const auto rangeOf = [](Diagram& diagram) {
        diagram.followData();
        return std::pair(diagram.getRangeFrom(), diagram.getRangeTo());
    };
    // 15 lies beyond the ten steps, so this range touches the end and grows with the data. The
    // range 2 to 5 ends before it and stays where it is.
    following.setRangeLimit(3, 15);
    single.setRangeLimit(0, 10);
    fixed.setRangeLimit(5, 2);
    EXPECT_EQ(takeWarnings(), "Diagram::setRangeLimit: wrong range set - swapping");

    table.resize(12, {7});
    EXPECT_EQ(rangeOf(following), std::pair(3ul, 12ul));
    // Steps 3 to 12 are nine, and a step with one bar is 60 wide.
    EXPECT_EQ(following.getContentWidth(), 9 * 60);
    EXPECT_EQ(rangeOf(fixed), std::pair(2ul, 5ul));
    EXPECT_EQ(fixed.getContentHeight(), 7) << "heights go by all steps";
    // A circle shows one step, so following the data moves it to the newest, 11 to 12.
    EXPECT_EQ(rangeOf(single), std::pair(11ul, 12ul));

    table.clear();
    for (Diagram* diagram : {&following, &fixed, &single})
        EXPECT_EQ(rangeOf(*diagram), std::pair(0ul, 0ul));

    table.resize(8, {1});
    // The wanted limits survive the empty table: the start 3 and the range 2 to 5 are back as soon
    // as there are enough steps.
    EXPECT_EQ(rangeOf(following), std::pair(3ul, 8ul));
    EXPECT_EQ(rangeOf(fixed), std::pair(2ul, 5ul)) << "of the next path";
}

TEST_F(DiagramsTest, BarsAreDrawnScaledAndListedUnscaled)
{
    const ModelPtr model = of({{10, 20, 40}, {}, {5}});
    // The largest value 40 becomes 400, so the rate is 10 and the bars are 100, 200, 400 and 50
    // high.
    model->setUseScalling(true, 0, 400);
    BarDiagram bars(model);
    const Picture picture(bars);
    // A step takes 30 plus 30 for each bar, and an empty one as much as one with a single bar. The
    // steps are thus 120, 60 and 60 wide, which puts the last bar at 180 + 20 = 200 and makes the
    // picture 240 wide.
    EXPECT_THAT(boxesOf(picture), ElementsAre(QRectF(20, 0, 20, 100), QRectF(50, 0, 20, 200), QRectF(80, 0, 20, 400),
                                              QRectF(200, 0, 20, 50)));
    EXPECT_THAT(picture.getTexts(), ElementsAre("10.00", "20.00", "40.00", "5.00"));
    // The labels stand upright above the bars, so the height grows by the length of the text, not
    // by its height.
    EXPECT_EQ(picture.size, QSize(240, 408 + QFontMetrics(bars.getFont()).horizontalAdvance("40.00")));
    EXPECT_THAT(valuesOf(bars, 0), ElementsAre(10, 20, 40));
    EXPECT_THAT(valuesOf(bars, 1), IsEmpty());

    // Numbers outside the usable range are brought to its nearest end, so the parameter accepts
    // them without a warning.
    setParameter(bars, "Decimal places", "2000000000");
    EXPECT_EQ(Picture(bars).getTexts().back(), "5.000000000000000");
    setParameter(bars, "Decimal places", "-3");
    EXPECT_EQ(Picture(bars).getTexts().back(), "5");
}

TEST_F(DiagramsTest, StacksLinesAndAreasShowTheSumsOfEachModel)
{
    const ModelPtr multi = ofBoth({{2, 3}, {}}, {{7}, {1}});
    StackedBarDiagram stacks(multi);
    // Each model has its own stack in a step: 2 and 3 on top of each other, 7 beside them. In step
    // 1 the first model is empty, but its place is kept, so the 1 stands at 90 + 50 = 140.
    EXPECT_THAT(boxesOf(Picture(stacks)),
                ElementsAre(QRectF(20, 0, 20, 2), QRectF(20, 2, 20, 3), QRectF(50, 0, 20, 7), QRectF(140, 0, 20, 1)));
    // The labels show sums, and the empty stack gets none, although valuesOf() lists it as 0.
    EXPECT_THAT(Picture(stacks).getTexts(), ElementsAre("5.00", "7.00", "1.00"));
    EXPECT_THAT(valuesOf(stacks, 1), ElementsAre(0, 1));

    LineDiagram lines(multi);
    // The sums 5 and 0 of the first model are drawn at 7 and 2, those of the second, 7 and 1, at 9
    // and 3: an offset of 2.
    EXPECT_THAT(Picture(lines).lines, ElementsAre(std::pair(QLineF(30, 7, 90, 2), QColor(Qt::green)),
                                                  std::pair(QLineF(30, 9, 90, 3), QColor(Qt::blue))))
        << "half the width of the line above the edge";
    setParameter(lines, "Line width", "1e30");
    // The end stands for the value 0, so its height is the offset alone. The huge width is cut to
    // 100, of which half is 50.
    EXPECT_EQ(Picture(lines).lines.at(0).first.y2(), 50);

    AreaDiagram areas(multi);
    const Picture stacked(areas);
    // Areas add up over the models. The total 5 + 7 = 12 is painted first in the colour of the
    // second model, and the 5 of the first then covers its lower part.
    EXPECT_THAT(boxesOf(stacked), ElementsAre(QRectF(30, 0, 60, 12), QRectF(30, 0, 60, 5)));
    EXPECT_EQ(stacked.shapes.front().color, Qt::blue);
    EXPECT_THAT(valuesOf(areas, 0), ElementsAre(12));

    AreaDiagram area(of({{10}, {30}, {20}}));
    const Picture::Shape plain = Picture(area).shapes.at(0);
    EXPECT_EQ(plain.outline, QPolygonF({{30, 0}, {30, 10}, {90, 30}, {150, 20}, {150, 0}, {30, 0}}));
    EXPECT_EQ(plain.color, Qt::green);
    area.setRangeLimit(1, 3);
    EXPECT_EQ(Picture(area).size, QSize(120, 50));
}

TEST_F(DiagramsTest, CircleGoesClockwiseAndLeavesCoveredLabelsOut)
{
    CircleDiagram quarters(of({{1, 1, 2}}));
    const Picture picture(quarters);
    EXPECT_EQ(picture.size, QSize(600, 600));
    ASSERT_EQ(picture.shapes.size(), 3u);
    // The centre is at 300, 300. With heights counted upward, the first quarter lies below and
    // right of it and the half with the 2 above it, so the circle runs clockwise from the right.
    // Rounding hides the small errors of the arcs.
    EXPECT_EQ(picture.shapes[0].box().toRect(), QRect(300, 150, 150, 150));
    EXPECT_EQ(picture.shapes[2].box().toRect(), QRect(150, 300, 300, 150));
    EXPECT_THAT(picture.getTexts(), ElementsAre("1", "1", "2"));

    CircleDiagram crowded(of({{0.5, 0.25, 1000}})), nothing(of({{0, 0}}));
    // The slice of 0.25 is so narrow that its label would cover that of 0.5, so it goes without. A
    // total of 0 gives no slices.
    EXPECT_THAT(Picture(crowded).getTexts(), ElementsAre("0.5", "1000"));
    EXPECT_THAT(Picture(nothing).shapes, IsEmpty());
}

TEST_F(DiagramsTest, AxisLabelsFitTheBars)
{
    const ModelPtr model = of({{0.002f}, {0.004f}});
    model->setUseScalling(true, 0, 400);
    XYAxis axis(new BarDiagram(model), true, true, false);
    setParameter(axis, "Cross beam count", "4");
    // A count of 0 is no use for dividing the axis, so the 4 set before it stays in force.
    setParameter(axis, "Cross beam count", "0");
    const Picture picture(axis);
    // Beam labels come first, then the step numbers 0 and 1, then the bar labels. The tests below
    // pick texts by this order: 2 is the beam of 0.002, 6 the number of the second step.
    EXPECT_EQ(picture.getTexts().join(' '), "0 0.001 0.002 0.003 0.004 0 1 0.0020 0.0040");
    // Heights count upward, so bottom() is the upper end of the bar, which the beam of its value
    // has to meet.
    EXPECT_NEAR(picture.texts[2].box.center().y(), picture.shapes[0].box().bottom(), 3);
    EXPECT_NEAR(picture.texts[6].box.center().x(), picture.shapes[1].box().center().x(), 2);

    const ModelPtr tenth = of({{0.16f}});
    tenth->setUseScalling(true, 1, 400);
    XYAxis small(new LineDiagram(tenth), true, true, false);
    const Picture tenths(small);
    // The beams stand at tenths of 0.16. The labels must come out as short decimals although 0.16f
    // isn't exact.
    EXPECT_EQ(tenths.getTexts().mid(0, 4).join(' '), "0 0.016 0.032 0.048");
    EXPECT_EQ(tenths.texts[1].color, Qt::black);

    setParameter(axis, "Cross beam count", "2000000000");
    const Picture dense(axis);
    // The 400 high axis takes about one beam per unit of height, whatever count is asked for; the
    // few lines more leave room for the axes.
    EXPECT_THAT(dense.lines.size(), testing::AllOf(testing::Ge(400), testing::Le(405)));
    EXPECT_TRUE(dense.isLegible());
}

TEST_F(DiagramsTest, LegendListsEachPairOnceInColumns)
{
    const zeb::util::ZPointer<DequeModelInfoText> names = new DequeModelInfoText;
    // The second "a" has the same text and colour as the first, so five entries remain of the six.
    for (const char* name : {"a", "b", "a", "c", "d", "e"})
        names->addText(0, name);
    // A stack is as high as its value plus 8 plus the length of its label. Choosing the value as
    // 92 less that length makes the picture exactly 100 high, which the row positions below rely
    // on.
    const float height = 92 - QFontMetrics(LineDiagram(of({})).getFont()).horizontalAdvance("00.00");
    const ModelPtr model = of({{height, 0, 0, 0, 0, 0}});
    model->setModelInfoText(names);
    DiagramLegend legend(new StackedBarDiagram(model));
    setParameter(legend, "Legend text color", "#0000ff");
    const Picture picture(legend);
    ASSERT_EQ(picture.size.height(), 100);
    // The first text is the label of the stack itself.
    EXPECT_EQ(picture.getTexts().mid(1).join(""), "abcde");
    EXPECT_EQ(picture.texts.back().color, Qt::blue);
    // The legend is painted after the diagram, so its five boxes are the last shapes.
    const auto boxes = picture.shapes.end() - 5;
    EXPECT_EQ(boxes[0].box(), QRectF(65, 75, 40, 20));
    // Four rows fit into the height of 100, so the fourth entry stands at the bottom and the fifth
    // opens a second column at the height of the first.
    EXPECT_EQ(boxes[3].box(), QRectF(65, 0.5, 40, 20));
    EXPECT_EQ(boxes[4].box().y(), 75);
    // The diagram is 60 wide. The distance between the two boxes is the width of a column, which
    // counts twice.
    EXPECT_EQ(picture.size.width(), 60 + 2 * (boxes[4].box().x() - 65) + 10);

    DiagramLegend low(new AreaDiagram(of({{1}})));
    EXPECT_EQ(Picture(low).shapes.at(1).box().y(), 0.5) << "one whole row";
    EXPECT_EQ(Picture(low).shapes.at(1).color, Qt::green);
}

TEST_F(DiagramsTest, LongTextsStayInsideThePicture)
{
    const QString longText = "A text that is a good deal longer than this little diagram is wide or high";
    for (const char* name : {"Headline", "X-axis inscription", "Y-axis inscription", "Y-axis unit", "X-axis unit"})
        for (const bool hasBeams : {false, true}) {
            // Names the title in a failure message, since the loop runs the same checks for five
            // of them.
            SCOPED_TRACE(name);
            Background diagram(new HeadLine(new XYAxis(new BarDiagram(of({{120}})), true, hasBeams, true)));
            setParameter(diagram, name, longText);
            const Picture picture(diagram);
            EXPECT_THAT(picture.getTexts(), testing::Contains(longText));
            EXPECT_TRUE(picture.isLegible());
        }

    // Both inscriptions at once, so that making room for one must not push the other out.
    XYAxis both(new LineDiagram(of({{20}})), true, true, true);
    setParameter(both, "X-axis inscription", longText);
    setParameter(both, "Y-axis inscription", longText);
    EXPECT_TRUE(Picture(both).isLegible());
}

TEST_F(DiagramsTest, TitlesStandInTheMiddle)
{
    HeadLine diagram(new XYAxis(new LineDiagram(of(Table(10, {300}))), true, true, true));
    for (const char* name : {"Headline", "X-axis inscription", "Y-axis inscription"})
        setParameter(diagram, name, name);
    const Picture picture(diagram);
    const auto middleOf = [&](const QString& title) {
        const auto isIt = [&](const Picture::Text& text) { return text.text == title; };
        // The result is used without comparing it with end(), so the title must be in the picture.
        // The same holds for the colours below.
        return std::find_if(picture.texts.begin(), picture.texts.end(), isIt)->box.center();
    };
    const auto axis = [&](const QColor& color) {
        const auto isIt = [&](const auto& line) { return line.second == color; };
        return std::find_if(picture.lines.begin(), picture.lines.end(), isIt)->first.center();
    };
    EXPECT_NEAR(middleOf("Headline").x(), 0.5 * picture.size.width(), 2);
    // The x axis is the red line and the y axis the blue one. The inscriptions are centred on
    // their axis, the headline on the whole picture.
    EXPECT_NEAR(middleOf("X-axis inscription").x(), axis(Qt::red).x(), 2);
    EXPECT_NEAR(middleOf("Y-axis inscription").y(), axis(Qt::blue).y(), 2);
}

TEST_F(DiagramsTest, ClipSparesTheStepsOutsideIt)
{
    XYAxis diagram(new LineDiagram(of(Table(1000, {50}))), false, false, false);
    // At 60 a step, step 100 begins at 6000, so a clip of 600 from 6020 shows steps 100 to 109.
    // The upper limit on the count proves that the other 990 were left out.
    const QStringList numbers = Picture(diagram, QRect(6020, 0, 600, 100)).getTexts();
    EXPECT_THAT(numbers, testing::IsSupersetOf({"100", "109"}));
    EXPECT_LT(numbers.size(), 20);
}

TEST_F(DiagramsTest, DecoratorsAnswerForTheirKindAndAreSavedAfterIt)
{
    Background diagram(new HeadLine(new XYAxis(new CircleDiagram(of({{1}, {2}})), true, true, true)));
    // The outermost decorator passes the question inward, so callers see the kind of the diagram
    // and not of its wrapping.
    EXPECT_EQ(*diagram.getType(), typeid(CircleDiagram));
    EXPECT_TRUE(diagram.isRadial());
    EXPECT_EQ(diagram.getParameterSet("XY-axis options"), diagram.getParameterSets().at(1));
    // A dot stands for a quote here. The sections follow the wrapping from the inside out, the
    // diagram first and the outermost decorator last.
    EXPECT_THAT(toXml(diagram),
                testing::MatchesRegex("<diagram version=.0.1. from=.0. to=.2.><model scalling=.0. sumstepscalling=.0. "
                                      "normmax=.400. scalerate=.1./><diagramsection name=.CircleDiagram.>"
                                      "<parameterset name=.Global options.*XYAxis.*HeadLine.*\"Background\".*"));
}

} // namespace
} // namespace zeb::diagram
