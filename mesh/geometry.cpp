/*
 * Fits a plane to a list of points, and finds the nearest face of a placed mesh that a ray meets.
 * The plane passes through the mean, upright on the direction of least scatter; the order of the
 * points picks its side. The ray search first marks the vertices by their side of the ray, then
 * tests blocks of faces that the marks cannot rule out, and at last takes the smallest t among the
 * blocks.
 */
#include "mesh/geometry.h"

#include "mesh/internals.h"

#include <Eigen/Eigenvalues>

#include <limits>

namespace zeb::mesh {
namespace {

using Point = vcg::Point3<double>;

constexpr double Infinity = std::numeric_limits<double>::infinity();

Point meanOf(const std::vector<Point>& points)
{
    Point sum;
    for (const Point& point : points)
        sum += point;
    return sum / double(points.size());
}

/// Twice the area that the points go round, as a vector upright on it.
Point areaRound(const std::vector<Point>& points, const Point& mean)
{
    // The point subtracted does not change the sum over a closed ring; the mean keeps the products
    // small and rounding low.
    Point sum;
    for (std::size_t i = 0; i < points.size(); ++i)
        sum += cross(points[i] - mean, points[(i + 1) % points.size()] - mean);
    return sum;
}

double largestComponent(const Point& v)
{
    // Compares magnitudes but returns the signed value: (1, -3, 2) gives -3.
    return *std::max_element(v.v, v.v + 3, [](double a, double b) { return std::abs(a) < std::abs(b); });
}

struct Hit
{
    const CFaceO* face = nullptr;
    Point place;
    // Loses against any real hit, as rayTriangle() accepts only finite t.
    double t = Infinity;
};

/// Two planes cross along the ray. Four bits for each vertex tell on which of their sides it clearly lies, so a face
/// whose corners share a bit cannot be met. The margin is far above what rounding does to rayTriangle().
memory::Scratch<std::uint8_t> sidesOfRay(const CMeshO& mesh, const vcg::Matrix44<double>& placement,
                                         const vcg::Line3<double>& ray)
{
    const Point along = normalized(ray.second - ray.origin);
    // The helper axis must not run along the ray, or the cross product vanishes. With |along[0]|
    // at least 0.5, |along[1]| is at most 0.87, so y will do.
    const Point across = normalized(cross(along, std::abs(along[0]) < 0.5 ? Point(1, 0, 0) : Point(0, 1, 0)));
    const Point up = cross(along, across);
    const double originSize = std::abs(largestComponent(ray.origin));

    memory::Scratch<std::uint8_t> sides(mesh.vert.size());
    parallel::forEach(sides.size(), [&](std::size_t i) {
        const Point offset = placement * mesh.vert[i].P() - ray.origin;
        const double margin = 1e-9 * (originSize + std::abs(offset[0]) + std::abs(offset[1]) + std::abs(offset[2]));
        const double x = dot(offset, across), y = dot(offset, up);
        // x = 2, y = -3 gives 1 | 8 = 9. Within the margin, or for NaN, no bit is set, so the face
        // still gets the full test.
        sides[i] = (x > margin) | (x < -margin) << 1 | (y > margin) << 2 | (y < -margin) << 3;
    });
    return sides;
}

} // namespace

std::optional<PlaneFit> fitPlane(const std::vector<Point>& points)
{
    constexpr double Flatness = 1e-12;
    if (points.size() < 3)
        return {};
    const Point mean = meanOf(points);
    Eigen::Matrix3d scatter = Eigen::Matrix3d::Zero();
    for (const Point& point : points) {
        const Point offset = point - mean;
        const Eigen::Vector3d q(offset[0], offset[1], offset[2]);
        scatter += q * q.transpose();
    }
    if (!scatter.allFinite())
        return {};
    const Eigen::SelfAdjointEigenSolver<Eigen::Matrix3d> solver(scatter);
    const Eigen::Vector3d sizes = solver.eigenvalues(); // ascending
    // Eigenvalues are sums of squares, so 1e-12 means a width of a millionth of the length.
    // Coinciding points fail too, as 0 > 0 is false.
    if (!(sizes[1] > Flatness * sizes[2]))
        return {};
    const Eigen::Vector3d direction = solver.eigenvectors().col(0);
    const Point normal(direction[0], direction[1], direction[2]);
    const double side = dot(normal, areaRound(points, mean));
    // A ring whose area cancels out, such as a symmetric figure eight, gives no side; then the
    // largest component is made positive.
    const bool turns = side != 0 ? side > 0 : largestComponent(normal) < 0;
    return PlaneFit{mean, turns ? -normal : normal};
}

bool rayTriangle(const vcg::Line3<double>& ray, const Point corners[3], Point& hit, double& t)
{
    const Point direction = ray.second - ray.origin;
    const Point normal = normalized(cross(corners[1] - corners[0], corners[2] - corners[0]));
    // A parallel ray divides by zero; the infinity or NaN is refused below.
    t = (dot(normal, corners[0]) - dot(normal, ray.origin)) / dot(normal, direction);
    if (!(t >= 0 && t < Infinity)) // NaN when the triangle has no area
        return false;
    hit = ray.origin + direction * t;
    for (int i = 0; i < 3; ++i) {
        const Point edge = corners[(i + 1) % 3] - corners[i];
        // The normal follows the same corner order, so either winding works. Zero counts as
        // inside: a hit on a shared edge belongs to both faces.
        if (!(dot(normal, cross(edge, hit - corners[i])) >= 0))
            return false;
    }
    return true;
}

bool nearestHit(const CMeshO& mesh, const vcg::Matrix44<double>& placement, const vcg::Line3<double>& ray,
                const CFaceO*& face, Point& hit, double& t)
{
    const auto sides = sidesOfRay(mesh, placement, ray);
    const auto hits = parallel::collect(mesh.face.size(), [&](std::size_t begin, std::size_t end) {
        Hit nearest, found;
        for (std::size_t i = begin; i < end; ++i) {
            found.face = &mesh.face[i];
            const auto numbers = vertexNumbers(mesh, *found.face);
            // Corners marked 9, 1 and 5 share bit 1, so the face is passed over.
            if (!numbers || sides[(*numbers)[0]] & sides[(*numbers)[1]] & sides[(*numbers)[2]])
                continue;
            const Point corners[] = {placement * found.face->V(0)->P(), placement * found.face->V(1)->P(),
                                     placement * found.face->V(2)->P()};
            // A miss may overwrite `found` too, hence the separate copy.
            if (rayTriangle(ray, corners, found.place, found.t) && found.t < nearest.t)
                nearest = found;
        }
        return nearest;
    });
    const auto nearest =
        std::min_element(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) { return a.t < b.t; });
    if (nearest == hits.end() || !nearest->face)
        return false;
    face = nearest->face;
    hit = nearest->place;
    t = nearest->t;
    return true;
}

} // namespace zeb::mesh
