/*
 * Builds a sphere octree over the mesh of each selected model that has one, and hands the tree
 * over to a drawing that becomes the model's child.
 */
#include "module_collision/octrees/showoctree.h"

#include "module_collision/detection/placing.h"
#include "module_collision/octrees/sceneoctree.h"
#include "module_scene/tree/scene.h"

using namespace zeb::collision;
using namespace zeb::main;
using namespace zeb::scene;

namespace zeb::commands::collision {

const QString ShowOctree::CommandName = "showoctree";

ShowOctree::ShowOctree()
    : Command(new CommandDescriptor(QObject::tr("Shows the sphere octree of the selected models"), CommandName),
              new CommandGUIDescriptor(CommandGUIDescriptor::CONTEXTMENU, "scenetree", 350, CommandName,
                                       QObject::tr("Show Octree"), nullptr))
{
}

void ShowOctree::execute()
{
    const auto scene = _GlobalScene();
    for (const auto& model : scene->getSelectedElements()) {
        const MeshModel* const holder = findMeshModel(model.get());
        // Selected elements without a mesh are passed over, so a mixed selection works.
        if (!holder)
            continue;
        const vcg::Box3<double>& box = holder->m_Mesh.bbox;
        // The root sphere goes round the whole bounding box: a box of 2 by 2 by 1 has a diagonal
        // of 3 and so a radius of 1.5.
        auto octree = std::make_unique<OctreeSphere>(20, toPoint(box.center()), length(box.max - box.min) / 2, true);
        octree->fillUpOptimizedOctreeLeafs(&holder->m_Mesh, 100);
        const zeb::util::ZPointer<SceneElement> drawing = new zeb::scene::collision::SceneOctreeSphere(
            std::move(octree), model.get(), "Octree for " + model->getName());
        scene->addElement(drawing.get());
        model->addChild(drawing, true);
    }
}

} // namespace zeb::commands::collision
