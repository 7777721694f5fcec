#pragma once

#include "module_scene/tree/sceneelement.h"

#include <QPointF>
#include <QSizeF>

namespace zeb::scene {

/// What a pixel of the mouse's way is worth to a thing in a view, so that the thing follows the hand at every zoom and
/// in every size of window. All lengths are in view axes.
class Grip
{
public:
    using Vector = zeb::math::Vector4;

    /// On a ball that stands where all can be seen of it; a larger one, or one without a radius, counts as one that
    /// just fills the view.
    Grip(const Vector& middle, double radius, QSizeF view);

    /// To the side and up, for a thing that stays at its depth: the middle stays under the mouse.
    Vector getShift(QPointF way) const;
    /// Away from the viewer: some pixels take a thing as far as they would to the side, and as many take it back.
    double getPush(double way) const;
    /// About the x, y and z axis, in radians: the front keeps pace with the mouse, or the rim does.
    zeb::math::Vector3 getTurn(QPointF way, bool aboutViewingAxis) const;

    /// The longest way, in pixels, on which a ball of this size leaps over nothing. At least one pixel.
    double getStep() const { return m_Step; }

private:
    double m_Depth;
    double m_Radius;
    /// What a pixel covers at distance 1.
    double m_Pixel;
    double m_Step;
};

/// From a point of the scene to the far side of what is seen of an element, on average over all sides.
double getReach(const SceneElement& element, const Grip::Vector& from);

} // namespace zeb::scene
