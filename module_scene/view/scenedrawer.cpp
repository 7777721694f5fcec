#include "module_scene/view/scenedrawer.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/listen.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/shapes.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/scenesettings.h"
#include "module_scene/tree/pose.h"

#include <QScopeGuard>

#include <GL/gl.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace zeb::scene {

namespace {

using Matrix = SceneDrawer::Matrix;
using Vector = SceneElement::Vector;

thread_local const Matrix* currentTransform = nullptr;

/// The switches that modifiers set for what is drawn below them. They are kept here because trees
/// may be deeper than the attribute stack.
class ModifierScope
{
public:
    ModifierScope() { std::transform(Switches.begin(), Switches.end(), m_WereOn.begin(), glIsEnabled); }
    ~ModifierScope()
    {
        for (std::size_t i = 0; i < Switches.size(); ++i)
            m_WereOn[i] ? glEnable(Switches[i]) : glDisable(Switches[i]);
    }
    ModifierScope(const ModifierScope&) = delete;
    ModifierScope& operator=(const ModifierScope&) = delete;

    /// All attributes but those to which the switches and their values belong.
    static constexpr GLbitfield OtherAttributes =
        GL_ALL_ATTRIB_BITS & ~(GL_ENABLE_BIT | GL_LIGHTING_BIT | GL_TRANSFORM_BIT);

private:
    static constexpr std::array<GLenum, 16> Switches = {
        GL_LIGHTING,    GL_COLOR_MATERIAL, GL_LIGHT0,      GL_LIGHT1,     GL_LIGHT2,      GL_LIGHT3,
        GL_LIGHT4,      GL_LIGHT5,         GL_LIGHT6,      GL_LIGHT7,     GL_CLIP_PLANE0, GL_CLIP_PLANE1,
        GL_CLIP_PLANE2, GL_CLIP_PLANE3,    GL_CLIP_PLANE4, GL_CLIP_PLANE5};

    std::array<GLboolean, Switches.size()> m_WereOn;
};

/// The light that shines over the viewer's left shoulder as long as no other one is set.
void setUpLight()
{
    const GLfloat position[] = {-0.35f, 0.5f, 1, 0};
    // Together 1, so that no part of a bright model is washed out.
    const GLfloat diffuse[] = {0.78f, 0.78f, 0.78f, 1};
    const GLfloat ambient[] = {0.22f, 0.22f, 0.22f, 1};
    glLightfv(GL_LIGHT0, GL_POSITION, position);
    glLightfv(GL_LIGHT0, GL_DIFFUSE, diffuse);
    glLightModelfv(GL_LIGHT_MODEL_AMBIENT, ambient);
    // Scans are open surfaces: their inner sides are looked at too.
    glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
    glEnable(GL_NORMALIZE);
}

/// Fills the depth buffer with the faces that model.draw() fills, and nothing else. Each is a touch behind its place,
/// so that draw() then shows the nearest one at every pixel, and only once. Where lines or points are drawn, all show.
void drawDepth(SceneVCGModel& model, const Pose& pose)
{
    using vcg::GLW;
    MeshModel* const mesh = model.getMeshModel();
    const int mode = mesh && mesh->m_Drawable && !mesh->m_Loading ? mesh->m_DrawMode.load() : GLW::DrawNone;
    const bool hasFaces = mode == GLW::DrawFlat || mode == GLW::DrawSmooth || mode == GLW::DrawFlatWire;
    if (!hasFaces || !model.isVisible() || model.isBoundingBoxVisible() || model.isWireframeEnabled())
        return;
    const AttributeScope state(GL_COLOR_BUFFER_BIT | GL_ENABLE_BIT | GL_POLYGON_BIT);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glDisable(GL_LIGHTING);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // With outlines, draw() puts the faces behind their place too.
    glPolygonOffset(mode == GLW::DrawFlatWire, 4);
    // By the steps that draw() takes, whose product would be rounded otherwise.
    const MatrixScope matrix;
    multiplyModelView(pose.transform);
    multiplyModelView(pose.origin);
    scaleBy(model.getScalingFactor());
    mesh->Render(GLW::DrawSmooth, GLW::ColorNone, GLW::TextureNone);
}

struct AxisLook
{
    int bit;
    GLbyte color[3];
    GLfloat direction[3];
    /// Pairs of points that draw the axis' letter.
    std::vector<std::array<GLfloat, 2>> letter;
};

const AxisLook Axes[] = {
    {SceneDrawer::AXIS_X, {64, 16, 16}, {1, 0, 0}, {{-0.1f, 0.2f}, {0.1f, -0.2f}, {-0.1f, -0.2f}, {0.1f, 0.2f}}},
    {SceneDrawer::AXIS_Y, {16, 64, 16}, {0, 1, 0}, {{-0.1f, -0.2f}, {0.1f, 0.2f}, {-0.1f, 0.2f}, {0, 0}}},
    {SceneDrawer::AXIS_Z,
     {16, 16, 64},
     {0, 0, 1},
     {{-0.1f, 0.2f}, {0.1f, 0.2f}, {0.1f, 0.2f}, {-0.1f, -0.2f}, {-0.1f, -0.2f}, {0.1f, -0.2f}}},
};

void setAxisColor(const AxisLook& axis, int axes)
{
    if (axes & axis.bit)
        glColor3bv(axis.color);
    else
        glColor3b(64, 64, 64);
}

} // namespace

SceneDrawer::SceneDrawer(const zeb::util::ZPointer<Scene>& scene)
    : m_Scene(scene)
{
    zeb::main::listen(this, events::SETTINGS_CHANGED, &SceneDrawer::settingsUpdate);
    settingsUpdate();
}

SceneDrawer::~SceneDrawer()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void SceneDrawer::settingsUpdate(const zeb::main::Event*)
{
    // A mode alone, without a disparity that the user has chosen, makes no stereo image.
    const double disparity = settings::StereoDisparity.readOr(0);
    const int stereoMode = settings::StereoMode.read();
    const QColor background = settings::BackgroundColor.read();

    const std::lock_guard<std::mutex> guard(m_SettingsMutex);
    m_Settings.pointRadius = settings::PointRadius.read();
    if (background.isValid())
        m_Settings.backgroundColor = background;
    const bool isStereo = disparity != 0 && (stereoMode == STEREO_RED_CYAN || stereoMode == STEREO_RED_BLUE);
    m_Settings.stereoMode = isStereo ? stereoMode : STEREO_NONE;
    m_Settings.stereoDisparity = 0.5 * std::max(0.0, disparity);
}

SceneDrawer::Settings SceneDrawer::getSettings() const
{
    const std::lock_guard<std::mutex> guard(m_SettingsMutex);
    return m_Settings;
}

void SceneDrawer::resize(int width, int height)
{
    m_Size = {width, height};
    glViewport(0, 0, width, height);
}

void SceneDrawer::initialize()
{
    const QColor background = getBackgroundColor();
    glClearColor(background.redF(), background.greenF(), background.blueF(), 0);
    glShadeModel(GL_SMOOTH);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_LIGHTING);
    glEnable(GL_COLOR_MATERIAL);
}

const Matrix* SceneDrawer::getCurrentTransform()
{
    return currentTransform;
}

void SceneDrawer::glDraw(SceneElement* root, SceneElement* focused, const Matrix& camera, double scale, int passes,
                         int axes)
{
    currentTransform = &camera;
    const auto forget = qScopeGuard([] { currentTransform = nullptr; });
    const Settings settings = getSettings();
    const MatrixScope matrix;
    setUpLight();
    useLineWidth(1);
    usePointSize(1);

    if (settings.stereoMode == STEREO_NONE) {
        drawScene(root, camera, scale, 0, passes);
    } else {
        glColorMask(GL_FALSE, settings.stereoMode == STEREO_RED_CYAN, GL_TRUE, GL_TRUE);
        drawScene(root, camera, scale, -settings.stereoDisparity, passes);

        glClear(GL_DEPTH_BUFFER_BIT);
        glColorMask(GL_TRUE, GL_FALSE, GL_FALSE, GL_TRUE);
        const AttributeScope blending(GL_COLOR_BUFFER_BIT);
        enableBlending();
        drawScene(root, camera, scale, settings.stereoDisparity, passes);
    }

    glEnable(GL_DEPTH_TEST);
    glDisableClippingPlanes();
    if (passes & PASS_ORIENTATION && focused && focused->isViewOrientationEnabled()) {
        const MatrixScope pivot;
        multiplyModelView(focused->getTransformMatrix());
        glDrawOrientation(focused->getBoundingSphereDiameter() / 2, axes);
    }
    if (passes & PASS_POINTS)
        glDrawSelectedPoints();
    if (passes & PASS_INFOLAYER)
        glDrawInfoLayer(camera, scale, focused, axes);
}

void SceneDrawer::drawScene(SceneElement* root, const Matrix& camera, double scale, double shift, int passes)
{
    setModelView(Matrix::createTranslation(shift, 0, ZOBJECTCENTER) * camera);
    if (scale != 0)
        scaleBy(scale);

    if (passes & PASS_SOLID)
        glDrawScene(root);
    if (passes & PASS_TRANSPARENT) {
        const AttributeScope state(GL_POLYGON_BIT | GL_COLOR_BUFFER_BIT);
        glEnable(GL_CULL_FACE);
        enableBlending();
        glDrawBlendedScene(root, camera);
    }
}

void SceneDrawer::glDrawScene(SceneElement* element)
{
    const auto drawWithin = [element](GLbitfield attributes) {
        const AttributeScope state(attributes);
        if (element->getOpacity() == 1)
            element->draw();
    };
    const auto drawChilds = [this, element] {
        if (!element->shouldDrawChilds())
            return;
        // Marks on a hidden or transparent model have no surface that would keep a later one from covering them.
        SceneElement::List childs = element->getChilds();
        std::stable_partition(childs.begin(), childs.end(),
                              [](const auto& child) { return child->isVisible() && child->getOpacity() == 1; });
        for (const auto& child : childs)
            glDrawScene(child.get());
    };

    if (element->isModifier()) {
        const ModifierScope state;
        drawWithin(ModifierScope::OtherAttributes);
        drawChilds();
    } else {
        drawWithin(GL_ALL_ATTRIB_BITS);
        drawChilds();
    }
}

void SceneDrawer::glDrawBlendedScene(SceneElement* root, const Matrix& camera)
{
    DepthOrder elements;
    glDrawBlendedSceneInternal(root, camera, elements);
    for (const auto& [depth, element] : elements) {
        const AttributeScope state;
        glDrawParentModifiers(element);
        auto* const model = dynamic_cast<SceneVCGModel*>(element);
        if (!model) {
            element->draw();
            continue;
        }
        // A calculation moves it meanwhile.
        const Pose pose = getPose(*model);
        // Its faces come in the order of the file. Where one outer side lies behind another, only the nearer one shows.
        drawDepth(*model, pose);
        model->drawAt(pose);
        // The inner sides that no outer one covers: an open scan would be gone when it is looked at from behind. They
        // hide nothing that is drawn later, such as a model that lies in the scan.
        glCullFace(GL_FRONT);
        glDepthMask(GL_FALSE);
        model->drawAt(pose);
    }
}

void SceneDrawer::glDrawBlendedSceneInternal(SceneElement* element, const Matrix& camera, DepthOrder& found)
{
    if (element->getOpacity() < 1) {
        const double depth = (camera * element->getTransformMatrix())(2, 3);
        found.emplace(std::isnan(depth) ? 0 : depth, element);
    }
    if (element->shouldDrawChilds())
        for (const auto& child : element->getChilds())
            glDrawBlendedSceneInternal(child.get(), camera, found);
}

void SceneDrawer::glDrawParentModifiers(SceneElement* element)
{
    const auto parent = element->getParentSceneElement();
    if (!parent)
        return;
    glDrawParentModifiers(parent.get());
    if (element->isModifier())
        element->draw();
}

void SceneDrawer::glDisableClippingPlanes()
{
    const auto isFree = m_Scene->getAvailableClippingPlanes();
    for (int i = 0; i < 6; ++i)
        if (!isFree[i])
            glDisable(GL_CLIP_PLANE0 + i);
}

void SceneDrawer::glDrawSelectedPoints()
{
    const auto& points = m_Scene->getSelectedPoints();
    if (points.empty())
        return;
    const double scaling = m_Scene->getGlobalScalingFactor();
    const double radius = getSettings().pointRadius / scaling;

    const AttributeScope state;
    glEnable(GL_COLOR_MATERIAL);
    for (const auto& point : points) {
        if (point->isHidden())
            continue;
        const MatrixScope matrix;
        scaleBy(scaling);
        moveTo(point->getTransformedPoint());
        scaleBy(radius);
        if (point->isSelected())
            glColor3d(0.9, 0, 0);
        else
            glColor3d(0, 0.9, 0);
        drawUnitSphere();
    }
}

void SceneDrawer::glDrawOrientation(double length, int axes)
{
    const AttributeScope state;
    const MatrixScope matrix;
    usePlainColors();
    useLineWidth(2);
    if (length > 0)
        scaleBy(length);
    glBegin(GL_LINES);
    for (const AxisLook& axis : Axes) {
        setAxisColor(axis, axes);
        glVertex3f(0, 0, 0);
        glVertex3fv(axis.direction);
    }
    glEnd();
}

void SceneDrawer::glDrawInfoLayer(const Matrix& camera, double, SceneElement*, int axes)
{
    // The camera of an off-screen picture contains its zoom, which these axes do not follow.
    const double zoom = std::hypot(camera(0, 0), camera(1, 0), camera(2, 0));
    Matrix rotation = camera * Matrix::createScaling(1 / zoom);
    for (int row = 0; row < 3; ++row)
        rotation(row, 3) = 0;
    const Matrix towardsViewer = rotation.getInverse();

    const OverlayScope overlay;
    {
        constexpr double Length = 30;
        const MatrixScope matrix;
        moveTo({45, 45, -50, 1});
        multiplyModelView(rotation);
        glDrawOrientation(Length, axes);

        scaleBy(Length);
        useLineWidth(2);
        for (const AxisLook& axis : Axes) {
            const MatrixScope letterMatrix;
            moveTo(Vector(axis.direction[0], axis.direction[1], axis.direction[2], 1) * 1.3);
            multiplyModelView(towardsViewer);
            setAxisColor(axis, axes);
            glBegin(GL_LINES);
            for (const auto& point : axis.letter)
                glVertex2fv(point.data());
            glEnd();
        }
    }

    if (m_Scene->isTransformLocked())
        glColor3b(64, 16, 16);
    else
        glColor3b(16, 64, 16);
    OverlayScope::drawSquare(0, 0);
}

} // namespace zeb::scene
