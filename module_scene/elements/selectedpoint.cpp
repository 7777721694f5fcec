/*
 * Keeps a picked point in place on a scene element while that element moves. The point is stored
 * in the element's own coordinates; when the element reports a change, its current matrix gives
 * the new position, which goes on to the point's observers. A point is bound at once or, when
 * known by name alone, as soon as its element arrives. The late binding, the element's end and the
 * destructor take turns through the guard in mp_Self.
 */
#include "module_scene/elements/selectedpoint.h"

#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "module_scene/io/xmlvalues.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <cmath>

using zeb::main::Event;
using zeb::main::EventManager;
using zeb::math::Vector4;

namespace zeb::scene {

/// Keeps the point on its element.
class SelectedPoint::SceneElementObserver : public zeb::util::ZObserver
{
public:
    explicit SceneElementObserver(SelectedPoint& point)
        : m_Point(point)
    {
    }

    void update(void*, void*) override
    {
        Vector4 position = m_Point.updateTransformedPoint();
        m_Point.informObservers(&position);
    }

private:
    SelectedPoint& m_Point;
};

// The inverse takes the point into the element's coordinates: on an element moved by (10, 0, 0),
// the point (12, 0, 0) is kept as (2, 0, 0). The face index is taken as given, without
// checkFaceIndex().
SelectedPoint::SelectedPoint(SceneElement* element, const vcg::Point3<double>& point, unsigned long faceIndex)
    : m_LocalPoint(element->getCompleteTransformMatrix().getInverse() * Vector4(point[0], point[1], point[2], 1))
    , mp_ElementObserver(new SceneElementObserver(*this))
    , m_FaceIndex(faceIndex)
{
    bind(element);
}

SelectedPoint::SelectedPoint(const QString& referenceName, const vcg::Point3<double>& local, Scene* scene,
                             unsigned long faceIndex)
    : m_LocalPoint(local[0], local[1], local[2], 1)
    , mp_ElementObserver(new SceneElementObserver(*this))
    , m_ElementName(referenceName)
    , m_FaceIndex(faceIndex)
{
    // The element must not come between looking for it and asking to be told of it.
    const std::lock_guard guard(*scene);
    if (const auto element = scene->getSceneElement(referenceName)) {
        initFunction(element.get());
        return;
    }
    // The callback holds the shared guard instead of the point, because the point may end before
    // the element comes. It then finds null and does nothing.
    const auto bindIfAlive = [self = mp_Self](SceneElement* element, void*) {
        self->with([element](SelectedPoint* point) {
            if (point)
                point->initFunction(element);
        });
    };
    scene->registerInitFunctionForElementName(referenceName, bindIfAlive, nullptr);
}

SelectedPoint::~SelectedPoint()
{
    // Detaching from a living element may have to wait, so it is not done under the guard.
    zeb::util::ZPointer<SceneElement> living;
    mp_Self->with([&](SelectedPoint*& self) {
        self = nullptr;
        // Also true for a point that was never bound and so has nothing to detach from.
        if (m_ElementDeleted)
            return;
        living = getElement()->getWeakHandle().lock();
        // No virtual call: the element may be in its destructor, on its way to elementDeleted().
        if (!living)
            getElement()->ZObservedClass::detachObserver(mp_ElementObserver.get());
    });
    EventManager::unregisterAllEventFunctionsOf(this);
    if (living)
        living->detachObserver(mp_ElementObserver.get());
}

void SelectedPoint::initFunction(SceneElement* element)
{
    checkFaceIndex(element);
    bind(element);
}

// The pointer is set first because updateTransformedPoint() reads it. The observer is attached
// before the position is computed, or a movement in between would be missed. The flag comes last,
// so a point that counts as bound has its position and name.
void SelectedPoint::bind(SceneElement* element)
{
    mp_Element = element;
    element->attachObserver(mp_ElementObserver.get());
    zeb::main::listen(this, events::SCENE_ELEMENT_DELETED, &SelectedPoint::elementDeleted, element);
    updateTransformedPoint();
    m_ElementDeleted = false;
}

void SelectedPoint::elementDeleted(const Event*)
{
    mp_Self->with([this](SelectedPoint*) {
        // Once the flag below is set, the destructor leaves the element alone, so the name is read
        // and the observer detached before that.
        m_ElementName = getElement()->getName();
        getElement()->detachObserver(mp_ElementObserver.get());
        m_ElementDeleted = true;
    });
    informObservers(nullptr);
}

/// Asks the element under the lock, so that of two threads the one with the newer place writes last.
Vector4 SelectedPoint::updateTransformedPoint()
{
    return m_TransformedPoint.with([this](Vector4& position) {
        const SceneElement& element = *getElement();
        m_ElementName = element.getName();
        // If the complete matrix doubles and the scaling factor is 2, local (3, 0, 0, 1) becomes
        // (6, 0, 0, 1) and then (3, 0, 0, 0.5), whose last component is overwritten.
        position = element.getCompleteTransformMatrix() * m_LocalPoint / element.getScalingFactor();
        position[3] = 0;
        return position;
    });
}

/// A stored index may not fit the mesh that is there.
void SelectedPoint::checkFaceIndex(const SceneElement* element)
{
    const auto* const model = dynamic_cast<const SceneVCGModel*>(element);
    if (!model)
        return;
    const MeshModel* const mesh = model->getMeshModel();
    // With 100 faces, index 99 stays and 100 becomes NoFace. NoFace itself is the largest value of
    // its type, so it stays NoFace.
    if (!mesh || m_FaceIndex >= mesh->m_Mesh.face.size())
        m_FaceIndex = NoFace;
}

zeb::math::Vector3 SelectedPoint::getPoint() const
{
    // One copy serves all three components, so they belong to the same moment even if the element
    // moves meanwhile.
    const Vector4 position = getTransformedPoint();
    return {position[0], position[1], position[2]};
}

void SelectedPoint::saveTo(const SelectedPoint* point, QXmlStreamWriter* writer, const std::atomic<bool>&)
{
    writer->writeStartElement("point");
    const Vector4& local = point->m_LocalPoint;
    xml::writePoint(*writer, {local[0], local[1], local[2]}, 16);
    writer->writeAttribute("referencename", point->getElementName());
    writer->writeAttribute("hidden", point->m_Hidden ? "1" : "0");
    if (point->m_FaceIndex != NoFace)
        writer->writeAttribute("faceindex", QString::number(point->m_FaceIndex));
    writer->writeEndElement();
}

SelectedPoint* SelectedPoint::loadFrom(QXmlStreamReader* reader, Scene* scene)
{
    if (!reader->isStartElement() || reader->name() != "point")
        return nullptr;
    const QXmlStreamAttributes attributes = reader->attributes();
    const vcg::Point3<double> local(attributes.value("x").toDouble(), attributes.value("y").toDouble(),
                                    attributes.value("z").toDouble());
    // A NaN or an infinity in one coordinate survives the sum, so one test covers all three. A
    // missing coordinate reads as 0 and passes.
    if (!std::isfinite(local[0] + local[1] + local[2]))
        return nullptr;

    bool hasFace = false;
    const unsigned int face = attributes.value("faceindex").toUInt(&hasFace);
    auto* const point =
        new SelectedPoint(attributes.value("referencename").toString(), local, scene, hasFace ? face : NoFace);
    point->m_Hidden = attributes.value("hidden").toInt() == 1;
    return point;
}

} // namespace zeb::scene
