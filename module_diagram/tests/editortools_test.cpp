/*
 * Operates the report editors as a user would, with key presses, clicks and typed values, and
 * reads the outcome from widgets, documents and pages. The page setup tests open a dialog on a
 * Page through setUpPage and sum up its controls with describe. The rich text tests share a
 * fixture that builds a fresh editor and triggers its actions by their text.
 */
#include "module_diagram/gui/editor/codeedit.h"
#include "module_diagram/gui/editor/pagesetupdialog.h"
#include "module_diagram/gui/editor/syntaxhighlighter.h"
#include "module_diagram/gui/richtext/ztexteditor.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/tests/reporttest.h"
#include "module_scene/tree/measuresystem.h"
#include "tests/support/userinput.h"

#include <QClipboard>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QFontComboBox>
#include <QListWidget>
#include <QMimeData>
#include <QRadioButton>
#include <QTextBlock>
#include <QTextFrame>

#include <sys/inotify.h>
#include <unistd.h>

using namespace testing;
using namespace zeb::test;
using namespace zeb::diagram::report::gui;
using zeb::gui::diagram::ZTextEditor;

namespace {

TEST(CodeEdit, KeysIndent)
{
    // Rows with isSelected act on the whole text, the others on a cursor at its end. Backtab takes
    // one tab or four spaces from a line, so six spaces become two. Return repeats the indentation
    // and adds a tab behind the opening tag but not behind the closing one. The last row holds a
    // no-break space, which Qt's toPlainText would turn into a plain one, so getText has to keep
    // it.
    const struct
    {
        QString text;
        bool isSelected;
        Qt::Key key;
        QString expected;
    } cases[] = {{"        a\nb", true, Qt::Key_Tab, "\t\ta\n\tb"},
                 {"\t\ta\n\n      b", true, Qt::Key_Backtab, "\ta\n\n  b"},
                 {"\ta\nb", true, Qt::Key_Backtab, "\ta\nb"},
                 {"      a", false, Qt::Key_Backtab, "  a"},
                 {"a", false, Qt::Key_Backtab, "a"},
                 {"    <page name=\"a\">", false, Qt::Key_Return, "    <page name=\"a\">\n    \t"},
                 {"\t</page>", false, Qt::Key_Return, "\t</page>\n\t"},
                 {"a\u00a0b", false, Qt::Key_Tab, "a\u00a0b\t"}};
    for (const auto& row : cases) {
        CodeEdit edit;
        edit.setPlainText(row.text);
        edit.moveCursor(QTextCursor::End, row.isSelected ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor);
        QTest::keyClick(&edit, row.key);
        EXPECT_EQ(edit.getText(), row.expected);
        // selectedText holds one separator character for a line break, so the lengths can be
        // compared: after indenting, the selection must still span everything.
        EXPECT_EQ(edit.textCursor().selectedText().size(), row.isSelected ? row.expected.size() : 0);
    }
}

TEST(CodeEdit, HomeAlternatesBetweenTextAndLineStart)
{
    CodeEdit edit;
    edit.setPlainText("    <form>");
    edit.moveCursor(QTextCursor::End);
    // From the end at column 10, Home goes behind the four spaces, then to column 0, then back to
    // 4.
    for (const int column : {4, 0, 4}) {
        QTest::keyClick(&edit, Qt::Key_Home);
        EXPECT_EQ(edit.textCursor().position(), column);
    }
}

TEST(SyntaxHighlighter, ColoursNamesValuesAndWhatSpansLines)
{
    CodeEdit edit;
    SyntaxHighlighter highlighter(edit.document());
    edit.setPlainText("<!-- <text>a</text>\nremark\n--><text x=\"1.5\">one\ntwo</text><text/>plain\n"
                      "<svgdiagram>data</svgdiagram><rect/>");
    // The found cursor stands behind the match, so the colour of the word's last character counts.
    // A highlighter keeps its formats in the block's layout, not in the document's character
    // formats. Outside of them the colour is invalid, as 'plain' expects.
    const auto colorOf = [&](const QString& word) {
        const QTextCursor found = edit.document()->find(word);
        const int column = found.positionInBlock() - 1;
        for (const QTextLayout::FormatRange& range : found.block().layout()->formats()) {
            if (column >= range.start && column < range.start + range.length)
                return range.format.foreground().color();
        }
        return QColor();
    };
    // 'remark' and 'two' stand on lines with no opening mark before them, so their colours depend
    // on state carried over from the line above. The space in ' x' matters: a bare 'x' would be
    // found in the earlier '<text>'.
    const std::pair<QString, QColor> expected[] = {{">a", Qt::gray},      {"remark", Qt::gray}, {"--><text", Qt::black},
                                                   {" x", Qt::darkGreen}, {"1.5", Qt::red},     {"one", Qt::darkBlue},
                                                   {"two", Qt::darkBlue}, {"plain", QColor()},  {"data", Qt::lightGray},
                                                   {"rect", Qt::black}};
    for (const auto& [word, color] : expected)
        EXPECT_EQ(colorOf(word), color) << word.toStdString();
}

QString describe(const PageSetupDialog& dialog)
{
    return QString("%1 %2 %3x%4")
        .arg(dialog.findChild<QComboBox*>()->currentText(),
             dialog.findChild<QRadioButton*>("chkLandscape")->isChecked() ? "landscape" : "portrait")
        .arg(dialog.findChild<QDoubleSpinBox*>("sbWidth")->value())
        .arg(dialog.findChild<QDoubleSpinBox*>("sbHeight")->value());
}

// The user function gets the dialog while exec is still running, so it has to end with accept or
// reject.
void setUpPage(Page& page, const std::function<void(PageSetupDialog&)>& user)
{
    answer<PageSetupDialog>([&] { PageSetupDialog().exec(&page); }, user);
}

TEST(PageSetup, FormatSizeAndOrientationFollowEachOther)
{
    Page page(297, 210);
    page.setMargin(1, 2, 3, 4);
    setUpPage(page, [](PageSetupDialog& dialog) {
        EXPECT_EQ(describe(dialog), "DIN A4 landscape 297x210");
        dialog.findChild<QDoubleSpinBox*>("sbWidth")->setValue(100);
        EXPECT_EQ(describe(dialog), "Custom portrait 100x210");
        // Rejecting must leave the page at 297x210: the next dialog starts from it, and Letter
        // comes out landscape for that reason.
        dialog.reject();
    });
    setUpPage(page, [](PageSetupDialog& dialog) {
        dialog.findChild<QComboBox*>()->setCurrentText("Letter");
        EXPECT_EQ(describe(dialog), "Letter landscape 279.4x215.9");
        dialog.findChild<QRadioButton*>("chkPortrait")->click();
        EXPECT_EQ(describe(dialog), "Letter portrait 215.9x279.4");
        dialog.findChild<QDoubleSpinBox*>("sbLeft")->setValue(9);
        dialog.accept();
    });
    EXPECT_EQ(page.getPageSize(), QSizeF(215.9f, 279.4f));
    EXPECT_THAT((std::vector{page.getMarginTop(), page.getMarginRight(), page.getMarginBottom(), page.getMarginLeft()}),
                ElementsAre(1, 2, 3, 9));
}

TEST(PageSetup, ShowsInchesAndStoresMillimetres)
{
    Page page(210, 297);
    // The setting belongs to a shared instance, so it must go back to metric below or later tests
    // would see inches.
    zeb::util::MeasureSystem::getInstance()->setMetric(false);
    setUpPage(page, [](PageSetupDialog& dialog) {
        EXPECT_EQ(describe(dialog), "DIN A4 portrait 8.26772x11.6929");
        dialog.findChild<QDoubleSpinBox*>("sbHeight")->setValue(10);
        dialog.accept();
    });
    zeb::util::MeasureSystem::getInstance()->setMetric(true);
    EXPECT_FLOAT_EQ(page.getPageHeight(), 254);
}

class RichText : public ReportTest
{
protected:
    QAction* tool(const QString& text) const
    {
        for (QAction* const action : m_Editor.findChildren<QAction*>()) {
            if (action->text() == text)
                return action;
        }
        throw std::runtime_error("No tool " + text.toStdString());
    }

    // Declared before mp_Edit, whose initialiser searches this editor; members are initialised in
    // order of declaration.
    ZTextEditor m_Editor;
    QTextEdit* mp_Edit = m_Editor.findChild<QTextEdit*>();
};

TEST_F(RichText, ToolsShowAndChangeTheWordUnderTheCursor)
{
    m_Editor.setText("<p align='right' style=\"font: italic 12pt 'Arial'\">one two</p>");
    EXPECT_TRUE(tool("Italic")->isChecked() && tool("Right")->isChecked());
    EXPECT_FALSE(tool("Save")->isEnabled() || tool("Undo")->isEnabled() || m_Editor.isWindowModified());
    for (const char* text : {"Bold", "Font-size increment", "Center"})
        tool(text)->trigger();
    answerColor(Qt::red, [&] { tool("Foreground color")->trigger(); });

    const QTextCharFormat first = m_Editor.getDocument()->find("one").charFormat();
    EXPECT_TRUE(first.font().bold() && first.fontPointSize() == 14 && first.foreground().color() == Qt::red);
    EXPECT_FALSE(m_Editor.getDocument()->find("two").charFormat().font().bold());
    EXPECT_EQ(mp_Edit->alignment(), Qt::AlignHCenter);
    EXPECT_TRUE(tool("Save")->isEnabled() && m_Editor.isWindowModified());

    const auto getSize = [&] { return m_Editor.getDocument()->find("one").charFormat().fontPointSize(); };
    // A QFontComboBox is a QComboBox too and is in this list, so the size box is taken from its
    // end.
    auto* const sizes = m_Editor.findChild<QFontComboBox*>()->parentWidget()->findChildren<QComboBox*>().last();
    // Steps go to the next size in the list: 12.5 and 13 lie between 12 and 14. At the ends, 6
    // does not shrink and 72 does not grow. A comma is taken as decimal point.
    for (const auto& [typed, size, smaller, larger] :
         {std::tuple{"12,5", 12.5, 12, 14}, {"13", 13.0, 12, 14}, {"72", 72.0, 48, 72}, {"6", 6.0, 6, 7}}) {
        for (const auto& [step, expected] :
             {std::pair{"Font-size decremenet", smaller}, {"Font-size increment", larger}}) {
            type(sizes->lineEdit(), typed);
            EXPECT_EQ(getSize(), size);
            tool(step)->trigger();
            EXPECT_EQ(getSize(), expected);
        }
    }

    tool("Delete selection")->trigger();
    m_Editor.setPlaceholders({"date"});
    auto* const list = m_Editor.findChild<QListWidget*>();
    emit list->itemActivated(list->item(0));
    EXPECT_EQ(mp_Edit->toPlainText(), "{date} two");
}

TEST_F(RichText, ClosesOnlyWhenSavedOrDiscarded)
{
    QStringList saved;
    m_Editor.addSaveCallback(new ZTextEditor::SaveCallback([&](const QTextDocument* document) {
        saved << document->toPlainText();
        // False for the first save and true for the second, so a failed save is seen to keep the
        // editor open.
        return saved.size() > 1;
    }));
    m_Editor.setText("b");
    mp_Edit->insertPlainText("a");
    answerBox(QMessageBox::Cancel, [&] { EXPECT_FALSE(m_Editor.close()); });
    // Discard closes the editor but leaves it modified, so the next close asks again.
    answerBox(QMessageBox::Discard, [&] { EXPECT_TRUE(m_Editor.close()); });
    answerBox(QMessageBox::Save, [&] { EXPECT_FALSE(m_Editor.close()); });
    answerBox(QMessageBox::Save, [&] { EXPECT_TRUE(m_Editor.close()); });
    EXPECT_THAT(saved, ElementsAre("ab", "ab"));
    EXPECT_FALSE(m_Editor.isWindowModified());
}

TEST_F(RichText, ShowsWhatWouldKeepItBusyAsPlainText)
{
    // Some 60,000 characters that describe a table of 5000 columns and 5001 rows, about 25 million
    // grid cells.
    const QString cells = QString("<td>").repeated(5000) + QString("<tr><td>").repeated(5000);
    for (const QString& text :
         {QString("<table><tr><td>").repeated(40) + "end", QString(1'000'000, 'e'), "<table><tr>" + cells + "end",
          QString("<table><tr><td colsp&#97;n='20000'>end<tr><td>"), QString("<table border='16777217'><tr><td>end"),
          QString("<p style='line-height: 100000000%'>end"),
          "<p style='font-size: 9000px'>e" + QString("<br>e").repeated(9000)}) {
        m_Editor.setText(text);
        // Grabbing forces layout and painting, which is where such a text would take its time.
        m_Editor.grab();
        EXPECT_THAT(mp_Edit->toPlainText().trimmed().toStdString(), StartsWith("e"));
        // Qt makes a table a child frame, so none may be left.
        EXPECT_THAT(m_Editor.getDocument()->rootFrame()->childFrames(), IsEmpty());
        ElementText element;
        element.setText(text);
        EXPECT_LT(element.getHeight(), 50'000);
    }
}

TEST_F(RichText, OpensNoFileThatTheTextNames)
{
    const QString picture = writeFile("secret.png", createPng(Qt::red));
    // Non-blocking, so that read below returns -1 at once when no event is waiting. The watch
    // starts after the file was written, so writing it does not count.
    const int watcher = inotify_init1(IN_NONBLOCK);
    ASSERT_GE(inotify_add_watch(watcher, qPrintable(picture), IN_OPEN), 0);

    m_Editor.setText(
        QString("<html><head><link rel='stylesheet' type='text/css' href='%1'/></head><body background='%1'>"
                "<img src='%1'>harmless</body></html>")
            .arg(picture));
    m_Editor.grab();
    mp_Edit->selectAll();
    mp_Edit->copy();
    const QMimeData* const copied = QApplication::clipboard()->mimeData();
    for (const QString& format : copied->formats())
        copied->data(format);
    mp_Edit->paste();
    m_Editor.grab();
    tool("Save")->trigger();

    EXPECT_TRUE(mp_Edit->toPlainText().contains("harmless"));
    // Events for a watched file carry no name, so there is room for several; read would also
    // return -1 if the buffer were too small for one.
    char events[256];
    EXPECT_EQ(read(watcher, events, sizeof events), -1);
    close(watcher);
}

} // namespace
