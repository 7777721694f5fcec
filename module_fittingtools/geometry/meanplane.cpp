/*
 * Averages the normals and barycentres of a set of faces, then drops each corner perpendicularly
 * onto the plane that these two means define. The projected triangles keep the outline of the
 * selection.
 */
#include "module_fittingtools/geometry/meanplane.h"

using zeb::scene::CFaceO;

namespace zeb::fittingtools {

MeanPlane fitMeanPlane(const std::set<const CFaceO*>& faces)
{
    Point normals, barycentres;
    for (const CFaceO* face : faces) {
        normals += face->N();
        barycentres += (face->V(0)->P() + face->V(1)->P() + face->V(2)->P()) / 3.0;
    }
    // The division of vectors takes what is next to nothing for 0.
    const auto mean = [&](const Point& sum) { return toPoint(toDirection(sum) / double(faces.size())); };
    MeanPlane plane{mean(normals), mean(barycentres), {}};

    const Point unit = normalized(plane.normal);
    // The plane's distance from the origin along the unit normal. With the normal along z and the
    // base at z = 2, a corner at z = 5 moves down by 3.
    const double offset = dot(unit, plane.base);
    plane.area.reserve(faces.size());
    for (const CFaceO* face : faces) {
        const auto project = [&](int corner) {
            const Point& point = face->V(corner)->P();
            return point - unit * (dot(unit, point) - offset);
        };
        plane.area.push_back({{project(0), project(1), project(2)}});
    }
    return plane;
}

} // namespace zeb::fittingtools
