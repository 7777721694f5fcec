/*
 * Finds where the boxes of elements stand in the scene and joins such boxes into one. The list
 * that getPlacedBoxes() returns can go straight into getUnion().
 */
#include "module_scene/tree/placedbox.h"

#include <algorithm>
#include <limits>

using zeb::math::Box4;
using zeb::math::Vector4;

namespace zeb::scene {

Box4 getPlacedBox(const SceneElement& element)
{
    return element.getBoundingBox(true).transformed(element.getTransformMatrix() * element.getOrigin());
}

std::vector<Box4> getPlacedBoxes(const SceneElement::List& elements)
{
    std::vector<Box4> boxes;
    for (const auto& element : elements)
        if (Box4 box = getPlacedBox(*element); !box.isEmpty())
            boxes.push_back(box);
    return boxes;
}

Box4 getUnion(const std::vector<Box4>& boxes)
{
    // A single box keeps its turn; going through its corners would make it parallel to the axes
    // and often larger.
    if (boxes.size() < 2)
        return boxes.empty() ? Box4() : boxes.front();
    constexpr double Max = std::numeric_limits<double>::max();
    // The limits start reversed, so the first corner replaces both.
    Vector4 lowest(Max, Max, Max, 1);
    Vector4 highest(-Max, -Max, -Max, 1);
    for (const Box4& box : boxes)
        for (unsigned corner = 0; corner < 8; ++corner)
            for (unsigned i = 0; i < 3; ++i) {
                lowest[i] = std::min(lowest[i], box.getVertex(corner)[i]);
                highest[i] = std::max(highest[i], box.getVertex(corner)[i]);
            }
    Vector4 center = (highest + lowest) / 2;
    // The centre is a point, so its fourth component has to be 1.
    center[3] = 1;
    return Box4(center, highest - lowest);
}

} // namespace zeb::scene
