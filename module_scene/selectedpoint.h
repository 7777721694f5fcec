#pragma once

#include "kernel/main/event.h"
#include "kernel/math/vector4.h"
#include "kernel/util/zobservedclass.h"
#include "mesh/types.h"
#include "module_scene/guardedtext.h"

#include <QString>

#include <memory>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::scene {

class Scene;
class SceneElement;

/// A point that was picked on an element and moves with it.
///
/// Observers get the new position (a Vector4) as data when the element has moved, and null when it
/// is gone; the point then stays where it was.
class SelectedPoint : public zeb::util::ZObservedClass
{
public:
    static constexpr unsigned long NoFace = -1ul;

    /// The point is given in scene coordinates. Throws when the element's transform is singular.
    SelectedPoint(SceneElement* element, const vcg::Point3<double>& point, unsigned long faceIndex);
    /// The point is given in the coordinates of an element that may come later.
    SelectedPoint(const QString& referenceName, const vcg::Point3<double>& local, Scene* scene);
    ~SelectedPoint() override;

    /// Binds the point to its element.
    void initFunction(SceneElement* element);

    /// In scene coordinates without the scene's scaling; the last component is 0.
    const zeb::math::Vector4& getTransformedPoint() const { return m_TransformedPoint; }
    zeb::math::Vector3 getPoint() const;
    /// In the element's coordinates.
    const zeb::math::Vector4& getOriginalPoint() const { return m_LocalPoint; }

    /// Not to be used when isElementDeleted().
    SceneElement* getElement() const { return mp_Element; }
    bool isElementDeleted() const { return m_ElementDeleted; }
    /// Also known when the element is gone or has not come yet.
    QString getElementName() const { return m_ElementName.get(); }
    unsigned long getAssociatedFaceIndex() const { return m_FaceIndex; }

    bool isSelected() const { return m_Selected; }
    void setSelected(bool selected) { m_Selected = selected; }
    bool isHidden() const { return m_Hidden; }
    void setHidden(bool hidden) { m_Hidden = hidden; }

    static void saveTo(const SelectedPoint* point, QXmlStreamWriter* writer, const bool& abort);
    /// Null when the reader does not stand on a point.
    static SelectedPoint* loadFrom(QXmlStreamReader* reader, Scene* scene);

private:
    class SceneElementObserver;

    void elementDeleted(const zeb::main::Event* event);
    void bind(SceneElement* element);
    void updateTransformedPoint();
    void checkFaceIndex();

    SceneElement* mp_Element = nullptr;
    bool m_ElementDeleted = true;
    zeb::math::Vector4 m_TransformedPoint;
    zeb::math::Vector4 m_LocalPoint;
    std::unique_ptr<SceneElementObserver> mp_ElementObserver;
    GuardedText m_ElementName;
    bool m_Selected = false;
    bool m_Hidden = false;
    unsigned long m_FaceIndex = NoFace;
    /// Expires with the point, for functions that wait for its element.
    std::shared_ptr<void> mp_Alive;
};

} // namespace zeb::scene
