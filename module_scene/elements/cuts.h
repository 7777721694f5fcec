#pragma once

#include "module_scene/tree/sceneelement.h"

#include <vector>

namespace zeb::scene {

/// What the clipping planes above an element leave of it, as the view shows it.
class Cuts
{
public:
    using Vector = SceneElement::Vector;

    /// The part of a ray that is left: from + t * (to - from), for t from begin to end.
    struct Rest
    {
        double begin;
        double end;
        /// Whether the cut at which it begins is closed with caps.
        bool isCapped;
    };

    explicit Cuts(const SceneElement& element);

    /// Whether they leave a point of the scene.
    bool leave(const Vector& point) const;
    /// Ends before it begins when nothing is left.
    Rest getRest(const Vector& from, const Vector& to) const;

private:
    struct Plane
    {
        Vector equation;
        bool isCapped;
    };

    std::vector<Plane> m_Planes;
};

} // namespace zeb::scene
