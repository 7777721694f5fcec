/*
 * Runs a second thread against the collision handler while the test's own thread issues commands.
 * The first test lets a reader walk the groups while models move and steps are saved, deleted,
 * restored and loaded; the second lets an appender add steps while the test exports and saves.
 * Both threads are stopped through an atomic flag and joined at the end, so checks in between have
 * to be EXPECT: an ASSERT would return past the join.
 */
#include "module_collision/tests/fixtures.h"

#include <thread>

using namespace zeb::collision;
using namespace zeb::collision::fixtures;

namespace {

class BusyScript : public ContactTest
{
protected:
    /// Walks all groups as panels do, and keeps none.
    double readAll() const
    {
        double area = 0;
        // Held for the whole walk, as predecessors are raw pointers into other steps. The lock of
        // each model's groups is nested inside it, in this order.
        const std::shared_lock deleteLock(m_Handler->getGuiDeleteLock());
        for (const auto& [model, groups] : m_Handler->getCollisionGroups()) {
            const std::shared_lock lock(groups->getLock());
            for (unsigned long t = 0; t < groups->getCollisionTimes(); ++t)
                for (const CollisionGroup* group : *groups->getCollisionGroupTimeT(t))
                    for (const CollisionGroup* predecessor : group->getPreCursors())
                        area += predecessor->getArea() * predecessor->getNormal()[2];
        }
        return area;
    }
};

} // namespace

TEST_F(BusyScript, MovesMixWithEverythingThatChangesSteps)
{
    zeb::log::Logger::setListener([](int, const char*, const QString& text) { ADD_FAILURE() << qPrintable(text); });
    addPlates();
    m_A = m_B = nullptr;
    addPlate("C", {0, 0, 5});
    ASSERT_TRUE(save("start.zebproject"));

    std::atomic<bool> isOver{false};
    std::thread reader([&] {
        for (; !isOver; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
            EXPECT_GE(readAll(), 0);
    });
    // The order counts: the project is saved before the first deletion, the savepoint is made
    // before it is restored, and C goes last, to return with start.zebproject.
    const QStringList commands{"exportcollisiondata(" + path("table.csv") + ",1)",
                               "saveproject(" + path("work.zebproject") + ")",
                               "deletetimesteps(0,0)",
                               "createsavepoint(s,[collisions])",
                               "restoresavepoint(s)",
                               "deletetimesteps",
                               "removesceneelement(C)"};
    for (int round = 0; round < 4; ++round) {
        // With the window open, the end of every run waits for the application thread.
        if (round == 2)
            fire(zeb::events::OPEN_COLLISION_GUI);
        for (const QString& command : commands) {
            for (const char* moving : {"translate(B,0,0,0.001,0)", "translate(A,0,0,0.001,0)"})
                run(moving);
            EXPECT_TRUE(run(command)) << qPrintable(command);
        }
        run("translate(B,0,0,0.001,0)");
        EXPECT_TRUE(load("work.zebproject"));
        // Two moves precede each command and the save is the second command, so work.zebproject
        // holds 2 x 2 = 4 steps.
        EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 4u);
        run("translate(B,0,0,0.001,0)");
        EXPECT_TRUE(load("start.zebproject"));
    }
    isOver = true;
    reader.join();

    m_Handler->waitForDetections();
    EXPECT_FALSE(m_Scene->isTransformLocked() || m_Scene->isStructureLocked());
    // Succeeds only when nobody holds the lock, shared or not, which is why the reader is joined
    // and detections are awaited first.
    EXPECT_TRUE(std::unique_lock(m_Handler->getGuiDeleteLock(), std::try_to_lock));
}

TEST_F(BusyScript, FilesHoldAStepForAllModelsOrForNone)
{
    addPlates();
    // One face of each model, so a whole step writes one row for A and one for B.
    const ModelRegionsMap contact{{m_A.get(), {{facesOf(m_A, {0}), {}}}}, {m_B.get(), {{facesOf(m_B, {0}), {}}}}};
    // Appends as fast as it can, but only so many steps for each file.
    std::atomic<int> stepsLeft{0};
    std::atomic<bool> isOver{false};
    std::thread appender([&] {
        // The count goes on falling below zero until the next round sets it to 200 again, so ten
        // rounds append at most 2000 steps.
        for (; !isOver; std::this_thread::sleep_for(std::chrono::microseconds(20)))
            if (stepsLeft-- > 0)
                m_Handler->appendTimeStep(m_Handler->getCollisionGroups(), contact);
    });
    for (int round = 0; round < 10; ++round) {
        stepsLeft = 200;
        EXPECT_TRUE(m_Handler->exportTimesteps(Handler::AllTimeSteps, true, path("table.csv"), {}));
        const QByteArray table = readFile(path("table.csv"));
        EXPECT_EQ(table.count(",A,"), table.count(",B,"));

        QBuffer buffer;
        zeb::io::ZTarFile archive(&buffer);
        EXPECT_TRUE(archive.open(QIODevice::ReadWrite) && m_Handler->save(&archive));
        const std::unique_ptr<QIODevice> overlays(archive.getFile("collision/overlaycolors.bin"));
        qint32 models = 0;
        QString name;
        QVector<QColor> ofA, ofB;
        // The two names may come in either order, since only the sizes are compared.
        QDataStream(overlays.get()) >> models >> name >> ofA >> name >> ofB;
        EXPECT_EQ(ofA.size(), ofB.size());
    }
    isOver = true;
    appender.join();
}
