// The view of two meshes of 500,000 faces, a tenth of them in contact: what contacts add to a frame.

#include "bench/frames.h"
#include "bench/hosting.h"
#include "mesh/tests/shapes.h"
#include "module_collision/elements/scenecollision.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/moduleproject.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/models.h"

using namespace zeb::bench;
using namespace zeb::collision;
using namespace zeb::scene;

namespace {

// A sheet has 500 x 500 cells of two faces. A patch covers 16 x 16 cells, or 512 faces, so a
// hundred patches take 51,200 of the 500,000.
constexpr int Cells = 500;
constexpr int PatchCells = 16;

/// A hundred square patches, which lie elsewhere in each step.
std::vector<Region> createPatches(const CMeshO& mesh, int step)
{
    std::vector<Region> patches(100);
    for (int patch = 0; patch < 100; ++patch)
        for (int row = 0; row < PatchCells; ++row)
            for (int face = 0; face < 2 * PatchCells; ++face) {
                // Patches start every 50 cells in a grid of ten by ten, and the step moves them
                // along the row. Patch 23, row 1, step 1 gives (100 + 1) * 500 + 150 + 1 = 50,651,
                // so its faces start at 101,302. The last patch of a row begins at column 450, so
                // steps up to 34 keep it within the row.
                const int firstCell = (patch / 10 * 50 + row) * Cells + patch % 10 * 50 + step;
                patches[patch].faces.insert(&mesh.face[2 * firstCell + face]);
            }
    return patches;
}

// Gives every model that has groups in the handler a new set of patches, so the models must be in
// the scene before.
void appendStep(int step)
{
    const CollisionGroupsMap all = Handler::getInstance()->getCollisionGroups();
    ModelRegionsMap regions;
    for (const auto& [model, groups] : all)
        regions[model] = createPatches(groups->getSceneElement()->getMeshModel()->m_Mesh, step);
    Handler::getInstance()->appendTimeStep(all, std::move(regions));
    Handler::getInstance()->syncTimeT();
}

void showContacts(bool show)
{
    for (const auto& element : _GlobalScene()->getSceneElementsOfType(collision::SceneCollision::TypeName))
        element->setVisible(show);
}

/// Against the frame with the contacts hidden: 1.5 at most.
void UnchangedFrame(benchmark::State& state)
{
    View view;
    if (!view.isValid())
        return state.SkipWithError("needs a display with OpenGL");
    // The inner function outlives this call, so it must copy the flag, while the view can be
    // captured by reference.
    const auto frame = [&](bool withContacts) {
        return [&view, withContacts] {
            showContacts(withContacts);
            view.drawFrame();
        };
    };
    compare(state, frame(true), frame(false));
    // The last frame timed may have hidden the contacts, and the next benchmark needs them
    // visible.
    showContacts(true);
}

/// The slider's move, the table and the frame, against the unchanged frame: 2 at most.
void NextStep(benchmark::State& state)
{
    View view;
    if (!view.isValid())
        return state.SkipWithError("needs a display with OpenGL");
    zeb::main::Overseer::getMainWindow()->show();
    auto* const window = Handler::getInstance()->getCollisionGui();
    window->show();
    // Handling the events here makes the work that the move leaves in the queue part of the
    // measured time.
    const auto moveSlider = [&] {
        // Switches between steps 0 and 1, so it relies on the two steps that main appends.
        window->showTimestep(1 - Handler::getInstance()->getCurrentCollisionTimeT());
        QCoreApplication::processEvents();
        view.drawFrame();
    };
    // One move ahead of the timing, so what happens only at the first showing isn't counted.
    moveSlider();
    compare(state, moveSlider, [&] { view.drawFrame(); });
}

BENCHMARK(UnchangedFrame)->Iterations(20)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(NextStep)->Iterations(20)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    return runIn<zeb::history::ModuleHistory, ModuleScene, zeb::project::ModuleProject, ModuleCollision>(
        argc, argv, [] {
            Handler::getInstance()->setRealtimeActivation(false);
            fixtures::addModel(zeb::mesh::shapes::sheet(Cells + 1), "A")->translate(-72, -35, 0);
            fixtures::addModel(zeb::mesh::shapes::sheet(Cells + 1), "B")->translate(2, -35, 0);
            // The patches of the second step lie one cell further on, so each move of the slider
            // changes which faces are in contact.
            appendStep(0);
            appendStep(1);
        });
}
