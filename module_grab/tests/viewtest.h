#pragma once

#include "mesh/tests/shapes.h"
#include "module_grab/tests/grabtest.h"
#include "module_scene/tests/models.h"
#include "module_scene/view/viewer.h"

namespace zeb::grab::fixtures {

/// Begins with one view of an empty scene.
struct ViewTest : GrabTest
{
    ViewTest()
    {
        zeb::main::Overseer::getMainWindow()->show();
        panel = openView();
    }
    ~ViewTest() override { closeViews(); }

    static zeb::gui::ScenePanel* openView()
    {
        viewer().createSceneWindow();
        EXPECT_SOON(viewer().getActivePanel()->isValid(), true);
        return viewer().getActivePanel();
    }

    static void closeViews()
    {
        viewer().cleanUpWindows();
        EXPECT_SOON(viewer().getActivePanel().isNull(), true);
    }

    static zeb::gui::Viewer& viewer() { return *zeb::gui::Viewer::getInstance(); }

    /// In the middle of the view, which is about 166 high, and not scaled to fit it.
    zeb::scene::SceneVCGModel* addBall(const QString& name, double radius, const QColor& color)
    {
        zeb::scene::SceneVCGModel* const ball = zeb::scene::fixtures::addModel(zeb::mesh::shapes::sphere(radius), name);
        ball->setModelColor(color);
        for (const auto& element : scene->getElementList())
            element->setScalingFactor(1);
        return ball;
    }

    QPointer<zeb::gui::ScenePanel> panel;
};

} // namespace zeb::grab::fixtures
