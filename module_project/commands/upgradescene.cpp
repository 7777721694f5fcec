#include "kernel/log/logger.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/math/numerictraits.h"
#include "module_project/moduleproject.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::math::Matrix4;

namespace zeb::commands::project {

namespace {

void inform(const char* message)
{
    zeb::log::Logger::log(4000, "upgradescene", __LINE__, "execute", nullptr, "%s", message);
}

Matrix4 withScaledTranslation(Matrix4 matrix, double factor)
{
    for (unsigned i = 12; i < 15; ++i) {
        matrix[i] *= factor;
        if (std::abs(matrix[i]) < zeb::math::NumericTraits<double>::Epsilon)
            matrix[i] = 0;
    }
    matrix[15] = 1;
    return matrix;
}

/// Takes a scene of the first file version, in which the smallest model had the size 100, to the present
/// one, in which the largest has it.
class UpgradeScene : public Command
{
public:
    UpgradeScene()
        : Command(new CommandDescriptor("Upgrades the scene to the newsest format", "upgradescene"))
    {
        m_ExecutionMode = Ordered;
    }

    void execute() override
    {
        const auto scene = _GlobalScene();
        if (scene->getScaleMode() == Scene::SCALE_LARGEST)
            return inform("Scene is up to date");
        inform("Scene version 1 found -> upgrading to version 2");
        const double factor = rescale(*scene);
        EventManager::fireEvent(Event(zeb::events::RESCALE_DATA, &factor, scene.get()));
        scene->setChanged(true);
        scene->informObservers(nullptr);
    }

private:
    struct Place
    {
        zeb::util::ZPointer<SceneElement> element;
        Matrix4 transform;
        Matrix4 origin;
    };

    /// Keeps the places of the elements to each other. Returns the factor between the two scales.
    static double rescale(Scene& scene)
    {
        const SceneLocker lock(&scene, SceneLocker::LOCK_ALL);
        // Moving an element may move others, so all places are taken before.
        std::vector<Place> places;
        for (const auto& element : scene.getElementList())
            places.push_back({element, element->getTransformMatrix(), element->getOrigin()});

        const double oldFactor = scene.getGlobalScalingFactor();
        scene.setScaleMode(Scene::SCALE_LARGEST);
        const double factor = scene.getGlobalScalingFactor() / oldFactor;
        for (const auto& [element, transform, origin] : places) {
            if (element->isTransformable())
                element->setTransformMatrix(withScaledTranslation(transform, factor));
            if (element->isOriginChangeable())
                element->setOrigin(withScaledTranslation(origin, factor));
        }
        return factor;
    }
};

const bool m_Registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<UpgradeScene>();

} // namespace

} // namespace zeb::commands::project
