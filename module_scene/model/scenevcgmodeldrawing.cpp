// How models are drawn.

#include "module_scene/gl/glscopes.h"
#include "module_scene/model/scenevcgmodel.h"

#include <GL/gl.h>
#include <GL/glext.h>

using vcg::GLW;
using vcg::Point3;

namespace zeb::scene {

namespace {

// The colour's own alpha is ignored; the caller's value takes its place, here the opacity of the
// element.
void setMaterial(GLenum property, const QColor& color, double alpha)
{
    const GLfloat values[] = {GLfloat(color.redF()), GLfloat(color.greenF()), GLfloat(color.blueF()), GLfloat(alpha)};
    glMaterialfv(GL_FRONT_AND_BACK, property, values);
}

void drawNormal(const Point3<double>& from, const Point3<double>& normal, double length)
{
    glVertex3dv(from.v);
    glVertex3dv((from + normal * length).v);
}

} // namespace

void SceneVCGModel::initializeGL()
{
    if (!mp_MeshModel)
        return;
    const std::lock_guard guard(mp_MeshModel->m_MeshMutex);
    if (mp_MeshModel->mp_Renderer->mesh())
        mp_MeshModel->mp_Renderer->update();
}

void SceneVCGModel::drawGL()
{
    if (!mp_MeshModel || !mp_MeshModel->m_Drawable)
        return;
    // One copy serves the whole picture, so a change from another thread cannot mix old and new
    // settings in it.
    const Settings settings = getSettings();
    const AttributeScope state(GL_CURRENT_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT);
    applyColors(settings);
    const std::lock_guard guard(mp_MeshModel->m_MeshMutex);
    if (!mp_MeshModel->m_Loading && mp_MeshModel->mp_Renderer->mesh()) {
        drawMesh(settings.wireframe);
    } else {
        glDisable(GL_LIGHTING);
        drawBoxEdges(getBoundingBox(true));
    }
}

void SceneVCGModel::applyColors(const Settings& settings)
{
    if (getOpacity() != 1)
        glEnable(GL_BLEND);
    // drawMesh() scales the model, which would change the length of its normals and with it the
    // brightness; this makes up for an even scale.
    glEnable(GL_RESCALE_NORMAL);
    if (settings.advancedColoring) {
        // Otherwise the glColor4f() below, which runs in both cases, would overwrite the ambient
        // and diffuse material set here.
        glDisable(GL_COLOR_MATERIAL);
        setMaterial(GL_AMBIENT, settings.ambientColor, getOpacity());
        setMaterial(GL_DIFFUSE, settings.diffuseColor, getOpacity());
        setMaterial(GL_SPECULAR, settings.specularColor, getOpacity());
        glMaterialf(GL_FRONT_AND_BACK, GL_SHININESS, settings.shininess);
    } else {
        glEnable(GL_COLOR_MATERIAL);
    }
    // Also beside a material: the renderer takes the opacity from it.
    const QColor& color = settings.modelColor;
    glColor4f(color.redF(), color.greenF(), color.blueF(), getOpacity());
}

void SceneVCGModel::drawMesh(bool asWireframe)
{
    const MatrixScope matrix;
    scaleBy(getScalingFactor());
    if (m_RenderNormals)
        drawNormals();
    glPushAttrib(GL_POLYGON_BIT);
    if (asWireframe)
        glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    mp_MeshModel->Render(GLW::DrawMode(mp_MeshModel->m_DrawMode.load()),
                         m_RenderPerFace ? GLW::ColorPerFace : GLW::ColorPerVertex, GLW::TextureNone);
    // Comes before the selected faces, so that the line mode of a wireframe does not reach them.
    glPopAttrib();
    glDrawSelectedFaces();
    // Its picture stays on the screen, and its memory is needed elsewhere.
    if (mp_MeshModel->isVariableMeshActive())
        mp_MeshModel->deleteVariableRenderedMesh();
}

void SceneVCGModel::drawNormals()
{
    const CMeshO* const mesh = mp_MeshModel->mp_Renderer->mesh();
    // Divided by the scaling factor because the matrix multiplies by it again: a diameter of 200
    // and a factor of 2 give 1, which appears as 2, a hundredth of the diameter.
    const float length = float(getBoundingSphereDiameter()) * 0.01 / getScalingFactor();

    glPushAttrib(GL_CURRENT_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT);
    // Advanced colouring has switched this off, and under lighting the colour of the lines would
    // then have no effect. The attributes are restored afterwards, so the mesh still gets what
    // applyColors() has set.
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

void SceneVCGModel::collectSelectedCorners()
{
    // Filled aside and moved in at the end: if memory runs out, the former corners and the cleared
    // flag remain, and a later drawing collects again.
    std::vector<Point3<float>> corners;
    corners.reserve(3 * m_SelectedFaces.size());
    for (const CFaceO* face : m_SelectedFaces)
        for (int corner = 0; corner < 3; ++corner)
            corners.emplace_back(face->V(corner)->P());
    m_SelectedCorners = std::move(corners);
    m_AreCornersCurrent = true;
}

void SceneVCGModel::glDrawSelectedFaces()
{
    // The picture does not wait for a long change of the selection; it shows the former one.
    if (const std::shared_lock guard(m_SelectionLock, std::try_to_lock); guard && !m_AreCornersCurrent)
        collectSelectedCorners();
    // The lock ended with the condition above. From here on only the copied corners are used, so
    // the selection may change while they are drawn.
    if (m_SelectedCorners.empty())
        return;

    const AttributeScope state(GL_CURRENT_BIT | GL_ENABLE_BIT | GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT |
                               GL_POLYGON_BIT | GL_STENCIL_BUFFER_BIT);
    glStencilMask(0); // a clipping plane that counts faces has these already
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pulls the faces towards the viewer; at the same depth as the mesh beneath them they would
    // flicker or vanish.
    glPolygonOffset(-2, -2);
    glDisable(GL_LIGHTING);
    glDisable(GL_TEXTURE_2D);
    glDepthMask(GL_FALSE);
    enableBlending();
    glColor4f(1, 0, 0, getOpacity());
    glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
    glEnableClientState(GL_VERTEX_ARRAY);
    // OpenGL keeps only the pointer, so the vector must not change before glDrawArrays() has read
    // it. The count there is in corners: two faces make 6.
    glVertexPointer(3, GL_FLOAT, 0, m_SelectedCorners.data());
    glDrawArrays(GL_TRIANGLES, 0, GLsizei(m_SelectedCorners.size()));
    glPopClientAttrib();
}

} // namespace zeb::scene
