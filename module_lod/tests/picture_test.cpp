// What a view shows of a simplified model.

#include "kernel/main/overseer.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "mesh/tests/shapes.h"
#include "module_scene/tests/models.h"
#include "module_scene/view/scenepanel.h"

#include <gtest/gtest.h>

using namespace zeb::main;
using namespace zeb::scene;
using fixtures::addModel;
namespace shapes = zeb::mesh::shapes;

// Compares pictures taken before, during and after a simplified level. A change of the look must
// not bring the full mesh back, and undoing it must give exactly the earlier picture.
TEST(LodPicture, StaysThroughChangesOfTheLookAndInASecondView)
{
    Overseer::setBatchMode();
    const Program program(QCoreApplication::applicationDirPath() + "/../bin/modules");
    SceneVCGModel* const sphere = addModel(shapes::sphere(40), "S");
    // Flat shading gives each face a single tone, so a coarser mesh is plain to see.
    sphere->getMeshModel()->m_DrawMode = vcg::GLW::DrawFlat;
    zeb::gui::ScenePanel view(_GlobalScene(), nullptr), second(_GlobalScene(), nullptr);
    view.resize(200, 200);
    second.resize(200, 200);
    const QImage full = view.grabFramebuffer();
    // Of 1280 faces 26 are kept, as 25.6 is rounded up.
    ASSERT_TRUE(CommandStep().run("setlod(S,0.02)"));
    const QImage coarse = view.grabFramebuffer();
    EXPECT_TRUE(coarse != full);

    const SceneVCGModel::Settings settings = sphere->getSettings();
    sphere->setWireframeEnabled(true);
    sphere->setModelColor(Qt::red);
    EXPECT_TRUE(view.grabFramebuffer() != coarse);
    sphere->setSettings(settings);
    // The second view is grabbed here for the first time, when the model is already simplified,
    // and must match the first view.
    EXPECT_TRUE(second.grabFramebuffer() == coarse);
    EXPECT_TRUE(view.grabFramebuffer() == coarse);

    ASSERT_TRUE(CommandStep().run("setlod(S,1)"));
    EXPECT_TRUE(view.grabFramebuffer() == full);
}
