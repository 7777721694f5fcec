/*
 * Holds the project's grid jobs in a guarded list, runs searches for them and puts single results
 * back into the scene. In startJob() a GridSearch collects placements in Findings while JobSharing
 * works from the same queue for other hosts, and the findings then become the job's results. Two
 * counters let a run notice that its job has gone: m_Generation for a cleared list, m_Deletions
 * for single jobs. Events from the project and the scene save, load, clear or rescale the list.
 * m_ViewedJob is the job whose result is the present time step, so deleting that job can take the
 * step along.
 */
#include "module_indentation/gridmanager.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/eventanswer.h"
#include "module_collision/collisionevents.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_history/historyevents.h"
#include "module_indentation/commands/load.h"
#include "module_indentation/commands/save.h"
#include "module_indentation/elements/scenegrid.h"
#include "module_indentation/elements/sceneindentationplane.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/jobrun.h"
#include "module_indentation/remote/jobsharing.h"
#include "module_indentation/remote/network.h"
#include "module_indentation/search/gridsearch.h"
#include "module_project/projectevents.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/poses.h"

#include <QUuid>

using namespace zeb::main;
using zeb::collision::CollisionGroupsPtr;
using zeb::collision::Handler;
using zeb::io::ZTarFile;
using zeb::log::logError;
using zeb::log::warn;
using zeb::scene::_GlobalScene;
using zeb::scene::Poses;
using zeb::scene::SceneElement;
using zeb::scene::SceneVCGModel;
using zeb::scene::indentation::SceneGrid;
using zeb::scene::indentation::SceneIndentationPlane;
using zeb::scene::trajectory::areAnyStoredPosesTaken;
using zeb::scene::trajectory::areTaken;

namespace zeb::indentation {

namespace {

/// The poses of the models in complete matrices.
Poses toPoses(const zeb::collision::ElementMatrixMap& matrices)
{
    Poses poses;
    // The map holds units as well as models, but only models get a pose here. The origin is the
    // one that the element has now, not one stored with the result.
    for (const auto& [element, complete] : matrices)
        if (element->getTypeName() == SceneVCGModel::TypeName)
            poses[element] = {element->modifyToTransformMatrix(complete), element->getOrigin()};
    return poses;
}

/// Whether the models stand as in a result of a job or of a path, so that a click brings them back.
bool areAnyResultsShown()
{
    for (const JobPointer& job : GridManager::getInstance()->getGridJobs())
        for (const auto& result : job->getResults())
            if (areTaken(toPoses(result->elementMatrices)))
                return true;
    return areAnyStoredPosesTaken();
}

// Adds the contacts as time step 0 of each model's groups. The models must already stand where the
// result has them, because their present pose is stored with the step. A model that the contacts
// lack is reported and gets no step, so an empty map leaves the scene without any.
void showContacts(const zeb::collision::CollisionGroupsMap& contacts)
{
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups()) {
        const auto found = contacts.find(model);
        if (found == contacts.end()) {
            warn("could not find element in groups map");
        } else if (groups->getCollisionTimes() != 0) {
            // The pose below is stored for step 0, which is the appended step only if the groups
            // were empty before.
            logError("There already exists some collision data.");
        } else {
            groups->appendFrom(found->second.get());
            groups->setPoseTimeT(0, std::make_shared<zeb::scene::Pose>(zeb::scene::getPose(*model)));
            fire(events::COLLISIONGROUPS_CHANGED, groups.get(), model);
        }
    }
}

} // namespace

GridManager* GridManager::mp_This = nullptr;

GridManager* GridManager::getInstance()
{
    if (!mp_This)
        mp_This = new GridManager;
    return mp_This;
}

GridManager::GridManager()
    : m_Uuid(QUuid::createUuid().toString())
    , mp_Network(std::make_unique<Network>())
    , m_Losses(30, [this](const zeb::scene::SceneChange& change) {
        // A model that comes or goes makes sceneElementChanged() drop the jobs. For changes that
        // concern no model the text stays empty.
        return change.concerns(SceneVCGModel::TypeName)
                   ? zeb::scene::describeCount(getGridJobs().size(), QObject::tr("one grid job"),
                                               QObject::tr("%1 grid jobs"))
                   : QString();
    })
{
    listen(this, events::PROJECT_SAVING, &GridManager::projectSave);
    listen(this, events::PROJECT_OPENED, &GridManager::projectBegun);
    listen(this, events::PROJECT_NEW, &GridManager::projectBegun);
    listen(this, events::PROJECT_LOADING, &GridManager::projectLoading);
    listen(this, events::SCENE_ELEMENT_ADDED, &GridManager::sceneElementChanged);
    listen(this, events::SCENE_ELEMENT_REMOVED, &GridManager::sceneElementChanged);
    listen(this, events::SCENE_ELEMENT_RENAMED, &GridManager::sceneElementRenamed);
    listen(this, events::ALLTIMESTEPS_DELETED, &GridManager::viewedStepLost);
    listen(this, events::SAVEPOINT_RESTORED, &GridManager::viewedStepLost);
    listen(this, events::TIMESTEP_DELETED, &GridManager::timeStepDeleted);
    listen(this, events::RESCALE_DATA, &GridManager::sceneRescaled);
}

GridManager::~GridManager()
{
    // Comes first, so that no event reaches the members while they are being destroyed.
    EventManager::unregisterAllEventFunctionsOf(this);
    // Raises the generation, which ends a run that is still going. mp_This is reset only
    // afterwards, so listeners that call getInstance() during this event still get this object and
    // do not create another.
    clearGridJobs();
    mp_This = nullptr;
}

void GridManager::projectSave(const Event* event)
{
    answerEvent(event, new commands::indentation::Save(static_cast<ZTarFile*>(event->getData())));
}

void GridManager::projectBegun(const Event*)
{
    clearGridJobs();
}

void GridManager::projectLoading(const Event* event)
{
    // Older files list that of their last job, which comes without its grid.
    removeSceneGrids();
    answerEvent(event, new commands::indentation::Load(static_cast<ZTarFile*>(event->getData()),
                                                       static_cast<SceneElement*>(event->getSender())));
}

void GridManager::sceneElementChanged(const Event* event)
{
    // The results hold matrices and contacts by element, so they do not outlast a change in the
    // set of models. Other element types leave the jobs alone.
    if (static_cast<const SceneElement*>(event->getData())->getTypeName() == SceneVCGModel::TypeName)
        clearGridJobs();
}

/// The setup of a job names its plane. An element that is on its way into the scene may still get a free name.
void GridManager::sceneElementRenamed(const Event* event)
{
    const auto* const element = static_cast<const SceneElement*>(event->getSender());
    if (element->getTypeName() != SceneIndentationPlane::TypeName || !_GlobalScene()->isExisting(element))
        return;
    for (const JobPointer& job : getGridJobs())
        job->getGrid()->followName(*static_cast<const QString*>(event->getData()), element->getName());
}

/// Later time steps are not those of the viewed job, and stay when that is deleted.
void GridManager::viewedStepLost(const Event*)
{
    m_ViewedJob = nullptr;
}

void GridManager::timeStepDeleted(const Event* event)
{
    // A viewed result is put at step 0, so the loss of a later step does not end the view.
    if (*static_cast<const unsigned*>(event->getData()) == 0)
        m_ViewedJob = nullptr;
}

void GridManager::sceneRescaled(const Event* event)
{
    Jobs jobs = getGridJobs();
    // Results never change once made, so a rescaled job takes the place of the old one. Each stays
    // at its index, which keeps the numbers from getNumber() valid.
    for (JobPointer& job : jobs)
        job = job->createRescaled(*static_cast<const double*>(event->getData()));
    m_GridJobs = std::move(jobs);
    fire(events::GRIDJOB_DONE);
}

void GridManager::list(const JobPointer& job)
{
    const QString wanted = job->getName();
    // The search for a free name and the insertion share one lock. Otherwise two threads could
    // both find the same name free.
    m_GridJobs.with([&](Jobs& jobs) {
        const auto isTaken = [&jobs](const QString& name) {
            return std::any_of(jobs.begin(), jobs.end(), [&](const auto& other) { return other->getName() == name; });
        };
        QString name = wanted;
        // With "A" and "A_1" in the list, a new "A" is first tried as it is, then as "A_1", and
        // ends as "A_2".
        for (int i = 1; isTaken(name); ++i)
            name = QString("%1_%2").arg(wanted).arg(i);
        job->setName(name);
        jobs.push_back(job);
    });
}

void GridManager::addGridJob(const JobPointer& job)
{
    list(job);
    _GlobalScene()->setChanged(true);
    fire(events::GRIDJOB_DONE);
}

void GridManager::addGridJobs(const Jobs& added)
{
    // Names are not compared here, so two jobs may share one, and findGridJob() then gives the
    // first. The project is not marked as changed either, unlike in addGridJob().
    m_GridJobs.with([&added](Jobs& jobs) { jobs.insert(jobs.end(), added.begin(), added.end()); });
    fire(events::GRIDJOB_DONE);
}

void GridManager::clearGridJobs()
{
    // Jobs that are not in the list cannot be found missing from it, so the counter is what tells
    // their runs to stop. m_Deletions stays as it is, since it counts single deletions only.
    ++m_Generation;
    m_ViewedJob = nullptr;
    m_GridJobs = Jobs();
    fire(events::GRIDJOB_DONE);
}

void GridManager::deleteGridJob(const JobPointer& job)
{
    m_GridJobs.with([&job](Jobs& jobs) { jobs.erase(std::remove(jobs.begin(), jobs.end(), job), jobs.end()); });
    ++m_Deletions;
    _GlobalScene()->setChanged(true);
    job->removeSceneGrid();
    if (m_ViewedJob.get() == job) {
        // isViewingJob() needs m_ViewedJob, so that is reset after the question. When further time
        // steps or comments have been added, the steps stay.
        if (isViewingJob())
            Handler::getInstance()->deleteAllTimesteps();
        m_ViewedJob = nullptr;
    }
    fire(events::GRIDJOB_DONE);
}

bool GridManager::isViewingJob() const
{
    const Handler& handler = *Handler::getInstance();
    // Comments count against it because viewing the result again would not bring them back.
    return m_ViewedJob.get() && handler.getNumberOfTimeSteps() == 1 && handler.getComments().empty();
}

JobPointer GridManager::findGridJob(const QString& nameOrNumber) const
{
    const Jobs jobs = getGridJobs();
    // Names go before numbers, so a job called "0" is found by its name even if it is not the
    // newest.
    for (const JobPointer& job : jobs)
        if (job->getName() == nameOrNumber)
            return job;
    bool isNumber = false;
    const std::size_t number = nameOrNumber.toUInt(&isNumber);
    // Counts from the newest: with jobs A, B, C, "0" gives C, "2" gives A and "3" gives null.
    return isNumber && number < jobs.size() ? *(jobs.rbegin() + number) : nullptr;
}

std::size_t GridManager::getNumber(const JobPointer& job) const
{
    const Jobs jobs = getGridJobs();
    // The counterpart of the number in findGridJob(): with A, B, C, job B has 1. A job that is not
    // listed gets the size of the list, for which findGridJob() finds nothing. Numbers shift when
    // jobs are added or deleted, so they are good only for the moment.
    return std::find(jobs.rbegin(), jobs.rend(), job) - jobs.rbegin();
}

bool GridManager::hasGridJob(const JobPointer& job) const
{
    return m_GridJobs.with([&job](const Jobs& jobs) { return std::find(jobs.begin(), jobs.end(), job) != jobs.end(); });
}

void GridManager::removeSceneGrids()
{
    for (const JobPointer& job : getGridJobs())
        job->removeSceneGrid();
    // Catches grids in the scene that belong to no listed job.
    for (const ElementHandle& grid : _GlobalScene()->getSceneElementsOfType(SceneGrid::TypeName))
        _GlobalScene()->removeElement(grid.get());
}

bool GridManager::viewJobEntry(const JobPointer& job, const GridJob::Result& result)
{
    if (!zeb::commands::collision::prepareToChangeSteps())
        return false;
    // The check is passed along to tell whether the present poses could be had again from a result
    // or a stored path. It has to look at the poses before the models move.
    lookAtPoses(toPoses(result->elementMatrices), &areAnyResultsShown);
    Handler::getInstance()->deleteAllTimesteps();
    showContacts(result->collisionGroups);
    // Some files have no contacts for it.
    if (Handler::getInstance()->getNumberOfTimeSteps() > 0)
        m_ViewedJob = job;
    const unsigned long step = 0;
    fire(events::COLLISION_TIMET_CHANGED, &step, this);
    // The position is null for a result whose file had a bad index, and is passed on like that.
    fire(events::POSITION_CURRENT, result->position, job->getGrid().get());
    return true;
}

void GridManager::startJob(const JobPointer& job, JobRun& run)
{
    // Checked before the job is listed, so a grid without positions leaves the list and the scene
    // as they were.
    if (job->getGrid()->getPositions().empty())
        return warn("no positions available - return");
    removeSceneGrids();
    // Read before the job is listed, so a deletion right after that already shows as a difference.
    const unsigned deletions = m_Deletions;
    list(job);
    job->showSceneGrid();
    run.lock();

    const GridSearch search(job->getMovingElement(), job->getStaticElement());
    Findings findings(GridJob::getLimit());
    const auto keepFindings = [&] { job->setResults(search.createResults(job->getGrid(), findings)); };
    GridSearch::Hooks hooks = run.createHooks(job->getGrid());
    // The counter is compared first, so the list is locked and searched only once some job has
    // been deleted. A cleared list is noticed through the run, which asks for the generation.
    hooks.isStopped = [&] { return run.isStopped() || (m_Deletions != deletions && !hasGridJob(job)); };
    hooks.paused = [&](double part) {
        // The part is a fraction, and the percentage is cut, not rounded: 0.375 gives 37.
        run.updateProcessed(int(100 * part));
        if (!CalculationBarrier::isAnyStanding())
            return;
        // A project that is saved meanwhile has them.
        keepFindings();
        run.letOthersStore();
    };
    std::exception_ptr failure;
    try {
        tryPlacements(*job, search, findings, hooks);
    } catch (...) {
        // Held back until the findings are stored, so a search that fails halfway still leaves the
        // job with what it had found.
        failure = std::current_exception();
        Handler::getInstance()->deleteAllTimesteps();
    }

    keepFindings();
    job->trimResults();
    // Asked once for both uses below. A job that was deleted during the run neither marks the
    // project as changed nor opens a window.
    const bool isListed = hasGridJob(job);
    if (isListed)
        _GlobalScene()->setChanged(true);
    if (failure)
        std::rethrow_exception(failure);
    if (isListed)
        run.showResults(*job);
}

void GridManager::tryPlacements(const GridJob& job, const GridSearch& search, Findings& findings,
                                const GridSearch::Hooks& hooks)
{
    PositionQueue queue(job.getGrid()->getPositions().size());
    // Gets the same queue and findings as the local search. Being declared after the queue, it is
    // destroyed before it, also when the search throws.
    JobSharing sharing(job, mp_Network->getHosts(), queue, findings);
    search.run(job.getGrid(), queue, findings, hooks);
    // The queue is closed before the sharing ends, and the latter is told whether the run was
    // stopped or came to its natural end.
    queue.finish();
    sharing.end(hooks.isStopped());
}

} // namespace zeb::indentation
