/*
 * Tests the scripts of report forms by running small pieces of JavaScript in real forms.
 * ScriptTest wraps code into script elements, loads a form, gives it a data record and runs it;
 * the result comes back as the text of a thrown exception, caught through the warnings that
 * ReportTest collects. Row and Rows stand in for a data source with nested detail records. The
 * tests cover the order of scripts, building pages, the answers of the script interface, and the
 * built-in scripts.
 */
#include "module_diagram/modulediagram.h"
#include "module_diagram/tests/reporttest.h"
#include "tests/support/hostedmodules.h"

#include <QLocale>

using namespace testing;
using namespace zeb::test;

namespace {

const auto* const environment = hostModules<zeb::diagram::ModuleDiagram>();

/// The currency follows the system's locale, which is read when the application starts.
const bool hasPlainLocale = qputenv("LC_ALL", "C.UTF-8");

// Walks through its rows once: the position only moves forward, so a second pass over the same
// object finds nothing.
class Rows : public DataRecords
{
public:
    bool hasNext() override { return m_Next < m_Rows.size(); }
    // Callers have to ask hasNext first, since at() throws behind the last row.
    DataRecord* getNext() override { return mp_Current = m_Rows.at(m_Next++).get(); }

    std::vector<ZPointer<DataRecord>> m_Rows;

private:
    std::size_t m_Next = 0;
};

class Row : public DataRecord
{
public:
    explicit Row(const QVariantList& fields)
        : m_Fields(fields)
    {
    }

    int getCount() const override { return m_Fields.size(); }
    // An index out of range gives an invalid value, which scripts see as undefined.
    QVariant getValue(unsigned int index) const override { return m_Fields.value(index); }
    // Knows the single name "area", for the second field; -1 stands for any other name.
    int getFieldIndex(const QString& field) const override { return field == "area" ? 1 : -1; }
    bool hasDetailRecords() const override { return bool(m_Details); }
    DataRecords* getDetailRecords() const override { return m_Details.get(); }

    // Null means that the row has no details.
    ZPointer<Rows> m_Details;

private:
    QVariantList m_Fields;
};

class ScriptTest : public ReportTest
{
protected:
    // CDATA lets the code use < and & as they are, but it must not contain "]]>" itself.
    static QString script(const QString& code, const QString& attributes = QString())
    {
        return "<script " + attributes + "><![CDATA[" + code + "]]></script>";
    }

    /// What a form's script makes of the expression: a thrown text is the only way out of the engine.
    std::string evaluate(const QString& expression, const QString& content = QString())
    {
        // The throwing script comes after the content, so the globals set there are available to
        // the expression.
        const ZPointer<Form> form = load(content + script("throw '=' + (" + expression + ")"));
        form->setDataRecord(m_Record.get());
        form->executeScripts();
        // Takes the last warning only, so that earlier ones stay for the test to check. From "...:
        // =abcf,true; Line: 1" the first cut keeps what follows the first "=", and the second
        // drops the line number.
        return m_Warnings.takeLast().section('=', 1).section("; Line", 0, 0).toStdString();
    }

    ZPointer<Row> m_Record;
};

TEST_F(ScriptTest, PagesRunBeforeTheFormAndAThrowStopsOnlyItsOwnScript)
{
    const QString first = script("order = 'a'; known = this.form === this.parent; theForm = this.form;\nthrow 'up'");
    const QString content = script("order += 'f'") + "<page>" + first + script("order += 'b'") + "</page><page>" +
                            script("order += 'x'", "execute='afterAdd'") + script("order += 'c'") + "</page>";
    // The first page adds "a", throws, and still gets its "b"; the second page adds "c" and the
    // form "f". The "x" is missing because a loaded page does not run its afterAdd script. Names
    // set without var are shared by all these scripts.
    EXPECT_EQ(evaluate("[order, known, theForm === this, this.parent.Math === Math]", content), "abcf,true,true,true");
    EXPECT_EQ(m_Warnings, QStringList("Uncaught exception in script code: up; Line: 2"));
}

TEST_F(ScriptTest, BuildPagesFromDefaultsAndCopies)
{
    // The form's script adds a copy of its own page and a new page. An element can be reached
    // under its id, as in page.t, and leads back to its page.
    const QString path = writeFile(
        "a.reportx", inForm("<defaults><text id='t'>Step #</text></defaults><page>" +
                            script("this.setBackground('red'); throw 1", "execute='afterAdd'") + "</page>" + script(R"(
        var page = new ScriptPage(100);
        page.add(this.defaults().getElementById('t').clone());
        page.t.replace('#', 7);
        page.t.setX(5);
        page.t.page.add(new ScriptElement());
        this.add(this.getPage(0).clone());
        this.add(page);)"))
                         .toUtf8());
    const ZPointer<Form> form = new Form;
    ASSERT_TRUE(form->loadFromFile(path));
    // Without the second argument the scripts do not run, so there is just the stored page.
    EXPECT_EQ(form->getPages().size(), 1u);

    ASSERT_TRUE(form->loadFromFile(path, true));
    const auto pages = form->getPages();
    // Loading again replaces the pages instead of adding to them: the stored one, its copy and the
    // new one.
    ASSERT_EQ(pages.size(), 3u);
    // What scripts do while loading does not count as a modification.
    EXPECT_FALSE(form->isModified());
    EXPECT_EQ(pages[0]->getBackgroundColor(), Qt::transparent);
    // Only the copy has been added by a script, so only it ran the afterAdd script and turned red;
    // the throw after that does not undo the colour.
    EXPECT_EQ(pages[1]->getBackgroundColor(), Qt::red);
    EXPECT_EQ(pages[2]->getPageSize(), QSizeF(100, 297));
    EXPECT_EQ(pages[2]->getElements()[0]->getX(), 5);
    EXPECT_TRUE(pages[2]->getElements()[1]->isGroup());
    // The clone was changed, while the default it came from keeps its "#".
    EXPECT_THAT(toXml(form).toStdString(), AllOf(HasSubstr("Step #"), HasSubstr("Step 7")));

    form->executeScripts();
    // Each run adds two more pages to the three that are there.
    EXPECT_EQ(form->getPages().size(), 5u) << "a second engine gets values of its own";
}

TEST_F(ScriptTest, AnswerAsDocumented)
{
    const ZPointer<Rows> details = new Rows;
    // The details are shared by the cases below. As they can be walked only once, a single case
    // may read them.
    details->m_Rows = {new Row({1}), new Row({2})};
    m_Record = new Row({"tooth", 2.5});
    m_Record->m_Details = details;
    // Gives format() its commas for thousands, regardless of the system.
    QLocale::setDefault(QLocale(QLocale::English));

    const QString content = "<page><rect id='r' y='3' width='4' height='5'/><text id='clone'>a</text></page>" +
                            script("p = this.getPage(0); r = p.getElementById('r'); d = this.dataRecord()");
    // An object whose prototype is an element is accepted in its place, whereas a plain object is
    // ignored, and so is an element added to a form where a page belongs. Months count from 0, so
    // month 1 is February, and a date formatted without a pattern gives an empty text.
    const std::pair<const char*, const char*> cases[] = {
        {"this.getPage(1) + ',' + this.getPage(-1) + ',' + this.defaults()", "undefined,undefined,null"},
        {"p.getElementById('') + ',' + p.getElementById('x')", "undefined,null"},
        {"[p.getElements().length, p.getElements()[0] === r, p.pageWidth(), p.pageHeight()]", "2,true,210,297"},
        {"r.setWidth(8), r.setY(1), r.setVisible(), [r.id(), r.x(), r.y(), r.width(), r.height()]", "r,0,1,8,5"},
        {"p.remove({__proto__: r}), p.remove({}), this.add(r), [p.getElements().length, this.getPageCount()]", "1,1"},
        {"p.add(p.getElementById('clone').clone()), typeof p.clone", "function"},
        {"t = new ScriptText(), t.setText('<b>x</b>'), /font-weight.*>x</.test(t.getText())", "true"},
        {"ScriptText.className", "zeb::diagram::report::ScriptText"},
        {"[d.getCount(), d.getValue(0), d.getValue('area') * 2, typeof d.getValue(2), typeof d.getValue('x')]",
         "2,tooth,5,undefined,undefined"},
        {"l = d.getDetailRecords(), [l.getCurrent().getValue(0), l.getNext().getValue(0), l.getNext() === null]",
         "1,2,true"},
        {"[(1234.5).format(), (1234567).format(), (1e30).format(), (3).toCurrency()].join(' ')",
         "1,234.5 1,234,567 1e+30 3.00"},
        {"new Date(2020, 1, 3).format('dd.MM.yyyy') + new Date().format() + 'a\\r\\nb'.nl2br()",
         "03.02.2020a\r<br />b"}};
    // Each expression gets a newly loaded form, so removing or moving elements in one case does
    // not affect the next.
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(evaluate(expression, content), expected) << expression;
    EXPECT_THAT(m_Warnings, IsEmpty());

    // Wrong use does not end the script: a number is refused with a warning, and the constructors
    // called without new warn and return null.
    EXPECT_EQ(evaluate("this.add(4), ScriptPage() + ',' + ScriptText()"), "null,null");
    EXPECT_EQ(m_Warnings, QStringList({"Value is not a QObject: 4", "ScriptPage ctor not called as constructor!",
                                       "ctor not called as constructor!"}));
}

TEST_F(ScriptTest, TheBuiltInScriptsLoadButNeedSections)
{
    m_Record = new Row({});
    const QString content = "<page/><script src='pagecounter.qjs'>this.updatePageCounter('s', 'e', '#', '*')</script>"
                            "<script src='masterdetails.qjs'>this.generateDetails(this.getPage(0))</script>";
    // That addSection exists shows that the scripts have been loaded. The page is no longer in the
    // form afterwards, although generating the details failed.
    EXPECT_EQ(evaluate("[typeof this.addSection, this.getPageCount()]", content), "function,0");
    // An exception ends its script, so two errors mean that both calls have failed for want of
    // sections.
    EXPECT_EQ(m_Warnings.filter(QRegExp("TypeError.*getSectionById")).size(), 2) << qPrintable(m_Warnings.join('\n'));
}

} // namespace
