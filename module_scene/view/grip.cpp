#include "module_scene/view/grip.h"

#include "module_scene/tree/placedbox.h"
#include "module_scene/view/camera.h"
#include "module_scene/view/scenedrawer.h"

#include <algorithm>
#include <cmath>

namespace zeb::scene {

namespace {

/// In pixels. A thing that looks smaller turns as if it were of this size, or it would spin at the slightest touch.
constexpr double SmallestRadius = 10;
/// In pixels. A view without a size yet counts as one of this size.
constexpr double SmallestSide = 50;

/// From the eye. What stands behind it, or too far away to be seen, moves as if it were in the middle of the view.
double getDepth(const Grip::Vector& middle)
{
    const double depth = -SceneDrawer::ZOBJECTCENTER - middle[2];
    return depth > SceneDrawer::ZNEAR && depth < SceneDrawer::ZFAR ? depth : -SceneDrawer::ZOBJECTCENTER;
}

} // namespace

Grip::Grip(const Vector& middle, double radius, QSizeF view)
    : m_Depth(getDepth(middle))
{
    const double height = std::max(view.height(), SmallestSide);
    const double width = std::max(view.width(), SmallestSide);
    const double slope = std::tan(Camera::FieldOfView * M_PI / 360);
    m_Pixel = 2 * slope / height;
    const double largest = m_Depth * std::sin(std::atan(slope * std::min(1.0, width / height)));
    m_Radius = radius > 0 ? std::min(std::max(radius, SmallestRadius * m_Pixel * m_Depth), largest) : largest;
    m_Step = std::max(1.0, (radius > 0 ? radius : largest) / (m_Pixel * m_Depth));
}

Grip::Vector Grip::getShift(QPointF way) const
{
    return {way.x() * m_Pixel * m_Depth, -way.y() * m_Pixel * m_Depth, 0, 0};
}

double Grip::getPush(double way) const
{
    return m_Depth * std::expm1(way * m_Pixel);
}

zeb::math::Vector3 Grip::getTurn(QPointF way, bool aboutViewingAxis) const
{
    if (aboutViewingAxis)
        return {0, 0, way.x() * m_Pixel * m_Depth / m_Radius};
    const double angle = m_Pixel * (m_Depth - m_Radius) / m_Radius;
    return {way.y() * angle, way.x() * angle, 0};
}

double getReach(const SceneElement& element, const Grip::Vector& from)
{
    const auto box = getPlacedBox(element);
    const double size = box.isEmpty() ? element.getBoundingSphereDiameter() : box.getSize().length();
    const Grip::Vector middle = box.isEmpty() ? element.getCenter() : box.getCenter();
    return (middle - from).length() + size / 2 / std::sqrt(3);
}

} // namespace zeb::scene
