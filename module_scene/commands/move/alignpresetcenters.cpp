/*
 * Moves the selected models so that their preset centres have the same distances to each other as
 * in their files. execute collects the models, works out a pose for each from its offset to the
 * first one, and passes all poses on together. Fewer than two models are refused.
 */
#include "kernel/main/command/refuse.h"
#include "module_scene/commands/movecommand.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/scenelocker.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::math::Matrix4;
using zeb::math::Vector3;
using zeb::util::ZPointer;

namespace zeb::commands::scene {

namespace {

// Keeps the order of the selection, which decides the reference model. Elements with another type
// name are skipped, and the comparison is what permits the static cast.
std::vector<ZPointer<SceneVCGModel>> getSelectedModels(Scene& scene)
{
    std::vector<ZPointer<SceneVCGModel>> models;
    for (const auto& element : scene.getSelectedElements())
        if (element->getTypeName() == SceneVCGModel::TypeName)
            models.emplace_back(static_cast<SceneVCGModel*>(element.get()));
    return models;
}

} // namespace

/// Puts the selected models to each other as they stood in their files, the first at the origin.
class AlignPreSetCenters : public MoveCommand
{
public:
    AlignPreSetCenters()
        : MoveCommand(new CommandDescriptor(
                          QObject::tr("Aligns all selected elements by their external defined relative positions"),
                          "alignpresetcenters"),
                      75, "Align elements")
    {
    }

    void execute() override
    {
        const auto scene = _GlobalScene();
        // Taken before the selection is read and held until the poses are applied.
        const SceneLocker locker(scene.get(), SceneLocker::LOCK_TRANSFORM);
        const auto models = getSelectedModels(*scene);
        if (models.size() < 2)
            return refuse(QObject::tr("Please select at least two models to align"));
        const SceneVCGModel& reference = *models.front();
        Poses poses;
        for (const auto& model : models) {
            // The scaling of the reference counts for all offsets. With centres at x = 10 and x =
            // 14 and a scaling of 0.5, the second model goes to x = 2.
            const Vector3 position =
                (model->getPreSetCenter() - reference.getPreSetCenter()) * reference.getScalingFactor();
            // A pure translation, so a turn that the model had before is not kept.
            poses[model].transform = Matrix4::createTranslation(position[0], position[1], position[2]);
        }
        moveToPoses(poses, true);
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<AlignPreSetCenters>();

} // namespace

} // namespace zeb::commands::scene
