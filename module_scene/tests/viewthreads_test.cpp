// Commands change the scene while the user works in the view. --gtest_repeat makes it as long as one likes.

#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tests/mouse.h"
#include "module_scene/tests/program.h"
#include "module_scene/view/viewer.h"
#include "tests/support/files.h"
#include "tests/support/plytext.h"

#include <QTemporaryDir>
#include <QtTest>

#include <future>

namespace zeb::scene {
namespace {

using namespace fixtures;
using testing::IsEmpty;
using zeb::gui::Viewer;
using zeb::main::Command;
using zeb::main::Overseer;

// Shared evenly, so each of the two threads loads 10.
constexpr int Models = 20;
constexpr int Threads = 2;

struct ViewThreadsTest : ProgramTest
{
    QTemporaryDir folder;

    QString writeTriangle(const QString& name) const
    {
        const QString file = folder.filePath(name + ".ply");
        zeb::test::writeFile(file, zeb::test::makePly({"-30 -20 0", "30 -20 0", "0 60 0"}, {"3 0 1 2"}));
        return file;
    }

    /// Loads its share of the models, works with them and removes them again.
    void runCommands(const QString& prefix, int mode)
    {
        // The mode decides how a command is executed. The two threads pass different ones, so both
        // ways meet in the same scene.
        const auto execute = [mode](const QString& text) { Overseer::executeCommand(text, mode, false); };
        QStringList names;
        for (int i = 0; i < Models / Threads; ++i) {
            const QString name = prefix + QString::number(i);
            names << name;
            run(QString("loadmodel(%1,1,inplace)").arg(writeTriangle(name)));
            EXPECT_TRUE(find(name));
            // Selects the newer half of the names so far: for i = 4 these are the names 2 to 4.
            // The selection thus changes while the other thread sets its own.
            execute(QString("selectsceneelements([%1])").arg(names.mid(i / 2).join(',')));
            // The point (1, 2, 0) lies within the triangle, and 0 is its only face.
            execute(QString("selectpoint(%1,[1,2,0],0)").arg(name));
            execute(QString("selectface(%1,0)").arg(name));
            run(QString("createsavepoint(%1,[positions,selection])").arg(name));
        }
        for (const QString& name : names) {
            // The element is removed while it is selected, so the removal has to take it out of
            // the selection as well. In the last round both names are the same.
            execute(QString("selectsceneelements([%1,%2])").arg(name, names.last()));
            execute(QString("removesceneelement(%1)").arg(name));
        }
    }

    static void workInView(QWidget& view, int step)
    {
        // The sign changes with each step, so the moves cancel out in pairs and the models stay
        // near the middle, where the click is.
        const int sign = step % 2 ? 1 : -1;
        drag(view, Qt::RightButton, {sign, 0});
        // Goes through the modes 1 to 4 in turn.
        run(QString("setselectionmode(%1)").arg(1 + step % 4));
        QTest::mouseClick(&view, Qt::LeftButton, {}, view.rect().center());
        drag(view, Qt::MiddleButton, {sign, 0}, Qt::ShiftModifier);
        view.repaint();
        drag(view, Qt::RightButton, {0, sign}, Qt::ShiftModifier);
        // Ends the gesture begun with shift. If it stayed open, it would run on into the next
        // step.
        QTest::keyRelease(&view, Qt::Key_Shift);
        QCoreApplication::processEvents();
        // processEvents leaves deferred deletions to an outer event loop, which a test doesn't
        // have, so they are sent by hand.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
};

TEST_F(ViewThreadsTest, ModelsComeAndGoWhileTheViewIsDraggedAndClicked)
{
    Overseer::getMainWindow()->show();
    // Opens the view and further windows, so that these too have to follow the changes while the
    // commands run.
    for (const char* opener : {"viewscene", "viewscenetree", "setuppoints", "setuplines", "showsavepoints"})
        run(opener);
    QWidget& view = *Viewer::getInstance()->getActivePanel();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(Overseer::getMainWindow()));

    // As a script does it, and as a module does that keeps to its own thread.
    std::future<void> commands[Threads] = {
        std::async(std::launch::async, [this] { runCommands("a", Command::Application); }),
        std::async(std::launch::async, [this] { runCommands("b", Command::Inline); })};
    // The user's work fills the time in which the threads are waited for, and its events also
    // serve commands that need this thread.
    int step = 0;
    for (auto& running : commands)
        while (running.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
            workInView(view, step++);

    EXPECT_THAT(scene->getSceneElementsOfType(SceneVCGModel::TypeName), IsEmpty());
    EXPECT_THAT(scene->getSelectedElements(), IsEmpty());
    // A gesture or command that was cut short must not leave a lock behind.
    EXPECT_FALSE(scene->isTransformLocked() || scene->isStructureLocked());
    Viewer::getInstance()->cleanUpWindows();
}

} // namespace
} // namespace zeb::scene
