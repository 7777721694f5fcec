#pragma once

#include "kernel/main/command/memento.h"
#include "kernel/main/event/zobservedclass.h"
#include "kernel/math/box4.h"
#include "kernel/math/matrix.h"
#include "kernel/util/guarded.h"
#include "kernel/util/zpointer.h"

#include <QPointer>
#include <QString>
#include <QWidget>

#include <atomic>
#include <cstdint>
#include <list>
#include <memory>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::io {
class ZTarFile;
}

namespace zeb::scene {

class Scene;
struct Pose;

/// A node of the scene: everything that lives in it derives from this class.
///
/// A child and its parent hold each other until removeChild(). An element is drawn with its own
/// transform times its origin (times its scaling); those of its parents are not multiplied in.
///
/// Any thread that holds a handle may call it, but for drawing. What it returns are copies; events
/// and observers are served on the calling thread, with no lock of the element held.
class SceneElement : public zeb::util::ZObservedClass
{
public:
    /// Observers get it as data.
    enum CHANGECAUSE { CHANGED_TRANSFORM = 1, CHANGED_PROPERTY = 2 };

    using List = std::list<zeb::util::ZPointer<SceneElement>>;
    using Matrix = zeb::math::Matrix4;
    using Vector = zeb::math::Vector4;

    class SceneElementMemento;

    /// Knows an element without keeping it alive.
    class WeakHandle
    {
    public:
        /// Null when no handle to the element is left.
        zeb::util::ZPointer<SceneElement> lock() const;

    private:
        friend class SceneElement;
        std::shared_ptr<zeb::util::Guarded<SceneElement*>> mp_Target;
    };

    explicit SceneElement(const QString& name);
    ~SceneElement() override;

    /// The name under which the element factory knows the type.
    virtual QString getTypeName() const = 0;

    WeakHandle getWeakHandle() const { return m_Self; }
    /// Higher for an element that was made later. Unlike an address, it orders elements alike in every run.
    std::uint64_t getSerialNumber() const { return m_SerialNumber; }

    QString getName() const { return m_Name.get(); }
    /// The scene keeps names unique, not the element.
    void setName(QString name);

    bool isVisible() const { return m_Visible; }
    virtual void setVisible(bool visible);
    bool isBoundingBoxVisible() const { return m_BoundingBoxVisible; }
    /// Draws the box in place of the element.
    void showBoundingBox(bool show);
    double getOpacity() const { return m_Opacity; }
    void setOpacity(double opacity);
    bool isFocused() const { return m_Focused; }
    /// Only the scene calls it.
    void setFocused(bool focused) { m_Focused = focused; }

    bool hasBoundingBox() const { return m_HasBoundingBox; }
    bool hasScalingFactor() const { return m_HasScalingFactor; }
    bool hasCustomGUI() const { return m_HasCustomGUI; }
    bool isViewOrientationEnabled() const { return m_ViewOrientationEnabled; }
    bool isAParentNode() const { return m_AParentNode; }
    bool isFocusable() const { return m_Focusable; }
    bool shouldDrawChilds() const { return m_DrawChilds; }
    bool isInitialized() const { return m_Initialized; }
    bool isModifier() const { return m_Modifier; }
    bool isSerializable() const { return m_Serializable; }
    bool isOriginChangeable() const { return m_OriginChangeable; }
    bool isInternal() const { return m_Internal; }
    bool isManipulator() const { return m_Manipulator; }
    bool isIntersectable() const { return m_Intersectable; }
    bool isTransformable() const { return m_Transformable; }
    bool isReparentable() const { return m_Reparentable; }

    /// The property panel, made on the application thread when first asked for; null when the type
    /// has none.
    virtual QWidget* getCustomGUI();
    virtual QWidget* createCustomGUI();
    virtual QString getCustomTitle();

    /// The scene comes first.
    void informObservers(void* data) override;
    /// Informs the observers.
    virtual void setChanged(CHANGECAUSE cause);
    void triggerPropertyChange() { setChanged(CHANGED_PROPERTY); }
    /// Called when the scene's measure or the elements that this one is computed from have changed.
    virtual void updateData();

    /// Without setParent the child is only listed and keeps its parent. Refuses to make an element
    /// the child of itself or of one of its descendants. Under the scene's lock no other thread sees a child
    /// between its two parents.
    virtual void addChild(SceneElement* child, bool setParent);
    void addChild(const zeb::util::ZPointer<SceneElement>& child, bool setParent) { addChild(child.get(), setParent); }
    /// May delete the child when the caller holds no handle.
    virtual void removeChild(SceneElement* child);
    void removeChild(const zeb::util::ZPointer<SceneElement>& child) { removeChild(child.get()); }
    void clearChilds();
    /// Children that the order does not name keep their places behind those that it names.
    void reorderChilds(const List& order);

    List getChilds() const;
    zeb::util::ZPointer<SceneElement> getParentSceneElement() const;
    /// Direct children only.
    bool isChildOf(const SceneElement* parent) const;
    bool isChildOf(const zeb::util::ZPointer<SceneElement>& parent) const { return isChildOf(parent.get()); }
    bool hasAsChild(const SceneElement* element, bool recursive) const;
    bool hasAsChild(const zeb::util::ZPointer<SceneElement>& element, bool recursive) const
    {
        return hasAsChild(element.get(), recursive);
    }
    /// The searches run depth first, a child before its own children.
    zeb::util::ZPointer<SceneElement> findFirstChildOfType(const QString& type, bool recursive) const;
    zeb::util::ZPointer<SceneElement> findChildWithName(const QString& name, bool recursive) const;
    List findAllChildsOfType(const QString& type, bool recursive) const;
    zeb::util::ZPointer<SceneElement> findFirstParentOfType(const QString& type) const;
    void updateChildAParentSceneElementIsAModifier(SceneElement* child);

    /// Once, before the first drawing, with an OpenGL context current.
    virtual void initialize();
    /// Draws the element without its children.
    virtual void draw();
    /// The same as if it stood there.
    void drawAt(const Pose& pose);
    /// The element's own geometry in its local frame.
    virtual void drawGL() = 0;
    virtual void initializeGL() = 0;

    Matrix getTransformMatrix() const;
    /// What the change in progress proposes.
    Matrix getFutureTransformMatrix() const;
    Matrix getPastTransformMatrix() const;
    /// Stands between the element's frame and its geometry.
    Matrix getOrigin() const;
    /// Transform × origin × scaling.
    virtual Matrix getCompleteTransformMatrix() const;
    virtual Matrix getFutureCompleteTransformMatrix() const;
    /// The complete transform with the given one in place of the element's own, and the way back.
    Matrix modifyToCompleteTransformMatrix(const Matrix& transform) const;
    Matrix modifyToTransformMatrix(const Matrix& complete) const;
    Vector getCenter() const;

    /// The normal way to move an element: a change in scene axes about the element's own position,
    /// which listeners of SCENE_ELEMENT_TRANSFORM_STARTING may refuse.
    virtual void operator+=(const Matrix& change);
    virtual void setFutureTransform(const Matrix& change);
    /// Proposes this very transform, as a group does for its members; fires no event.
    void setFutureTransformMatrix(const Matrix& transform);
    virtual void shiftMatrices();
    /// Outright, without asking.
    virtual void setTransformMatrix(const Matrix& transform);
    /// Moves the element to a position.
    void translate(double x, double y, double z);
    void translate(const zeb::math::Vector3& position) { translate(position[0], position[1], position[2]); }
    void translate(const Vector& position) { translate(position[0], position[1], position[2]); }
    /// Turns the element to an orientation, in radians, at the same position.
    void rotate(const zeb::math::Vector3& axis, double angle);
    void rotate(const Vector& axis, double angle) { rotate(axis[0], axis[1], axis[2], angle); }
    void rotate(double x, double y, double z, double angle) { rotate(zeb::math::Vector3(x, y, z), angle); }

    void setOrigin(const Matrix& origin);
    /// Changes the origin by a change in scene axes, without notice.
    void operator*=(const Matrix& change);
    /// Moves the pivot; the geometry stays where it is.
    void setOriginPosition(const Vector& position);
    void setOriginPosition(double x, double y, double z) { setOriginPosition(Vector(x, y, z, 1)); }
    void resetOriginPosition();
    void rotateOrigin(Matrix& rotation, Matrix& unused);

    double getScalingFactor() const { return m_ScalingFactor; }
    void setScalingFactor(double factor);
    /// In the element's frame.
    zeb::math::Box4 getBoundingBox(bool scaled) const;
    double getBoundingSphereDiameter() const { return m_BoundingSphereDiameter; }

    /// Bracket every change of an element's place: transformStart, changes, transformFinish(nullptr).
    virtual void transformStart(bool withUndo);
    virtual void transformFinish(SceneElement* initiator);
    virtual void transformFinished(SceneElement* initiator);

    /// The ray from p0 through p1 against the element's box: t is the parameter of the first side
    /// met in a fixed order, not of the nearest one.
    bool intersect(const Vector& p0, const Vector& p1, double* t);

    /// Where the element and all below it stand; the caller owns the result.
    zeb::main::Memento* getMemento();
    /// Adds the same to a memento of several elements.
    void retrieveMemento(SceneElementMemento& memento);

    /// The base writes and reads what all elements share. loadFrom comes once for every start tag
    /// inside the element's own; setting the flag stops the reading of the project.
    virtual void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort);
    virtual void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene, std::atomic<bool>& abort);

protected:
    /// Fires SCENE_ELEMENT_BEFORE_DELETED, once. Types with data that panels read call it first in
    /// their destructor, while the data are still there.
    void announceDeletion();

    /// Makes it the past, present and future transform, without any event.
    void placeAt(const Matrix& transform);
    /// Makes it the present transform alone, without any event.
    void replaceTransform(const Matrix& transform);
    /// Lists the elements in place of the children, without becoming their parent and without events.
    /// For types whose children are only listed.
    void listAsChilds(List elements);

    // Traits of the type, set by its constructor.
    std::atomic<bool> m_HasBoundingBox{false};
    /// Takes part in the scaling of the scene.
    bool m_HasScalingFactor = false;
    bool m_HasCustomGUI = false;
    bool m_ViewOrientationEnabled = true;
    /// Users may drop other elements on it.
    bool m_AParentNode = false;
    bool m_Focusable = true;
    bool m_DrawChilds = true;
    /// Its drawing sets OpenGL state for what is drawn below it.
    bool m_Modifier = false;
    bool m_Serializable = false;
    /// Clear: adding and removing children fires no events.
    bool m_NotifyChildChanges = true;
    bool m_OriginChangeable = false;
    /// Made by the system for itself.
    bool m_Internal = false;
    bool m_Manipulator = false;
    bool m_Intersectable = false;
    bool m_Transformable = true;
    bool m_Reparentable = true;

    std::atomic<bool> m_AParentSceneElementIsAModifier{false};
    /// Unscaled, in the element's frame; filled by the types that have one.
    zeb::util::Guarded<zeb::math::Box4> m_BoundingBox;
    std::atomic<double> m_BoundingSphereDiameter{0};

private:
    friend class Scene;
    friend Pose getPose(const SceneElement& element);
    friend void attachHandle(SceneElement* element, SceneElement* handle);

    struct Placement
    {
        Matrix transform = Matrix::createIdentity();
        Matrix future = Matrix::createIdentity();
        Matrix past = Matrix::createIdentity();
        Matrix origin = Matrix::createIdentity();
    };

    bool link(SceneElement* child, bool setParent);
    bool isOrLeadsTo(const SceneElement* element) const;
    Matrix withScaling(const Matrix& placed) const;
    void drawBoundingBox();

    const std::uint64_t m_SerialNumber;
    WeakHandle m_Self;
    zeb::util::Guarded<QString> m_Name;
    zeb::util::Guarded<Placement> m_Placement;
    std::atomic<bool> m_Visible{true};
    std::atomic<bool> m_BoundingBoxVisible{false};
    std::atomic<bool> m_Focused{false};
    std::atomic<bool> m_Initialized{false};
    bool m_DeletionAnnounced = false;
    std::atomic<double> m_Opacity{1};
    std::atomic<double> m_ScalingFactor{1};
    /// Null until a panel is asked for. What it points to is for the application thread alone.
    zeb::util::Guarded<std::shared_ptr<QPointer<QWidget>>> m_CustomGUI;
    /// The observer that the element's scene has. It is not attached, because detaching waits for other
    /// threads, and the scene lets go of an element while it is locked.
    std::atomic<zeb::util::ZObserver*> mp_SceneObserver{nullptr};
    // One mutex guards these two in all elements.
    zeb::util::ZPointer<SceneElement> m_Parent;
    List m_Childs;
};

/// Orders pointers and handles to elements by the creation of these; null comes first.
struct ByCreation
{
    using is_transparent = void;

    template <class A, class B>
    bool operator()(const A& a, const B& b) const
    {
        return (a ? a->getSerialNumber() : 0) < (b ? b->getSerialNumber() : 0);
    }
};

/// Draws the edges of a box as lines, in the current colour.
void drawBoxEdges(const zeb::math::Box4& box);

} // namespace zeb::scene
