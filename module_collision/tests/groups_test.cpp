/*
 * Builds collision groups from chosen faces of one plate and checks how regions are named,
 * coloured and linked to their predecessors from step to step. Each test starts with a new plate
 * and an empty CollisionGroups; steps are appended in time order, and step(t) reads them back by
 * index. Later tests edit single groups and check that area, distances, revision, events and
 * predecessor links follow. The XML tests write the groups out and read them back against the same
 * scene, because the text refers to the plate by name. Messages on the console belong to the
 * expected results and are taken with takeConsole.
 */
#include "kernel/exception.h"
#include "module_collision/io/xmlcollisiontools.h"
#include "module_collision/tests/fixtures.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using namespace zeb::collision;
using namespace zeb::collision::fixtures;
using namespace testing;
using zeb::math::Vector4;
using zeb::scene::fixtures::EventRecorder;

namespace {

class Groups : public ContactTest
{
protected:
    void SetUp() override
    {
        ContactTest::SetUp();
        m_A = addPlate("A");
        // The groups are built on the plate's raw pointer, so the plate has to exist first.
        m_Groups = new CollisionGroups(m_A.get());
    }

    // Dereferences the result unchecked, so t must be an existing step. It follows m_Groups: once
    // a test assigns other groups to that member, the same call reads those.
    const GroupList& step(unsigned long t) const { return *m_Groups->getCollisionGroupTimeT(t); }
    // Distance fields are keyed by vertex address, so tests must use the address inside the
    // plate's own mesh, not a copy of the vertex.
    const zeb::scene::CVertexO* vertex(int index) const { return &meshOf(*m_A).vert[index]; }

    /// Two regions that join, and split again beside a new one.
    void addThreeSteps()
    {
        // Two consecutive faces form one square. Faces 0 and 1 are the first square and 6 to 9 are
        // two neighbouring ones further on, which gives two regions. Faces 2 to 5 fill the gap in
        // the next step and are missing again in the third.
        addStep(*m_Groups, {0, 1, 6, 7, 8, 9});
        addStep(*m_Groups, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9});
        addStep(*m_Groups, {0, 1, 8, 9, 100});
    }

    QString toXml(const CollisionGroupsPtr& groups) const
    {
        QString xml;
        QXmlStreamWriter writer(&xml);
        XMLCollisionTools::writeCollisionGroups(&writer, {{m_A.get(), groups}});
        return xml;
    }
    /// Null when nothing was read for the plate.
    CollisionGroupsPtr fromXml(const QString& xml) const
    {
        QXmlStreamReader reader(xml);
        // The reader must stand on the root element, since its name is checked before anything is
        // read.
        reader.readNextStartElement();
        zeb::collision::ModelFinder models(m_Scene->getRootNode().get());
        auto all = XMLCollisionTools::readCollisionGroups(&reader, models);
        // Null comes about in two ways: the whole reading failed, or it succeeded but holds
        // nothing for this plate.
        return all ? (*all)[m_A.get()] : CollisionGroupsPtr();
    }

    CollisionGroupsPtr m_Groups;
};

} // namespace

TEST_F(Groups, RegionsKeepTheirNamesWhenTheyJoinAndSplit)
{
    addThreeSteps();
    EXPECT_THAT(namesOf(step(0)), ElementsAre("0", "1"));
    // The joined region covers two faces of "0" and four of "1", and carries on the name "1". The
    // assertion stops the test here because the lines below index into the list.
    ASSERT_THAT(namesOf(step(1)), ElementsAre("1"));
    // Both parts inherit "1" from the joined region. The new one is called "5" because numbers
    // advance with each group, named after a predecessor or not: two, one and three groups use up
    // 0 to 5.
    ASSERT_THAT(namesOf(step(2)), ElementsAre("1", "1", "5"));
    EXPECT_THAT(step(1)[0]->getPreCursors(), ElementsAre(step(0)[0], step(0)[1]));
    EXPECT_THAT(step(2)[1]->getPreCursors(), ElementsAre(step(1)[0]));
    EXPECT_THAT(step(2)[2]->getPreCursors(), IsEmpty());
    // The colour travels with the name through two steps, from the region of faces 6 to 9 to its
    // remainder 8 and 9.
    EXPECT_EQ(step(2)[1]->getColor(), step(0)[1]->getColor());
    EXPECT_THAT(indicesOf(m_A, step(2)[1]->getFaces()), ElementsAre(8, 9));
}

TEST_F(Groups, SettingsDecideWhatHangsTogetherAndWhatContinues)
{
    // Faces 0 and 2 share only a vertex.
    addStep(*m_Groups, {0, 2});
    // Settings count when a step is built. Step 0 was built before this change and stays one
    // region, while the same faces now fall into two because they share no edge.
    setSetting("settings/collisiongroupsfaceadjacency", true);
    setSetting("settings/collisiongroupspredecessor", false);
    addStep(*m_Groups, {0, 2});
    EXPECT_THAT(namesOf(step(0)), ElementsAre("0"));
    EXPECT_THAT(namesOf(step(1)), ElementsAre("1", "2"));
    // Without predecessors, the names are new numbers too, although the same faces were in contact
    // one step earlier.
    EXPECT_THAT(step(1)[0]->getPreCursors(), IsEmpty());
}

TEST_F(Groups, BuildingOutOfOrderDoesTheMissingStep)
{
    const auto* const face = &meshOf(*m_A).face[3];
    m_Groups->startNewCollisionForTimeT();
    EXPECT_TRUE(m_Groups->addNewCollisonFace(face));
    // A face already in the open step is refused, so it cannot be counted twice.
    EXPECT_FALSE(m_Groups->addNewCollisonFace(face));
    // The step with face 3 is still open here. It is closed first and kept as step 0, with a
    // message.
    m_Groups->startNewCollisionForTimeT();
    std::vector<int> progress;
    m_Groups->addNewCollisonFacesParallel(facesOf(m_A, {0, 1, 50, 100}), false, 3,
                                          [&](int percent) { progress.push_back(percent); });
    m_Groups->finishNewCollisionForTimeT();
    // No step is open any more, so this call adds an empty one. That explains the third size, 0,
    // in the check below.
    m_Groups->finishNewCollisionForTimeT();

    // Progress is reported after three of the four faces, 75 percent, and at the end.
    EXPECT_THAT(progress, ElementsAre(75, 100));
    ASSERT_EQ(m_Groups->getCollisionTimes(), 3u);
    // Faces 0 and 1 form one region, 50 and 100 one each, hence 3 for the middle step.
    EXPECT_THAT((std::vector{step(0).size(), step(1).size(), step(2).size()}), ElementsAre(1, 3, 0));
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("Calling startNew"), HasSubstr("Calling finishNew")));
}

TEST_F(Groups, GeometryFollowsTheFaces)
{
    CollisionGroup group;
    // A group without faces has no direction and answers with the zero vector.
    EXPECT_EQ(group.getNormal(), Vector4(0, 0, 0, 0));
    group.addFaces(facesOf(m_A, {0, 1, 2, 3}));
    EXPECT_NEAR(group.getArea(), 2, 1e-12);
    // Four faces of area 0.5 make a rectangle of 2 by 1, so its outline is 6; inner edges do not
    // count.
    EXPECT_EQ(group.getPerimeter(), 6);
    group.setNormalInverted(true);
    EXPECT_EQ(group.getNormal(), Vector4(0, 0, -1, 0));
    group.setNormalInverted(false);
    EXPECT_EQ(group.getNormal(), Vector4(0, 0, 1, 0));

    m_A->addFaceSelection(std::vector<unsigned>{0, 50});
    // Face 50 is selected but not in the group, so only face 0 counts.
    EXPECT_NEAR(group.getAreaOfSelectedFaces(), 0.5, 1e-12);
    // The group ends at x = 2. Face 4 belongs to the square that starts there, face 6 to the one
    // after it.
    EXPECT_TRUE(group.isAdjacent(&meshOf(*m_A).face[4]));
    EXPECT_FALSE(group.isAdjacent(&meshOf(*m_A).face[6]));

    for (const int index : {0, 1, 2})
        group.setDistance(vertex(index), index);
    EXPECT_FALSE(group.removeFaces(facesOf(m_A, {9}), true));
    // Faces 9 and 10 are not members and are ignored; one real removal is enough for true.
    EXPECT_TRUE(group.removeFaces(facesOf(m_A, {2, 3, 9, 10}), true));
    EXPECT_NEAR(group.getArea(), 1, 1e-12);
    // Vertex 1 is also a corner of the remaining square and keeps its distance. Vertex 2 belonged
    // to removed faces only, so its entry goes with them.
    EXPECT_THAT(group.getDistanceField(), ElementsAre(Pair(vertex(0), 0), Pair(vertex(1), 1)));
}

TEST_F(Groups, MergingKeepsTheDistancesOfTheGroupThatHasMore)
{
    CollisionGroup small, large;
    small.addFaces(facesOf(m_A, {0}));
    large.addFaces(facesOf(m_A, {1}));
    small.setDistance(vertex(0), 1);
    large.setDistance(vertex(0), 2);
    large.setDistance(vertex(11), 3);
    small.merge(&large);
    // Vertex 0 has a distance in both groups. The value 2 wins because the other group has two
    // entries against one.
    EXPECT_THAT(small.getDistanceField(), ElementsAre(Pair(vertex(0), 2), Pair(vertex(11), 3)));
    EXPECT_THAT(indicesOf(m_A, small.getFaces()), ElementsAre(0, 1));
    // Merging moves the faces, so the source is left empty.
    EXPECT_EQ(large.getArea(), 0);
}

TEST_F(Groups, ChangesAreToldAndRaiseTheRevision)
{
    using namespace zeb::events;
    EventRecorder events{COLLISIONGROUP_RENAMED, COLLISIONGROUP_NORMAL_CHANGED, COLLISIONGROUP_DELETED};
    addThreeSteps();
    EXPECT_THAT(events.take(), IsEmpty());

    CollisionGroup* const group = step(0)[0];
    const std::uint64_t revision = m_Groups->getRevision();
    // Setting a value that is already there must neither raise the revision nor send an event; the
    // first region is called "0" anyway.
    group->setName("0");
    group->setRightAligned(false);
    EXPECT_EQ(m_Groups->getRevision(), revision);
    group->setName("x");
    EXPECT_GT(m_Groups->getRevision(), revision);
    group->setRightAligned(true);
    m_Groups->deleteGroup(group, 0);
    // The group is deleted by now, so its pointer serves only as an address to compare.
    EXPECT_THAT(events.take(), ElementsAre(FieldsAre(COLLISIONGROUP_RENAMED, _, group),
                                           FieldsAre(COLLISIONGROUP_NORMAL_CHANGED, _, group),
                                           FieldsAre(COLLISIONGROUP_DELETED, _, group)));
    EXPECT_THROW(m_Groups->deleteGroup(step(0)[0], 3), zeb::Exception);
}

TEST_F(Groups, PredecessorsNeverDangleAndFollowTheOrderOfTheirStep)
{
    addThreeSteps();
    step(0)[0]->setName("z");
    m_Groups->sort();
    // Sorting puts "1" before the renamed "z" in step 0, and the predecessor list takes over that
    // order.
    EXPECT_THAT(namesOf(step(1)[0]->getPreCursors()), ElementsAre("1", "z"));
    // After the sort, index 0 is "1" and no longer the group renamed above.
    m_Groups->deleteGroup(step(0)[0], 0);
    EXPECT_THAT(namesOf(step(1)[0]->getPreCursors()), ElementsAre("z"));

    std::unique_ptr<GroupList> last = m_Groups->notchLastGroups();
    m_Groups->deleteTimestep(1);
    // The list taken out belongs to the caller, yet its links into the deleted step must be
    // cleared as well, or they would point to freed groups.
    EXPECT_THAT((*last)[0]->getPreCursors(), IsEmpty());
    m_Groups->latchAsLastGroups(std::move(last));
    // Putting the list back links it to the step that is now before it. Its first region has faces
    // 0 and 1, and so has "z".
    EXPECT_THAT(namesOf(step(1)[0]->getPreCursors()), ElementsAre("z"));
    EXPECT_EQ(m_Groups->getOverlayColorTimeT(1), QColor(Qt::red));

    m_Groups->deleteTimestep(0);
    EXPECT_THAT(step(0)[0]->getPreCursors(), IsEmpty());
}

TEST_F(Groups, ANewGroupTakesFacesAndDistancesFromTheOthers)
{
    addThreeSteps();
    step(1)[0]->setDistance(vertex(0), 0.5);
    const CollisionGroup* const added = m_Groups->addGroupFromFaces(facesOf(m_A, {0, 1}), 1);
    EXPECT_THAT(namesOf(step(1)), ElementsAre("1", "6"));
    EXPECT_THAT(added->getDistanceField(), ElementsAre(Pair(vertex(0), 0.5)));
    // Vertex 0 is a corner of the moved faces only, so its distance leaves the old group.
    EXPECT_THAT(step(1)[0]->getDistanceField(), IsEmpty());
    EXPECT_THAT(namesOf(added->getPreCursors()), ElementsAre("0"));
    // The links of the following step are renewed too: its faces 0 and 1 now come from the new
    // group.
    EXPECT_THAT(namesOf(step(2)[0]->getPreCursors()), ElementsAre("6"));

    // A face may be in two groups.
    step(1)[0]->addFaces(facesOf(m_A, {0}));
    // Face 0 is now in both groups of step 1, so the region after it gets both as predecessors.
    m_Groups->reCalculatePredecessors();
    EXPECT_THAT(namesOf(step(2)[0]->getPreCursors()), ElementsAre("1", "6"));
}

TEST_F(Groups, AppendsCopiesOfTheSameModelOnly)
{
    addThreeSteps();
    // Source and target are the same object, so the steps to copy must be fixed before the list
    // grows.
    m_Groups->appendFrom(m_Groups.get());
    ASSERT_EQ(m_Groups->getCollisionTimes(), 6u);
    // The seam is linked like any other pair of steps: the copy of the first step follows the old
    // last one, and both have faces 0 and 1.
    EXPECT_THAT(step(3)[0]->getPreCursors(), ElementsAre(step(2)[0]));
    EXPECT_EQ(m_Groups->getOverlayColorTimeT(4), m_Groups->getOverlayColorTimeT(1));
    EXPECT_EQ(m_Groups->getCollidingFacesForTimestep(4), 10u);

    CollisionGroups other(makePlate("other").get());
    other.appendFrom(m_Groups.get());
    // Steps of another model are refused, so there is no step 0 to measure: the answer is 0, with
    // a message about the index.
    EXPECT_EQ(other.getCollisonAreaForTimeT(0), 0);
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("difference SceneVCGModels"), HasSubstr("wrong time index")));
}

TEST_F(Groups, XmlMakesTheRoundTripWithOneIdInManySteps)
{
    addThreeSteps();
    addStep(*m_Groups, {8, 9});
    // The comment contains the end mark of a CDATA section and a tag, which would break the
    // document if written as they are.
    step(1)[0]->setCollisionComment("a ]]> <b>");
    step(1)[0]->setNormalInverted(true);
    step(1)[0]->setDistance(vertex(1), 0.1);
    m_Groups->addGroupFromFaces(facesOf(m_A, {150}), 3);
    m_Groups->setUseOverlayColor(true);
    const QString xml = toXml(m_Groups);
    EXPECT_THAT(xml.toStdString(), HasSubstr(R"(<precurors count="2"><collisiongroup ref="0"/>)"));

    m_Groups = fromXml(xml);
    ASSERT_TRUE(m_Groups);
    // Comparing the text written a second time covers whatever the writer puts out, not just the
    // fields checked below.
    EXPECT_EQ(toXml(m_Groups).toStdString(), xml.toStdString());
    EXPECT_THAT(step(2)[0]->getPreCursors(), ElementsAre(step(1)[0]));
    // Step 2 has two groups named "1". The link must lead to the second, which holds faces 8 and
    // 9, so a search by name alone would not do.
    EXPECT_THAT(step(3)[0]->getPreCursors(), ElementsAre(step(2)[1]));
    EXPECT_TRUE(step(1)[0]->isNormalInverted());
    EXPECT_EQ(step(1)[0]->getCollisionComment(), "a ]]> <b>");
    EXPECT_EQ(takeConsole(), "");
}

TEST_F(Groups, XmlThatDoesNotFitIsToldAndSkipped)
{
    addThreeSteps();
    const QString xml = toXml(m_Groups);
    const struct
    {
        const char *from, *to, *message;
        // The number of steps expected after reading, or -1 if no groups come back.
        int steps;
    } cases[] = {
        {R"(enabled="0" count="3")", R"(enabled="0" count="4000000000")", "4000000000 overlay colors", 3},
        {R"(idx="100")", R"(idx="200")", "Index 200 exceeds size of 200", 3},
        {R"(idx="100")", R"(idx="-1")", "Index -1 exceeds", 3},
        {R"(ref="0")", R"(ref="5")", "with ID 5 is not loaded", 3},
        {R"(count="1" t="1")", R"(count="1" t="7")", "time 1 are not found", 3},
        {R"(rightaligned="0" referencename="A")", R"(referencename="X")", "name X is not part of tree", 3},
        {R"(<collisiongroups referencename="A")", R"(<collisiongroups referencename="X")", "not part of tree", -1},
        {"</allcollisiongroups>", "", "there must be an error", -1},
        {"allcollisiongroups", "other", "not an allcollisiongroups", -1}};
    for (const auto& [from, to, message, steps] : cases) {
        // Works on a copy, because replace changes the string in place and the next case needs the
        // original text.
        const CollisionGroupsPtr read = fromXml(QString(xml).replace(from, to));
        EXPECT_THAT(takeConsole(), HasSubstr(message)) << to;
        EXPECT_EQ(read ? int(read->getCollisionTimes()) : -1, steps) << to;
    }
}
