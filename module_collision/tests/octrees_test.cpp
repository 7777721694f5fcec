/*
 * Checks the trees that narrow down the search for contacts, and their display in the scene. Box
 * trees and sphere trees sort vertices or faces into nodes; they are filled, cut down by prune or
 * shrink, placed with a matrix and then compared by getCollisions. The comparison marks nodes with
 * flags, which stay until they are reset. The plate of 10 by 10 with 121 vertices and 200 faces
 * makes the expected counts easy to work out. The last test paints tree elements into an offscreen
 * image and compares the pictures.
 */
#include "module_collision/octrees/octreespheretriangle.h"
#include "module_collision/octrees/sceneoctree.h"
#include "module_collision/octrees/showoctree.h"
#include "module_collision/tests/fixtures.h"
#include "module_scene/gl/modelview.h"
#include "module_scene/tree/sceneevents.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>
#include <QSpinBox>
#include <gmock/gmock.h>

namespace zeb::collision::fixtures {
namespace {

using namespace zeb::scene::collision;
using zeb::math::Matrix4;
using Octrees = ContactTest;

QImage paint(zeb::scene::SceneElement& element)
{
    // The order of these locals matters: the framebuffer goes first, while its context is still
    // current, and the surface goes last.
    QOffscreenSurface surface;
    surface.create();
    QOpenGLContext context;
    EXPECT_TRUE(context.create() && context.makeCurrent(&surface));
    QOpenGLFramebufferObject target(400, 400);
    target.bind();
    glViewport(0, 0, 400, 400);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glMatrixMode(GL_PROJECTION);
    glOrtho(-11, 11, -11, 11, -50, 50);
    glMatrixMode(GL_MODELVIEW);
    const zeb::scene::MatrixScope matrix;
    zeb::scene::turnAbout({1, 1, 0, 0}, 30);
    // The plate spans 0 to 10, so this brings its middle to the centre of the view.
    zeb::scene::moveTo({-5, -5, 0, 1});
    element.draw();
    return target.toImage();
}

TEST_F(Octrees, BoxesHoldBorderVerticesTwiceAndMeetWhenTheyTouch)
{
    const ModelHandle plate = makePlate("A");
    const zeb::math::Box4 box({5, 5, 4, 1}, {10, 10, 10, 0});
    Octree a(1, box), b(2, box);
    for (Octree* tree : {&a, &b}) {
        tree->insertVertices(meshOf(*plate).vert);
        tree->prune();
    }
    EXPECT_EQ(a.getRootNode()->getNumberOfLeafNodes(), 4u);
    // Four quarters of 6 by 6 vertices make 144, not 121, because those on the inner borders are
    // put into each leaf they touch.
    EXPECT_EQ(a.size(), 4u * 36);
    // The distance 10 comes twice on purpose: a new placement replaces the old one. If they added
    // up, the second round would find the boxes 20 apart.
    for (const double x : {10.0, 10.0, 10.001}) {
        b *= Matrix4::createTranslation(x, 0, 0);
        // Without this, marks from the previous round would still be on the nodes.
        a.resetAllFlags();
        EXPECT_EQ(a.getCollisions(&b).empty(), x > 10);
        EXPECT_EQ(a.getRootNode()->isCollision(), x == 10);
        EXPECT_EQ(a.hasCollisionNodes(b), x == 10);
        EXPECT_EQ(a.overlaps(b.getBox()), x == 10);
        // At exactly 10 the boxes share a side, and two of the four leaves lie on it.
        EXPECT_EQ(a.getElementsIn(b.getBox()).size(), x == 10 ? 2u : 0u);
    }
    EXPECT_TRUE(b.getRootNode()->getTransformedBox(Matrix4::createIdentity()).getCenter() == box.getCenter());

    // The plate lies in the lower half of its box.
    b *= Matrix4::createTranslation(0, 0, 6);
    // The boxes reach from -1 to 9 and from 5 to 15 and overlap. The filled leaves reach only up
    // to 4 and start at 5, so no pair of them meets.
    EXPECT_TRUE(a.overlaps(b.getBox()));
    EXPECT_FALSE(a.hasCollisionNodes(b));

    a.getRootNode()->setFlags(OctreeNode::Touched, false);
    EXPECT_TRUE(a.getRootNode()->isCollision());
    a.clearElements();
    a.prune();
    // Empty nodes are removed, but the root remains.
    EXPECT_EQ(a.getRootNode()->getNumberOfNodes(), 1u);

    zeb::scene::CMeshO mesh;
    // Depth 2 starts at 1920 vertices and depth 7 at 1920 * 8^5 = 62914560, as each level has
    // eight times the nodes. Both sides of each limit are tested.
    for (const auto& [vertices, depth] : {std::pair(1919, 1u), {1920, 2u}, {62914559, 6u}, {62914560, 7u}}) {
        // Only the count is set; the depth is derived without looking at vertices.
        mesh.vn = vertices;
        EXPECT_EQ(octreeDepthFor(mesh), depth);
    }
}

TEST_F(Octrees, SpheresHoldASampleAndKeepItWhenTheyShrink)
{
    const ModelHandle plate = makePlate("A");
    // Half the diagonal of the plate is 7.07, so a radius of 7.1 just holds all of it.
    OctreeSphere a(7, {5, 5, 0, 1}, 7.1, true), b(7, {5, 5, 0, 1}, 7.1, true);
    a.fillUpOptimizedOctreeLeafs(&meshOf(*plate), 100);
    b.fillUpOptimizedOctreeLeafs(&meshOf(*plate), 10);
    EXPECT_EQ(a.size(), 121u);
    EXPECT_EQ(b.size(), 10u);

    b *= Matrix4::createTranslation(0, 0, 20);
    EXPECT_TRUE(a.getCollisions(&b).empty());
    a.setDistance(25);
    // The plates are 20 apart, less than the distance of 25, so each leaf of the first tree finds
    // a partner.
    EXPECT_EQ(a.getCollisions(&b).size(), a.getRootNode()->getNumberOfLeafNodes());

    a.shrink(8);
    EXPECT_THAT(takeConsole(), testing::HasSubstr("shrink not possible"));
    a.shrink(2);
    EXPECT_EQ(a.getRootNode()->getHeight(), 2u);
    // Cutting levels off must hand the vertices up to the new leaves, none may get lost.
    EXPECT_EQ(a.size(), 121u);
    EXPECT_NEAR((Sphere{{0, 0, 0, 1}, 1}.getOctant(0).radius), 0.8201522607, 1e-9);
    EXPECT_EQ(OctreeSphere::calculateMemory(2), 8176);
}

TEST_F(Octrees, FaceSpheresArePlacedBeforeTheyAreCompared)
{
    const ModelHandle plateA = makePlate("A"), plateB = makePlate("B", {100, 0, 0});
    OctreeSphereTriangle a(2, {5, 5, 0, 1}, 7.1, true), b(1, {105, 5, 0, 1}, 7.1, false);
    a.fillUpOptimizedOctreeLeafs(&meshOf(*plateA));
    b.fillUpOctreeLeafs(&meshOf(*plateB));
    for (const double z : {0.0, 0.001}) {
        // Plate B is built at x = 100, and the matrix brings it to 5, where it overlaps A. At
        // height 0 the faces lie in one plane and meet; 0.001 is enough to part them.
        const ElementMatrixMap matrices{{plateA, Matrix4::createIdentity()},
                                        {plateB, Matrix4::createTranslation(-95, 0, z)}};
        b *= matrices.at(plateB);
        // The tree gives candidate pairs, and the faces are then tested with the matrices from the
        // map. Both must describe the same place, hence the line above.
        EXPECT_EQ(OctreeSphereTriangle::hasCollision(a.getCollisions(&b), matrices), z == 0);
    }

    const std::unique_ptr<zeb::scene::MeshModel> shapes(
        zeb::scene::fixtures::makeMesh({{0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {4, 0, 0}}, {{0, 1, 2}, {0, 1, 3}}));
    const TriangleSphere right = TriangleSphere::createInfo(&shapes->m_Mesh.face[0]);
    // In a right-angled triangle the centre is the middle of the longest side, here (1, 1), with a
    // radius of sqrt(2).
    EXPECT_TRUE(right.sphere.center == zeb::math::Vector4(1, 1, 0, 1));
    EXPECT_NEAR(right.placed(Matrix4::createScaling(3)).sphere.radius, 3 * std::sqrt(2), 1e-6);
    // The second face has its corners on one line and no circle through them. Its sphere must meet
    // even one 99 away, so that such a face is not ruled out early.
    EXPECT_TRUE(TriangleSphere::spheresInterlap(right.placed(Matrix4::createTranslation(99, 0, 0)),
                                                TriangleSphere::createInfo(&shapes->m_Mesh.face[1])));
}

TEST_F(Octrees, ElementsDrawTheLevelThatTheirPanelChooses)
{
    m_A = addPlate("A");
    const zeb::scene::SceneElement::List selected{m_A};
    fire(zeb::events::SCENE_ELEMENTS_SELECTION, &selected);
    zeb::commands::collision::ShowOctree().execute();
    const ElementHandle spheres = m_A->findFirstChildOfType(SceneOctreeSphere::TypeName, false);
    ASSERT_TRUE(spheres);
    EXPECT_EQ(spheres->getName(), "Octree for A");
    m_A->setScalingFactor(1);
    auto tree = std::make_unique<Octree>(2, zeb::math::Box4({5, 5, 4, 1}, {10, 10, 10, 0}));
    tree->insertVertices(meshOf(*m_A).vert);
    tree->prune();
    const ElementHandle boxes = new SceneOctree(std::move(tree), m_A.get(), "boxes");

    for (const ElementHandle& handle : {spheres, boxes}) {
        auto& element = static_cast<SceneOctreeBase&>(*handle);
        const QImage first = paint(element);
        auto* const depth = element.getCustomGUI()->findChild<QSpinBox*>();
        // The panel allows no more levels than the element accepts: the box tree was built with
        // depth 2.
        EXPECT_EQ(depth->maximum(), handle == spheres ? 20 : 2);
        depth->setValue(2);
        EXPECT_NE(paint(element), first);

        element.setShowUntilDepth(21);
        EXPECT_THAT(takeConsole(), testing::HasSubstr("Octree depth is"));
        QImage black = first;
        black.fill(Qt::black);
        // A depth beyond the limit is reported and nothing is drawn, so only the background colour
        // remains.
        EXPECT_EQ(paint(element), black);
    }
}

} // namespace
} // namespace zeb::collision::fixtures
