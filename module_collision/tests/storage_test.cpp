/*
 * Checks that the collision data of projects and savepoints comes back, and what becomes of old,
 * cut and damaged data. Some tests save and load whole projects or savepoints and compare the text
 * that describe() makes before and after. Others have makeEntry() and bytesOf() build archive
 * entries byte by byte, which loadEntries() gives straight to the handler, so the fixture's plates
 * stay and only their contacts are replaced. A whole project brings new models instead, so
 * findPlates() has to follow its load before m_A or m_B is used.
 */
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/io/entrynames.h"
#include "module_collision/tests/fixtures.h"
#include "module_project/projectsettings.h"

#include <QtEndian>

using namespace zeb::collision;
using namespace zeb::collision::fixtures;
using namespace testing;
using zeb::io::ZTarFile;
using zeb::project::fixtures::Entries;

namespace {

constexpr char EntryOfA[] = "collision/A.zebcollision";

// The type of each argument decides its bytes: a plain 1 becomes 00 00 00 01, qint8(0) a single
// byte and 0.25 eight. A literal of another type therefore shifts all that follows.
template <class... Values>
QByteArray bytesOf(const Values&... values)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    (stream << ... << values);
    return bytes;
}

struct Record
{
    QString name;
    qint32 id;
    QVector<qint32> faces, predecessors;
};

/// A model's entry in which contacts are hidden and both flags are set, as far as the version can tell.
QByteArray makeEntry(qint32 version, const std::vector<std::vector<Record>>& steps)
{
    // Version 0 has no header and starts at once with the number of steps.
    QByteArray entry = version > 0 ? bytesOf(0xff0e22e7u, version) : QByteArray();
    if (version > 2)
        entry += bytesOf(qint8(0));
    entry += bytesOf(qint32(steps.size()));
    for (qint32 t = 0; t < qint32(steps.size()); ++t) {
        entry += bytesOf(qint32(steps[t].size()));
        for (const Record& record : steps[t]) {
            entry += bytesOf(t, record.name, QString("note"), QColor(Qt::blue));
            // Flags of four bytes each: none for version 0, the inverted normal from 1 on, and
            // right alignment as well from 2 on.
            entry += bytesOf(1).repeated(std::min(version, 2)) + bytesOf(record.id, record.faces);
            if (version > 4)
                entry += bytesOf(1, 12, 0.25);
            entry += bytesOf(record.predecessors);
        }
    }
    return entry;
}

class Storage : public PlatesTest
{
protected:
    // Loads an archive in memory that has just these entries, in this order. Callers give contacts
    // for A alone, yet B has to end up with as many steps.
    bool loadEntries(const Entries& entries)
    {
        QBuffer buffer;
        ZTarFile archive(&buffer);
        archive.open(QIODevice::ReadWrite);
        for (const auto& [name, content] : entries) {
            QBuffer entry;
            entry.setData(content);
            archive.addFile(&entry, name);
        }
        const bool isComplete = m_Handler->load(&archive);
        EXPECT_EQ(groupsOf(m_A).getCollisionTimes(), groupsOf(m_B).getCollisionTimes());
        return isComplete;
    }

    static ElementHandle drawingOf(const ModelHandle& model) { return model->findFirstChildOfType("Collision", false); }

    /// Three steps, the second of them shown, with something of everything that is stored.
    void work()
    {
        detect();
        move("translate(B,1,0,0.03,0)");
        move("translate(B,50,0,0,0)");
        show(1);
        CollisionGroup& group = *stepOf(m_A, 1)[0];
        group.setName("Ä, \"b\"");
        group.setCollisionComment("note");
        group.setNormalInverted(true);
        stepOf(m_B, 0)[0]->setRightAligned(true);
        groupsOf(m_A).addGroupFromFaces(facesOf(m_A, {18, 19}), 1);
        // As after groups that have gone.
        groupsOf(m_A).setGroupNameCounter(8);
        drawingOf(m_B)->setVisible(false);
        m_Handler->setComment(1, "second");
        setLooks(0.29, 3, true, Qt::yellow);
    }

    static void show(unsigned long t) { fire(zeb::events::COLLISION_TIMET_CHANGED, &t); }

    void setLooks(double alpha, int steps, bool distances, const QColor& start)
    {
        m_Handler->setCollisionAlpha(alpha);
        m_Handler->setGradientSteps(steps);
        m_Handler->setShowDistanceField(distances);
        zeb::util::ColorGradient gradient = m_Handler->getGradient();
        gradient.addStop(0, start);
        m_Handler->setGradient(gradient);
    }

    /// All that has to come back.
    std::string describe() const
    {
        QString text;
        QDebug out(&text);
        const DisplayValues values = m_Handler->getDisplayValues();
        // Seventeen digits tell any two doubles apart; the default of six would let small losses
        // pass.
        out << qSetRealNumberPrecision(17) << values.alpha << values.gradientSteps << values.showDistanceField
            << values.gradient.getStopColor(0) << m_Handler->getComments() << m_Handler->getCurrentCollisionTimeT();
        for (const ModelHandle& plate : {m_A, m_B}) {
            out << drawingOf(plate)->isVisible() << groupsOf(plate).getGroupNameCounter();
            for (unsigned long t = 0; t < groupsOf(plate).getCollisionTimes(); ++t) {
                out << "\n" << groupsOf(plate).getOverlayColorTimeT(t);
                for (const CollisionGroup* group : stepOf(plate, t))
                    describe(out, plate, *group);
            }
        }
        return text.toStdString();
    }

    // Faces, vertices and predecessors are written as indices and names, since their addresses
    // differ after a load.
    static void describe(QDebug& out, const ModelHandle& plate, const CollisionGroup& group)
    {
        out << group.getName() << group.getCollisionComment() << group.getColor() << group.isNormalInverted()
            << group.isRightAligned() << indicesOf(plate, group.getFaces());
        for (const auto& [vertex, distance] : group.getDistanceField())
            out << meshOf(*plate).vert.indexOf(vertex) << distance;
        for (const CollisionGroup* predecessor : group.getPreCursors())
            out << "after" << predecessor->getName();
    }
};

} // namespace

TEST_F(Storage, EverythingComesBackFromTheProject)
{
    work();
    const std::string before = describe();
    ASSERT_TRUE(save("p.zebproject"));
    clear();
    // Each value differs from the one that work() set, so none that was merely left over can pass
    // for a restored one.
    setLooks(1, 0, false, Qt::black);
    ASSERT_TRUE(load("p.zebproject"));
    findPlates();
    EXPECT_EQ(describe(), before);
    EXPECT_FALSE(m_Scene->isChanged());
    EXPECT_TRUE(canSave());

    // Brings B back into contact. The new group is called "8" because the counter set in work()
    // was stored too; counting on from the names in use would give a lower one.
    move("translate(B,-62,0,0,0)");
    EXPECT_THAT(namesOf(stepOf(m_A, 3)), ElementsAre("8"));
}

TEST_F(Storage, EverythingComesBackFromASavepoint)
{
    work();
    const std::string before = describe();
    ASSERT_TRUE(run("createsavepoint(s,[positions,collisions])"));
    m_Handler->deleteAllTimesteps();
    drawingOf(m_B)->setVisible(true);
    setLooks(1, 0, false, Qt::black);
    run("restoresavepoint(s,[selection])");
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 0u);
    m_Handler->lock();
    run("restoresavepoint(s,[collisions])");
    m_Handler->unLock();
    EXPECT_THAT(takeConsole(), HasSubstr("while a calculation is running"));
    EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), 0u);

    // The positions come back too, and start detections of their own.
    run("restoresavepoint(s)");
    // Those detections could still add steps, so the comparison has to wait for them. They are
    // expected to find the contacts as stored and to add none.
    m_Handler->waitForDetections();
    EXPECT_EQ(describe(), before);
}

TEST_F(Storage, TheStepToShowIsOneThatIsThere)
{
    const Entries contacts{{EntryOfA, makeEntry(5, {{}, {}, {}})}};
    // Steps 0 to 2 exist. A number outside them, such as 3 or -1, falls back to the last step and
    // still counts as read; two bytes instead of four give the last step too, but make the load
    // incomplete.
    const std::pair<QByteArray, unsigned> cases[] = {
        {bytesOf(0), 0}, {bytesOf(1), 1}, {bytesOf(3), 2}, {bytesOf(-1), 2}, {bytesOf(qint16(0)), 2}};
    for (const auto& [content, shown] : cases) {
        Entries all = contacts;
        all.emplace_back(entries::CurrentStep, content);
        EXPECT_EQ(loadEntries(all), content.size() == 4);
        EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), shown) << content.toHex().toStdString();
    }
    show(0);
    EXPECT_TRUE(loadEntries(contacts));
    EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), 2u) << "of an older file";
    EXPECT_TRUE(loadEntries({}));
    EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), 0u);
}

TEST_F(Storage, DistancesComeBackWhateverTheProjectsDistanceIs)
{
    detect();
    const auto countDistances = [this] { return stepOf(m_A, 0)[0]->getDistanceField().size(); };
    const std::size_t count = countDistances();
    ASSERT_TRUE(run("createsavepoint(s,[collisions])"));
    setProjectSetting("collisiondistance", 0.3);
    EXPECT_EQ(countDistances(), 0u);
    ASSERT_TRUE(run("restoresavepoint(s)"));
    // The setting is still 0.3 while the restored fields belong to the default distance.
    // Announcing the settings again must not discard them.
    fire(zeb::events::SETTINGS_CHANGED);
    EXPECT_EQ(countDistances(), count);
    setProjectSetting("collisiondistance", CollisionTypes::DefaultCollisionDistance);
    EXPECT_EQ(countDistances(), count) << "it is the one for which they were found";

    // The project of a run in which the setting was changed and not announced.
    zeb::project::ProjectSettings::getInstance()->setValue("collisiondistance", 0.4);
    ASSERT_TRUE(save("p.zebproject"));
    clear();
    ASSERT_TRUE(load("p.zebproject"));
    findPlates();
    EXPECT_EQ(countDistances(), count);
}

TEST_F(Storage, ANudgeFindsAnewWhatIsNoLongerAsFound)
{
    detect();
    ASSERT_TRUE(run("createsavepoint(s,[collisions])"));
    // Makes two moves of no length. The first detects anew if something has changed since the last
    // contacts were found, and the second then finds nothing new. So one step is the right answer
    // after a change, and none without.
    const auto gives = [this] {
        const unsigned long before = m_Handler->getNumberOfTimeSteps();
        move("translate(B,0,0,0,0)");
        move("translate(B,0,0,0,0)");
        return m_Handler->getNumberOfTimeSteps() - before;
    };
    EXPECT_EQ(gives(), 0u);
    double distance = 0.2;
    bool usesEdges = false;
    // The list runs twice and in this order. Each entry has to make a real change on both runs,
    // hence values that shrink by a tenth (0.2, 0.18, 0.162) or toggle. The savepoint differs only
    // because the distance was changed just before it.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"distance", [&] { setProjectSetting("collisiondistance", distance *= 0.9); }},
        {"the savepoint has another distance", [this] { run("restoresavepoint(s)"); }},
        {"adjacency", [&] { setSetting("settings/collisiongroupsfaceadjacency", usesEdges = !usesEdges); }},
        {"deleted contact",
         [this] {
             // Serves as the index of the last step, unlike getNumberOfTimeSteps(), which counts
             // them.
             const unsigned long last = m_Handler->getTimeStepCount();
             groupsOf(m_A).deleteGroup(stepOf(m_A, last)[0], last);
         }},
        {"measuring", [this] { run(QString("measure(%1)").arg(m_Scene->getMeasuring() * 0.9)); }},
    };
    // The second pass saves and loads between the change and the moves, so the project has to keep
    // the conditions under which its contacts were found.
    for (const bool isLoaded : {false, true})
        for (const auto& [name, change] : changes) {
            SCOPED_TRACE(name);
            change();
            if (isLoaded) {
                ASSERT_TRUE(save("p.zebproject") && load("p.zebproject"));
                findPlates();
            }
            EXPECT_EQ(gives(), 1u);
        }
}

TEST_F(Storage, ANewProjectDrawsContactsAsTheFirstOne)
{
    const auto describeLooks = [this] {
        const DisplayValues looks = m_Handler->getDisplayValues();
        return std::tuple(looks.alpha, looks.gradientSteps, looks.showDistanceField, looks.gradient.getStopColor(0));
    };
    const auto first = describeLooks();
    setLooks(0.9, 2, true, Qt::black);
    EXPECT_NE(describeLooks(), first);
    clear();
    EXPECT_EQ(describeLooks(), first);
}

TEST_F(Storage, ReadsAllVersions)
{
    // Version 6 has no layout of its own: makeEntry() writes that of 5 under the higher number,
    // and it has to be read without complaint.
    for (int version = 0; version <= 6; ++version) {
        SCOPED_TRACE(version);
        const QByteArray entry =
            makeEntry(version, {{{"b", 0, {0, 1}, {}}, {"41", 1, {9}, {}}}, {{"b", 2, {1}, {0, 1}}}});
        // Odd versions are stored under the model's name, even ones under the other name that the
        // reader has to accept for A.
        ASSERT_TRUE(loadEntries({{version % 2 ? EntryOfA : "collision/QQ.zebcollision", entry}}));
        // Contacts of older entries end up sorted by name, while from version 4 on the order of
        // the file is kept.
        const std::vector<std::string> order =
            version < 4 ? std::vector<std::string>{"41", "b"} : std::vector<std::string>{"b", "41"};
        EXPECT_EQ(namesOf(stepOf(m_A, 0)), order);
        const CollisionGroup& group = *stepOf(m_A, 1)[0];
        EXPECT_EQ(namesOf(group.getPreCursors()), order);
        EXPECT_THAT(indicesOf(m_A, group.getFaces()), ElementsAre(1));
        EXPECT_EQ(group.isNormalInverted(), version >= 1);
        EXPECT_EQ(group.isRightAligned(), version >= 2);
        EXPECT_EQ(drawingOf(m_A)->isVisible(), version < 3);
        EXPECT_EQ(group.getDistanceField().size(), version >= 5 ? 1u : 0u);
        // No counter is stored here, so it continues after the highest number among the names:
        // "41" gives 42, and "b" does not count.
        EXPECT_EQ(groupsOf(m_A).getGroupNameCounter(), 42);
        EXPECT_EQ(groupsOf(m_B).getOverlayColorTimeT(1), QColor(Qt::red));
        EXPECT_EQ(takeConsole(), "");
    }
}

TEST_F(Storage, ACutEntryKeepsTheStepsBeforeTheCut)
{
    const std::vector<Record> first{{"0", 0, {0, 1}, {}}};
    // The number of steps takes four bytes whether it is 1 or 2, so this is also where the first
    // step ends in the longer entry. A cut before it leaves no step, a later one leaves one.
    const int endOfFirst = makeEntry(5, {first}).size();
    const QByteArray entry = makeEntry(5, {first, {{"0", 1, {1}, {0}}}});
    for (int size = 0; size < entry.size(); ++size) {
        EXPECT_FALSE(loadEntries({{EntryOfA, entry.left(size)}, {entries::Comments, bytesOf(1, 0, QString("kept"))}}));
        EXPECT_EQ(m_Handler->getNumberOfTimeSteps(), size < endOfFirst ? 0u : 1u) << size;
        EXPECT_EQ(m_Handler->getComment(0), "kept");
        EXPECT_THAT(takeConsole(), HasSubstr("could not be read"));
    }
}

TEST_F(Storage, AnAbsurdNumberAnywhereDoesNoHarm)
{
    const Entries good{{EntryOfA, makeEntry(5, {{{"0", 0, {0, 1}, {}}}, {{"0", 1, {1}, {0}}}})},
                       {entries::Comments, bytesOf(1, 0, QString("c"))},
                       {entries::OverlayColors, bytesOf(1, QString("A"), 2, QColor(Qt::blue), QColor(Qt::blue))},
                       {entries::CurrentStep, bytesOf(1)},
                       {entries::NextNumbers, bytesOf(1, QString("A"), qint64(3))},
                       {entries::General,
                        bytesOf(2, 0.5, 1, qint16(1), 0.2, m_Handler->getGradient(), 1, QString("A"), QString("x"))}};
    ASSERT_TRUE(loadEntries(good));
    for (std::size_t i = 0; i < good.size(); ++i)
        for (int at = 0; at + 4 <= good[i].second.size(); ++at) {
            Entries damaged = good;
            // Big-endian, as QDataStream reads it, and one below the largest qint32. Each offset
            // is tried, not only those where a number starts, so counts, lengths, flags and texts
            // are hit, also across two fields. The write goes to a copy, as data() detaches it
            // from the good entry.
            qToBigEndian<quint32>(0x7ffffffe, damaged[i].second.data() + at);
            const bool isComplete = loadEntries(damaged);
            EXPECT_TRUE(!takeConsole().empty() || isComplete) << i << " " << at;
            EXPECT_LE(m_Handler->getNumberOfTimeSteps(), 2u);
        }
}

TEST_F(Storage, WhatDoesNotFitIsToldAndLeftOut)
{
    // The second contact repeats ID 0, so its face 5 joins "a". Step 0 has no step before it, so
    // its predecessors 0 and 1 find nobody. For "b", 1 is itself and 7 is unknown, which leaves 0.
    // All this still counts as complete.
    EXPECT_TRUE(loadEntries(
        {{EntryOfA, makeEntry(5, {{{"a", 0, {0}, {0, 1}}, {"twin", 0, {5}, {}}}, {{"b", 1, {0}, {1, 7, 0}}}})}}));
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("ID 0 already exists"), HasSubstr("Non existend precursor found")));
    ASSERT_THAT(namesOf(stepOf(m_A, 0)), ElementsAre("a"));
    EXPECT_THAT(indicesOf(m_A, stepOf(m_A, 0)[0]->getFaces()), ElementsAre(0, 5));
    EXPECT_THAT(stepOf(m_A, 0)[0]->getPreCursors(), IsEmpty());
    EXPECT_THAT(namesOf(stepOf(m_A, 1)[0]->getPreCursors()), ElementsAre("a"));

    const QColor blue = Qt::blue;
    // A plate has 200 faces, so 199 is the last index. The unknown X is skipped, but its colours
    // have to be read for those of A to be found behind them.
    EXPECT_FALSE(loadEntries({{EntryOfA, makeEntry(5, {{{"a", 0, {199, 200}, {}}}})},
                              {entries::OverlayColors, bytesOf(2, QString("X"), 1, blue, QString("A"), 1, blue)}}));
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("face index 200 is behind end 200!"), HasSubstr("name 'X'")));
    EXPECT_THAT(indicesOf(m_A, stepOf(m_A, 0)[0]->getFaces()), ElementsAre(199));
    EXPECT_EQ(groupsOf(m_A).getOverlayColorTimeT(0), blue);

    const QByteArray looks = bytesOf(2, 0.5, 1, qint16(0), 0.1, m_Handler->getGradient());
    EXPECT_TRUE(loadEntries({{entries::General, looks + bytesOf(0)}}));
    EXPECT_FALSE(loadEntries({{entries::General, looks + bytesOf(1, QString("A"), QString("gone"))}}));
    EXPECT_THAT(takeConsole(), HasSubstr("lacks the contacts of A"));
    EXPECT_FALSE(loadEntries({{entries::General, looks + bytesOf(1, QString("nobody"), QString("x"))}}));
    EXPECT_THAT(takeConsole(), HasSubstr("name 'nobody'"));

    // Nothing behind an unknown version is taken over, so alpha is 0.3 and not the 0.9 that
    // follows it.
    EXPECT_FALSE(loadEntries({{entries::General, bytesOf(3, 0.9)}}));
    EXPECT_THAT(takeConsole(), HasSubstr("Unknown version of general collision data"));
    EXPECT_EQ(m_Handler->getCollisionAlpha(), 0.3);
}

TEST_F(Storage, SavingFailsWithoutATemporaryFile)
{
    const QByteArray before = qgetenv("TMPDIR");
    // Qt takes the directory for temporary files from TMPDIR, and no file can be created in /proc.
    // The check before it is put back must not be an ASSERT, or later tests would inherit this
    // value.
    qputenv("TMPDIR", "/proc");
    QBuffer buffer;
    ZTarFile archive(&buffer);
    archive.open(QIODevice::WriteOnly);
    EXPECT_FALSE(m_Handler->save(&archive));
    qputenv("TMPDIR", before);
    EXPECT_THAT(takeConsole(), HasSubstr("Couldn't open tempoary file"));
}

TEST_F(Storage, ModelsAreWatchedAfterAProjectThatFailedToLoad)
{
    zeb::project::fixtures::writeProject(path("bad.zebproject"), {{"scenetree.xml", "<cut"}});
    EXPECT_FALSE(load("bad.zebproject"));
    addPlates();
    detect();
    EXPECT_THAT(namesOf(stepOf(m_A, 0)), ElementsAre("0"));
}

TEST_F(Storage, ADamagedEntryLeavesTheProjectPartlyLoaded)
{
    detect();
    {
        // An entry that is named after the model is found first.
        const Listener damage(zeb::events::PROJECT_SAVING, [](const zeb::main::Event* event) {
            QBuffer entry;
            // Read without a header, as version 0: five steps, the first with one contact, and
            // then the end. The cut comes before any step is whole.
            entry.setData(bytesOf(5, 1));
            static_cast<ZTarFile*>(event->getData())->addFile(&entry, EntryOfA);
        });
        ASSERT_TRUE(save("p.zebproject"));
    }
    ASSERT_TRUE(load("p.zebproject"));
    findPlates();
    // Saving is refused after a partial load, since it would put A's empty steps in place of what
    // the file holds.
    EXPECT_FALSE(save("p.zebproject"));
    EXPECT_THAT(stepOf(m_A, 0), IsEmpty());
    EXPECT_THAT(namesOf(stepOf(m_B, 0)), ElementsAre("0"));
}
