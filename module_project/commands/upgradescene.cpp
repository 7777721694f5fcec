#include "kernel/log/logger.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/startbyhand.h"
#include "module_history/historyhandler.h"
#include "module_project/moduleproject.h"
#include "module_scene/gui/lossquestion.h"
#include "module_scene/scenehistory.h"
#include "module_scene/tree/modelplacement.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"

using namespace zeb::main;
using namespace zeb::scene;

namespace zeb::commands::project {

namespace {

void inform(const char* message)
{
    zeb::log::Logger::log(4000, "%s", message);
}

/// Takes a scene of the first file version, in which the smallest model had the size 100, to the present
/// one, in which the largest has it.
class UpgradeScene : public Command, public StartQuestion
{
public:
    UpgradeScene()
        : Command(new CommandDescriptor("Upgrades the scene to the newsest format", "upgradescene"))
    {
        m_ExecutionMode = Ordered;
    }

    bool mayStart(const QString&) override
    {
        return isUpToDate() || zeb::gui::confirmLosses(QObject::tr("Upgrade scene"), findLosses());
    }

    void execute() override
    {
        const auto scene = _GlobalScene();
        if (isUpToDate())
            return inform("Scene is up to date");
        inform("Scene version 1 found -> upgrading to version 2");
        const CalculationBarrier barrier(CalculationBarrier::Stop);
        zeb::gui::announceLosses(findLosses());
        zeb::history::HistoryHandler::getInstance()->clearSavepoints();
        const double factor = rescale(*scene);
        fire(zeb::events::RESCALE_DATA, &factor, scene.get());
        scene->setChanged(true);
        scene->informObservers(nullptr);
    }

private:
    static bool isUpToDate() { return _GlobalScene()->getScaleMode() == Scene::SCALE_LARGEST; }

    /// Savepoints would put the models to where they were in the old scale.
    static QStringList findLosses()
    {
        const QString savepoints = SceneHistory::describeSavepoints();
        return savepoints.isEmpty() ? QStringList() : QStringList(savepoints);
    }

    /// Keeps the places of the elements to each other. Returns the factor between the two scales.
    static double rescale(Scene& scene)
    {
        const SceneLocker lock(&scene, SceneLocker::LOCK_ALL);
        const double oldFactor = scene.getGlobalScalingFactor();
        scene.setScaleMode(Scene::SCALE_LARGEST);
        const double factor = scene.getGlobalScalingFactor() / oldFactor;
        rescalePositions(scene.getElementList(), factor);
        return factor;
    }
};

const bool isRegistered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<UpgradeScene>();

} // namespace

} // namespace zeb::commands::project
