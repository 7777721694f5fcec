// How models are drawn.

#include "module_scene/scenevcgmodel.h"

#include <GL/gl.h>
#include <GL/glext.h>

using vcg::GLW;
using vcg::Point3;

namespace zeb::scene {

namespace {

// The given alpha takes the place of the colour's own, so the model's opacity holds for each
// material colour.
void setMaterial(GLenum property, const QColor& color, double alpha)
{
    const GLfloat values[] = {GLfloat(color.redF()), GLfloat(color.greenF()), GLfloat(color.blueF()), GLfloat(alpha)};
    glMaterialfv(GL_FRONT, property, values);
}

// Gives two vertices only, so it has to be called between glBegin(GL_LINES) and glEnd.
void drawNormal(const Point3<double>& from, const Point3<double>& normal, double length)
{
    glVertex3dv(from.v);
    glVertex3dv((from + normal * length).v);
}

} // namespace

void SceneVCGModel::initializeGL()
{
    if (mp_MeshModel && mp_MeshModel->mp_Renderer->mesh())
        mp_MeshModel->mp_Renderer->update();
}

// The saved attributes cover what applyColors switches, so that one model's colours, blending and
// lighting do not reach the next. A model without a ready mesh is shown as the edges of its box.
void SceneVCGModel::drawGL()
{
    if (!mp_MeshModel || !mp_MeshModel->m_Drawable)
        return;
    glPushAttrib(GL_CURRENT_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT | GL_POLYGON_BIT);
    applyColors();
    if (isMeshReady()) {
        drawMesh();
    } else {
        glDisable(GL_LIGHTING);
        drawBoxEdges(getBoundingBox(true));
    }
    glPopAttrib();
}

void SceneVCGModel::applyColors()
{
    if (getOpacity() != 1)
        glEnable(GL_BLEND);
    // drawMesh scales evenly, which changes the length of normals and with it the brightness. At a
    // factor of 2 a unit normal would arrive with length 0.5, and this brings it back to 1.
    glEnable(GL_RESCALE_NORMAL);
    if (m_Settings.advancedColoring) {
        // While this is on, the current colour overrides material colours, so it has to be off for
        // the ones set here.
        glDisable(GL_COLOR_MATERIAL);
        setMaterial(GL_AMBIENT, m_Settings.ambientColor, getOpacity());
        setMaterial(GL_DIFFUSE, m_Settings.diffuseColor, getOpacity());
        setMaterial(GL_SPECULAR, m_Settings.specularColor, getOpacity());
        glMaterialf(GL_FRONT, GL_SHININESS, m_Settings.shininess);
    } else {
        glEnable(GL_COLOR_MATERIAL);
        const QColor& color = m_Settings.modelColor;
        glColor4f(color.redF(), color.greenF(), color.blueF(), getOpacity());
    }
}

// A mesh that is still loading counts as not ready, even if the renderer already has one.
bool SceneVCGModel::isMeshReady()
{
    const std::lock_guard<std::recursive_mutex> guard(mp_MeshModel->m_MeshMutex);
    return !mp_MeshModel->m_Loading && mp_MeshModel->mp_Renderer->mesh();
}

void SceneVCGModel::drawMesh()
{
    const QMutexLocker guard(&m_RenderLock);
    glPushMatrix();
    glScaled(getScalingFactor(), getScalingFactor(), getScalingFactor());
    if (m_RenderNormals)
        drawNormals();
    // Wireframe must end before the selected faces are drawn: those are filled, and their depth
    // offset works on filled polygons only.
    glPushAttrib(GL_POLYGON_BIT);
    if (m_Settings.wireframe)
        glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    mp_MeshModel->Render(GLW::DrawMode(mp_MeshModel->m_DrawMode),
                         m_RenderPerFace ? GLW::ColorPerFace : GLW::ColorPerVertex, GLW::TextureNone);
    glPopAttrib();
    // Still inside the scaled matrix, because the corners of the faces are in mesh coordinates.
    glDrawSelectedFaces();
    // Its picture stays on the screen, and its memory is needed elsewhere.
    if (mp_MeshModel->isVariableMeshActive())
        mp_MeshModel->deleteVariableRenderedMesh();
    glPopMatrix();
}

void SceneVCGModel::drawNormals()
{
    const CMeshO* const mesh = mp_MeshModel->mp_Renderer->mesh();
    if (!mesh)
        return;
    // One hundredth of the diameter, divided by the factor that drawMesh has put on the matrix. A
    // diameter of 200 and a factor of 2 give 1, which is drawn as 2.
    const float length = float(getBoundingSphereDiameter()) * 0.01 / getScalingFactor();

    glPushAttrib(GL_CURRENT_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT);
    // Without this the blue would have no effect on lit lines after advanced colouring, which
    // turns it off.
    glEnable(GL_COLOR_MATERIAL);
    glColor3f(0, 0, 0.9f);
    glBegin(GL_LINES);
    if (m_RenderPerFace) {
        for (const CFaceO& face : mesh->face)
            if (!face.isDeleted())
                drawNormal((face.V(0)->P() + face.V(1)->P() + face.V(2)->P()) / 3.0, face.N(), length);
    } else {
        for (const CVertexO& vertex : mesh->vert)
            if (!vertex.isDeleted())
                drawNormal(vertex.P(), vertex.N(), length);
    }
    glEnd();
    glPopAttrib();
}

void SceneVCGModel::glDrawSelectedFaces()
{
    // The picture does not wait for a long change of the selection.
    if (!m_SelectionLock.tryLockForRead())
        return;
    if (!m_SelectedFaces.empty()) {
        glPushAttrib(GL_CURRENT_BIT | GL_ENABLE_BIT | GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT | GL_POLYGON_BIT);
        glEnable(GL_POLYGON_OFFSET_FILL);
        // These triangles lie exactly on ones already drawn. The negative offset pulls them
        // towards the eye, so that the red wins the depth test evenly.
        glPolygonOffset(-2, -2);
        glDisable(GL_LIGHTING);
        glDisable(GL_TEXTURE_2D);
        // The marks are tested against the depth buffer but leave it unchanged for what is drawn
        // later.
        glDepthMask(GL_FALSE);
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        glColor4f(1, 0, 0, getOpacity());
        glBegin(GL_TRIANGLES);
        for (const CFaceO* face : m_SelectedFaces)
            for (int corner = 0; corner < 3; ++corner)
                glVertex3dv(face->V(corner)->P().v);
        glEnd();
        glPopAttrib();
    }
    m_SelectionLock.unlock();
}

} // namespace zeb::scene
