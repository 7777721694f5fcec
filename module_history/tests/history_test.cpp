/*
 * Drives savepoints from outside: by commands, by calls of the handler and by project events. The
 * fixture writes each event down as a short text, such as "+A" for a new savepoint and "A:all" for
 * a full restore, so that a test can compare the whole sequence. The tests share one handler,
 * hence the list is cleared before each. A second fixture passes archives in memory through the
 * events of a project.
 */
#include "kernel/events/eventhandler.h"
#include "kernel/io/ztarfile.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/eventanswer.h"
#include "kernel/tests/testcommand.h"
#include "module_history/historyevents.h"
#include "module_history/historyhandler.h"
#include "module_history/modulehistory.h"
#include "tests/support/hostedmodules.h"
#include "tests/support/listener.h"

#include <QBuffer>
#include <QTest>
#include <QTimer>

#include <gmock/gmock.h>

using namespace zeb::history;
using testing::ElementsAre;
using testing::IsEmpty;
using zeb::events::EventHandler;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::main::Overseer;

namespace {

const auto* const g_Environment = zeb::test::hostModules<ModuleHistory>();

/// Writes down every event of the group with what it names.
class HistoryTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        // Must come before the first addType: the handler is made there at the latest, and it
        // listens to project events only if the group is registered by then. Runs again for
        // ProjectTest.
        EventHandler::registerEventTypes("Project");
        addType("positions", "Positions", "here");
        addType("Selection", QString(), "these");
        addType("empty", "Nothing", QByteArray());
    }

    static void TearDownTestSuite()
    {
        // The handler outlives the suite, and a type that stayed would be refused with a log entry
        // when the next suite registers it.
        for (const char* type : {"positions", "Selection", "empty"})
            HistoryHandler::getInstance()->unregisterType(type);
    }

    static void addType(const QString& type, const QString& name, const QByteArray& data)
    {
        const auto collect = [=](Savepoint* savepoint) {
            // Null, as for "empty", stands for a type that has nothing to save.
            if (!data.isNull())
                savepoint->addData(type, data);
        };
        HistoryHandler::getInstance()->registerType(type, new HistoryHandler::CollectFunction(collect), name, QIcon());
    }

    void SetUp() override
    {
        // Before the listeners are attached, so that leftovers of an earlier test do not show up
        // as "-" in m_Events.
        HistoryHandler::getInstance()->clearSavepoints();
        const auto listen = [this](unsigned long id, const char* what) {
            m_Listeners.emplace_back(id, [this, what](const Event* event) {
                m_Events << what + static_cast<Savepoint*>(event->getData())->getName();
            });
        };
        listen(zeb::events::SAVEPOINT_NEW, "+");
        listen(zeb::events::SAVEPOINT_REMOVE, "-");
        m_Listeners.emplace_back(zeb::events::SAVEPOINT_RESTORE, [this](const Event* event) {
            const auto* const types = static_cast<QSet<QString>*>(event->getData());
            QStringList names = types ? QStringList(types->values()) : QStringList("all");
            // A QSet has no fixed order, so the names are sorted to make the text comparable.
            names.sort();
            m_Events << static_cast<Savepoint*>(event->getSender())->getName() + ":" + names.join(',');
        });
    }

    static void run(const QString& text) { Overseer::executeCommand(text, zeb::main::Command::Inline, false); }
    static void add(const QString& name, const QString& type = "positions")
    {
        auto* const savepoint = new Savepoint(name);
        savepoint->addData(type, "abc");
        HistoryHandler::getInstance()->addSavepoint(savepoint);
    }
    static QStringList getNames()
    {
        QStringList names;
        for (const SavepointPtr& savepoint : HistoryHandler::getInstance()->getSavepoints())
            names << savepoint->getName();
        return names;
    }

    QStringList m_Events;
    std::list<zeb::test::Listener> m_Listeners;
};

TEST_F(HistoryTest, ARecordHasItsExactBytesAndComesBack)
{
    Savepoint savepoint("A");
    savepoint.addData("t", "replaced");
    savepoint.addData("t", "abc");
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    out.setVersion(12);
    savepoint.save(out);
    // The bytes in order: version 1, name of 2 bytes (0041), count 1, type of 2 bytes (0074),
    // block of 3 bytes (616263). The count is 1 because the second block of type t replaced the
    // first.
    EXPECT_EQ(bytes.toHex(), "0000000100000002004100000001000000020074"
                             "00000003616263");

    const auto load = [](const QByteArray& from) {
        QDataStream in(from);
        in.setVersion(12);
        return SavepointPtr(Savepoint::load(in));
    };
    const SavepointPtr loaded = load(bytes);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->getName(), "A");
    EXPECT_EQ(loaded->getTypes(), QStringList("t"));
    EXPECT_EQ(loaded->getData("t"), "abc");
    // Leaves two of the three announced bytes of the block.
    EXPECT_FALSE(load(bytes.chopped(1))) << "cut off";
    // Byte 3 is the lowest of the big-endian version, so 1 turns into 2.
    EXPECT_FALSE(load(QByteArray(bytes).replace(3, 1, "\x02"))) << "unknown version";
    // Ten bytes are version and name; the count after them reads as 4294967295, and already the
    // first type cannot be read.
    EXPECT_FALSE(load(bytes.left(10) + QByteArray(4, '\xff'))) << "absurd count";
}

TEST_F(HistoryTest, CommandsCreateRestoreAndDelete)
{
    run("createsavepoint(A,[positions,Selection])");
    run("createsavepoint([positions])");
    ASSERT_EQ(getNames().size(), 2);
    EXPECT_EQ(getNames()[0], "A");
    EXPECT_TRUE(getNames()[1].startsWith("Savepoint "));
    // The types come sorted by the map, where the capital S stands before p.
    EXPECT_EQ(HistoryHandler::getInstance()->getSavepoint("A")->getTypes(), QStringList({"Selection", "positions"}));

    m_Events.clear();
    // B is not created because of its unknown type, and C is dropped because its only type stores
    // nothing. So neither gives a "+", and restoring B later fires nothing.
    run("createsavepoint(B,[positions,unknown])");
    run("createsavepoint(C,[empty])");
    run("restoresavepoint(A)");
    // Named twice but restored once, since the types arrive as a set.
    run("restoresavepoint(A,[positions,positions])");
    run("restoresavepoint(B)");
    run("deletesavepoint(A)");
    run("deletesavepoint(A)");
    EXPECT_EQ(m_Events, QStringList({"A:all", "A:positions", "-A"}));
}

TEST_F(HistoryTest, TheOldestOfOneNameIsMeant)
{
    add("A", "first");
    add("A", "second");
    HistoryHandler* const handler = HistoryHandler::getInstance();
    EXPECT_EQ(handler->getSavepoint("A")->getTypes(), QStringList("first"));
    EXPECT_TRUE(handler->deleteSavepoint("A"));
    EXPECT_EQ(handler->getSavepoint("A")->getTypes(), QStringList("second"));
    EXPECT_TRUE(handler->deleteSavepoint("A"));
    EXPECT_FALSE(handler->deleteSavepoint("A"));
}

TEST_F(HistoryTest, ASavepointInUseOutlivesTheClearing)
{
    add("A");
    const SavepointPtr used = HistoryHandler::getInstance()->getSavepoint("A");
    HistoryHandler::getInstance()->clearSavepoints();
    EXPECT_EQ(used->getData("positions"), "abc");
    EXPECT_EQ(m_Events, QStringList({"+A", "-A"}));
}

TEST_F(HistoryTest, CreatingForAnotherModuleReturnsAfterTheEnd)
{
    // Comma, brackets, quotes and %2 can each mean something to the command text or to
    // QString::arg, and must come back unchanged.
    const QString name = "before 1), \"run\" [%2";
    HistoryHandler::getInstance()->executeCreateSavepoint(name, {}, nullptr);
    EXPECT_THAT(getNames(), ElementsAre(name));
    HistoryHandler::getInstance()->executeCreateSavepoint(QString(), {"positions"}, nullptr);
    EXPECT_TRUE(getNames().back().startsWith("Savepoint "));
    // With an unknown type nothing is created; the call must still return, and no third savepoint
    // appears.
    HistoryHandler::getInstance()->executeCreateSavepoint("refused", {"unknown"}, nullptr);
    EXPECT_EQ(getNames().size(), 2);
}

TEST_F(HistoryTest, ASavepointDuringACalculationKeepsNoProgramFromEnding)
{
    std::atomic<bool> isCalculating{false};
    auto* const path = new TestCommand("path", zeb::main::Command::Own, [&](TestCommand& self) {
        // Holds the turn until aborted, so a savepoint asked for meanwhile has to wait.
        const zeb::main::CalculationTurn turn(self);
        isCalculating = true;
        while (!self.isAborted())
            QThread::msleep(1);
        isCalculating = false;
    });
    Overseer::getCommandProcessor()->processCommand(path, zeb::main::Command::Own);
    // The path must have its turn first; otherwise the savepoint might be written before it.
    ASSERT_TRUE(QTest::qWaitFor([&] { return isCalculating.load(); }));
    QTimer::singleShot(0, [] { HistoryHandler::getInstance()->executeCreateSavepoint("last", {}, nullptr); });
    // The quit ends the nested loop of executeCreateSavepoint along with the outer one. That call
    // must then abort its own command and stop the path before it returns.
    QTimer::singleShot(50, &QCoreApplication::quit);
    QCoreApplication::exec();
    EXPECT_FALSE(isCalculating);
    EXPECT_TRUE(getNames().isEmpty()) << "to write it would take its time for nothing";
}

/// Archives in memory, handed over by the events of a project.
class ProjectTest : public HistoryTest
{
protected:
    /// False when the answer has failed.
    static bool fire(const char* name, zeb::io::ZTarFile* archive)
    {
        zeb::main::CheckedEvent event(EventHandler::addEvent("Project", name), archive, nullptr);
        // Answers may run as commands, so the result is known only after the wait.
        event.enableWait();
        EventManager::fireEvent(event);
        event.wait();
        return !event.hasFailedAnswer;
    }

    QByteArray save()
    {
        QBuffer buffer;
        zeb::io::ZTarFile archive(&buffer);
        EXPECT_TRUE(archive.open(QIODevice::ReadWrite));
        fire("PROJECT_SAVING", &archive);
        EXPECT_TRUE(archive.close());
        return buffer.data();
    }

    bool load(QByteArray bytes)
    {
        QBuffer buffer(&bytes);
        zeb::io::ZTarFile archive(&buffer);
        EXPECT_TRUE(archive.open(QIODevice::ReadOnly));
        return fire("PROJECT_LOADING", &archive);
    }
};

TEST_F(ProjectTest, KeepsSavepoints)
{
    add("A");
    add("B", "Selection");
    const QByteArray project = save();
    fire("PROJECT_NEW", nullptr);
    EXPECT_THAT(getNames(), IsEmpty());
    EXPECT_TRUE(load(project));
    EXPECT_THAT(getNames(), ElementsAre("A", "B"));
    EXPECT_EQ(HistoryHandler::getInstance()->getSavepoint("B")->getData("Selection"), "abc");
}

TEST_F(ProjectTest, AnEmptyListIsAnEntryOfTwelveBytes)
{
    QByteArray project = save();
    QBuffer buffer(&project);
    zeb::io::ZTarFile archive(&buffer);
    ASSERT_TRUE(archive.open(QIODevice::ReadOnly));
    const std::unique_ptr<QIODevice> entry(archive.getFile("history/savepoints.bin"));
    ASSERT_TRUE(entry);
    // Magic, version 1 and count 0, four bytes each.
    EXPECT_EQ(entry->readAll().toHex(), "abcd00ff0000000100000000");
}

TEST_F(ProjectTest, DamagedEntriesEndTheReading)
{
    const auto store = [](const QByteArray& entry) {
        QBuffer buffer;
        zeb::io::ZTarFile archive(&buffer);
        EXPECT_TRUE(archive.open(QIODevice::ReadWrite));
        QByteArray bytes = entry;
        QBuffer content(&bytes);
        content.open(QIODevice::ReadOnly);
        EXPECT_TRUE(archive.addFile(&content, "history/savepoints.bin"));
        EXPECT_TRUE(archive.close());
        return buffer.data();
    };
    // Announces a block of three bytes but brings only the 61, so the record is cut off until "bc"
    // is added.
    const QByteArray good = QByteArray::fromHex("00000001000000020041000000010000000200740000000361");
    // Another magic, another version, and a count far beyond the one record that follows.
    for (const char* head : {"abcd00fe0000000100000001", "abcd00ff0000000200000001", "abcd00ff00000001ffffffff"})
        EXPECT_FALSE(load(store(QByteArray::fromHex(head) + good))) << head;
    // The count breaks off after one of its four bytes.
    EXPECT_FALSE(load(store(QByteArray::fromHex("abcd00ff0000000100"))));
    EXPECT_THAT(getNames(), IsEmpty());
    // The first record is whole now and stays in the list; the reading fails at the second, which
    // the count promises.
    EXPECT_FALSE(load(store(QByteArray::fromHex("abcd00ff00000001ffffffff") + good + "bc")));
    EXPECT_THAT(getNames(), ElementsAre("A")) << "what is whole is kept";
}

} // namespace
