// A name that Qt would take for rich text, shown wherever the program shows names.

#include "kernel/gui/zprogressdialog.h"
#include "kernel/main/command/command.h"
#include "kernel/main/form/parameterform.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "module_indentation/gridmanager.h"
#include "module_scene/tree/scene.h"
#include "tests/support/userinput.h"
#include "tests/whole/terrains.h"

#include <QDockWidget>
#include <QHelpEvent>
#include <QInputDialog>
#include <QLabel>
#include <QMdiArea>
#include <QProgressDialog>
#include <QToolTip>

#include <sys/inotify.h>
#include <unistd.h>

using namespace zeb::main;
using zeb::indentation::GridJob;
using zeb::indentation::GridManager;
using zeb::scene::_GlobalScene;

namespace {

// Gives elements, jobs and dialogs a name that holds an image tag, and checks that it is shown
// letter by letter. Two signs would betray rich text: a label whose format is not plain, and the
// picture being opened, which Watch learns from inotify. The suite writes the picture, starts
// watching and then starts the program; both tests share these. expectPlainTexts() is called after
// each window is shown: it opens the tool tips in sight, then looks at both signs. Reading the
// watch empties it, so each check speaks only of what came since the last.
constexpr char Picture[] = "seen.png";
// The file name is relative, so it is found only while the current folder is that of the suite.
const QString Name = QString("<img src=\"%1\"> & more").arg(Picture);

/// Tells whether anybody has opened a file.
class Watch
{
public:
    // The descriptor is ready here, as members are initialised before the body runs. The file must
    // exist already, or there is nothing to watch.
    explicit Watch(const char* file) { EXPECT_GE(inotify_add_watch(m_Descriptor, file, IN_OPEN), 0); }
    ~Watch() { ::close(m_Descriptor); }
    // A copy would close the same descriptor twice.
    Watch(const Watch&) = delete;
    Watch& operator=(const Watch&) = delete;

    /// Since the last call.
    bool wasOpened() const
    {
        char events[4096];
        // With no event waiting, read() gives -1 and the answer is no. What has been read is gone
        // from the queue.
        return ::read(m_Descriptor, events, sizeof events) > 0;
    }

private:
    // Without IN_NONBLOCK, asking about a file that nobody opened would wait forever.
    const int m_Descriptor = inotify_init1(IN_NONBLOCK);
};

class Names : public testing::Test
{
protected:
    /// A process can run the program once.
    static void SetUpTestSuite()
    {
        // Static, so the folder outlives the suite and is removed when the process ends.
        static const QTemporaryDir folder;
        QDir::setCurrent(folder.path());
        zeb::test::writeTerrains(folder.path(), 10);
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(Qt::red);
        EXPECT_TRUE(image.save(Picture));
        // Only after the picture is saved, since writing it opens it too.
        m_Watch.emplace(Picture);
        m_Program.emplace(QCoreApplication::applicationDirPath() + "/../bin/modules");
        Overseer::getMainWindow()->resize(1500, 900);
        Overseer::getMainWindow()->show();
    }
    static void TearDownTestSuite()
    {
        m_Program.reset();
        m_Watch.reset();
    }

    // The order counts: the selected bowl goes into the group, which the later commands then use
    // by name. A failed command ends only this function, so the caller has to ask whether it went
    // through.
    static void createProject()
    {
        for (const QString& text :
             {QString("loadmodel(hills.ply,1,inplace)"), QString("loadmodel(bowl.ply,1,inplace)"),
              QString("setcollisionhandler(octree kdtree threaded pool list global,0.3)"),
              QString("selectsceneelements([bowl])"), QString("addtrajectorygroup"),
              QString("startindentation([hills,TrajectoryGroup],2,20,20,0,20,0,90,[0,0,1],16,40,0.25,1,5,-5,5)"),
              QString("starttrajectory(TrajectoryGroup,0.3,[-3,0,1.3,3.4,0,0.8])"),
              QString("selectface(hills,[400,401,402,403,404,405],1)"), QString("fittoplane(hills)"),
              QString("addreferenceplane(hills,0,0,0,0,0.1,1)"), QString("addindentationplane"),
              QString("createsavepoint(%1,[positions])").arg(zeb::util::quoteArgument(Name)), QString("createreport"),
              QString("viewscene")})
            ASSERT_TRUE(CommandStep().run(text)) << qPrintable(text);
    }

    /// As a file of somebody else may have them.
    static void renameAll()
    {
        // The serial number keeps the names apart while each still begins with the tag.
        for (const auto& element : _GlobalScene()->getElementList())
            element->setName(Name + QString::number(element->getSerialNumber()));
        for (const auto& job : GridManager::getInstance()->getGridJobs()) {
            GridJob::Results results = job->getResults();
            for (GridJob::Result& result : results) {
                // Results are held by shared pointers, so a changed copy takes the place of each
                // entry, and the whole list is then handed back to the job.
                const auto changed = std::make_shared<GridJob::GridResultEntry>(*result);
                changed->info = Name;
                result = changed;
            }
            job->setName(Name);
            job->setResults(results);
        }
    }

    static void pointAt(QWidget* widget, const QPoint& place)
    {
        // Sent directly, so the tip is asked for at once, without a mouse that has to rest there.
        QHelpEvent event(QEvent::ToolTip, place, widget->mapToGlobal(place));
        QApplication::sendEvent(widget, &event);
    }

    /// Opens the tool tips of all that is in sight.
    static void pointAtAll()
    {
        for (const QPointer<QWidget> widget : QApplication::allWidgets()) {
            if (!widget || !widget->isVisible())
                continue;
            pointAt(widget, widget->rect().center());
            const auto* const view = qobject_cast<QAbstractItemView*>(widget);
            // For a widget that is no view the condition fails at once. In a view, at most the
            // first 20 rows below its root are visited; rows nested deeper are not.
            for (int row = 0; view && row < std::min(20, view->model()->rowCount(view->rootIndex())); ++row)
                for (int column = 0; column < view->model()->columnCount(view->rootIndex()); ++column)
                    pointAt(view->viewport(),
                            view->visualRect(view->model()->index(row, column, view->rootIndex())).center());
        }
    }

    static void expectPlainTexts(const std::string& where)
    {
        // Lets events run, so that what was just shown is laid out and painted before it is
        // judged.
        QTest::qWait(50);
        pointAtAll();
        for (const QWidget* const widget : QApplication::allWidgets()) {
            const auto* const label = qobject_cast<const QLabel*>(widget);
            if (label && label->text().contains("<img")) {
                // Automatic format fails as well, because Qt would then guess from the text and
                // find a tag.
                EXPECT_EQ(label->textFormat(), Qt::PlainText) << where << ": " << qPrintable(label->text());
            }
        }
        // Covers widgets that are no labels, which the loop above passes over.
        EXPECT_FALSE(m_Watch->wasOpened()) << where;
    }

    static inline std::optional<Watch> m_Watch;
    static inline std::optional<Program> m_Program;
};

} // namespace

TEST_F(Names, AreNoRichTextAnywhere)
{
    {
        // The counterproof: a label told to use rich text must open the picture. Asking here also
        // empties the watch for the checks that follow.
        QLabel label(Name);
        label.setTextFormat(Qt::RichText);
        label.show();
        EXPECT_TRUE(m_Watch->wasOpened()) << "or this test would see nothing";
    }
    QToolTip::showText(QPoint(50, 50), Name);
    expectPlainTexts("tool tip");
    QMessageBox box(QMessageBox::Warning, Name, Name, QMessageBox::Ok);
    box.setInformativeText(Name);
    QProgressDialog progress(Name, Name, 0, 9);
    QInputDialog input;
    input.setLabelText(Name);
    zeb::util::ZProgressDialog work(Name, true);
    for (QDialog* const dialog : std::initializer_list<QDialog*>{&box, &progress, &input}) {
        dialog->show();
        expectPlainTexts(dialog->metaObject()->className());
        dialog->hide();
    }
    // The test does not show the dialog of the command itself; it gives it half a second of
    // running events instead.
    QTest::qWait(500);
    expectPlainTexts("progress of a command");
}

TEST_F(Names, AreShownAsTheyAre)
{
    ASSERT_NO_FATAL_FAILURE(createProject());
    renameAll();
    // Only visible widgets have their tool tips opened, so the docks must be shown first.
    for (QDockWidget* const dock : Overseer::getMainWindow()->findChildren<QDockWidget*>())
        dock->show();
    for (const auto& job : GridManager::getInstance()->getGridJobs())
        job->showResults();
    expectPlainTexts("panels");

    // Elements without properties of their own return null here and are passed over.
    for (const auto& element : _GlobalScene()->getElementList())
        if (QWidget* const properties = element->getCustomGUI()) {
            properties->show();
            expectPlainTexts(element->getTypeName().toStdString());
        }
    for (const Module* const module : ModuleManager::getModules())
        for (const auto& command : module->getCommands())
            if (ParameterForm::isNeeded(command.get(), nullptr)) {
                ParameterForm form(command.get(), nullptr, nullptr);
                // The form lives on the stack, so it must not delete itself when it is closed.
                form.setAttribute(Qt::WA_DeleteOnClose, false);
                form.show();
                expectPlainTexts(command->getName().toStdString());
            }
}
