/*
 * Drives the report editor and viewer with synthetic mouse and key events and compares the outcome
 * with the report model, the stored document, the code text and the console. Many tests call
 * open(), which stores a small XML report as "doc" and hands a new editor to show(); that sets the
 * three pointers on which click(), drag() and typeCode() depend. Tests about windows, focus or
 * project changes take the editor out of the main window instead and set mp_Editor alone, so there
 * the helpers that use the view or the code must not be called. Questions that would block are
 * answered by handlers set up beforehand.
 */
#include "module_diagram/gui/editor/codeedit.h"
#include "module_diagram/gui/editor/editablesceneview.h"
#include "module_diagram/gui/editor/reporteditor.h"
#include "module_diagram/gui/richtext/ztexteditor.h"
#include "module_diagram/gui/viewer/reportviewer.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/elements/elementline.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_project/tests/projecttest.h"
#include "module_project/tests/useranswers.h"
#include "tests/support/userinput.h"

#include <QInputDialog>
#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>
#include <QTabBar>
#include <QTabWidget>
#include <QTextEdit>
#include <QTreeView>

using namespace testing;
using namespace zeb::diagram::report;
using namespace zeb::project::fixtures;
using namespace zeb::test;
using gui::ReportEditor;
using zeb::gui::diagram::ZTextEditor;
using zeb::main::Overseer;

namespace {

// The call is made while the program's statics are initialised, so no test has to refer to the
// constant.
const auto* const environment =
    hostModules<zeb::scene::ModuleScene, zeb::project::ModuleProject, zeb::diagram::ModuleDiagram>();

// The elements are pasted in unchecked, so a caller can close the page and open more:
// "</page><page>" makes two pages. The margin of 20 is then set on the first page only.
QString onPage(const QString& elements)
{
    return "<form version='0.1'><page margin='20'>" + elements + "</page></form>";
}

// The size is fixed at 20 by 20, so a rectangle at 30, 30 has its centre at 40, 40, where many
// tests click. One test compares highlighted code with this exact text, so quotes and attribute
// order matter.
QString rect(const QString& name, int x, int y)
{
    return QString("<rect name='%1' x='%2' y='%3' width='20' height='20'/>").arg(name).arg(x).arg(y);
}

/// Names, with the members of a group in brackets.
QString outline(const ElementList& elements)
{
    // Recurses into groups and keeps the list order, with no separator between names. An element d
    // followed by a group of c and a nested group of a and b gives "d(c(ab))".
    QString text;
    for (const auto& element : elements) {
        text += element->isGroup() ? '(' + outline(static_cast<ElementGroup&>(*element).getElements()) + ')'
                                   : element->getName();
    }
    return text;
}

/// An editor on the document "doc", at two pixels a millimetre.
class Editor : public ProjectTest
{
protected:
    // The document has to be in the manager before the editor is made, since the editor is given
    // only its address in the project.
    void open(const QString& elements)
    {
        Document document("doc");
        document.setData(onPage(elements).toUtf8());
        DocumentManager::getInstance()->addDocument("doc", document);
        show(new ReportEditor("project://doc"));
    }

    void show(ReportEditor* editor)
    {
        // The editor deletes itself when it is closed, and the QPointer then turns null by itself.
        mp_Editor = editor;
        editor->setAttribute(Qt::WA_DeleteOnClose);
        editor->resize(900, 800);
        editor->show();
        mp_View = editor->findChild<gui::EditableSceneView*>();
        mp_Code = editor->findChild<gui::CodeEdit*>();
        // The view takes a scale of its own some time after it is shown. Waiting for that first
        // keeps it from replacing the fixed scale set in the next step, on which the pixel
        // positions of the tests rest.
        EXPECT_SOON(mp_View->transform().isIdentity(), false);
        mp_View->setTransform(QTransform::fromScale(2, 2));
        // A page has no elements to click before it is painted.
        mp_View->grab();
    }

    Page& page() const { return *mp_Editor->getForm()->getPages().front(); }
    // Counts elements at the top level of the first page; a group is one element, whatever it
    // holds.
    Element& element(int index) const { return *page().getElements()[index]; }
    QRectF box(int index) const { return {element(index).getPosition(), element(index).getSize()}; }
    // Tab 0 holds the code and tab 1 the pages.
    void showTab(int index) const { mp_Editor->findChild<QTabWidget*>()->setCurrentIndex(index); }
    // Reads from the manager, so changes that the editor has not saved do not show up here.
    static QString stored() { return DocumentManager::getInstance()->getDocument("doc")->getData(); }

    // Takes scene coordinates, as do the positions in the XML; the mapping to pixels rounds, which
    // at scale 2 costs less than one unit.
    void click(const QPointF& place, Qt::MouseButton button = Qt::LeftButton) const
    {
        QTest::mouseClick(mp_View->viewport(), button, {}, mp_View->mapFromScene(place));
    }

    // Press, one single move, release. The move event is built by hand because QTest::mouseMove
    // accepts neither a held button nor modifier keys, and a drag needs both.
    void drag(const QPointF& from, const QPointF& to, Qt::KeyboardModifiers keys = {}) const
    {
        QWidget* const surface = mp_View->viewport();
        const QPoint end = mp_View->mapFromScene(to);
        QTest::mousePress(surface, Qt::LeftButton, keys, mp_View->mapFromScene(from));
        QMouseEvent move(QEvent::MouseMove, end, surface->mapToGlobal(end), Qt::NoButton, Qt::LeftButton, keys);
        QApplication::sendEvent(surface, &move);
        QTest::mouseRelease(surface, Qt::LeftButton, keys, end);
    }

    // Replaces the whole text by way of an insertion over the selection, as a user would, and not
    // by loading it anew. The code tab stays in front, so a test that wants to click on a page
    // afterwards has to call showTab(1).
    void typeCode(const QString& xml) const
    {
        showTab(0);
        mp_Code->selectAll();
        mp_Code->insertPlainText(xml);
    }

    QPointer<ReportEditor> mp_Editor;
    // View and code belong to the editor, so these plain pointers are stale once it is gone;
    // unlike mp_Editor they do not turn null.
    gui::EditableSceneView* mp_View = nullptr;
    gui::CodeEdit* mp_Code = nullptr;
};

TEST_F(Editor, PlacesElementsOnPagesOnly)
{
    open("");
    mp_Editor->addRectangle();
    // Left of the page, so the click is refused. The tool stays active all the same: the next
    // click places the rectangle without a second addRectangle().
    click({-30, 50});
    EXPECT_THAT(takeConsole(), HasSubstr("You cannot put a new element at this place."));
    click({180, 50});
    // The width is cut to 10, so the rectangle ends at x = 190. The circle below begins beyond
    // that line, at 195, and keeps its full 20 by 20.
    EXPECT_EQ(box(0), QRectF(180, 50, 10, 20));

    mp_Editor->addCircle();
    click({195, 80});
    EXPECT_EQ(box(1), QRectF(195, 80, 20, 20));

    mp_Editor->addLine();
    // The right button drops the tool, so the left click that follows places no line.
    click({50, 50}, Qt::RightButton);
    click({50, 50});
    EXPECT_EQ(outline(page().getElements()), "RectangleEllipse");
}

TEST_F(Editor, PlacesElementsOnPagesThatAreSeenFromAfar)
{
    // One page closed at once, five empty ones and one left open for onPage() to close: seven
    // pages.
    open("</page>" + QString("<page></page>").repeated(5) + "<page>");
    mp_View->setTransform(QTransform::fromScale(0.05, 0.05));
    mp_Editor->addRectangle();
    // At this scale a pixel covers 20 units, so 100 units above the bottom edge are just 5 pixels.
    // The click must still be matched to the last page.
    click(mp_View->sceneRect().bottomLeft() + QPointF(50, -100));
    EXPECT_EQ(outline(mp_Editor->getForm()->getPages().back()->getElements()), "Rectangle");
}

TEST_F(Editor, FramesMoveAndResizeWithinThePage)
{
    // Each drag starts from the box that the one before has left, so the rows cannot be reordered.
    // The first pulls the bottom side from 70 to 80: height 50 becomes 60 and width 100 becomes
    // 120. The third would leave a width of 120 - 118 = 2, less than the two borders of 2 each, so
    // only the top edge moves. The fourth and fifth would leave the page and change nothing. The
    // last pulls the left side by 50: the right edge stays at 130, and the height is halved with
    // the width, from 70 to 35.
    const struct
    {
        QPointF from;
        QPointF to;
        QRectF expected;
    } drags[] = {{{70, 70}, {75, 80}, {20, 20, 120, 60}},    // a side keeps the proportions
                 {{140, 80}, {120, 100}, {20, 20, 100, 80}}, // a corner does not
                 {{20, 20}, {118, 30}, {20, 30, 100, 70}},   // narrower than its borders
                 {{120, 100}, {220, 110}, {20, 30, 100, 70}}, {{60, 60}, {30, 60}, {20, 30, 100, 70}},
                 {{60, 60}, {70, 90}, {30, 60, 100, 70}},     {{30, 95}, {80, 95}, {80, 60, 50, 35}}};
    open("<rect x='20' y='20' width='100' height='50' border-left='2' border-right='2'/>"
         "<line x1='30' y1='200' x2='90' y2='220'/>");
    click({50, 50});
    for (const auto& row : drags) {
        drag(row.from, row.to);
        EXPECT_EQ(box(0), row.expected) << row.to.x() << ", " << row.to.y();
    }

    // Selects the line at its midpoint. The first end then goes to 10, 190, while the second
    // cannot go to x = 220 and stays at 90, 220. The point 50, 205 is the middle of that new line,
    // so the last drag moves it as a whole by 10, 10.
    click({60, 210});
    drag({30, 200}, {10, 190});
    drag({90, 220}, {220, 220});
    drag({50, 205}, {60, 215});
    const auto& line = static_cast<ElementLine&>(element(1));
    EXPECT_EQ(QLineF(line.getP1(), line.getP2()), QLineF(20, 200, 100, 230));
}

TEST_F(Editor, GroupsAreMadeDissolvedAndDeletedAtAnyDepth)
{
    open(rect("a", 30, 30) + rect("b", 60, 30) + rect("c", 30, 90) + rect("d", 30, 150));
    // Selects with a frame that is drawn from 10, 10 while Shift is held, then groups. Down to 60
    // it takes in a and b, down to 120 also c, but never d, which begins at 150.
    const auto groupDownTo = [&](int y) {
        drag({10, 10}, {100, qreal(y)}, Qt::ShiftModifier);
        QTest::keyClick(mp_View, Qt::Key_G);
    };
    drag({10, 10}, {100, 60}, Qt::ShiftModifier);
    // Belongs to a tool.
    QTest::keyClick(mp_View, Qt::Key_G, Qt::ControlModifier);
    EXPECT_EQ(outline(page().getElements()), "abcd");
    groupDownTo(60);
    // The frame now takes in c and the group made just before, so the groups are nested. A new
    // group goes to the end of the list, which is why d comes first.
    groupDownTo(120);
    EXPECT_EQ(outline(page().getElements()), "d(c(ab))");
    // A click on a reaches the innermost group around it, so the first Shift+G dissolves (ab) and
    // leaves the outer group; the second one dissolves that.
    click({40, 40});
    QTest::keyClick(mp_View, Qt::Key_G, Qt::ShiftModifier);
    EXPECT_EQ(outline(page().getElements()), "d(cab)");
    click({40, 40});
    // Shift is let go before G, so the release of G arrives without the modifier. It must not be
    // taken for the command that groups.
    QTest::keyPress(mp_View, Qt::Key_G, Qt::ShiftModifier);
    QTest::keyRelease(mp_View, Qt::Key_Shift);
    QTest::keyRelease(mp_View, Qt::Key_G);
    EXPECT_EQ(outline(page().getElements()), "dcab");

    groupDownTo(60);
    groupDownTo(120);
    click({40, 40});
    // The click has again chosen the innermost group, so a and b go together and the outer group
    // remains, shrunk to the box of c.
    QTest::keyClick(mp_View, Qt::Key_Delete);
    EXPECT_EQ(outline(page().getElements()), "d(c)");
    EXPECT_EQ(box(1), QRectF(30, 90, 20, 20));
    // The number would be higher if items of the deleted elements stayed in the scene.
    EXPECT_EQ(mp_View->scene()->items().size(), 4);
    // Not the element that was clicked before.
    click({40, 160});
    drag({10, 80}, {100, 120}, Qt::ShiftModifier);
    QTest::keyClick(mp_View, Qt::Key_Delete);
    EXPECT_EQ(outline(page().getElements()), "d");
}

TEST_F(Editor, ATextKeepsAllItsLines)
{
    open("<text x='20' y='20' width='100'>one</text>");
    auto& text = static_cast<ElementText&>(element(0));
    click({25, 22});
    // The text grows while it is selected. The next drag takes hold of the right side at half of
    // the new height, which works only if the frame has grown too.
    text.setText("one<br>two<br>three");
    const float height = text.getHeight();
    drag({120, 20 + height / 2}, {60, 50});
    EXPECT_EQ(box(0), QRectF(20, 20, 40, height)) << "the frame has followed the text";
    // Pulls the right side from 60 to 25, which leaves a width of 5, too little for the words.
    drag({60, 20 + height / 2}, {25, 50});
    EXPECT_GT(text.getHeight(), height) << "words are wrapped";
    // The press is 2 to the right of the corner at x = 25, and what counts is the distance moved:
    // 62 - 27 = 35 brings the width from 5 back to 40. The height would shrink to almost nothing,
    // but stops at what the three lines need.
    drag({27, 20 + text.getHeight()}, {62, 22});
    EXPECT_EQ(box(0), QRectF(20, 20, 40, height));
    drag({22, 20}, {22, 30});
    EXPECT_EQ(box(0), QRectF(20, 20, 40, height)) << "neither are lines lost nor is the text moved";
    // With no height set, the text determines it, plus the top border of 2. The left border of 5
    // leaves 35 for the words, which is enough; the right border of 31 then leaves 40 - 5 - 31 =
    // 4, so they wrap and the text gets taller.
    text.setHeight(0);
    text.setBorderTop(2);
    text.setBorderLeft(5);
    EXPECT_FLOAT_EQ(text.getHeight(), height + 2);
    text.setBorderRight(31);
    EXPECT_GT(text.getHeight(), height + 2);
}

TEST_F(Editor, NoKeyReachesTheScene)
{
    open("");
    QMainWindow window;
    // The window becomes the owner of the editor and deletes it at the end of the test.
    window.setCentralWidget(mp_Editor);
    int commands = 0;
    QAction* const ofScene = actionOf("setselectionmode", 1);
    QObject::connect(ofScene, &QAction::triggered, &window, [&] { ++commands; });
    window.addAction(ofScene);
    for (const char* const keys : {"C", "Shift+Del", "Ctrl+L", "Ctrl+D, Ctrl+R", "Ctrl+Shift+N"}) {
        auto* const command = new QAction(&window);
        command->setShortcut(QKeySequence(keys));
        QObject::connect(command, &QAction::triggered, [&] { ++commands; });
        window.addAction(command);
    }
    window.show();
    // Shortcuts of a window work only while it is active; without this the count of 0 below would
    // prove nothing.
    QApplication::setActiveWindow(&window);
    for (QWidget* const focused : QWidgetList{mp_View, mp_Editor->findChild<QTabBar*>()}) {
        QTest::keyClick(focused, Qt::Key_C);
        // None of the five shortcuts above is Ctrl+2, so of the actions added here only ofScene
        // could answer to it.
        QTest::keyClick(focused, Qt::Key_2, Qt::ControlModifier);
        QTest::keyClick(focused, Qt::Key_Delete, Qt::ShiftModifier);
        QTest::keyClick(focused, Qt::Key_L, Qt::ControlModifier);
    }
    EXPECT_EQ(commands, 0);
    // Ctrl+L was pressed last and has chosen the editor's tool for lines, although the window has
    // an action with the same shortcut.
    click({50, 50});
    EXPECT_EQ(outline(page().getElements()), "Line") << "the editor's own command";
    // Sent to the window itself and not to a widget inside the editor, so the action is triggered.
    // This also shows that the shortcuts were in working order before.
    QTest::keyClick(&window, Qt::Key_C);
    EXPECT_EQ(commands, 1);
    QTest::keyClick(mp_View, Qt::Key_N, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(commands, 2) << "what leaves the scene alone works here too";
}

TEST_F(Editor, IsSavedFromThePanelsBesideIt)
{
    QMainWindow& main = *Overseer::getMainWindow();
    main.show();
    QApplication::setActiveWindow(&main);
    QAction saveModel(&main);
    // Has the same shortcut as the editor's own save command. The counter tells which of the two
    // has received the key.
    saveModel.setShortcut(QKeySequence::Save);
    int others = 0;
    QObject::connect(&saveModel, &QAction::triggered, [&] { ++others; });
    main.addAction(&saveModel);

    Document document("doc");
    document.setData(onPage(rect("a", 30, 30)).toUtf8());
    DocumentManager::getInstance()->addDocument("doc", document);
    DocumentManager::getInstance()->edit("doc");
    mp_Editor = main.findChild<ReportEditor*>();
    element(0).showEditorPanel();
    auto* const tree = element(0).getEditorWidget()->findChild<QTreeView*>();
    // Opens the value cell beside "name" and types without confirming. Whatever comes next, such
    // as saving, has to take over the unfinished input itself.
    const auto beginName = [&](const QString& name) {
        const QAbstractItemModel* const model = tree->model();
        const QModelIndex cell =
            model->match(model->index(0, 0), Qt::DisplayRole, "name", 1, Qt::MatchExactly | Qt::MatchRecursive)
                .value(0)
                .siblingAtColumn(1);
        tree->setCurrentIndex(cell);
        tree->edit(cell);
        QTest::keyClicks(QApplication::focusWidget(), name);
    };
    // The key goes to whichever widget has the focus, so the place where the focus was put decides
    // what is tested.
    const auto pressSave = [] {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_S, Qt::ControlModifier);
        return stored().toStdString();
    };
    beginName("typed");
    EXPECT_THAT(pressSave(), HasSubstr("typed"));

    run("showdocumentmanager");
    auto* const documents = Overseer::findDockWidget("Documents")->findChild<QTreeView*>();
    // Changes the element directly and moves the focus to a panel that does not belong to the
    // editor.
    const auto change = [&](const QString& name) {
        element(0).setName(name);
        documents->setFocus();
    };
    change("changed");
    EXPECT_THAT(pressSave(), HasSubstr("changed"));
    EXPECT_EQ(others, 0);

    // Puts a viewer in front of the editor. Ctrl+S from the documents panel now belongs to the
    // main window, whereas the element's own panel still saves its editor.
    DocumentManager::getInstance()->show("doc");
    change("behind");
    EXPECT_THAT(pressSave(), Not(HasSubstr("behind")));
    EXPECT_EQ(others, 1) << "another window is in front";
    beginName("of its element");
    EXPECT_THAT(pressSave(), HasSubstr("of its element"));
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_N, Qt::ControlModifier);
    EXPECT_EQ(mp_Editor->getForm()->getPages().size(), 1) << "nobody would see the new page";

    // The unfinished name must count as a change when the window closes; otherwise no question
    // would come up and close() would succeed.
    beginName("on the way out");
    const UserAnswers answers({QMessageBox::Cancel});
    EXPECT_FALSE(main.close());
}

TEST_F(Editor, GroupsOnlyOnOnePage)
{
    open(rect("a", 30, 30) + "</page><page>" + rect("b", 30, 30));
    const ElementList& second = mp_Editor->getForm()->getPages()[1]->getElements();
    // The elements lie on different pages. Just the one on the first page gets into the group, the
    // other stays where it is, and the console says why.
    mp_Editor->groupElements({&element(0), second[0]});
    EXPECT_EQ(outline(page().getElements()) + outline(second), "(a)b");
    EXPECT_THAT(takeConsole(), HasSubstr("You can only group elements on the same page"));
}

TEST_F(Editor, ContextMenuOffersElementsAndTheirPage)
{
    open("<group>" + rect("a", 30, 30) + rect("b", 60, 30) + "</group>");
    // Opens the menu over the point 40, 40, where a lies, and triggers an entry, counted from 0,
    // of the submenu with this title. The menu does not block, so it can be fetched as the active
    // popup.
    const auto choose = [&](const QString& title, int entry) {
        const QPoint place = mp_View->mapFromScene(40, 40);
        QContextMenuEvent event(QContextMenuEvent::Mouse, place, mp_View->mapToGlobal(place));
        QApplication::sendEvent(mp_View->viewport(), &event);
        QWidget* const menu = QApplication::activePopupWidget();
        menu->close();
        for (const QAction* const action : menu->actions()) {
            if (action->text() == title)
                action->menu()->actions()[entry]->trigger();
        }
    };
    choose("a", 1);
    // The element at index 0 is the group: choosing a member selects what surrounds it. The next
    // entry, however, removes a alone.
    EXPECT_EQ(mp_View->getSelectedElement(), &element(0));
    choose("a", 2);
    EXPECT_EQ(outline(page().getElements()), "(b)");
    choose("Page", 0);
    answerBox(QMessageBox::No, [&] { choose("Page", 1); });
    EXPECT_EQ(mp_Editor->getForm()->getPages().size(), 2);
    answerBox(QMessageBox::Yes, [&] { choose("Page", 1); });
    EXPECT_EQ(mp_Editor->getForm()->getPages().size(), 1);
    // The page that was deleted is the one under the mouse, with b on it; what remains is the
    // empty page added before.
    EXPECT_EQ(outline(page().getElements()), "");
}

TEST_F(Editor, ForgetsItsSelectionWhenThePagesAreBuiltAnew)
{
    open(rect("a", 30, 30) + rect("b", 60, 30));
    click({40, 40});
    // Adds b to the selection by a frame that starts right of a, so both ways of selecting are
    // covered.
    drag({55, 10}, {100, 60}, Qt::ShiftModifier);
    page().setPageSize(297, 210);
    // The key comes before the new pages are painted, when a selection kept from the old ones
    // would do the most harm.
    QTest::keyClick(mp_View, Qt::Key_Delete);
    mp_View->grab();
    EXPECT_EQ(outline(page().getElements()), "ab");
}

TEST_F(Editor, HighlightsTheSelectedElementBehindAnyCharacters)
{
    // The text mixes characters of different lengths: its 12 UTF-16 units, in which text cursors
    // count, are 11 characters or 22 bytes in UTF-8. A position counted in either of the latter
    // would miss the rectangle behind it.
    const QString elements = "<text>Größe 𝜇 日本語</text>" + rect("a", 30, 90);
    const auto highlighted = [&] { return mp_Code->extraSelections().last().cursor.selectedText(); };
    open(elements);
    click({40, 100});
    showTab(0);
    EXPECT_THAT(highlighted().toStdString(), MatchesRegex("<rect x=[^<]*/>"));
    // The first round highlights code written by the editor, hence the pattern. This one uses
    // typed code, which must be highlighted exactly as it was typed.
    typeCode(onPage(elements));
    showTab(1);
    click({40, 100});
    EXPECT_EQ(highlighted(), rect("a", 30, 90));
}

TEST_F(Editor, BreaksLongDataIntoLinesInTheCodeOnly)
{
    const QString words = "<b>" + QString(3000, 'w');
    // The 3039 bytes make 4052 characters of Base64 without a break. Breaks may be added there,
    // but not in the 3000 letters of the text above, where they would change the content.
    const QString data = ("<svg width='9' height='9'><!--" + QByteArray(3000, 'x') + "--></svg>").toBase64();
    open("<text><![CDATA[" + words + "]]></text><svg width='9'>" + data + "</svg>" + rect("a", 30, 250));
    click({40, 260});
    showTab(0);
    EXPECT_TRUE(mp_Code->getText().contains(words) && !mp_Code->getText().contains(data));
    EXPECT_THAT(mp_Code->extraSelections().last().cursor.selectedText().toStdString(), MatchesRegex("<rect x=[^<]*/>"));
    // Makes the code an edited one, so that saving has to read the broken lines and join the data
    // again.
    mp_Code->insertPlainText(" ");
    EXPECT_TRUE(mp_Editor->saveToProject());
    EXPECT_TRUE(stored().contains(data));
}

TEST_F(Editor, SavesWhatWasTypedJustNowAndKeepsInvalidText)
{
    open("");
    typeCode(onPage(rect("typed", 1, 1)));
    // Saves at once, without waiting until the editor has taken over the typed code by itself.
    EXPECT_TRUE(mp_Editor->saveToProject());
    EXPECT_TRUE(stored().contains("typed") && !mp_Editor->isWindowModified());

    // Six line breaks come before the unknown element, so it stands in block 6, counted from 0,
    // which is where the mark is expected.
    const QString invalid = onPage("\n\n\n\n\n\n<nonsense/>\n");
    typeCode(invalid);
    EXPECT_SOON(mp_View->isEnabled(), false);
    EXPECT_EQ(mp_Code->extraSelections().last().cursor.blockNumber(), 6);
    {
        // Taken in order: Yes and No belong to close(), which therefore fails, and the last Yes to
        // saveToProject(). That stores the last valid report, while the invalid text stays in the
        // code and the window stays modified.
        const UserAnswers answers({QMessageBox::Yes, QMessageBox::No, QMessageBox::Yes});
        EXPECT_FALSE(mp_Editor->close());
        EXPECT_TRUE(mp_Editor->saveToProject());
    }
    EXPECT_TRUE(stored().contains("typed") && mp_Editor->isWindowModified());
    EXPECT_EQ(mp_Code->getText(), invalid);

    typeCode(onPage(rect("mended", 1, 1)));
    EXPECT_SOON(mp_View->isEnabled(), true);
    // Changes the report and not the code. Saving has to bring the value into both.
    element(0).setX(77);
    EXPECT_TRUE(mp_Editor->saveToProject());
    EXPECT_TRUE(stored().contains("x=\"77\"") && mp_Code->getText().contains("x=\"77\""));
}

TEST_F(Editor, KeepsTheReportWhenItsCodeCannotBeRead)
{
    open(rect("kept", 1, 1));
    // One has a version other than 0.1, the other lacks the form around its page. Neither yields a
    // report, so unlike an unknown element they leave nothing that could be saved in their place.
    const QString unreadable[] = {onPage("").replace("0.1", "0.2"), "<page><rect/></page>"};
    for (const QString& code : unreadable) {
        SCOPED_TRACE(code.toStdString());
        typeCode(code);
        {
            // The No ends saveToProject(). Both Yes answers belong to close(), which must fail
            // even so, since the typed text would be lost.
            const UserAnswers answers({QMessageBox::No, QMessageBox::Yes, QMessageBox::Yes});
            EXPECT_FALSE(mp_Editor->saveToProject());
            EXPECT_FALSE(mp_Editor->close()) << "over a text that is stored nowhere";
        }
        EXPECT_THAT(takeConsole(), HasSubstr("was not stored"));
        EXPECT_TRUE(stored().contains("kept"));
        EXPECT_TRUE(mp_Editor->isWindowModified());
        EXPECT_EQ(mp_Code->getText(), code);
    }
    typeCode(onPage(rect("new", 1, 1)));
    EXPECT_TRUE(mp_Editor->saveToProject());
    EXPECT_TRUE(stored().contains("new"));
    EXPECT_TRUE(mp_Editor->close());
}

TEST_F(Editor, StaysOpenUntilItsFileIsWritten)
{
    writeFile(path("a.reportx"), onPage("").toUtf8());
    show(new ReportEditor(path("a.reportx")));
    const QString xml = onPage("<!-- Größe -->");
    typeCode(xml);
    // Three attempts to close, each beginning with Yes to saving. The first gets no file name, the
    // second a name under /proc, where no file can be created, and an Ok for the error message.
    // The third succeeds, and "b" becomes "b.reportx".
    const UserAnswers answers({QMessageBox::Yes, QString(), QMessageBox::Yes, QString("/proc/b.reportx"),
                               QMessageBox::Ok, QMessageBox::Yes, path("b")});
    EXPECT_FALSE(mp_Editor->close());
    EXPECT_FALSE(mp_Editor->close());
    EXPECT_TRUE(mp_Editor->close());
    // Compares bytes, so comment, quotes and encoding must reach the file just as they were typed.
    EXPECT_EQ(readFile(path("b.reportx")), xml.toUtf8());
}

TEST_F(Editor, OnlyTypedCodeMayNameFiles)
{
    // The picture has to exist; otherwise a file that cannot be read would be enough to explain
    // why no image is stored.
    QImage picture(4, 4, QImage::Format_RGB32);
    picture.fill(Qt::red);
    picture.save(path("secret.png"));
    const QString elements = QString("<script src='%1'/><img src='%1'/>").arg(path("secret.png")) + rect("a", 1, 1);
    open(elements);
    showTab(0);
    // A path that comes with the stored document is dropped on opening, and neither the path nor
    // the content of the file gets back into the project. The same path is accepted below once it
    // is typed into the code.
    EXPECT_FALSE(mp_Code->getText().contains("secret"));
    EXPECT_TRUE(mp_Editor->saveToProject());
    EXPECT_FALSE(stored().contains("<img") || stored().contains("PNG"));

    typeCode(onPage(QString("<img src='%1'/>").arg(path("secret.png"))));
    EXPECT_TRUE(mp_Editor->saveToProject());
    EXPECT_TRUE(stored().contains("<img"));
}

TEST_F(Editor, AsksBeforeItGoesWithTheProject)
{
    Overseer::getMainWindow()->show();
    run("createdocument");
    mp_Editor = Overseer::getMainWindow()->findChild<ReportEditor*>();
    mp_Editor->addPage();
    // The second document covers the first, so the changed one is no longer the current window
    // when the question comes.
    run("createdocument");
    const QWidget* const changed = mp_Editor->parentWidget();
    const auto* const workspace = Overseer::getMainWindow()->findChild<QMdiArea*>();
    EXPECT_NE(workspace->currentSubWindow(), changed);
    EXPECT_EQ(answerBox(QMessageBox::Cancel, [] { EXPECT_FALSE(Overseer::getMainWindow()->close()); }),
              "Document has been changed, save changes?");
    EXPECT_EQ(workspace->currentSubWindow(), changed) << "who is asked must see the document";
    answer<QInputDialog>([&] { EXPECT_TRUE(mp_Editor->saveToProject()); },
                         [](QInputDialog& dialog) {
                             // The blanks are removed from the name, since the document is found
                             // as "doc" below.
                             dialog.setTextValue(" doc ");
                             dialog.accept();
                         });
    EXPECT_EQ(stored().count("<page "), 2);

    mp_Editor->addPage();
    // Writes the project while the third page is still unsaved in the editor. The file therefore
    // holds the two pages stored before, which is what the reloaded document shows further down.
    ASSERT_TRUE(save("a.zebproject"));
    const QPointer<QWidget> window = mp_Editor->parentWidget();
    answerBox(QMessageBox::Cancel, [this] { EXPECT_FALSE(load("a.zebproject")); });
    answerBox(QMessageBox::Discard, [this] { EXPECT_TRUE(load("a.zebproject")); });
    EXPECT_SOON(window.isNull(), true);

    DocumentManager::getInstance()->show("doc");
    const QPointer viewer = Overseer::getMainWindow()->findChild<gui::ReportViewer*>();
    // The frame outlives the viewer: editing puts an editor into the same window in place of the
    // viewer.
    const QWidget* const frame = viewer->parentWidget();
    viewer->editForm();
    EXPECT_SOON(viewer.isNull(), true);
    mp_Editor = frame->findChild<ReportEditor*>();
    EXPECT_EQ(mp_Editor->getForm()->getPages().size(), 2);

    // Also under its own question.
    mp_Editor->addPage();
    // The project is cleared while the editor waits for an answer. The editor has to survive until
    // the question returns and to go afterwards, even though the answer is a refusal.
    answer<QMessageBox>([&] { mp_Editor->closeWindow(); },
                        [](QMessageBox& box) {
                            clear();
                            box.reject();
                        });
    EXPECT_SOON(mp_Editor.isNull(), true);
}

TEST_F(Editor, FollowsARenamedDocumentAndTheViewerKeepsADeletedOne)
{
    DocumentManager& manager = *DocumentManager::getInstance();
    open("");
    ASSERT_TRUE(manager.rename("doc", "new"));
    mp_Editor->addPage();
    EXPECT_TRUE(mp_Editor->saveToProject());
    // Had the editor kept the old name, saving would have brought "doc" back.
    EXPECT_EQ(manager.getNames(), QStringList("new"));
    EXPECT_EQ(mp_Editor->windowTitle(), "new[*] - Document");

    gui::ReportViewer viewer("project://new");
    manager.remove("new");
    viewer.editForm();
    EXPECT_THAT(takeConsole(), HasSubstr("Document with name 'new' not found!"));
    // The viewer keeps the report it has loaded, with both pages, although its document is gone.
    EXPECT_EQ(viewer.getForm()->getPages().size(), 2u);
}

TEST_F(Editor, IsTheOnlyOneOfItsDocumentAndItsViewersFollow)
{
    DocumentManager& manager = *DocumentManager::getInstance();
    QMainWindow* const main = Overseer::getMainWindow();
    main->show();
    QApplication::setActiveWindow(main);
    const auto findEditors = [main] { return main->findChildren<ReportEditor*>(); };
    Document document("doc");
    document.setData(onPage("").toUtf8());
    manager.addDocument("doc", document);
    manager.edit("doc");
    mp_Editor = findEditors().at(0);
    const QPointer focused = QApplication::focusWidget();
    EXPECT_TRUE(focused && mp_Editor->isAncestorOf(focused));

    // A report that the user has not asked for comes without the focus.
    manager.showBehind("doc");
    auto* const viewer = main->findChild<gui::ReportViewer*>();
    ASSERT_TRUE(viewer);
    EXPECT_EQ(QApplication::focusWidget(), focused);
    EXPECT_EQ(main->findChild<QMdiArea*>()->activeSubWindow(), mp_Editor->parentWidget());
    EXPECT_THAT(takeConsole(), HasSubstr("'doc' is ready"));

    // Each way starts with the viewer in front and must lead back to the one editor there is, with
    // the focus on the same widget as before.
    const std::function<void()> ways[] = {[&] { manager.edit("doc"); }, [&] { viewer->editForm(); },
                                          [&] {
                                              mp_Editor->parentWidget()->showMinimized();
                                              manager.edit("doc");
                                          }};
    for (const auto& edit : ways) {
        manager.show("doc");
        edit();
        EXPECT_EQ(findEditors().size(), 1);
        EXPECT_EQ(QApplication::focusWidget(), focused);
    }
    mp_Editor->findChild<QTabWidget*>()->setCurrentIndex(0);
    EXPECT_FALSE(mp_Editor->isWindowModified()) << "by a look at the code";
    mp_Editor->addPage();
    EXPECT_SOON(mp_Editor->parentWidget()->isWindowModified(), true);
    mp_Editor->parentWidget()->showMinimized();
    {
        const UserAnswers answers({QMessageBox::Cancel});
        // Starts as true, so a false afterwards can only come from a listener that objects. The
        // editor has to ask even while it is minimised.
        bool mayGo = true;
        zeb::main::fire(zeb::events::PROJECT_LEAVING, &mayGo);
        EXPECT_FALSE(mayGo);
    }
    EXPECT_TRUE(mp_Editor->saveToProject());
    EXPECT_FALSE(mp_Editor->parentWidget()->isWindowModified());
    // The viewer has loaded the new page without being told to by the test.
    EXPECT_EQ(viewer->getForm()->getPages().size(), 2u);

    // Another report that is saved under this name takes it.
    run("createdocument");
    ReportEditor* const second = findEditors().at(1);
    // Saving brings up two dialogs: the inner handler enters the name, the outer one agrees in the
    // message box. The first editor then loses its name, as two editors may not share a document.
    answerBox(QMessageBox::Yes, [&] {
        answer<QInputDialog>([&] { EXPECT_TRUE(second->saveToProject()); },
                             [](QInputDialog& dialog) {
                                 dialog.setTextValue("doc");
                                 dialog.accept();
                             });
    });
    EXPECT_EQ(mp_Editor->windowTitle(), "unnamed[*] - Document");
    EXPECT_EQ(stored().count("<page "), 1);
}

TEST_F(Editor, ATextThatIsEditedInAViewerIsStored)
{
    Document document("doc");
    document.setData(onPage("<text x='20' y='20' width='100' height='50'>one</text>").toUtf8());
    DocumentManager::getInstance()->addDocument("doc", document);
    gui::ReportViewer viewer("project://doc");
    viewer.resize(600, 800);
    viewer.show();
    auto* const view = viewer.findChild<gui::SceneView*>();
    EXPECT_SOON(view->transform().isIdentity(), false);
    // The point 40, 40 lies inside the text, which spans 20 to 120 across and 20 to 70 down.
    const auto editText = [&] { QTest::mouseDClick(view->viewport(), Qt::LeftButton, {}, view->mapFromScene(40, 40)); };
    // The second round shows that the viewer can still edit and store after its own document has
    // changed under it.
    for (const QString word : {"two", "three"}) {
        answer<ZTextEditor>(editText, [&](ZTextEditor& editor) {
            editor.findChild<QTextEdit*>()->insertPlainText(word);
            for (QAction* const action : editor.findChildren<QAction*>()) {
                if (action->text() == "Save")
                    action->trigger();
            }
            editor.close();
        });
        EXPECT_THAT(stored().toStdString(), HasSubstr(word.toStdString()));
    }

    // An editor has a text of its own.
    show(new ReportEditor("project://doc"));
    // The same double click as before, but with an editor open on the document the viewer opens no
    // text window.
    editText();
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
}

TEST_F(Editor, TheViewerBeginsAtTheFirstPageAndPrintsWholeFilesOnly)
{
    const zeb::util::ZPointer<Form> form = new Form;
    // Adds two pages behind the first, so that the view has three to choose from.
    ASSERT_TRUE(form->load(onPage("").replace("</form>", "<page/><page/></form>"), nullptr));
    gui::ReportViewer viewer(form);
    viewer.show();
    const auto* const view = viewer.findChild<gui::SceneView*>();
    EXPECT_SOON(view->transform().isIdentity(), false);
    EXPECT_EQ(view->getPageItem()->getPage(), form->getPages().front().get());

    const auto printInto = [&](const QString& name) {
        answer<QPrintDialog>([&] { viewer.print(); },
                             [&](QPrintDialog& dialog) {
                                 dialog.printer()->setOutputFileName(path(name));
                                 dialog.done(QDialog::Accepted);
                             });
    };
    printInto("a.pdf");
    // Printing goes on after print() has returned, so the file has to be waited for.
    EXPECT_SOON(readFile(path("a.pdf")).startsWith("%PDF"), true);
    // The folder does not exist. The failure is reported on the console, also with a delay.
    printInto("missing/a.pdf");
    EXPECT_TRUE(QTest::qWaitFor([] { return takeConsole().find("could not be written") != std::string::npos; }, 60000));
}

TEST_F(Editor, PanelFollowsAndEditsItsElement)
{
    open("<text x='30' y='30' width='50'>old</text>");
    element(0).showEditorPanel();
    auto* const tree = element(0).getEditorWidget()->findChild<QTreeView*>();
    // Looks the row up anew on every call, so no index is kept while the model changes.
    const auto value = [&](const QString& name) {
        const QAbstractItemModel* const model = tree->model();
        return model->match(model->index(0, 0), Qt::DisplayRole, name, 1, Qt::MatchExactly | Qt::MatchRecursive)
            .value(0)
            .siblingAtColumn(1);
    };
    click({40, 32});
    // Moves by 10 in both directions, from 30, 30 to 40, 40. The panel must show this, and it must
    // not have given the element a background by merely displaying one.
    drag({40, 32}, {50, 42});
    EXPECT_EQ(value("x").data().toString(), "40");
    EXPECT_EQ(element(0).getBackgroundColor().alpha(), 0);

    // Not a number, so y stays at 40, while the valid x is taken over and moves the item in the
    // scene.
    tree->model()->setData(value("y"), "no number");
    tree->model()->setData(value("x"), "25");
    EXPECT_EQ(static_cast<graphics::GraphicsScene*>(mp_View->scene())->findElementItem(&element(0))->pos(),
              QPointF(25, 40));

    const auto append = [](ZTextEditor& editor) {
        editor.findChild<QTextEdit*>()->append("new");
        answerBox(QMessageBox::Save, [&] { editor.close(); });
    };
    tree->setCurrentIndex(value("text"));
    tree->edit(value("text"));
    answer<ZTextEditor>([&] { tree->findChild<QPushButton*>()->click(); }, append);
    // No position is given, so QTest aims at the centre of the viewport.
    answer<ZTextEditor>([&] { QTest::mouseDClick(mp_View->viewport(), Qt::LeftButton); }, append);
    EXPECT_EQ(static_cast<ElementText&>(element(0)).getDocument()->toPlainText(), "old\nnew\nnew");

    // What is typed in the code replaces the element.
    showTab(0);
    EXPECT_TRUE(element(0).getEditorWidget()->isHidden());
    showTab(1);
    element(0).showEditorPanel();

    // The element goes while one of its values is being edited.
    const QPointer panel = tree;
    tree->setCurrentIndex(value("x"));
    tree->edit(value("x"));
    QTest::keyClick(mp_View, Qt::Key_Delete);
    // The panel is still there just after its element was deleted and goes a little later. A value
    // that arrives in between must not be written to the deleted element.
    tree->model()->setData(value("x"), "1");
    EXPECT_SOON(panel.isNull(), true);
}

} // namespace
