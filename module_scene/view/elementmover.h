#pragma once

#include "module_scene/tree/sceneelement.h"
#include "module_scene/view/camera.h"

namespace zeb::scene {

/// Moves an element in steps as a camera sees them. All steps from begin() to end() are undone as one.
class ElementMover
{
public:
    using Matrix = zeb::math::Matrix4;

    enum AXIS { X = 1, Y = 2, Z = 4, ALL_AXES = 7 };
    enum TRANSFORMMODE {
        SCREEN = 0, ///< along the axes of the view
        GLOBAL = 1, ///< along those of the scene, whatever way they point on the screen
        LOCAL = 2   ///< with the mouse, but only along free axes of the element
    };

    void begin(const zeb::util::ZPointer<SceneElement>& element);
    void end();
    /// Null when none is being moved.
    const zeb::util::ZPointer<SceneElement>& getElement() const { return m_Element; }
    /// Since begin().
    bool hasMovedPivot() const { return m_Element && m_Element->getOrigin() != m_OriginAtBegin; }

    void turn(const Camera& camera, const Camera::Quaternion& rotation);
    /// With pivotOnly, the point that the element turns about moves and what is seen of it stays,
    /// if the element allows it.
    void shift(const Camera& camera, double x, double y, bool pivotOnly);
    /// Away from the viewer.
    void push(const Camera& camera, double distance, bool pivotOnly);

    /// The axes that turns and shifts may use.
    int getFreeAxes() const { return m_FreeAxes; }
    void toggleAxis(AXIS axis) { m_FreeAxes ^= axis; }
    TRANSFORMMODE getMode() const { return m_Mode; }
    void setMode(TRANSFORMMODE mode) { m_Mode = mode; }

    /// A way on the screen as a translation in the element's own frame.
    static Matrix toLocal(const SceneElement& element, const Camera& camera, double x, double y, double z);

private:
    Matrix inMode(const Camera& camera, double x, double y) const;
    void move(const Matrix& change, bool pivotOnly);

    zeb::util::ZPointer<SceneElement> m_Element;
    Matrix m_OriginAtBegin;
    int m_FreeAxes = ALL_AXES;
    TRANSFORMMODE m_Mode = SCREEN;
};

} // namespace zeb::scene
