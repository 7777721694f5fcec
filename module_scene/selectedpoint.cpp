/*
 * Keeps a picked point in the coordinates of its element and works out its scene position anew
 * whenever the element reports a change. Both constructors lead to bind, the second one possibly
 * much later, when an element of the stored name arrives. From then on an observer follows the
 * element, until elementDeleted detaches it and sets m_ElementDeleted. While that flag is set,
 * mp_Element must not be used. Saving writes the local coordinates and the element's name, so
 * loading does not depend on the element being there first.
 */
#include "module_scene/selectedpoint.h"

#include "kernel/main/eventmanager.h"
#include "kernel/util/zobserver.h"
#include "module_scene/scene.h"
#include "module_scene/sceneevents.h"
#include "module_scene/scenevcgmodel.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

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

    // The name is copied at each change, so that it is still known when the element is gone.
    // Observers get the address of a member, valid only as long as the point lives.
    void update(void*, void*) override
    {
        m_Point.m_ElementName.exchange(m_Point.mp_Element->getName());
        m_Point.updateTransformedPoint();
        m_Point.informObservers(&m_Point.m_TransformedPoint);
    }

private:
    SelectedPoint& m_Point;
};

// The inverse matrix takes the scene point into the element; the 1 lets translations count. On an
// element moved by 10 along x, a pick at x = 12 is kept as 2.
SelectedPoint::SelectedPoint(SceneElement* element, const vcg::Point3<double>& point, unsigned long faceIndex)
    : m_LocalPoint(element->getCompleteTransformMatrix().getInverse() * Vector4(point[0], point[1], point[2], 1))
    , m_FaceIndex(faceIndex)
{
    bind(element);
}

SelectedPoint::SelectedPoint(const QString& referenceName, const vcg::Point3<double>& local, Scene* scene)
    : m_LocalPoint(local[0], local[1], local[2], 1)
    , m_ElementName(referenceName)
    , mp_Alive(std::make_shared<char>())
{
    if (const auto element = scene->getSceneElement(referenceName)) {
        bind(element.get());
        return;
    }
    // The scene may call this after the point has died. Only a weak reference is captured, as a
    // shared one would never expire, and it is tested before the point is touched.
    const auto bindIfAlive = [this, alive = std::weak_ptr<void>(mp_Alive)](SceneElement* element, void*) {
        if (!alive.expired())
            initFunction(element);
    };
    scene->registerInitFunctionForElementName(referenceName, bindIfAlive, nullptr);
}

SelectedPoint::~SelectedPoint()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    // The flag is also set when the element never came, and then there is nothing to detach from.
    if (!m_ElementDeleted)
        mp_Element->detachObserver(mp_ElementObserver.get());
}

void SelectedPoint::initFunction(SceneElement* element)
{
    bind(element);
    // The index could not be checked earlier, as there was no mesh to compare it with.
    checkFaceIndex();
}

void SelectedPoint::bind(SceneElement* element)
{
    mp_Element = element;
    m_ElementDeleted = false;
    m_ElementName.exchange(element->getName());
    updateTransformedPoint();
    mp_ElementObserver = std::make_unique<SceneElementObserver>(*this);
    element->attachObserver(mp_ElementObserver.get());
    // Registered under this point, so that the destructor can remove it; the function holds a bare
    // pointer to the point.
    EventManager::registerEventFunction(
        events::SCENE_ELEMENT_DELETED,
        new EventManager::Function([this](const Event* event) { elementDeleted(event); }), this, element);
}

// The element can still be read here, so its last name is taken. The position is left alone, and
// the flag is set before observers are told, so they already see it.
void SelectedPoint::elementDeleted(const Event*)
{
    m_ElementName.exchange(mp_Element->getName());
    mp_Element->detachObserver(mp_ElementObserver.get());
    mp_ElementObserver.reset();
    m_ElementDeleted = true;
    informObservers(nullptr);
}

void SelectedPoint::updateTransformedPoint()
{
    // The matrix is applied first, then the scaling is divided out: x = 20 at a factor of 2 is
    // kept as 10.
    m_TransformedPoint = mp_Element->getCompleteTransformMatrix() * m_LocalPoint / mp_Element->getScalingFactor();
    m_TransformedPoint[3] = 0;
}

/// A stored index may not fit the mesh that is there.
void SelectedPoint::checkFaceIndex()
{
    const auto* const model = m_ElementDeleted ? nullptr : dynamic_cast<SceneVCGModel*>(mp_Element);
    if (!model)
        return;
    const MeshModel* const mesh = model->getMeshModel();
    // With 100 faces, 99 is the last index that stays. NoFace is the largest value of its type, so
    // it ends here too and remains NoFace.
    if (!mesh || m_FaceIndex >= mesh->m_Mesh.face.size())
        m_FaceIndex = NoFace;
}

zeb::math::Vector3 SelectedPoint::getPoint() const
{
    return {m_TransformedPoint[0], m_TransformedPoint[1], m_TransformedPoint[2]};
}

void SelectedPoint::saveTo(const SelectedPoint* point, QXmlStreamWriter* writer, const bool&)
{
    writer->writeStartElement("point");
    const char* const axes[] = {"x", "y", "z"};
    for (unsigned i = 0; i < 3; ++i)
        writer->writeAttribute(axes[i], QString::number(point->m_LocalPoint[i], 'g', 16));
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
    // One test for three numbers: a NaN or infinity in any of them makes the sum not finite.
    // Missing attributes read as 0 and pass.
    if (!std::isfinite(local[0] + local[1] + local[2]))
        return nullptr;

    auto* const point = new SelectedPoint(attributes.value("referencename").toString(), local, scene);
    point->m_Hidden = attributes.value("hidden").toInt() == 1;
    if (attributes.hasAttribute("faceindex")) {
        bool isNumber = false;
        const unsigned int index = attributes.value("faceindex").toUInt(&isNumber);
        point->m_FaceIndex = isNumber ? index : NoFace;
        // The constructor may have bound the point before the index was read. If the element has
        // not come yet, this does nothing and initFunction checks later.
        point->checkFaceIndex();
    }
    return point;
}

} // namespace zeb::scene
