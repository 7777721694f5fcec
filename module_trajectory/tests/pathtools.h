#pragma once

#include "module_scene/tree/userlengths.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/tests/panelfixture.h"

/// For the tests of paths that are laid out in the scene.
namespace zeb::trajectory::fixtures {

using zeb::project::fixtures::fire;
using zeb::project::fixtures::setProjectSetting;
using zeb::scene::trajectory::SceneTriangle;
using zeb::scene::trajectory::SceneTrianglePath;

class PathToolsTest : public panelfixture::PanelTest
{
protected:
    zeb::util::ZPointer<SceneTrianglePath> trianglePath() const { return SceneTrianglePath::find(*m_Scene); }
    SceneTriangle& triangle(std::size_t n) const { return *trianglePath()->getTriangles().at(n); }
    /// In the user's lengths.
    double heightOf(const QString& name) const
    {
        return find(name)->getCenter()[2] / zeb::scene::toSceneLength(*m_Scene, 1);
    }

    /// Two triangles of the cube, at its height of 5 and at 9, where it then stands.
    void layOutTriangles()
    {
        const QString add = "addscenetriangle(0,0,5,3,0,5,0,3,5,cube)";
        runAll({"translate(cube,0,0,5,1)", add, add, "translate(SceneTriangle_1,0,0,4,0)"});
    }
};

} // namespace zeb::trajectory::fixtures
