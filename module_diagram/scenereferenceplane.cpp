/*
 * Keeps a plane at a fixed place on the surface of another element while that element moves.
 * initFunction() binds the reference and lets chooseCarrier() pick the element to follow;
 * stickToCarrier() then stores the plane's transform relative to that surface, and
 * updatePosition() multiplies it back when the carrier reports a move. A move of the plane itself
 * renews the stored transform instead. m_Carrier guards the element together with the stored
 * transform, as calls may come from several threads.
 */
#include "module_diagram/scenereferenceplane.h"

#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/gui/scenereferenceplanegui.h"
#include "module_diagram/referenceplanedrawing.h"
#include "module_diagram/util/geometry.h"
#include "module_scene/io/xmlvalues.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

using zeb::main::Event;
using zeb::main::EventManager;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::util::diagram::findInverse;
using zeb::util::diagram::getSurfacePlace;

namespace zeb::scene::diagram {

namespace {

Matrix4 turnZOnto(const Vector4& unitNormal)
{
    const Vector4 axis = Vector4(unitNormal[1], -unitNormal[0], 0, 0).normalized();
    // Along z the axis has no length. For +z the angle is 0 too, but -z needs half a turn, made
    // here about x.
    if (axis.length() == 0 && unitNormal[2] < 0)
        return Matrix4::createFromQuaternion(1, 0, 0, 0);
    return Matrix4::createRotation(axis, std::acos(float(unitNormal[2])));
}

/// Moving the pivot leaves the surface where it is, but for rounding.
bool isSamePlace(const Matrix4& a, const Matrix4& b)
{
    constexpr double Rounding = 1e-10;
    return std::equal(a.data(), a.data() + 16, b.data(), [](double x, double y) { return std::abs(x - y) < Rounding; });
}

} // namespace

class SceneReferencePlane::TransformUpdater : public zeb::util::ZObserver
{
public:
    explicit TransformUpdater(SceneReferencePlane& plane)
        : m_Plane(plane)
    {
    }

    void update(void* data, void*) override
    {
        if (reinterpret_cast<std::intptr_t>(data) == CHANGED_TRANSFORM)
            m_Plane.updatePosition();
    }

private:
    SceneReferencePlane& m_Plane;
};

const QString SceneReferencePlane::TypeName = "SceneReferencePlane";
// Stands behind TypeName because statics of one source file are set up in order, and the
// registration reads that string.
const SceneElementFactory::Register SceneReferencePlane::m_Register(TypeName, &createElement);

// The base gets no reference; it is bound in the body, when the updater and m_Carrier that
// chooseCarrier() uses exist.
SceneReferencePlane::SceneReferencePlane(SceneElement* reference, const QString& name)
    : BoundElement(nullptr, name)
    , mp_TransformUpdater(std::make_unique<TransformUpdater>(*this))
{
    m_Serializable = true;
    m_HasScalingFactor = true;
    m_HasCustomGUI = true;
    m_Reparentable = false;
    if (reference)
        initFunction(reference);
}

SceneReferencePlane::~SceneReferencePlane()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    if (const auto carrier = m_Carrier.get().element)
        carrier->detachObserver(mp_TransformUpdater.get());
    announceDeletion();
}

SceneElement* SceneReferencePlane::createElement()
{
    return new SceneReferencePlane(nullptr, QString());
}

zeb::util::ZPointer<SceneReferencePlane> SceneReferencePlane::find()
{
    return static_cast<SceneReferencePlane*>(_GlobalScene()->getFirstSceneElementByType(TypeName).get());
}

QString SceneReferencePlane::getCustomTitle()
{
    return QCoreApplication::translate("SceneReferencePlane", "%1 [Reference Plane]").arg(getName());
}

QWidget* SceneReferencePlane::createCustomGUI()
{
    return (new zeb::gui::diagram::SceneReferencePlaneGUI(this))->getDockWidget();
}

void SceneReferencePlane::initFunction(SceneElement* reference)
{
    // Otherwise the children of a former reference would go on calling chooseCarrier().
    EventManager::unregisterAllEventFunctionsOf(this);
    BoundElement::initFunction(reference);
    if (const auto bound = getReferenceElement()) {
        for (const unsigned long event : {events::SCENE_ELEMENT_CHILD_ADDED, events::SCENE_ELEMENT_CHILD_REMOVED,
                                          events::SCENE_ELEMENT_CHILDS_REORDERED})
            zeb::main::listen(this, event, &SceneReferencePlane::chooseCarrier, bound.get());
        chooseCarrier();
    }
}

void SceneReferencePlane::chooseCarrier(const Event*)
{
    // A model as reference carries the plane itself. For any other element it is the first model
    // found below it, and the element itself where there is none.
    auto carrier = getReferenceElement();
    if (carrier->getTypeName() != SceneVCGModel::TypeName)
        if (const auto model = carrier->findFirstChildOfType(SceneVCGModel::TypeName, false))
            carrier = model;
    const auto former = m_Carrier.get().element;
    // An unchanged carrier keeps its stored place, for example when a second model is added behind
    // the first.
    if (carrier == former)
        return;
    if (former)
        former->detachObserver(mp_TransformUpdater.get());
    m_Carrier = {carrier, std::nullopt};
    stickToCarrier();
    carrier->attachObserver(mp_TransformUpdater.get());
}

void SceneReferencePlane::stickToCarrier()
{
    // With the surface at x = 10 and the plane at x = 12 it stores 2; when the surface goes to 15,
    // updatePosition() puts the plane at 17.
    m_Carrier.with([this](Carrier& carrier) {
        if (const auto toSurface = carrier.element ? findInverse(getSurfacePlace(*carrier.element)) : std::nullopt)
            carrier.planePlace = *toSurface * getTransformMatrix();
    });
}

void SceneReferencePlane::updatePosition()
{
    // In one step, so that of two threads the one with the newer place writes last.
    const bool hasMoved = m_Carrier.with([this](const Carrier& carrier) {
        if (!carrier.planePlace)
            return false;
        Matrix place = getSurfacePlace(*carrier.element) * *carrier.planePlace;
        // A move that is told twice changes nothing the second time, so it is not passed on again.
        if (isSamePlace(place, getTransformMatrix()))
            return false;
        std::transform(place.data(), place.data() + 16, place.data(), Vector::clean);
        // Not through setTransformMatrix(), which would enter m_Carrier again and derive the
        // stored place anew from a rounded result.
        setFutureTransformMatrix(place);
        shiftMatrices();
        return true;
    });
    // Told after m_Carrier is released, so that no observer runs while it is held.
    if (hasMoved)
        setChanged(CHANGED_TRANSFORM);
}

void SceneReferencePlane::operator+=(const Matrix& change)
{
    BoundElement::operator+=(change);
    // Without this, the next move of the carrier would put the plane back to its former place on
    // the surface.
    stickToCarrier();
}

void SceneReferencePlane::setTransformMatrix(const Matrix& transform)
{
    BoundElement::setTransformMatrix(transform);
    stickToCarrier();
}

/// The carrier may take the new scale before the plane or after it.
void SceneReferencePlane::followScale(const Matrix& transform, double factor)
{
    // Only the offset grows, not the rotation: with a factor of 2, (1, 2, 3) becomes (2, 4, 6).
    // The base method is called directly because deriving the place anew here would go wrong while
    // the carrier still has the old scale.
    m_Carrier.with([factor](Carrier& carrier) {
        for (unsigned row = 0; carrier.planePlace && row < 3; ++row)
            (*carrier.planePlace)(row, 3) *= factor;
    });
    BoundElement::setTransformMatrix(transform);
}

void SceneReferencePlane::setChanged(CHANGECAUSE cause)
{
    BoundElement::setChanged(cause);
    if (cause == CHANGED_TRANSFORM)
        zeb::main::fire(events::SCENE_REFERENCEPLANE_TRANSFORMED, nullptr, this);
}

Vector4 SceneReferencePlane::getPlaneNormal() const
{
    return (getTransformMatrix() * Vector(0, 0, 1, 0)).normalized();
}

Vector4 SceneReferencePlane::getDirection() const
{
    return (getTransformMatrix() * Vector(1, 0, 0, 0)).normalized();
}

void SceneReferencePlane::setPlaneBase(const Vector& base)
{
    Matrix transform = getTransformMatrix();
    // Four values in a row from (0, 3) on are the last column, so base needs 1 as its fourth
    // component, as a point has.
    std::copy_n(base.data(), 4, &transform(0, 3));
    setTransformMatrix(transform);
}

void SceneReferencePlane::setPlaneNormal(const Vector& normal)
{
    // Built from nothing, so only the base survives; the direction becomes x turned along with z.
    Matrix transform = turnZOnto(Vector(normal[0], normal[1], normal[2], 0).normalized());
    std::copy_n(getPlaneBase().data(), 4, &transform(0, 3));
    setTransformMatrix(transform);
}

void SceneReferencePlane::setPlaneColor(const QColor& color)
{
    if (!color.isValid())
        return;
    m_PlaneColor = color;
    triggerPropertyChange();
}

void SceneReferencePlane::setSwitch(std::atomic<bool>& stored, bool value)
{
    // The exchange tests and sets in one step, so of two threads setting the same value only one
    // reports the change.
    if (stored.exchange(value) != value)
        triggerPropertyChange();
}

void SceneReferencePlane::drawGL()
{
    if (isVisible() && getReferenceElement())
        drawReferencePlane(*this);
}

// Saving and loading share this table; the names are the attributes in the file, so renaming one
// loses its stored value.
std::array<SceneReferencePlane::StoredSwitch, 7> SceneReferencePlane::getStoredSwitches()
{
    return {{{"grid", &m_ShowGrid},
             {"normalAndDirection", &m_ShowNormalAndDirection},
             {"normals", &m_ShowNormals},
             {"projectedNormals", &m_ShowProjectedNormals},
             {"backProjectedNormals", &m_ShowBackProjectedNormals},
             {"collisionGroups", &m_ShowFromCollisiongroups},
             {"autoGroupCollisionGroupsByColor", &m_AutoGroupCollisiongroupsByColor}}};
}

void SceneReferencePlane::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    BoundElement::saveTo(writer, archive, abort);
    writer->writeEmptyElement("planeColor");
    xml::writeColor(*writer, getPlaneColor());
    saveReference(*writer);
    writer->writeEmptyElement("visibleParts");
    for (const auto& [name, isOn] : getStoredSwitches())
        writer->writeAttribute(name, *isOn ? "1" : "0");
}

void SceneReferencePlane::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                                   std::atomic<bool>& abort)
{
    if (reader->name() == "planeColor") {
        m_PlaneColor = xml::readColor(reader->attributes());
    } else if (reader->name() == "reference") {
        loadReference(*reader, *scene);
    } else if (reader->name() == "visibleParts") {
        // A missing attribute reads as 0 and turns its switch off, even one that is on by default.
        // Without the whole element the defaults stay.
        for (const auto& [name, isOn] : getStoredSwitches())
            *isOn = reader->attributes().value(name).toInt() != 0;
    } else {
        BoundElement::loadFrom(reader, archive, scene, abort);
    }
}

} // namespace zeb::scene::diagram
