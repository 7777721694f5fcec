/*
 * Drives report documents through their whole life: stored in project archives, loaded, renamed,
 * listed, viewed, zoomed and exported. The document tests write projects, some with entries built
 * byte by byte, load them and compare names, forms, console messages and the archive written
 * afterwards. The viewer tests put one viewer into a window of their own and send it wheel, mouse
 * and key events. Parts of the work finish later in the event loop, so results of that kind are
 * awaited with waitFor() instead of being read at once.
 */
#include "kernel/main/running/eventanswer.h"
#include "module_diagram/gui/editor/reporteditor.h"
#include "module_diagram/gui/viewer/documentlist.h"
#include "module_diagram/gui/viewer/reportviewer.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/report/formexport.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_project/tests/projecttest.h"
#include "module_project/tests/useranswers.h"
#include "module_project/unsavedchanges.h"

#include <QLabel>
#include <QLineEdit>
#include <QScrollBar>
#include <QSpinBox>
#include <QSvgRenderer>
#include <QTabWidget>
#include <QTcpServer>
#include <QtEndian>

#include <gmock/gmock.h>

#include <csignal>
#include <set>
#include <thread>

#include <sys/inotify.h>
#include <sys/resource.h>

using namespace testing;
using namespace zeb::diagram::report;
using namespace zeb::project::fixtures;
using gui::ReportViewer;
using gui::SceneView;
using zeb::main::Overseer;
using zeb::util::ZPointer;

namespace {

// The call matters here, not the pointer: it runs while the globals are set up, so the modules are
// arranged for before the first test starts.
const auto* const environment =
    zeb::test::hostModules<zeb::scene::ModuleScene, zeb::project::ModuleProject, zeb::diagram::ModuleDiagram>();

QString inForm(const QString& pages)
{
    return "<form version='0.1'>" + pages + "</form>";
}

ZPointer<Form> createForm(const QString& pages = "<page><text x='20' y='20'>Größe</text></page>")
{
    const ZPointer<Form> form = new Form;
    // A failed load marks the test as failed but still returns the form, so callers needn't check
    // for null.
    EXPECT_TRUE(form->load(inForm(pages), nullptr));
    return form;
}

// Builds an entry in the layout of the stored documents: magic number, version 1, name, type and
// compressed data, in the big-endian form of QDataStream. The name "inner" differs from the one in
// the list, which is the one that counts after loading.
QByteArray createContainer(const QByteArray& compressed, qint32 type = 0)
{
    QByteArray container;
    QDataStream(&container, QIODevice::WriteOnly) << 0x26202012 << 1 << QString("inner") << type << compressed;
    return container;
}

// qCompress() puts the unpacked size in front of its data as four big-endian bytes. These are
// overwritten, so the data claim a size of the caller's choice while the stream behind it stays
// intact.
QByteArray announcing(quint32 size, QByteArray compressed)
{
    qToBigEndian(size, compressed.data());
    return compressed;
}

QAction* findAction(const QWidget& widget, const QString& text)
{
    for (QAction* const action : widget.findChildren<QAction*>()) {
        if (action->text() == text)
            return action;
    }
    // Callers use the result at once, so a wrong text ends the test run instead of failing one
    // check.
    return nullptr;
}

/// Knows when a file of a folder is opened.
class FileWatch
{
public:
    // The folder has to exist already. The queue is created by the member initializer, which runs
    // before this body.
    explicit FileWatch(const QString& folder) { inotify_add_watch(m_Queue, qPrintable(folder), IN_OPEN); }
    ~FileWatch() { close(m_Queue); }

    /// Since the last call.
    bool wasAnyOpened() const
    {
        char events[4096];
        // Reading takes the events out of the queue. It is opened non-blocking, so an empty one
        // gives -1 and thus false instead of waiting.
        return read(m_Queue, events, sizeof events) > 0;
    }

private:
    const int m_Queue = inotify_init1(IN_NONBLOCK);
};

// Shares the document manager with the program, since it is a singleton. Documents are therefore
// still there after a step until another project is loaded or they are removed.
class DocumentsTest : public ProjectTest
{
protected:
    /// Loads an empty project with these containers, named "1", "2" and so on; an empty one is left out.
    void loadContainers(const std::vector<QByteArray>& containers)
    {
        // An empty project supplies valid entries for the scene and the infos, so that the
        // documents are the one part that differs.
        ASSERT_TRUE(save("empty.zebproject"));
        Entries entries;
        for (const char* const name : {"scenetree.xml", "infos.xml"})
            entries.emplace_back(name, readEntry(path("empty.zebproject"), name));
        QString list;
        int number = 0;
        for (const QByteArray& container : containers) {
            list += QString("<document name='%1' ref='%1'/>").arg(++number);
            // The list above names it nevertheless, which gives a reference without an entry.
            if (!container.isEmpty())
                entries.emplace_back(QString("documents/%1").arg(number), container);
        }
        // The loader has to look past unknown element names and nesting, and skip "x", which has
        // no ref. The tests see this by "x" missing from the names.
        entries.emplace_back("documents/master.xml", "<a><document name='x'/><b>" + list.toUtf8() + "</b></a>");
        writeProject(path("foreign.zebproject"), entries);
        ASSERT_TRUE(load("foreign.zebproject"));
    }

    static QList<ReportViewer*> findViewers() { return Overseer::getMainWindow()->findChildren<ReportViewer*>(); }

    DocumentManager& m_Manager = *DocumentManager::getInstance();
};

TEST_F(DocumentsTest, AreStoredInTheProjectByName)
{
    ASSERT_TRUE(save("none.zebproject"));
    EXPECT_EQ(readEntry(path("none.zebproject"), "documents/master.xml"),
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<!DOCTYPE zebdocuments>\n<documents version=\"0.1\"/>\n");

    // The control character is dropped from "a\v", so the document appears as "a" further down.
    // The id in the form tells later which content belongs to which name.
    for (const QString name : {"b", "a\v", "c"})
        ASSERT_TRUE(m_Manager.save(*createForm("<page><rect id='" + name.left(1) + "'/></page>"), name));
    ASSERT_TRUE(save("p.zebproject"));
    // Entries are numbered by sorted name and not by the order of saving, so "b", saved first,
    // becomes doc_2.
    EXPECT_THAT(
        readEntry(path("p.zebproject"), "documents/master.xml").toStdString(),
        HasSubstr("\n    <document name=\"a\" ref=\"doc_1.bin\"/>\n    <document name=\"b\" ref=\"doc_2.bin\""));
    // The first 18 bytes of "c": magic number, version 1, a string of 2 bytes holding "c", and
    // type 0.
    EXPECT_EQ(readEntry(path("p.zebproject"), "documents/doc_3.bin").left(18).toHex(),
              "262020120000000100000002006300000000");

    // Loading twice must replace the documents, not add them again under new names.
    ASSERT_TRUE(load("p.zebproject") && load("p.zebproject"));
    EXPECT_EQ(m_Manager.getNames(), QStringList({"a", "b", "c"}));
    EXPECT_TRUE(m_Manager.loadForm("b")->getPages().front()->hasElementWithId("b"));
    EXPECT_TRUE(canSave());
    // A project without documents clears those of the one before.
    ASSERT_TRUE(load("none.zebproject"));
    EXPECT_THAT(m_Manager.getNames(), IsEmpty());
}

TEST_F(DocumentsTest, KeepTheirNamesUnique)
{
    // A taken name gets the first free number: "R%2" becomes "R%2_1", then "R%2_2". The last one
    // asks for "R%2_1", which is taken by now, and becomes "R%2_1_1". The percent sign would be
    // lost if names went through QString::arg() as a pattern.
    for (const char* const name : {"R%2", "R%2", "R%2", "R%2_1"})
        m_Manager.addDocument(name, Document(name));
    // Refused are the document's own name, one in use, an unknown document and a blank name.
    EXPECT_FALSE(m_Manager.rename("R%2", "R%2") || m_Manager.rename("R%2", "R%2_1") || m_Manager.rename("x", "y") ||
                 m_Manager.rename("R%2", " "));
    EXPECT_TRUE(m_Manager.rename("R%2", "A"));
    EXPECT_EQ(m_Manager.getNames(), QStringList({"A", "R%2_1", "R%2_1_1", "R%2_2"}));
    // This test ends without a save, so it clears the changed mark itself.
    m_Scene->setChanged(false);
}

TEST_F(DocumentsTest, CountAsUnsavedWorkWithoutAnyModel)
{
    // The order counts: the rename needs the "a" of the first change, and the removal the "b" of
    // the second. Each is saved and loaded in between, so the next starts from an unchanged
    // project.
    const std::function<void()> changes[] = {[&] { m_Manager.save(*createForm(), "a"); },
                                             [&] { m_Manager.rename("a", "b"); }, [&] { m_Manager.remove("b"); }};
    for (const auto& change : changes) {
        change();
        EXPECT_TRUE(zeb::project::hasUnsavedChanges());
        ASSERT_TRUE(save("p.zebproject") && load("p.zebproject"));
        EXPECT_FALSE(zeb::project::hasUnsavedChanges());
    }
}

TEST_F(DocumentsTest, ADamagedContainerCostsThatDocumentOnly)
{
    const QByteArray good = createContainer(qCompress(inForm("<page/>").toUtf8()));
    // In order: a first byte of 27 instead of 26, version 2, the last byte cut off, no entry at
    // all, and an intact one.
    loadContainers({"\x27" + good.mid(1), QByteArray(good).replace(7, 1, "\2"), good.chopped(1), {}, good});
    EXPECT_EQ(m_Manager.getNames(), QStringList("5"));
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("invalid magic"), HasSubstr("invalid version"), HasSubstr("ends early"),
                                     HasSubstr("'4' referenced in project file was not found!")));
    EXPECT_FALSE(save("foreign.zebproject")) << "the file with the rest must not be overwritten";
}

TEST_F(DocumentsTest, DataThatLieAboutTheirSizeStayClosedAndAreSavedAsTheyCame)
{
    // Two MiB of spaces pack into little, so the real size is far from the 100 and the 0 announced
    // below, while the project stays small.
    const QByteArray data = qCompress(inForm("<page/>").toUtf8() + QByteArray(1 << 21, ' '));
    // Too small a size, none, one above the limit, a stream cut short, an unknown type, and no
    // data. The sixth isn't taken in, the other five are listed but can't be opened.
    const std::vector<QByteArray> containers{createContainer(announcing(100, data)),
                                             createContainer(announcing(0, data)),
                                             createContainer(announcing(Document::MaxSize + 1, data)),
                                             createContainer(data.chopped(9)),
                                             createContainer(data, 7),
                                             createContainer({})};
    loadContainers(containers);
    for (const QString& name : m_Manager.getNames())
        EXPECT_FALSE(m_Manager.loadForm(name)) << qPrintable(name);
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("1 is damaged"), HasSubstr("Document is not a form.")));
    EXPECT_EQ(m_Manager.getNames(), QStringList({"1", "2", "3", "4", "5"}));

    ASSERT_TRUE(save("again.zebproject"));
    // The bytes must be equal, including the wrong size and the name "inner": what can't be opened
    // is written back unaltered rather than dropped.
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(readEntry(path("again.zebproject"), QString("documents/doc_%1.bin").arg(i + 1)), containers[i]);
}

TEST_F(DocumentsTest, AnArchiveThatTakesNothingFailsTheSave)
{
    m_Manager.addDocument("a", Document("a"));
    QBuffer device;
    // The archive is never opened, so writing to it fails. The event carries the failure back to
    // whoever saves.
    zeb::io::ZTarFile closed(&device);
    const zeb::main::CheckedEvent event(zeb::events::PROJECT_SAVING, &closed, nullptr);
    zeb::main::EventManager::fireEvent(event);
    EXPECT_TRUE(event.hasFailedAnswer);
}

TEST_F(DocumentsTest, AStrangersReportReachesNothingOutsideItAndRunsNoScript)
{
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    ASSERT_TRUE(QDir(m_Directory.path()).mkdir("secrets"));
    const FileWatch secrets(path("secrets"));
    QImage picture(9, 9, QImage::Format_RGB32);
    picture.fill(Qt::red);
    picture.save(path("secrets/a"), "png");
    // Saving the picture opened a file there. This proves that the watch works and empties it, so
    // the check at the end sees later openings alone.
    EXPECT_TRUE(secrets.wasAnyOpened());

    const auto svg = [](const QString& content) {
        return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='40' "
               "height='20'>" +
               content + "</svg>";
    };
    const auto inBase64 = [](const QString& data) { return QString(data.toUtf8().toBase64()); };
    const auto text = [](const QString& html) { return "<text width='170'><![CDATA[" + html + "]]></text>"; };
    // The test would hang here if the script ran. The blue rectangle shows later that the page was
    // really painted.
    QString page = "<script>while (true) this.form.remove(this)</script>"
                   "<rect x='100' y='200' width='50' height='50' fillcolor='blue'/>";
    // The same target as a plain path, as a file address and through the local server. The first
    // two would show in the folder watch, the last as a connection.
    for (const QString& address : {path("secrets/a"), "file://" + path("secrets/a"),
                                   QString("http://127.0.0.1:%1/a").arg(server.serverPort())}) {
        const QString linking = svg("<image width='40' height='20' xlink:href='" + address + "'/>");
        const QString nested = "<img src='data:image/svg+xml;base64," + inBase64(linking) + "'>";
        const QString style = "<?xml-stylesheet type='text/css' href='" + address + "'?>" + svg("");
        // Tries the address in the ways a page can refer to something: directly, from within a
        // drawing, by a style sheet, and from the HTML of a text, where a drawing can be nested
        // once more.
        page += "<img src='" + address + "'/><script src='" + address + "'/><img>" + inBase64(linking) + "</img><svg>" +
                inBase64(linking) + "</svg><svgdiagram>" + inBase64(style) + "</svgdiagram>" +
                text("<img src='" + address + "'>" + nested) +
                text("<html><link rel='stylesheet' href='" + address + "'><style>@import url(" + address +
                     ");</style><body background='" + address + "'><table background='" + address +
                     "'><tr><td style='background-image: url(" + address + ")'>a</table></html>");
    }
    // Sizes and depths that would exhaust memory, stack or time if taken literally, such as an
    // image header for 32000 by 1000000 pixels without any pixels behind it. Opening and exporting
    // the page have to finish all the same.
    page += "<img>" + QByteArray("P6 32000 1000000 255 ").toBase64() + "</img>" +
            text(QString("<table><tr><td>").repeated(40) + "a") + text(QString("<div>").repeated(200'000)) +
            text(QString(1'000'000, 'a')) + text("<table border='16777217'><tr><td colspan='20000'>a</table>") +
            text("<p style='line-height: 100000000%'>a</p>") + QString("<group>").repeated(5000) +
            QString("</group>").repeated(5000) + "<rect x='1e30' y='inf' width='nan' height='1e38'/>";
    const QString form = "<form version='0.1' xmlns:i='http://www.w3.org/2001/XMLSchema-instance' "
                         "i:noNamespaceSchemaLocation='http://127.0.0.1:%1/a'><page>%2</page></form>";
    // The page goes in last, because arg() searches the text it works on and the page has percent
    // signs of its own.
    loadContainers({createContainer(qCompress(form.arg(server.serverPort()).arg(page).toUtf8()))});

    m_Manager.show("1");
    m_Manager.edit("1");
    auto* const editor = Overseer::getMainWindow()->findChild<gui::ReportEditor*>();
    auto* const tabs = editor->findChild<QTabWidget*>();
    // grab() paints at once, which is when images and styles would be fetched. Both tabs are
    // painted, since each may treat the form differently.
    editor->grab();
    tabs->setCurrentIndex(0);
    editor->grab();
    tabs->setCurrentIndex(1);
    findViewers().at(0)->grab();
    for (const QString name : {"shown.png", "shown.svg", "shown.pdf"})
        EXPECT_TRUE(exportImage(*findViewers().at(0)->getForm(), path(name), 20));

    const QImage shown(path("shown.png"));
    // PNG files without a palette load with 32 bits per pixel, so the rows have no padding and can
    // be read as one array.
    const auto* const pixels = reinterpret_cast<const QRgb*>(shown.constBits());
    const std::set<QRgb> colors(pixels, pixels + shown.width() * shown.height());
    // Blue comes from the rectangle, red would come from the picture in the watched folder.
    EXPECT_TRUE(colors.count(qRgb(0, 0, 255)) && !colors.count(qRgb(255, 0, 0)));
    EXPECT_FALSE(secrets.wasAnyOpened());
    // Waits 100 ms for a connection, as one might arrive late.
    EXPECT_FALSE(server.waitForNewConnection(100));
}

TEST_F(DocumentsTest, AreShownFromAnyThreadAndCloseWithTheirProject)
{
    const auto countFrames = [] { return Overseer::getMainWindow()->findChildren<QMdiSubWindow*>().size(); };
    const int frames = countFrames();
    // The worker calls the manager directly, while windows can be made on the main thread alone.
    // Two calls of show() give two viewers.
    std::thread worker([&] {
        m_Manager.save(*createForm(), "a");
        m_Manager.show("a");
        m_Manager.show("a");
    });
    // EXPECT and not ASSERT: returning here would destroy a thread that isn't joined, which ends
    // the program. The wait comes before join(), so that the main thread can serve what the worker
    // asks for.
    EXPECT_TRUE(waitFor([&] { return m_Manager.exists("a") && findViewers().size() == 2; }));
    worker.join();

    findAction(*findViewers().first(), "Close")->trigger();
    // Two frames were added and one is closed, so the frame has to go along with its viewer.
    EXPECT_TRUE(waitFor([&] { return countFrames() == frames + 1; }));
    ASSERT_TRUE(save("p.zebproject") && load("p.zebproject"));
    EXPECT_TRUE(waitFor([&] { return findViewers().isEmpty(); }));
}

TEST_F(DocumentsTest, TheListRenamesDeletesAndShows)
{
    // The second call must bring up the same list again, which the count of one below confirms.
    ASSERT_TRUE(run("showdocumentmanager") && run("showdocumentmanager"));
    const auto lists = Overseer::getMainWindow()->findChildren<zeb::gui::diagram::DocumentManager*>();
    ASSERT_EQ(lists.size(), 1);
    QAbstractItemModel* const model = lists.first()->model();
    const auto first = [&] { return model->index(0, 0); };
    m_Manager.save(*createForm(), "a");
    m_Manager.save(*createForm(), "b");
    ASSERT_TRUE(waitFor([&] { return model->rowCount() == 2; }));

    // Given in the order of the questions: Ok to the message about the taken name, No to the first
    // deletion, Yes to the second.
    const UserAnswers answers({QMessageBox::Ok, QMessageBox::No, QMessageBox::Yes});
    model->setData(first(), "b");
    EXPECT_EQ(first().data(), "a");
    // Lets the message about the refused name come up and take its answer before the next change.
    QCoreApplication::processEvents();
    model->setData(first(), "c");
    // "a" has become "c" and is sorted behind "b", so the first row changes.
    ASSERT_TRUE(waitFor([&] { return first().data() == "b"; }));

    // A report that gets ready while the user types a name leaves the field alone.
    Overseer::getMainWindow()->show();
    lists.first()->window()->show();
    lists.first()->setCurrentIndex(first());
    findAction(*lists.first(), "Rename")->trigger();
    m_Manager.save(*createForm(), "a");
    ASSERT_TRUE(waitFor([&] { return model->rowCount() == 3; }));
    // The new "a" moved the row being edited from first to second. The field has to be found at
    // the current index still, which also shows that the edit went on.
    auto* const field = qobject_cast<QLineEdit*>(lists.first()->indexWidget(lists.first()->currentIndex()));
    ASSERT_TRUE(field);
    field->setText("B");
    QTest::keyClick(field, Qt::Key_Return);
    // Names that differ in case alone are different names, and capitals sort first.
    ASSERT_TRUE(waitFor([&] { return m_Manager.getNames() == QStringList({"B", "a", "c"}); }));
    m_Manager.remove("a");
    m_Manager.rename("B", "b");
    ASSERT_TRUE(waitFor([&] { return model->rowCount() == 2 && first().data() == "b"; }));

    lists.first()->setCurrentIndex(first());
    findAction(*lists.first(), "Show")->trigger();
    EXPECT_EQ(findViewers().size(), 1);
    // Answered with No, so the document stays; the second call is answered with Yes.
    findAction(*lists.first(), "Delete")->trigger();
    EXPECT_TRUE(m_Manager.exists("b"));
    findAction(*lists.first(), "Delete")->trigger();
    EXPECT_EQ(m_Manager.getNames(), QStringList("c"));
    m_Scene->setChanged(false);
}

// Shows one viewer with a one-page form in a window of fixed size, so that scale and scroll values
// can be compared between steps.
class ViewerTest : public ProjectTest
{
protected:
    ViewerTest()
    {
        // The window takes ownership of the viewer and deletes it, so the fixture must not.
        m_Window.setCentralWidget(mp_Viewer);
        m_Window.resize(600, 500);
        m_Window.show();
        // The viewer fits the page some time after it is shown. Without this wait that first zoom
        // could fall into the middle of a measurement.
        EXPECT_TRUE(waitFor([&] { return getScale() != 1; }));
    }

    double getScale() const { return mp_View->transform().m11(); }

    // A delta of 120 is one notch. The event goes to the viewport, where a scroll area receives
    // its wheel events.
    void turnWheel(int delta, Qt::KeyboardModifiers modifiers)
    {
        QWheelEvent event({9, 9}, {9, 9}, {}, {0, delta}, {}, modifiers, Qt::NoScrollPhase, false);
        QApplication::sendEvent(mp_View->viewport(), &event);
    }

    void drag(Qt::MouseButton button, const QPoint& by)
    {
        const QPoint start(200, 200);
        QTest::mousePress(mp_View->viewport(), button, {}, start);
        // Made by hand so that the move reports the button as held down, which tells a drag from a
        // mere movement.
        QMouseEvent move(QEvent::MouseMove, start + by, Qt::NoButton, button, {});
        QApplication::sendEvent(mp_View->viewport(), &move);
        QTest::mouseRelease(mp_View->viewport(), button, {}, start + by);
    }

    QMainWindow m_Window;
    // The members below are looked up in the viewer while they are initialized, so it has to be
    // declared before them.
    ReportViewer* const mp_Viewer = new ReportViewer(createForm());
    SceneView* const mp_View = mp_Viewer->findChild<SceneView*>();
    QScrollBar* const mp_Across = mp_View->horizontalScrollBar();
};

TEST_F(ViewerTest, ZoomsAndPans)
{
    mp_Viewer->setForm(createForm("<page/><page/><page/>"), false);
    // Saving as an image isn't offered for a form with three pages.
    EXPECT_FALSE(findAction(*mp_Viewer, "Save Image")->isEnabled());
    // 400 lies on the second page, and zoomToPage() picks the page in the middle of the view. The
    // expected edges fit a page from 300 to 597 with ten units around it.
    mp_View->centerOn(100, 400);
    mp_View->zoomToPage();
    const QRectF seen = mp_View->mapToScene(mp_View->viewport()->rect()).boundingRect();
    EXPECT_NEAR(seen.top(), 290, 3);
    EXPECT_NEAR(seen.bottom(), 607, 3);

    const double scale = getScale();
    turnWheel(1200, Qt::ControlModifier);
    drag(Qt::MiddleButton, {0, -80});
    // 1200 is ten notches, and dragging 80 pixels up with the middle button counts as one more
    // step: 10 + 1 = 11 steps of 1.125.
    EXPECT_NEAR(getScale() / scale, std::pow(1.125, 11), 1e-9);

    QCoreApplication::processEvents();
    const auto getScroll = [&] { return QPoint(mp_Across->value(), mp_View->verticalScrollBar()->value()); };
    const QPoint start = getScroll();
    turnWheel(-120, Qt::NoModifier);
    turnWheel(120, Qt::ShiftModifier);
    drag(Qt::LeftButton, {30, 7});
    // Across, the wheel with Shift gives -120 and the drag -30, together -150. Down, the wheel
    // gives 120 and the drag -7, together 113.
    EXPECT_EQ(getScroll() - start, QPoint(-150, 113));
}

TEST_F(ViewerTest, ItsKeysWinOverThoseOfTheMainWindowWhileItHasTheFocus)
{
    int outerRuns = 0;
    QAction outer;
    outer.setShortcut(QKeySequence("Ctrl+-"));
    QObject::connect(&outer, &QAction::triggered, [&] { ++outerRuns; });
    m_Window.addAction(&outer);
    // Shortcuts and focus work in the active window, so it is made active by hand.
    QApplication::setActiveWindow(&m_Window);
    const double scale = getScale();

    mp_View->setFocus();
    QTest::keyClick(mp_View, Qt::Key_Minus, Qt::ControlModifier);
    EXPECT_EQ(outerRuns, 0);
    m_Window.setFocus();
    QTest::keyClick(&m_Window, Qt::Key_Minus, Qt::ControlModifier);
    EXPECT_EQ(outerRuns, 1);
    // One step of zooming out: the first key went to the viewer and not to the window, the second
    // the other way round.
    EXPECT_DOUBLE_EQ(getScale(), scale / 1.125);
}

TEST_F(ViewerTest, FollowsAGrowingFormOnlyFromItsRightEnd)
{
    // Sets a page of this width and tells whether the view then stands at the right end.
    const auto growTo = [&](int width) {
        mp_Viewer->setForm(createForm(QString("<page pagewidth='%1'/>").arg(width)), false);
        return mp_Across->value() == mp_Across->maximum();
    };
    growTo(1000);
    // Up to five pixels from the end still count as being there, six don't.
    mp_Across->setValue(mp_Across->maximum() - 5);
    mp_Viewer->enableScrollToRightOnSet(true);
    EXPECT_TRUE(growTo(2000));
    mp_Across->setValue(mp_Across->maximum() - 6);
    EXPECT_FALSE(growTo(3000));
    // Exactly at the end, so it is the switch alone that keeps the view from following.
    mp_Across->setValue(mp_Across->maximum());
    mp_Viewer->enableScrollToRightOnSet(false);
    EXPECT_FALSE(growTo(4000));
}

TEST_F(ViewerTest, ALongDrawingAppearsOnceItIsRead)
{
    QByteArray svg = "<svg xmlns='http://www.w3.org/2000/svg' width='200' height='200'>";
    // A hundred rows of a hundred squares, 2 by 2 each, from 0 to 198, cover the 200 by 200
    // drawing in red. The number of elements is what makes it slow to read.
    for (int i = 0; i < 10'000; ++i)
        svg += QString("<rect x='%1' y='%2' width='2' height='2' fill='red'/>")
                   .arg(i % 100 * 2)
                   .arg(i / 100 * 2)
                   .toLatin1();
    mp_Viewer->setForm(createForm("<page><svg width='200'>" + (svg + "</svg>").toBase64() + "</svg></page>"), true);
    const auto showsIt = [&] {
        const QImage seen = mp_View->grab().toImage();
        // A point 50 pixels above the middle lies on the drawing, and turns red once the drawing
        // has been read and painted.
        return seen.pixelColor(seen.rect().center() - QPoint(0, 50)) == Qt::red;
    };
    EXPECT_TRUE(waitFor(showsIt));
}

TEST_F(ViewerTest, ExportsThroughItsDialogs)
{
    // saveAsImage() blocks in its dialog, so the check is queued beforehand and runs inside the
    // dialog's event loop.
    QTimer::singleShot(0, [] {
        auto* const dpi = QApplication::activeModalWidget()->findChild<QSpinBox*>();
        EXPECT_EQ(dpi->value(), 300);
        EXPECT_EQ(dpi->maximum(), 2800);
        // A page of 210 by 297 mm at 300 dpi has 210 / 25.4 * 300 = 2480 by 3507 pixels. At four
        // bytes each this makes 34,789,440 bytes, or 33 MiB.
        EXPECT_THAT(dpi->window()->findChildren<QLabel*>(),
                    Contains(Property(&QLabel::text, "Imagesize: 2480 x 3507 Pixel; needed memory 33 MiB")));
    });
    // The endings come out in lower case, and the name without one gets ".pdf".
    const UserAnswers answers({path("page.PNG"), path("page.SvG"), path("report")});
    mp_Viewer->saveAsImage();
    mp_Viewer->saveAsImage();
    mp_Viewer->saveAsPDF();
    EXPECT_TRUE(waitFor([&] {
        return QDir(m_Directory.path()).entryList(QDir::Files) == QStringList{"page.png", "page.svg", "report.pdf"};
    }));
    EXPECT_EQ(QImage(path("page.png")).size(), QSize(2480, 3507));
    EXPECT_TRUE(QSvgRenderer(readFile(path("page.svg"))).isValid());
    EXPECT_TRUE(readFile(path("report.pdf")).startsWith("%PDF"));
    EXPECT_EQ(zebSettings()->value("lastPdfDir"), m_Directory.path());
}

TEST_F(ViewerTest, AnExportThatFailsSaysSoAndLeavesTheOldFile)
{
    // In sorted order, because the directory listing at the end is compared with this list as it
    // stands.
    const QStringList names{"a.pdf", "a.png", "a.svg", "a.unknown", "b"};
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    for (const QString& name : names) {
        writeFile(path(name), "old");
        EXPECT_FALSE(exportImage(*mp_Viewer->getForm(), path("missing/" + name), 50));
        EXPECT_THAT(takeConsole(), HasSubstr("could not be written"));

        // As on a full disk.
        std::signal(SIGXFSZ, SIG_IGN);
        // Writing past 300 bytes raises SIGXFSZ, which would end the program if it weren't
        // ignored; now the write returns an error. The hard limit is left alone, or the soft one
        // couldn't be raised again.
        const rlimit small{300, limit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        const bool isExported = exportImage(*mp_Viewer->getForm(), path(name), 50);
        // Lifted before the checks, so that their own output isn't cut off.
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_FALSE(isExported);
        EXPECT_THAT(takeConsole(), HasSubstr("could not be written"));
        EXPECT_EQ(readFile(path(name)), "old");
    }
    // The picture would be far too large to create, so it is refused before a file appears.
    EXPECT_FALSE(exportImage(*mp_Viewer->getForm(), path("huge.png"), 1'000'000));
    EXPECT_THAT(takeConsole(), HasSubstr("Aborting."));
    // Stopped while it is painted, and while it is written.
    const ZPointer<Form> pages = createForm("<page/><page/>");
    for (const auto& [name, end] : {std::pair("a.png", 50), {"a.png", 100}, {"a.pdf", 50}}) {
        // The callback returns false from the given percentage on, which stops the export. The
        // copy in the capture is needed because a lambda can't capture a structured binding
        // directly in C++17.
        EXPECT_FALSE(exportImage(*pages, path(name), 600, [end = end](int percent) { return percent < end; }));
        EXPECT_EQ(readFile(path(name)), "old");
    }
    // Stopping is the user's wish and no failure, so nothing is reported.
    EXPECT_THAT(takeConsole(), IsEmpty());
    // Neither the refused picture nor unfinished files may be left beside the old ones.
    EXPECT_EQ(QDir(m_Directory.path()).entryList(QDir::Files), names);
}

} // namespace
