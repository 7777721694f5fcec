#include "module_fittingtools/geometry/section.h"

#include "mesh/parallel.h"

#include <map>

using zeb::scene::CFaceO;
using zeb::scene::CMeshO;

namespace zeb::fittingtools {

namespace {

/// The piece of the section that lies in one face.
struct Segment
{
    const CFaceO* face;
    Point ends[2];
};

/// The corner that is alone on its side of the plane; -1 for a face that is not crossed.
int findApex(const CFaceO& face, const Point& normal, double offset)
{
    const auto isBelow = [&](int corner) { return dot(normal, face.V(corner)->P()) - offset < 0; };
    const bool a = isBelow(0), b = isBelow(1), c = isBelow(2);
    if (a == b)
        return b == c ? -1 : 2;
    return a == c ? 1 : 0;
}

/// Equal points are found by exact comparison, so the order of these operations shows in the result.
Segment cut(const CFaceO& face, int apex, const Point& normal, double offset)
{
    const Point& from = face.V(apex)->P();
    const double height = offset - dot(normal, from);
    const auto towards = [&](int corner) {
        const Point edge = face.V(corner % 3)->P() - from;
        return from + edge * (height / dot(normal, edge));
    };
    return {&face, {towards(apex + 1), towards(apex + 2)}};
}

std::vector<Segment> cutFaces(const CFaceO* begin, const CFaceO* end, const Point& normal, double offset)
{
    std::vector<Segment> segments;
    for (const CFaceO* face = begin; face != end; ++face) {
        const int apex = face->isDeleted() ? -1 : findApex(*face, normal, offset);
        if (apex < 0)
            continue;
        const Segment segment = cut(*face, apex, normal, offset);
        // Rounding may put the ends of an edge within the plane on different sides.
        if (std::isfinite(length(segment.ends[0] - segment.ends[1])))
            segments.push_back(segment);
    }
    return segments;
}

void addSegment(const Segment& segment, Section& section, std::map<Point, std::size_t>& numbers)
{
    const auto numberOf = [&](const Point& point) {
        const auto [entry, isNew] = numbers.try_emplace(point, section.points.size());
        if (isNew)
            section.points.push_back(point);
        return entry->second;
    };
    const std::size_t ends[] = {numberOf(segment.ends[0]), numberOf(segment.ends[1])};
    if (section.faces.size() == section.points.size())
        return; // no new point
    section.faces.resize(section.points.size());
    for (const std::size_t end : ends)
        section.faces[end].push_back(segment.face);
}

} // namespace

Section intersectPlane(const CMeshO& mesh, const Point& normal, double offset, const std::function<bool()>& isAborted)
{
    const CFaceO* const faces = mesh.face.begin();
    const auto blocks = zeb::mesh::parallel::collect(mesh.face.size(), [&](std::size_t begin, std::size_t end) {
        return isAborted() ? std::vector<Segment>() : cutFaces(faces + begin, faces + end, normal, offset);
    });

    Section section;
    std::map<Point, std::size_t> numbers;
    for (const std::vector<Segment>& block : blocks) {
        if (isAborted())
            return {};
        for (const Segment& segment : block)
            addSegment(segment, section, numbers);
    }
    return section;
}

} // namespace zeb::fittingtools
