/*
 * Traces two lines through the points of a section by going to the nearest free point again and
 * again. Both lines draw on one FreePoints, so the second can use only what the first has left,
 * which sends it the other way round. The order therefore matters: the start is taken first, then
 * the lines are traced one after the other.
 */
#include "module_fittingtools/geometry/tracing.h"

#include "module_fittingtools/geometry/freepoints.h"

using zeb::scene::CFaceO;

namespace zeb::fittingtools {

namespace {

/// Never in a mesh without adjacency.
bool isNeighbour(const CFaceO* face, const CFaceO& of)
{
    // Without the test for null, two missing neighbours would count as a match.
    return face && (face == of.neighbour(0).face || face == of.neighbour(1).face || face == of.neighbour(2).face);
}

/// The same face, neighbours, or with a neighbour in common.
bool areClose(const CFaceO& next, const CFaceO& current)
{
    // Looks for a neighbour of the next face that also borders on the current one.
    for (int edge = 0; edge < 3; ++edge)
        if (isNeighbour(next.neighbour(edge).face, current))
            return true;
    return &next == &current || isNeighbour(&next, current);
}

bool canStep(const Section& section, std::size_t current, std::size_t next, double tolerance)
{
    // The cheap test comes first; the faces matter only for a gap wider than the tolerance.
    if (length(section.points[next] - section.points[current]) <= tolerance)
        return true;
    for (const CFaceO* nextFace : section.faces[next])
        for (const CFaceO* currentFace : section.faces[current])
            if (areClose(*nextFace, *currentFace))
                return true;
    return false;
}

/// Takes the points of the line, but for the target, at which the other line may end too.
Polyline traceLine(const Section& section, FreePoints& free, std::size_t current, std::size_t target, double tolerance,
                   const std::function<bool(int)>& goOn)
{
    Polyline line{section.points[current]};
    // The percentage counts the points used by both lines, so the second continues where the first
    // stopped. With 3 of 12 points taken it is 25.
    while (goOn(int(100 * free.countTaken() / section.points.size()))) {
        const auto next = free.findNearest(line.back());
        if (!next || !canStep(section, current, *next, tolerance))
            break;
        line.push_back(section.points[*next]);
        // Leaves before take(), so that the target stays free for the other line.
        if (*next == target)
            break;
        free.take(*next);
        current = *next;
    }
    return line;
}

} // namespace

std::array<Polyline, 2> traceLines(const Section& section, const Point& from, const Point& to, double tolerance,
                                   const std::function<bool(int)>& goOn)
{
    FreePoints free(section.points);
    const auto start = free.findNearest(from);
    const auto end = free.findNearest(to);
    if (!start || !end)
        return {};
    // Both lines begin with this point already in them; left free, it would be found as its own
    // nearest neighbour at distance 0.
    free.take(*start);
    std::array<Polyline, 2> lines;
    for (Polyline& line : lines)
        line = traceLine(section, free, *start, *end, tolerance, goOn);
    return lines;
}

double getLineLength(const Polyline& line)
{
    double sum = 0;
    // Starts at the second point, so an empty line or a single point has length 0.
    for (std::size_t i = 1; i < line.size(); ++i)
        sum += length(line[i] - line[i - 1]);
    return sum;
}

} // namespace zeb::fittingtools
