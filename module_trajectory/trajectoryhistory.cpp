/*
 * Puts the results and the laid-out paths into savepoints, brings them back, and says beforehand
 * what would be lost. Collecting runs through the functions registered in the constructor, which
 * add a block if there is something to keep. A restore comes in two events: nameLosses answers the
 * question without changing anything, then restore brings back the results first and the paths
 * second. Both get their data from getBlock, for which an empty block means that this part stays
 * as it is.
 */
#include "module_trajectory/trajectoryhistory.h"

#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionhistory.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/gui/steploss.h"
#include "module_collision/handler.h"
#include "module_history/historyevents.h"
#include "module_history/historyhandler.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/scenehistory.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/io/pathblock.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QBuffer>
#include <QSet>

using zeb::history::HistoryHandler;
using zeb::history::NewNames;
using zeb::history::Savepoint;
using zeb::io::ZTarFile;
using zeb::log::warn;
using zeb::main::Event;
using zeb::scene::_GlobalScene;
using zeb::scene::SceneChange;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

namespace {

// A block is found under the name with which it was stored, so collecting, restoring and
// registering must use the same constants.
constexpr char ResultsType[] = "trajectory";
constexpr char PathsType[] = "trajectorypath";

void collectResults(Savepoint* savepoint)
{
    TrajectoryHandler* const handler = TrajectoryHandler::getInstance();
    // Without a result the savepoint gets no block, and restoring it later leaves this part out.
    if (!handler->hasResult())
        return;
    QBuffer buffer;
    ZTarFile archive(&buffer);
    // Closing belongs to the condition: the buffer is read after the archive was completed, and a
    // save that failed in part stores nothing.
    if (!archive.open(QIODevice::ReadWrite) || !handler->save(&archive) || !archive.close())
        return warn(QObject::tr("The trajectory results could not be stored in the savepoint"));
    savepoint->addData(ResultsType, buffer.data());
}

/// Empty when the event leaves what the module keeps as it is.
QByteArray getBlock(const Event* event, const char* type)
{
    const auto* const types = static_cast<const QSet<QString>*>(event->getData());
    const auto* const savepoint = static_cast<const Savepoint*>(event->getSender());
    // A null set stands for a restore of everything. If the set holds just "trajectorypath",
    // asking for "trajectory" gives an empty block even though the savepoint has one.
    return !types || types->contains(type) ? savepoint->getData(type) : QByteArray();
}

// The block is taken by value because the buffer works directly on a changeable array, which has
// to outlive the archive.
void restoreResults(QByteArray block, const NewNames& names)
{
    // When the steps may not be changed, the present results stay untouched.
    if (!commands::collision::prepareToChangeSteps())
        return;
    QBuffer buffer(&block);
    ZTarFile archive(&buffer);
    if (!archive.open(QIODevice::ReadOnly))
        return warn(QObject::tr("The trajectory results of the savepoint are damaged"));
    TrajectoryHandler::getInstance()->load(&archive, names);
    _GlobalScene()->setChanged(true);
    _GlobalScene()->triggerUpdate();
}

void collectPaths(Savepoint* savepoint)
{
    if (const QByteArray block = writePathBlock(*_GlobalScene()); !block.isEmpty())
        savepoint->addData(PathsType, block);
}

void restorePaths(const QByteArray& block, const NewNames& names)
{
    // A savepoint without paths does not remove those in the scene.
    if (block.isEmpty())
        return;
    restorePathBlock(block, *_GlobalScene(), names);
    _GlobalScene()->triggerUpdate();
}

QString describeLostResults(const SceneChange& change)
{
    // This matches what resets the results in TrajectoryHandler: a model that comes or goes, but a
    // group just when it is removed. An empty text means that nothing is lost.
    const bool losesContacts = change.concerns(zeb::scene::SceneVCGModel::TypeName) ||
                               (change.kind == SceneChange::Removed && change.concerns(SceneTrajectoryGroup::TypeName));
    return losesContacts && TrajectoryHandler::getInstance()->hasResult() ? QObject::tr("the path") : QString();
}

QString describeLostSavepoints(const SceneChange& change)
{
    // Tells the user in advance what elementRemoved does to the savepoints when a group goes.
    return change.concerns(SceneTrajectoryGroup::TypeName) ? zeb::scene::SceneHistory::describeSavepoints() : QString();
}

} // namespace

TrajectoryHistory::TrajectoryHistory()
    : m_LostResults(20, &describeLostResults)
    , m_LostSavepoints(40, &describeLostSavepoints)
{
    HistoryHandler* const history = HistoryHandler::getInstance();
    history->registerType(ResultsType, new HistoryHandler::CollectFunction(&collectResults),
                          QObject::tr("Trajectory Results"), QIcon(":/module_trajectory/image/hidetrianglepath.png"));
    history->registerType(PathsType, new HistoryHandler::CollectFunction(&collectPaths), QObject::tr("Trajectory Path"),
                          QIcon(":/module_trajectory/image/trajectoryicon.png"));
    // Step i of a path is time step i.
    history->joinTypes(ResultsType, zeb::collision::CollisionHistory::Type);
    zeb::main::listen(this, events::SAVEPOINT_RESTORING, &TrajectoryHistory::nameLosses);
    zeb::main::listen(this, events::SAVEPOINT_RESTORE, &TrajectoryHistory::restore);
    zeb::main::listen(this, events::SCENE_ELEMENT_REMOVED, &TrajectoryHistory::elementRemoved);
}

TrajectoryHistory::~TrajectoryHistory()
{
    // Events end before the types do, so that no restore arrives for a type that is no longer
    // registered.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
    for (const char* type : {ResultsType, PathsType})
        HistoryHandler::getInstance()->unregisterType(type);
}

void TrajectoryHistory::nameLosses(const Event* event)
{
    const auto* const question = static_cast<const events::SavepointQuestion*>(event);
    const bool restoresContacts = zeb::collision::CollisionHistory::isRestoredBy(event);
    const bool restoresResults = !getBlock(event, ResultsType).isEmpty();
    // In this case restore deletes the present time steps, since they don't belong to the path
    // that returns.
    if (restoresResults && !restoresContacts)
        question->addLoss(zeb::gui::collision::describeSteps());
    // It goes with its contacts, also when the savepoint is older than any path.
    if ((restoresResults || restoresContacts) && TrajectoryHandler::getInstance()->hasResult())
        question->addLoss(QObject::tr("the path"));
    if (const QByteArray paths = getBlock(event, PathsType); !paths.isEmpty())
        for (const QString& stations : describeStationsBeside(paths, *_GlobalScene()))
            question->addLoss(stations);
}

void TrajectoryHistory::restore(const Event* event)
{
    const auto* const savepoint = static_cast<const Savepoint*>(event->getSender());
    if (const QByteArray results = getBlock(event, ResultsType); !results.isEmpty()) {
        // An older savepoint may hold a path without its contacts, and those of another run are not its own.
        if (!zeb::collision::CollisionHistory::isRestoredBy(event) && commands::collision::prepareToChangeSteps())
            zeb::collision::Handler::getInstance()->deleteAllTimesteps();
        // Has to come after the deletion, because a path goes with its contacts and would be lost
        // again.
        restoreResults(results, savepoint->getNewNames());
    }
    // Independent of the results: a savepoint may hold paths alone, and an empty block is ignored.
    restorePaths(getBlock(event, PathsType), savepoint->getNewNames());
}

/// What savepoints hold was made for other units.
void TrajectoryHistory::elementRemoved(const Event* event)
{
    const auto* const element = static_cast<const zeb::scene::SceneElement*>(event->getData());
    // The test leaves savepoints alone when other elements go, such as a single model.
    if (element->getTypeName() == SceneTrajectoryGroup::TypeName)
        HistoryHandler::getInstance()->clearSavepoints();
}

} // namespace zeb::trajectory
