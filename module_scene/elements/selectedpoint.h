#pragma once

#include "kernel/main/event/event.h"
#include "kernel/main/event/zobservedclass.h"
#include "kernel/math/vector4.h"
#include "kernel/util/guarded.h"
#include "mesh/types.h"

#include <QString>

#include <atomic>
#include <memory>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::scene {

class Scene;
class SceneElement;

/// A point that was picked on an element and moves with it.
///
/// Observers get the new position (a Vector4) as data when the element has moved, and null when it
/// is gone; the point then stays where it was. Any thread may call it.
class SelectedPoint : public zeb::util::ZObservedClass
{
public:
    static constexpr unsigned long NoFace = -1ul;

    /// The point is given in scene coordinates. Throws when the element's transform is singular.
    SelectedPoint(SceneElement* element, const vcg::Point3<double>& point, unsigned long faceIndex);
    /// The point is given in the coordinates of an element that may come later.
    SelectedPoint(const QString& referenceName, const vcg::Point3<double>& local, Scene* scene,
                  unsigned long faceIndex = NoFace);
    ~SelectedPoint() override;

    /// Binds the point to its element.
    void initFunction(SceneElement* element);

    /// In scene coordinates without the scene's scaling; the last component is 0.
    zeb::math::Vector4 getTransformedPoint() const { return m_TransformedPoint.get(); }
    zeb::math::Vector3 getPoint() const;
    /// In the element's coordinates.
    const zeb::math::Vector4& getOriginalPoint() const { return m_LocalPoint; }

    /// Only for comparing: the point does not keep its element alive. The scene has a handle by name.
    SceneElement* getElement() const { return mp_Element; }
    bool isElementDeleted() const { return m_ElementDeleted; }
    /// Also known when the element is gone or has not come yet.
    QString getElementName() const { return m_ElementName.get(); }
    unsigned long getAssociatedFaceIndex() const { return m_FaceIndex; }

    bool isSelected() const { return m_Selected; }
    void setSelected(bool selected) { m_Selected = selected; }
    bool isHidden() const { return m_Hidden; }
    void setHidden(bool hidden) { m_Hidden = hidden; }

    static void saveTo(const SelectedPoint* point, QXmlStreamWriter* writer, const std::atomic<bool>& abort);
    /// Null when the reader does not stand on a point.
    static SelectedPoint* loadFrom(QXmlStreamReader* reader, Scene* scene);

private:
    class SceneElementObserver;

    void bind(SceneElement* element);
    void elementDeleted(const zeb::main::Event* event);
    zeb::math::Vector4 updateTransformedPoint();
    void checkFaceIndex(const SceneElement* element);

    std::atomic<SceneElement*> mp_Element{nullptr};
    std::atomic<bool> m_ElementDeleted{true};
    zeb::util::Guarded<zeb::math::Vector4> m_TransformedPoint;
    const zeb::math::Vector4 m_LocalPoint;
    const std::unique_ptr<SceneElementObserver> mp_ElementObserver;
    zeb::util::Guarded<QString> m_ElementName;
    std::atomic<bool> m_Selected{false};
    std::atomic<bool> m_Hidden{false};
    std::atomic<unsigned long> m_FaceIndex{NoFace};
    /// The point while it lives. It is bound and unbound through this, so that neither the
    /// point nor its element can end meanwhile.
    const std::shared_ptr<zeb::util::Guarded<SelectedPoint*>> mp_Self =
        std::make_shared<zeb::util::Guarded<SelectedPoint*>>(this);
};

} // namespace zeb::scene
