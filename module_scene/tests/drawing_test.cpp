/*
 * Renders a model with fixed-function OpenGL into an offscreen framebuffer and judges the result
 * by the colours of single pixels. The projection maps scene units to pixels one to one, so
 * expected places follow from the size of the triangle. Colour checks clear, draw and read back
 * anew, so a changed setting shows in the next check.
 */
#include "module_scene/tests/fixtures.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>

#include <GL/gl.h>

namespace zeb::scene {
namespace {

using namespace fixtures;

/// A triangle that fills the lower left half of a small picture.
struct DrawingTest : testing::Test
{
    QOpenGLContext context;
    QOffscreenSurface surface;
    std::unique_ptr<QOpenGLFramebufferObject> buffer;
    zeb::util::ZPointer<SceneVCGModel> model = new SceneVCGModel(makeTriangle(60, 60), "model");

    void SetUp() override
    {
        surface.create();
        ASSERT_TRUE(context.create() && context.makeCurrent(&surface));
        buffer = std::make_unique<QOpenGLFramebufferObject>(60, 60, QOpenGLFramebufferObject::Depth);
        buffer->bind();
        glViewport(0, 0, 60, 60);
        glMatrixMode(GL_PROJECTION);
        glOrtho(-0.5, 59.5, -0.5, 59.5, -1, 1); // whole numbers are centres of pixels
        glMatrixMode(GL_MODELVIEW);
        glEnable(GL_DEPTH_TEST);
        glClearColor(0, 0, 0, 1);
        model->setModelColor(Qt::green);
    }

    void TearDown() override
    {
        // The model is a member and outlives this method, so its OpenGL objects, like the buffer,
        // have to go while the context is still current.
        model->getMeshModel()->mp_Renderer->releaseGL();
        buffer.reset();
        context.doneCurrent();
    }

    /// At a place counted from the lower left.
    QColor colorAt(int x, int y)
    {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        model->draw();
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
        // Rows of a QImage count from the top, so y = 0 is read from row 59.
        return buffer->toImage().pixelColor(x, 59 - y);
    }
};

TEST_F(DrawingTest, ShowsAModelAsItIsSet)
{
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::green));
    EXPECT_EQ(colorAt(45, 45), QColor(Qt::black));

    model->addFaceSelection(std::vector<unsigned>{0});
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::red));
    model->clearFaceSelection();
    model->setWireframeEnabled(true);
    // A wireframe leaves the inside empty, while (15, 0) lies on the lower edge.
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::black));
    EXPECT_EQ(colorAt(15, 0), QColor(Qt::green));
    model->setWireframeEnabled(false);

    // Half as large, and moved by 30.
    model->setScalingFactor(0.5);
    model->translate(30, 30, 0);
    // The legs now run from 30 to 60. At (40, 40) the distances from the corner add up to 10 + 10
    // < 30, which is inside.
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::black));
    EXPECT_EQ(colorAt(40, 40), QColor(Qt::green));
    model->setVisible(false);
    EXPECT_EQ(colorAt(40, 40), QColor(Qt::black));
}

TEST_F(DrawingTest, ShowsTheBoxOfAMeshThatIsStillRead)
{
    model->getMeshModel()->m_Loading = true;
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::black));
    EXPECT_EQ(colorAt(0, 15), QColor(Qt::green));
    model->getMeshModel()->m_Drawable = false;
    EXPECT_EQ(colorAt(0, 15), QColor(Qt::black));
}

TEST_F(DrawingTest, ASimplifiedMeshStaysInThePictureWhenItIsGone)
{
    MeshModel& holder = *model->getMeshModel();
    const std::unique_ptr<MeshModel> small(makeTriangle(20, 20));
    holder.replaceVariableMesh(new CMeshO(std::move(small->m_Mesh)), true);
    holder.toggleMesh(MeshModel::VARIABLE_MESH);
    // In the small triangle 5 + 5 < 20 is inside and 15 + 15 > 20 outside. After this draw the
    // original mesh counts as active again, yet the small one must stay in the picture until the
    // loaded mesh is asked for.
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::black));
    EXPECT_TRUE(holder.isOriginalMeshActive());
    EXPECT_EQ(colorAt(5, 5), QColor(Qt::green));
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::black));

    holder.toggleMesh(MeshModel::LOADED_MESH);
    EXPECT_EQ(colorAt(15, 15), QColor(Qt::green));
}

} // namespace
} // namespace zeb::scene
