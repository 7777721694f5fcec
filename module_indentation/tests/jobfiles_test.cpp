/*
 * Checks jobs as data: how results are sorted, trimmed and measured, which windows they open, and
 * how they pass through XML and project files. The fixture places a plate and a tile and makes a
 * small run over them, whose job is then written and read again. Damaged input comes from changing
 * one place in that XML or from project entries written by hand. What comes back is compared with
 * the job before, and messages are looked up in the console, which is emptied ahead of the reading
 * concerned.
 */
#include "kernel/main/running/eventanswer.h"
#include "module_indentation/commands/load.h"
#include "module_indentation/elements/scenegrid.h"
#include "module_indentation/gui/gridjobmainwidget.h"
#include "module_indentation/io/entrynames.h"
#include "module_indentation/tests/fixtures.h"

#include <QXmlStreamReader>

#include <thread>

namespace zeb::indentation {
namespace {

using namespace testing;
using zeb::math::Matrix4;
using zeb::scene::SceneVCGModel;

// Also serves as a comparison: the tests take two jobs for equal when their texts are.
QByteArray toXml(const GridJob& job)
{
    QByteArray xml;
    QXmlStreamWriter writer(&xml);
    job.save(&writer);
    return xml;
}

class JobFiles : public fixtures::JobTest
{
protected:
    void SetUp() override
    {
        JobTest::SetUp();
        addPlateAndTile();
    }

    /// 26 positions with one direction each; 13 of them touch.
    JobPointer runJob(const QString& mostSelfAngle = "0")
    {
        // The self angles go from 0 in steps of 10 up to the last argument. So "0" gives one angle
        // and "10" gives two, which doubles the work per position.
        EXPECT_TRUE(
            run("startindentation([plate,tile],1,5,5,90,90,90,90,[0,0,1],16,30,0.25,1,10,0," + mostSelfAngle + ")"));
        return m_Manager.getGridJobs().empty() ? nullptr : m_Manager.getGridJobs().back();
    }
    /// The reader stands behind the job then.
    JobPointer read(const QByteArray& job)
    {
        // The element behind the job shows where the reader stops. If loading consumed too little
        // or too much, the next start element would not be "next".
        QXmlStreamReader reader("<jobs>" + job + "<next/></jobs>");
        reader.readNextStartElement();
        reader.readNextStartElement();
        const JobPointer read = GridJob::load(&reader, m_Scene->getRootNode().get());
        // After an error in the XML the position no longer counts.
        EXPECT_TRUE(reader.hasError() || (reader.readNextStartElement() && reader.name() == "next"));
        return read;
    }
    /// As a project does that has these beside the present scene. False when it would count as partly loaded.
    bool loadEntries(const fixtures::Entries& entries)
    {
        using zeb::main::Event;
        fixtures::writeProject(path("entries"), entries);
        zeb::io::ZGZFile file(path("entries"));
        zeb::io::ZTarFile archive(&file);
        archive.open(QIODevice::ReadOnly);
        const ElementHandle root = m_Scene->getRootNode();
        const Event event(zeb::events::PROJECT_LOADING, &archive, root.get(), true);
        // Leaves only the messages of this loading for the caller to find.
        takeConsole();
        return answerEvent(&event, new zeb::commands::indentation::Load(&archive, root.get()));
    }
    static std::vector<double> areasOf(const GridJob::Results& results)
    {
        std::vector<double> areas;
        for (const GridJob::Result& result : results)
            areas.push_back(result->area);
        return areas;
    }
    // Adds up the distances at all vertices in all contact groups of one model at time 0, which
    // makes two runs comparable by one number. The model must be in the result, as at throws
    // otherwise.
    double sumDistances(const GridJob::GridResultEntry& result, const char* model) const
    {
        double sum = 0;
        for (const auto* group : *result.collisionGroups.at(find(model).get())->getCollisionGroupTimeT(0))
            for (const auto& [vertex, distance] : group->getDistanceField())
                sum += distance;
        return sum;
    }
};

TEST_F(JobFiles, KeepsTheLargestContacts)
{
    // The moving element comes first, the static one second. The constructor notes where both
    // stand, which the next two lines check.
    GridJob job(find("tile"), find("plate"), std::make_shared<Grid>());
    EXPECT_EQ(job.getMobilePose()->getFor(*find("plate")), getPose(*find("tile")));
    EXPECT_EQ(job.getStaticPose()->getFor(*find("tile")), getPose(*find("plate")));
    // Trimming removes results for good, so each round below has to fill the job again. The
    // returned copy keeps the entries reachable for comparison by pointer.
    const auto fill = [&job] {
        GridJob::Results results;
        for (const double area : {5, 9, 1, 9}) {
            results.push_back(std::make_shared<GridJob::GridResultEntry>());
            // A result points to a const entry. Writing is still well defined, since the object
            // itself was not created const.
            const_cast<GridJob::GridResultEntry&>(*results.back()).area = area;
        }
        job.setResults(results);
        return results;
    };
    const GridJob::Results all = fill();
    // The largest area comes first, and equal ones keep their order: the two 9s are entries 1 and
    // 3, then follow 5 and 1.
    EXPECT_THAT(job.getSortedResults(), ElementsAre(all[1], all[3], all[0], all[2]));
    // With -1 nothing is dropped and the order stays as it was. Any other limit leaves the results
    // sorted, even 50, which is more than the four there are; 0 leaves none.
    for (const auto& [most, areas] : std::vector<std::pair<int, std::vector<double>>>{
             {-1, {5, 9, 1, 9}}, {0, {}}, {2, {9, 9}}, {50, {9, 9, 5, 1}}}) {
        fill();
        zebSettings()->setValue("settings/numberofindentationresultsstored", most);
        job.trimResults();
        EXPECT_EQ(areasOf(job.getResults()), areas);
    }
}

TEST_F(JobFiles, CountsSelectedFacesAloneWhenThereAreAny)
{
    const JobPointer job = runJob();
    ASSERT_EQ(job->getResults().size(), 13u);
    const std::vector<double> all = areasOf(job->getResults());
    auto& tile = static_cast<SceneVCGModel&>(*find("tile"));
    // Each of the three selected faces counts 0.125, so every result comes to 0.375 whatever else
    // touches.
    tile.addFaceSelection(std::vector<unsigned>{0, 1, 7});
    // Cleared so that the check below sees the mark left by the recalculation and not an older
    // one.
    m_Scene->setChanged(false);
    job->reCalculateArea();
    EXPECT_TRUE(m_Scene->isChanged());
    EXPECT_THAT(areasOf(job->getResults()), Each(DoubleEq(3 * 0.125)));
    tile.clearFaceSelection();
    job->reCalculateArea();
    EXPECT_EQ(areasOf(job->getResults()), all);
}

TEST_F(JobFiles, ShowsOneWindowThatClosesWithTheJob)
{
    // Windows may be opened by queued calls and deleted later. A plain processEvents leaves
    // deferred deletions undone, so these are sent by hand before counting.
    const auto countWindows = [] {
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        const auto all =
            zeb::main::Overseer::getMainWindow()->findChildren<zeb::gui::indentation::GridJobMainWidget*>();
        return std::count_if(all.begin(), all.end(), [](const QWidget* window) { return window->isVisible(); });
    };
    zeb::main::Overseer::getMainWindow()->show();
    auto job = std::make_shared<GridJob>(find("tile"), find("plate"), std::make_shared<Grid>());
    // Widgets can only be made on the GUI thread, so this one has to stay responsive while the
    // function runs elsewhere. A join right away would block it; here it comes when the work is
    // done.
    const auto runOnThread = [](const std::function<void()>& function) {
        std::atomic<bool> isDone{false};
        std::thread thread([&] {
            function();
            isDone = true;
        });
        EXPECT_TRUE(fixtures::waitFor([&isDone] { return bool(isDone); }));
        thread.join();
    };
    const auto showResults = [&job] { job->showResults(); };
    runOnThread(showResults);
    EXPECT_EQ(countWindows(), 1);
    // Closes the surrounding sub window, as a user would.
    zeb::main::Overseer::getMainWindow()
        ->findChild<zeb::gui::indentation::GridJobMainWidget*>()
        ->parentWidget()
        ->close();
    EXPECT_EQ(countWindows(), 0);
    // Asked for twice, from another thread and from this one, the results must still share one
    // window.
    runOnThread(showResults);
    job->showResults();
    EXPECT_EQ(countWindows(), 1);
    job->showSceneGrid();
    job->showSceneGrid();
    EXPECT_EQ(m_Scene->getSceneElementsOfType("SceneGrid").size(), 1u);

    // The job is given up on another thread, and its window and its grid must go all the same.
    runOnThread([&job] { job = nullptr; });
    EXPECT_EQ(countWindows(), 0);
    EXPECT_TRUE(m_Scene->getSceneElementsOfType("SceneGrid").empty());
}

TEST_F(JobFiles, ComesBackFromTheProjectToTheBit)
{
    // No limit on the number of results, so that trimming cannot hide a difference.
    zebSettings()->setValue("settings/numberofindentationresultsstored", -1);
    // An angle of 1/3 has no finite binary or decimal form, so a number written with too few
    // digits would show in the comparison.
    find("plate")->setTransformMatrix(Matrix4::createRotation({0, 0, 1, 0}, 1 / 3.0));
    runJob();
    const JobPointer second = runJob("10");
    ASSERT_THAT(second->getResults(), SizeIs(Gt(13u)));
    const auto describe = [this] {
        std::vector<std::string> xml;
        for (const JobPointer& job : m_Manager.getGridJobs())
            xml.push_back(toXml(*job).toStdString());
        return xml;
    };
    const auto before = describe();
    ASSERT_TRUE(save("a.zebproject"));
    clear();
    EXPECT_THAT(m_Manager.getGridJobs(), IsEmpty());

    takeConsole();
    ASSERT_TRUE(load("a.zebproject"));
    EXPECT_EQ(describe(), before);
    EXPECT_THAT(m_Scene->getSceneElementsOfType("SceneGrid"), IsEmpty()) << "it would have no grid";
    EXPECT_TRUE(canSave());
    const JobPointer loaded = m_Manager.getGridJobs().at(1);
    // The scene was cleared in between, so the job must have found the new tile by its name.
    EXPECT_EQ(loaded->getMovingElement(), find("tile"));
    for (const GridJob::Result& result : loaded->getResults()) {
        // Pointers are not saved, only indices. After loading they must lead into the grid of this
        // very job.
        EXPECT_EQ(result->position, &loaded->getGrid()->getPositions()[result->positionIndex]);
        EXPECT_EQ(result->direction, &loaded->getGrid()->getRotations()[result->directionIndex]);
    }
    // The areas come out the same from the loaded contacts, so the texts stay equal and the scene
    // does not count as changed.
    loaded->reCalculateArea();
    EXPECT_EQ(describe(), before);
    EXPECT_FALSE(m_Scene->isChanged());

    const GridJob::Result result = loaded->getSortedResults()[3];
    m_Manager.viewJobEntry(loaded, result);
    EXPECT_EQ(find("tile")->getCompleteTransformMatrix(), result->elementMatrices.at(find("tile")));
    double area = 0;
    // Viewing a result puts its contacts in the place of the current ones. Their areas at time 0,
    // added over the models, must give exactly the stored number.
    for (const auto& [model, groups] : m_Contacts.getCollisionGroups())
        area += groups->getCollisonAreaForTimeT(0);
    EXPECT_EQ(area, result->area);
}

TEST_F(JobFiles, HoldARefinementOfManyRounds)
{
    const JobPointer job = runJob("10");
    const GridJob::Results sorted = job->getSortedResults();
    // Self angles are in radians: 10 degrees are about 0.175, so 0.1 separates the turned results
    // from those at 0.
    const auto turned =
        std::find_if(sorted.begin(), sorted.end(), [](const auto& result) { return result->selfAngle > 0.1; });
    ASSERT_NE(turned, sorted.end());
    // The number in the brackets is a place in the sorted results, which is why the distance from
    // the beginning of that list is passed.
    ASSERT_TRUE(run(QString("refine(0,9,5,0,2,0.8,0.5,1,1,0,1,[%1])").arg(turned - sorted.begin())));
    // Holds the grid beyond the loading below, which replaces the jobs.
    const GridPointer refined = m_Manager.getGridJobs().back()->getGrid();
    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
    ASSERT_THAT(m_Manager.getGridJobs(), SizeIs(2));
    const JobPointer loaded = m_Manager.getGridJobs().back();
    EXPECT_EQ(loaded->getGrid()->getSelfAngles(), refined->getSelfAngles());
    EXPECT_THAT(loaded->getResults(), Not(IsEmpty()));
    EXPECT_TRUE(run("refine(0,1,5,0,2,0.8,0.5,1,1,0,1)"));
}

TEST_F(JobFiles, FollowsTheSceneToAnotherScale)
{
    m_Scene->setScaleMode(zeb::scene::Scene::SCALE_SMALLEST);
    place(find("tile"), {0, 0, 3});
    runJob("10");
    const double before = scale();
    ASSERT_TRUE(run("upgradescene"));
    EXPECT_LT(scale(), 0.5 * before);
    // Taken in this order: while the converted job is the only one, getJob must mean that one. The
    // fresh run then works in the new scale and gives the numbers to compare with.
    const JobPointer old = getJob(), fresh = runJob("10");
    const auto expectSame = [](const Matrix4& a, const Matrix4& b) {
        for (unsigned i = 0; i < 16; ++i)
            EXPECT_NEAR(a[i], b[i], 1e-9);
    };
    // These are lengths in units of the scene, so a job that kept its old numbers would differ
    // from the fresh one by the change of scale.
    EXPECT_DOUBLE_EQ(old->getGrid()->getDistance(), fresh->getGrid()->getDistance());
    EXPECT_DOUBLE_EQ(old->getGrid()->getCombinedRadius(), fresh->getGrid()->getCombinedRadius());
    EXPECT_DOUBLE_EQ(old->getGrid()->getOffset(), fresh->getGrid()->getOffset());
    expectSame(old->getMobilePose()->transform, fresh->getMobilePose()->transform);
    const GridJob::Results a = old->getResults(), b = fresh->getResults();
    ASSERT_EQ(a.size(), b.size());
    for (std::size_t i = 0; i < a.size(); ++i) {
        EXPECT_EQ(a[i]->info, b[i]->info);
        // Without this, two sums of zero would pass as equal.
        EXPECT_GT(sumDistances(*a[i], "tile"), 0);
        for (const char* const model : {"plate", "tile"}) {
            expectSame(a[i]->elementMatrices.at(find(model)), b[i]->elementMatrices.at(find(model)));
            EXPECT_NEAR(sumDistances(*a[i], model), sumDistances(*b[i], model), 1e-9);
        }
    }
}

TEST_F(JobFiles, ReadsWhatItCanOfADamagedJob)
{
    const JobPointer job = runJob();
    const QByteArray xml = toXml(*job);
    // Changes the first occurrence only. The check of the index makes sure that the text was
    // there, since otherwise the intact job would be read and the case would prove nothing.
    const auto readWith = [&](const QByteArray& old, const QByteArray& replacement) {
        QByteArray changed = xml;
        const int at = changed.indexOf(old);
        EXPECT_GE(at, 0) << old.toStdString();
        changed.replace(at, old.size(), replacement);
        takeConsole();
        return read(changed);
    };
    // Cuts out a whole element. The closing tag is three characters longer than its name, so
    // "</grid>" adds 4 + 3 to the place where it starts.
    const auto find = [&xml](const QByteArray& tag) {
        const int start = xml.indexOf("<" + tag), end = xml.indexOf("</" + tag + ">");
        return xml.mid(start, end + tag.size() + 3 - start);
    };
    // Each of these costs the whole job. A number that is not finite does so even though the good
    // value follows right behind it.
    const struct
    {
        QByteArray old, replacement;
        std::string message;
    } refused[] = {
        {find("grid"), "", "has no grid"},
        {"<distance>", "<distance>inf</distance><distance>", "not finite"},
        {"<area>", "<area>inf</area><area>", "not finite"},
        {"<selfAngle>", "<selfAngle>nan</selfAngle><selfAngle>", "not finite"},
        {find("statictransform"), "<statictransform><entry>nan</entry></statictransform>", "not finite"},
        {find("statictransform"), "<statictransform><entry>1</entry></statictransform>", "no inverse"},
        {"<column c=\"1\"", "<column c=\"0\"", "no inverse"},
        {"<results count=\"13\">", "<results><other/>", "there must be an error"},
        {"</job>", "", "there must be an error"},
    };
    for (const auto& [old, replacement, message] : refused) {
        EXPECT_FALSE(readWith(old, replacement)) << replacement.toStdString();
        EXPECT_THAT(takeConsole(), HasSubstr(message));
    }

    // A wrong count is only reported, and the 13 results that were read are kept.
    EXPECT_EQ(readWith("count=\"13\"", "count=\"14\"")->getResults().size(), 13u);
    EXPECT_THAT(takeConsole(), HasSubstr("There must be 14 results, but read 13 from file!"));
    // The 26 positions have the indices 0 to 25, so 26 is the first beyond the end. Such a result
    // stays in the job but points to no position; 18446744073709551615, the largest number of 64
    // bits, is read as 0.
    EXPECT_EQ(readWith("<positionIndex>0<", "<positionIndex>26<")->getResults().front()->position, nullptr);
    EXPECT_EQ(readWith("<positionIndex>0<", "<positionIndex>-1<")->getResults().front()->getPositionText(), "");
    EXPECT_EQ(readWith("<positionIndex>1<", "<positionIndex>18446744073709551615<")->getResults()[1]->positionIndex,
              0u);
    // A pose that is missing does not cost the job, unlike a broken one. It stays null and is not
    // written again.
    const JobPointer withoutTransform = readWith(find("statictransform"), "");
    EXPECT_FALSE(withoutTransform->getStaticPose());
    EXPECT_TRUE(withoutTransform->getMobilePose());
    EXPECT_FALSE(toXml(*withoutTransform).contains("statictransform"));

    // The name of an element that is not in the scene is kept, so the next save writes it
    // unchanged.
    const JobPointer strange = readWith("sceneelement_moving=\"tile\"", "sceneelement_moving=\"gone\"");
    EXPECT_FALSE(strange->getMovingElement());
    EXPECT_TRUE(toXml(*strange).contains("sceneelement_moving=\"gone\" sceneelement_static=\"plate\""));

    // Once, and not for each result.
    takeConsole();
    read(QByteArray(xml).replace("\"tile\"", "\"gone\""));
    EXPECT_EQ(QString::fromStdString(takeConsole()).count("gone is not part of tree"), 1);
}

TEST_F(JobFiles, ReadsEveryIndexAndProtectsWhatItCannotRead)
{
    const JobPointer job = runJob();
    // One job gives the texts of several: it is renamed before each writing and keeps the last
    // name.
    const auto named = [&job](const QString& name) {
        job->setName(name);
        return toXml(*job);
    };
    const auto document = [&](const QString& name) {
        return "<indentationjob version='0.1'>" + named(name) + "</indentationjob>";
    };
    const QByteArray a = named("a"), b = named("b"), inOwnFile = document("c");
    // The count is 2 whatever the content is, so cases with a single job also show that a wrong
    // count does not make a loading incomplete.
    const auto index = [](const QByteArray& version, const QByteArray& content) {
        return fixtures::Entries{
            {entries::Index, "<indentationdata version='" + version + "' count='2'>" + content + "</indentationdata>"}};
    };
    const auto with = [](fixtures::Entries entries, const QByteArray& job) {
        entries.emplace_back("indentation/c.xml", job);
        return entries;
    };
    const QByteArray bad = "<job name='bad'/>", refersToTwo = "<job ref='gone.xml'/><job ref='c.xml'/>";
    // Version 0.1 holds the jobs in the index itself, 0.2 refers to files of their own. One bad
    // entry costs only itself: the jobs beside it are loaded, yet the loading counts as partial.
    const struct
    {
        fixtures::Entries entries;
        bool isComplete;
        std::vector<QString> names;
        std::string message;
    } cases[] = {
        {index("0.1", a + b), true, {"a", "b"}, ""},
        {index("0.1", a + bad + b), false, {"a", "b"}, "The grid job bad has no grid"},
        {with(index("0.2", "<job ref='c.xml'/>"), inOwnFile), true, {"c"}, ""},
        {with(index("0.2", refersToTwo), inOwnFile), false, {"c"}, "Indentation file gone.xml was not found!"},
        {with(index("0.2", "<job ref='c.xml'/>"), "<indentationjob version='0.2'/>"),
         false,
         {},
         "Version of indentationjob is not supported!"},
        {with(index("0.2", "<job ref='c.xml'/>"), "<other/>"), false, {}, "indentationjob is missing"},
        {index("0.3", a), false, {}, "Read of version 0.3 not yet implemented"},
        {index("0.1", a + "<job"), false, {"a"}, "is damaged"},
    };
    for (const auto& [entries, isComplete, names, message] : cases) {
        m_Manager.clearGridJobs();
        EXPECT_EQ(loadEntries(entries), isComplete) << message;
        EXPECT_EQ(getJobNames(), names) << message;
        EXPECT_THAT(takeConsole(), HasSubstr(message));
    }

    m_Manager.clearGridJobs();
    // An index that cannot be read and a project without one both leave the present job alone.
    // Only an index that is read and lists no jobs empties the list.
    m_Manager.addGridJob(job);
    EXPECT_FALSE(loadEntries(index("0.3", a)));
    EXPECT_TRUE(loadEntries({}));
    EXPECT_EQ(getJob(), job);
    EXPECT_TRUE(loadEntries(index("0.2", "")));
    EXPECT_THAT(m_Manager.getGridJobs(), IsEmpty());
}

TEST_F(JobFiles, HasAnEntryForEachJobOfOneName)
{
    const JobPointer job = runJob();
    // Four jobs then share one name, and none may overwrite the file of another in the archive.
    m_Manager.addGridJobs({job, job, job});
    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
    EXPECT_THAT(getJobNames(), ElementsAre(job->getName(), job->getName(), job->getName(), job->getName()));
    clear();
    // Saved over the same file, which held four jobs before: without jobs the project must have no
    // index at all.
    ASSERT_TRUE(save("a.zebproject"));
    EXPECT_TRUE(fixtures::readEntry(path("a.zebproject"), entries::Index).isEmpty());
}

} // namespace
} // namespace zeb::indentation
