#pragma once

#include "module_scene/tree/usermove.h"
#include "module_scene/view/camera.h"
#include "module_scene/view/grip.h"

#include <functional>
#include <optional>

namespace zeb::scene {

/// Moves an element with the mouse, as a camera sees it. What a drag does depends on how far the mouse has come since
/// it took hold, in pixels, and not on the number of steps on the way. Where places are refused, the element goes
/// as far as it may, and along what is in its way.
///
/// All from begin() to end() is undone as one; when nothing has changed its place, there is nothing to undo.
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
    /// False when it has to begin anew, see UserMove.
    bool isWhole() const { return m_Move && m_Move->isWhole(); }
    /// Since begin().
    bool hasMovedPivot() const { return m_Move && m_Element->getOrigin() != m_Move->getStart().origin; }

    /// All ways count from here on.
    void takeHold(const Camera& camera, QSizeF view);
    /// False when something else has moved the element since.
    bool isHolding() const { return m_Grip && getPose(*m_Element) == m_Left; }

    void turn(QPointF way, bool aboutViewingAxis);
    /// With pivotOnly, the point that the element turns about moves and what is seen of it stays,
    /// if the element allows it.
    void shift(QPointF way, bool pivotOnly);
    /// Away from the viewer.
    void push(double way, bool pivotOnly);

    /// The axes that turns and shifts may use.
    int getFreeAxes() const { return m_FreeAxes; }
    void toggleAxis(AXIS axis) { m_FreeAxes ^= axis; }
    TRANSFORMMODE getMode() const { return m_Mode; }
    void setMode(TRANSFORMMODE mode) { m_Mode = mode; }

    /// A way on the screen as a translation in the element's own frame.
    static Matrix toLocal(const SceneElement& element, const Camera& camera, double x, double y, double z);

private:
    using Vector = SceneElement::Vector;

    /// Tries the place that belongs to a way.
    using Place = std::function<void(QPointF way)>;

    void follow(QPointF way, const Place& place);
    bool goTo(QPointF way, const Place& place);
    bool isFree(QPointF way, const Place& place);
    Vector inMode(const Vector& way) const;
    void moveBy(const Vector& way, bool pivotOnly);

    zeb::util::ZPointer<SceneElement> m_Element;
    std::optional<UserMove> m_Move;

    Camera m_Camera;
    std::optional<Grip> m_Grip;
    Pose m_AtHold;
    Pose m_Left;
    /// As far as the element has followed.
    QPointF m_Way;

    int m_FreeAxes = ALL_AXES;
    TRANSFORMMODE m_Mode = SCREEN;
};

} // namespace zeb::scene
