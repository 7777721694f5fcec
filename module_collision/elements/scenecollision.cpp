#include "module_collision/elements/scenecollision.h"

#include "kernel/events/globalevents.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/sharedcontext.h"
#include "module_scene/tree/sceneelementfactory.h"

using namespace zeb::collision;
using namespace zeb::events;
using zeb::gui::SharedContext;
using zeb::log::warn;
using zeb::main::Event;

namespace zeb::scene::collision {

const QString SceneCollision::TypeName = "Collision";

namespace {

const SceneElementFactory::Register m_Registration(SceneCollision::TypeName, &SceneCollision::createElement);

/// Lines get no polygon offset, and half of a wide one would lie under a sloping surface. This much of the depth
/// range is about 0.3 % of a model's size.
constexpr double BorderLift = 1.0 / (1 << 17);

/// By the steps that the model takes itself. Their product is rounded otherwise, and depths that differ in their last
/// digits make the contacts flicker against the surface.
void placeLike(const SceneElement& model)
{
    multiplyModelView(model.getTransformMatrix());
    multiplyModelView(model.getOrigin());
    scaleBy(model.getScalingFactor());
}

void drawContacts(const CollisionGroups& groups, const ContactLook& look)
{
    const AttributeScope state(GL_COLOR_BUFFER_BIT | GL_ENABLE_BIT | GL_DEPTH_BUFFER_BIT | GL_LIGHTING_BIT |
                               GL_CURRENT_BIT | GL_POLYGON_BIT | GL_LINE_BIT | GL_VIEWPORT_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(-1, -1);
    glDisable(GL_LIGHTING);
    glDisable(GL_TEXTURE_2D);
    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    if (look.values.alpha != 1 || look.values.showDistanceField)
        enableBlending();
    drawContactFaces(groups, look);

    glDisable(GL_LIGHTING);
    glDepthRange(0, 1 - BorderLift);
    glColor3f(1, 0, 0);
    drawContactBorders(groups, look.step);
}

} // namespace

SceneCollision::SceneCollision(CollisionGroups* groups, const SceneElement* model, const QString& name)
    : SceneElement(name)
    , m_Model(model ? model->getWeakHandle() : WeakHandle())
    , m_Groups(groups)
    , m_DisplayList(SharedContext::NoLists)
{
    m_Focusable = false;
    m_Transformable = false;
    m_Internal = true;
    if (!model)
        return;
    zeb::main::listen(this, COLLISION_TIMET_CHANGED, &SceneCollision::timeTChanged);
    zeb::main::listen(this, COLLISIONGROUPS_CHANGED, &SceneCollision::collisionGroupsChanged, model);
    for (const unsigned long event : {COLLISION_OVERLAY_CHANGED, COLLISION_APPEARANCE_CHANGED, TIMESTEP_DELETED,
                                      ALLTIMESTEPS_DELETED, SETTINGS_CHANGED})
        zeb::main::listen(this, event, &SceneCollision::appearanceChanged);
}

SceneCollision::~SceneCollision()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
    if (m_DisplayList != SharedContext::NoLists)
        _GlobalContext()->glDeleteLists(m_DisplayList);
}

SceneElement* SceneCollision::createElement()
{
    return new SceneCollision(nullptr, nullptr, QString());
}

QString SceneCollision::getTypeName() const
{
    return TypeName;
}

void SceneCollision::initializeGL()
{
    if (m_DisplayList == SharedContext::NoLists)
        m_DisplayList = _GlobalContext()->glGenLists(1);
    if (m_DisplayList == SharedContext::NoLists)
        warn("Could not use display lists.");
}

void SceneCollision::drawGL()
{
    if (m_HasOtherGroups.exchange(false))
        m_Listed.reset();
    const CollisionGroupsPtr groups = m_Groups.get();
    const auto model = m_Model.lock();
    if (!groups || !model)
        return;

    // A change between this look and the drawing leaves the look behind, so the next frame draws anew.
    const ContactLook look{m_Step, groups->getRevision(), Handler::getInstance()->getDisplayValues(),
                           groups->getSceneElement()->getModelColor()};
    const MatrixScope matrix;
    placeLike(*model);
    // The width of the borders depends on the picture, and so does not belong into the list.
    useLineWidth(3);
    if (m_Listed == look)
        glCallList(m_DisplayList);
    else
        drawAnew(*groups, look);
}

void SceneCollision::drawAnew(const CollisionGroups& groups, const ContactLook& look)
{
    std::shared_lock nothingIsDeleted(Handler::getInstance()->getGuiDeleteLock(), std::try_to_lock);
    if (!nothingIsDeleted)
        return;
    std::shared_lock reading(groups.getLock());
    if (m_DisplayList == SharedContext::NoLists)
        return drawContacts(groups, look);

    glNewList(m_DisplayList, GL_COMPILE);
    drawContacts(groups, look);
    glEndList();
    // A calculation that adds a step need not wait for the drawing itself.
    reading.unlock();
    nothingIsDeleted.unlock();
    glCallList(m_DisplayList);
    m_Listed = look;
}

/// The event may have waited for a window, and the user have chosen another step meanwhile.
void SceneCollision::timeTChanged(const Event*)
{
    m_Step = Handler::getInstance()->getCurrentCollisionTimeT();
    setChanged(CHANGED_PROPERTY);
}

void SceneCollision::collisionGroupsChanged(const Event* event)
{
    m_Step = NoTimeStep;
    m_Groups = static_cast<CollisionGroups*>(event->getData());
    m_HasOtherGroups = true;
    setChanged(CHANGED_PROPERTY);
}

void SceneCollision::appearanceChanged(const Event*)
{
    setChanged(CHANGED_PROPERTY);
}

} // namespace zeb::scene::collision
