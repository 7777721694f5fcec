/*
 * Prepares an arrangement for the search. Pairs are first tested by their matrices and by boxes in
 * the scene, so that trees are asked for only where two bodies may meet. Each body left gets one
 * Actor, shared by all its pairs, and each pair two Links, one for each direction. A Link takes
 * positions from the seeker's tree frame straight into the target's in floats, and widens its
 * reach by a bound on their error, so that rounding does not hide a contact.
 */
#include "mesh/contact/stage.h"

#include <cfloat>

namespace zeb::mesh::contact {
namespace {

using Rows = std::array<Point, 3>;

// Relative to the largest coordinate involved. From a position to the verdict on a box, floats are rounded some fifty
// times, by half an epsilon each. Doubles get ample room for the same, and for what the triangle test lets pass.
constexpr double FloatSlack = 64 * FLT_EPSILON;
constexpr double DoubleSlack = 512 * DBL_EPSILON;

// Scales of 1, 1 and 10 pass; 1, 1 and 20 make the body get a tree of its own.
constexpr double MostDistortion = 16;
constexpr double MostScale = 1e50; // the determinant of more, or of less than its reciprocal, is not to be trusted
constexpr double MostRough = 1e15; // squares of more would overflow

Rows rowsOf(const Matrix& matrix)
{
    const auto row = [&](int i) { return Point(matrix.m[i][0], matrix.m[i][1], matrix.m[i][2]); };
    return {row(0), row(1), row(2)};
}

Point shiftOf(const Matrix& matrix)
{
    return {matrix.m[0][3], matrix.m[1][3], matrix.m[2][3]};
}

Point times(const Rows& rows, const Point& p)
{
    return {dot(rows[0], p), dot(rows[1], p), dot(rows[2], p)};
}

Point magnitudes(const Point& p)
{
    return {std::abs(p[0]), std::abs(p[1]), std::abs(p[2])};
}

Rows magnitudes(const Rows& rows)
{
    return {magnitudes(rows[0]), magnitudes(rows[1]), magnitudes(rows[2])};
}

double sumOfMagnitudes(const Point& p)
{
    return std::abs(p[0]) + std::abs(p[1]) + std::abs(p[2]);
}

// The cross products, divided by the determinant, are the columns of the inverse. A determinant of
// 0 gives entries that are not finite; stretchOf() makes INFINITY of them, leastStretch becomes 0,
// and Actor turns to a placed tree.
Rows inverseOf(const Rows& rows)
{
    const Point a = cross(rows[1], rows[2]), b = cross(rows[2], rows[0]), c = cross(rows[0], rows[1]);
    const double factor = 1 / dot(rows[0], a);
    return {Point(a[0], b[0], c[0]) * factor, Point(a[1], b[1], c[1]) * factor, Point(a[2], b[2], c[2]) * factor};
}

/// No direction is stretched by more (Gershgorin's circles of M Mᵀ). Exact for a rotation with one scale.
double stretchOf(const Rows& rows)
{
    const auto circle = [&](int i) { return sumOfMagnitudes(times(rows, rows[i])); };
    const double a = circle(0), b = circle(1), c = circle(2);
    return std::isfinite(a + b + c) ? std::sqrt(std::max({a, b, c})) : INFINITY;
}

/// How far rounding may move a point whose coordinates have at most these magnitudes when it is placed.
double noiseOf(const Matrix& matrix, const Point& largest)
{
    // Adds up magnitudes, not the terms themselves: 1e6 - 1e6 is 0, but the rounding error of its
    // terms is not.
    const Point terms = times(magnitudes(rowsOf(matrix)), largest) + magnitudes(shiftOf(matrix));
    return DoubleSlack * sumOfMagnitudes(terms) + 2 * SmallestCoordinate;
}

bool canTouch(const Body& body)
{
    const auto isFinite = [](const double(&row)[4]) {
        return std::all_of(row, row + 4, [](double value) { return std::isfinite(value); });
    };
    // Also keeps Outline from being made of an empty box.
    return std::all_of(body.matrix.m, body.matrix.m + 3, isFinite) && !body.shape->box().isEmpty();
}

/// Along the axes of the scene.
struct Outline
{
    explicit Outline(const Body& body)
    {
        const vcg::Box3<double>& box = body.shape->box();
        const Point ownCentre = box.center(), ownHalf = (box.max - box.min) / 2.0;
        const double noise = noiseOf(body.matrix, magnitudes(ownCentre) + ownHalf);
        centre = place(body.matrix, ownCentre);
        // The half sides of the upright box around the turned one: a square with halves of 1,
        // turned by 45 degrees, gets 1.41. The noise is added so that rounding cannot make near
        // bodies look apart.
        half = times(magnitudes(rowsOf(body.matrix)), ownHalf) + Point(noise, noise, noise) * 2.0;
    }

    Point centre, half;
};

// One axis with a wide enough gap is proof. With centres 10 apart and halves of 3 and 4 the gap is
// 3, which is apart at distance 2 but not at 3. A gap that is NaN compares false, so the pair is
// kept.
bool areApart(const Outline& a, const Outline& b, double distance)
{
    const Point gaps = magnitudes(a.centre - b.centre) - a.half - b.half;
    return gaps[0] > distance || gaps[1] > distance || gaps[2] > distance;
}

FourPoints inAllLanes(const Point& p)
{
    return {four(float(p[0])), four(float(p[1])), four(float(p[2]))};
}

} // namespace

// Members are initialised in the order of their declaration, and each of these needs an earlier
// one: inverse reads matrix, and leastStretch reads inverse.
Actor::Actor(const Body& body)
    : matrix(body.matrix)
    , inverse(inverseOf(rowsOf(matrix)))
    , leastStretch(1 / stretchOf(inverse))
    , mostStretch(stretchOf(rowsOf(matrix)))
{
    if (mostStretch <= MostDistortion * leastStretch && mostStretch < MostScale && mostStretch > 1 / MostScale) {
        tree = &body.shape->tree();
    } else {
        placedTree = std::make_unique<Tree>(body.shape->mesh(), &body.matrix);
        tree = placedTree.get();
        // The placement is already in the vertices of this tree; keeping the matrix would apply it
        // twice.
        matrix = Matrix();
        inverse = rowsOf(matrix);
        leastStretch = mostStretch = 1;
    }
    // Along each axis, the vertices lie within one unit of the tree's centre, so this sum bounds
    // their coordinates.
    noise = noiseOf(matrix, magnitudes(tree->centre()) + Point(1, 1, 1) * tree->unit());
}

Link::Link(const Actor& seeker, const Actor& target, double distance)
    : seeker(seeker)
    , target(target)
    , distance(distance)
    , slack(INFINITY)
    , squaredReach(INFINITY)
    , distortion(float(target.mostStretch / target.leastStretch * (1 + FloatSlack)))
{
    const Tree &from = *seeker.tree, &to = *target.tree;
    // Subtracted in doubles, so that a large offset shared by both bodies is gone before anything
    // becomes a float.
    const Point apart = place(seeker.matrix, from.centre()) - place(target.matrix, to.centre());
    const Point shift = times(target.inverse, apart) / to.unit();
    // The most that a length of 1 in the scene can measure in the target's frame. With a scale of
    // 2 and a unit of 5 it is 0.1, so a distance of 3 becomes 0.3.
    const double perSceneLength = 1 / target.leastStretch / to.unit();
    const double seekerSize = seeker.mostStretch * from.unit() * perSceneLength;
    // Each tree fits in a cube with a half side of one unit, whose corners are √3 units from its
    // centre.
    const double largest = std::sqrt(3.0) * (1 + seekerSize) + length(shift);
    const double error = FloatSlack * largest + 2 * (seeker.noise + target.noise) * perSceneLength;
    // Written as a negation so that NaN ends here too. Slack and squaredReach then stay infinite.
    if (!(largest < MostRough && error < MostRough))
        return; // floats can tell nothing, and rule out nothing

    const Rows rows = rowsOf(seeker.matrix);
    for (int i = 0; i < 3; ++i) {
        const Point& factors = target.inverse[i];
        // A row of the product of the target's inverse and the seeker's matrix; the ratio of units
        // then leads from one tree's lengths to the other's.
        const Point row = rows[0] * factors[0] + rows[1] * factors[1] + rows[2] * factors[2];
        m_Rows[i] = inAllLanes(row * (from.unit() / to.unit()));
    }
    m_Shift = inAllLanes(shift);
    // No two rough points are further apart than largest, so the cap loses nothing, and it keeps
    // the square within a float even for an infinite distance.
    const double reach = std::min(distance * perSceneLength, 2 * largest) * (1 + FloatSlack) + error;
    slack = float(error);
    squaredReach = float(reach * reach);
}

Probes Link::carry(const Boxes& boxes) const
{
    Probes probes;
    probes.centre = carry(boxes.centre);
    for (int i = 0; i < 3; ++i) {
        const FourPoints edge = turn(boxes.axes[i]);
        // The rows are all 0 in a link whose constructor returned early, and the next line divides
        // by this.
        const Four length = root(squared(edge) + four(FLT_MIN)); // never 0
        const Four factor = 1 / length;
        probes.edges[i] = {edge.x * factor, edge.y * factor, edge.z * factor};
        probes.shadow[i] = probes.half[i] = boxes.half[i] * length;
    }
    // Turned edges need not be perpendicular, so each box reaches further along an edge than its
    // own half. Each round handles one pair of edges for both: halves of 2 and 1 at a cosine of
    // 0.5 give shadows of 2.5 and 2, if the third edge is perpendicular to them.
    for (int i = 0; i < 3; ++i) {
        const int j = (i + 1) % 3;
        const Four cosine = magnitude(dot(probes.edges[i], probes.edges[j]));
        probes.shadow[i] += cosine * probes.half[j];
        probes.shadow[j] += cosine * probes.half[i];
    }
    return probes;
}

// Puts the turn and shift of carry() into the frame itself, so that the seeker's points need not
// be carried one by one.
BoxFrame Link::forSeeker(const BoxFrame& frame) const
{
    const auto column = [&](Four FourPoints::*part) {
        return dot(frame.axes, {m_Rows[0].*part, m_Rows[1].*part, m_Rows[2].*part});
    };
    return {{column(&FourPoints::x), column(&FourPoints::y), column(&FourPoints::z)}, frame(m_Shift)};
}

Stage::Stage(const Arrangement& arrangement)
{
    const auto& [bodies, pairs, distance] = arrangement;
    // Sized once and before any return: links hold references to the actors, which must not move,
    // and actor() indexes this for every body.
    m_Actors.resize(bodies.size());
    if (!(distance > 0))
        return;
    const auto actorFor = [&](std::size_t body) -> const Actor& {
        return m_Actors[body] ? *m_Actors[body] : m_Actors[body].emplace(arrangement.bodies[body]);
    };
    for (const Pair& pair : pairs) {
        const Body &a = bodies[pair.first], &b = bodies[pair.second];
        if (!canTouch(a) || !canTouch(b) || areApart(Outline(a), Outline(b), distance))
            continue;
        const Actor &first = actorFor(pair.first), &second = actorFor(pair.second);
        // A placed tree can be empty although the box was not, when placing overflows and leaves
        // no finite position.
        if (!first.tree->isEmpty() && !second.tree->isEmpty())
            m_Meetings.push_back({{first, second, distance}, {second, first, distance}});
    }
}

} // namespace zeb::mesh::contact
