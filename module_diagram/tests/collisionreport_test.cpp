/*
 * Checks the finished collision report by reading its pages back as text and boxes. Each test
 * builds excerpts, lets createReport() turn them into a form and compares what readValues()
 * collects from the pages with the values put in; expectTidy() then checks the layout page by
 * page. The page at the front is left out of these checks. The helpers tell steps from values by
 * the form of the text and by its style, so they depend on how the report writes its cells and
 * lines.
 */
#include "module_diagram/report/collisionreport.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/tests/reporttest.h"

#include <QTextDocument>

using namespace testing;
using namespace zeb::test;
using zeb::diagram::diagrams::DiagramValue;

namespace {

class CollisionReportTest : public zeb::test::ReportTest
{
protected:
    /// The values of a step are all different.
    static DiagramExcerpt createExcerpt(int firstStep, const std::vector<int>& regions)
    {
        DiagramExcerpt excerpt;
        excerpt.firstStep = firstStep;
        excerpt.svg = inSvg("<rect width='40' height='20'/>");
        // Multiples of 12.345678 stay distinct when printed with six digits, as 12.3457 and
        // 24.6914 do, so a lost or swapped value shows. A count of 0 makes a step without values.
        for (const int count : regions) {
            auto& values = excerpt.values.emplace_back();
            for (int i = 0; i < count; ++i)
                values.push_back({(i + 1) * 12.345678, {}, i % 2 ? Qt::red : Qt::darkGreen});
        }
        return excerpt;
    }

    static ZPointer<Form> createReport(const std::vector<DiagramExcerpt>& excerpts)
    {
        CollisionReport report;
        for (const DiagramExcerpt& excerpt : excerpts)
            report.add(excerpt);
        return report.finish();
    }

    static const ElementGroup& findSection(const Page& page, const QString& id)
    {
        // A section that is no group throws std::bad_cast here instead of giving a wrong result.
        return dynamic_cast<const ElementGroup&>(*page.findElement(id));
    }

    static QString textOf(const Element& element)
    {
        const auto* const text = dynamic_cast<const ElementText*>(&element);
        return text ? text->getDocument()->toPlainText().trimmed() : QString();
    }

    static QString textOf(const Page& page, const QString& section)
    {
        QStringList texts;
        for (const auto& member : findSection(page, section).getElements())
            texts << textOf(*member);
        return texts.join('|');
    }

    static QRectF boxOf(const Element& element) { return {element.getPosition(), element.getSize()}; }

    /// Nothing leaves the margins or touches another.
    static void expectTidy(const Page& page)
    {
        const ElementList& elements = findSection(page, "pagecontent").getElements();
        const QRectF room = page.getContentRect().adjusted(-0.01, -0.01, 0.01, 0.01);
        for (std::size_t i = 0; i < elements.size(); ++i) {
            EXPECT_TRUE(room.contains(boxOf(*elements[i]))) << textOf(*elements[i]).toStdString();
            // Each pair is compared once. Boxes that merely share an edge do not intersect.
            for (std::size_t other = 0; other < i; ++other)
                EXPECT_FALSE(boxOf(*elements[i]).intersects(boxOf(*elements[other])))
                    << textOf(*elements[i]).toStdString() << " and " << textOf(*elements[other]).toStdString();
        }
    }

    /// By step, each beside its number.
    static std::map<int, QStringList> readValues(const Form& form)
    {
        // Pieces of one step are joined in the order of the pages, so a step that was split reads
        // like one that was not.
        std::map<int, QStringList> values;
        for (const auto& page : form.getPages()) {
            // Begins anew on each page: a value cell needs a step cell before it on the same page.
            const Element* step = nullptr;
            for (const auto& element : findSection(*page, "pagecontent").getElements()) {
                const auto* const text = dynamic_cast<const ElementText*>(element.get());
                if (!text || page == form.getPages().front())
                    continue;
                const QStringList line = textOf(*text).split(" : ");
                // A line such as "20 : 12.3457, 24.6914" holds its own step. Otherwise the text is
                // a table cell, and only a step cell has no style, as values carry their colour
                // there.
                if (line.size() == 2) {
                    values[line[0].toInt()] += line[1].split(", ");
                } else if (text->getStyle().isEmpty()) {
                    step = text;
                } else {
                    EXPECT_EQ(text->getY(), step->getY());
                    EXPECT_GT(text->getX(), step->getX());
                    values[textOf(*step).toInt()] << line;
                }
            }
        }
        return values;
    }

    static void expectAllValues(const Form& form, const std::vector<DiagramExcerpt>& excerpts)
    {
        std::map<int, QStringList> expected;
        for (const DiagramExcerpt& excerpt : excerpts)
            for (std::size_t i = 0; i < excerpt.values.size(); ++i) {
                // Uses the number format of the report, so strings can be compared; the order
                // within a step counts as well. A step without values is expected as 0.
                QStringList& ofStep = expected[excerpt.firstStep + int(i)];
                for (const DiagramValue& value : excerpt.values[i])
                    ofStep << QString::number(value.value);
                if (ofStep.isEmpty())
                    ofStep << "0";
            }
        EXPECT_EQ(readValues(form), expected);
    }
};

} // namespace

TEST_F(CollisionReportTest, EveryValueStandsOnAPageWithinTheMarginsAndOverNoOther)
{
    // The step at index 3 loses its values and the one at index 7 gets one more, so that the steps
    // differ and the report writes lines in place of a table.
    const auto changing = [](int regions) {
        std::vector<int> counts(20, regions);
        counts[3] = 0;
        counts[7] = regions + 1;
        return counts;
    };
    // Counts of values by step, each with the expected number of pages including the first. The
    // last two put 40 values into a single step and 3000 behind a step with one.
    const std::pair<std::vector<int>, std::size_t> cases[] = {{std::vector<int>(20, 3), 2},
                                                              {std::vector<int>(20, 20), 3},
                                                              {std::vector<int>(20, 60), 5},
                                                              {changing(3), 2},
                                                              {changing(20), 3},
                                                              {changing(60), 4},
                                                              {{40}, 2},
                                                              {{1, 3000}, 10}};
    for (const auto& [regions, pages] : cases) {
        SCOPED_TRACE(PrintToString(regions));
        const std::vector<DiagramExcerpt> excerpts{createExcerpt(20, regions)};
        const ZPointer<Form> report = createReport(excerpts);
        const std::size_t count = report->getPages().size();
        EXPECT_EQ(count, pages);
        expectAllValues(*report, excerpts);
        for (std::size_t i = 1; i < count; ++i) {
            const Page& page = *report->getPages()[i];
            expectTidy(page);
            EXPECT_EQ(page.getPageSize(), QSizeF(297, 210));
            // The last step is the first plus the count less 1: 20 steps from 20 on end at 19 + 20
            // = 39.
            EXPECT_EQ(textOf(page, "pageheader"),
                      regions.size() == 1 ? "Timestep 20" : QString("Timesteps 20 to %1").arg(19 + regions.size()));
            EXPECT_EQ(textOf(page, "pagefooter"), QString("Page %1 of %2|Tamsor").arg(i + 1).arg(count));
        }
    }
}

TEST_F(CollisionReportTest, AWiderValueOnALaterPageKeepsItsRoom)
{
    // A dot is narrower than the gap between two columns.
    DiagramExcerpt excerpt = createExcerpt(0, std::vector<int>(20, 50));
    // The first five steps have 15 and the others 1.5, so a column grows only in rows behind the
    // first ones.
    for (std::size_t step = 0; step < 20; ++step)
        for (DiagramValue& value : excerpt.values[step])
            value.value = step < 5 ? 15 : 1.5;
    const ZPointer<Form> report = createReport({excerpt});
    expectAllValues(*report, {excerpt});
    for (std::size_t i = 1; i < report->getPages().size(); ++i) {
        const Page& page = *report->getPages()[i];
        expectTidy(page);
        // expectTidy() also accepts a page without elements, so that is ruled out here.
        EXPECT_FALSE(findSection(page, "pagecontent").getElements().empty());
    }
}
