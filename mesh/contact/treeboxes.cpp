#include "mesh/contact/tree.h"
#include "mesh/parallel.h"

#include <cfloat>

namespace zeb::mesh::contact {
namespace {

using Axes = std::array<Point, 3>;
using Rows = std::array<Point, 3>;

constexpr std::uint32_t LargeLevel = 2; // 256 vertices

/// The sums from which follows how points spread.
struct Moments
{
    double count = 0;
    Point sum;
    Rows products;

    void add(const Point& p) { add({1, p, {p * p[0], p * p[1], p * p[2]}}); }
    void add(const Moments& other)
    {
        count += other.count;
        sum += other.sum;
        for (int i = 0; i < 3; ++i)
            products[i] += other.products[i];
    }

    Rows covariance() const
    {
        const Point mean = sum / count;
        return {products[0] - sum * mean[0], products[1] - sum * mean[1], products[2] - sum * mean[2]};
    }
};

Moments momentsOf(const Tree::Leaf& leaf)
{
    Moments moments;
    for (const FourPoints& points : leaf) {
        for (int lane = 0; lane < 4; ++lane)
            moments.add(Point(points.x[lane], points.y[lane], points.z[lane]));
    }
    return moments;
}

/// The direction in which the points spread least; the adjugate of their covariance stretches it most. Any direction
/// gives a right box, so a few rounds of the power method are enough.
Point flattestDirection(const Moments& moments)
{
    const Rows c = moments.covariance();
    const Rows adjugate = {cross(c[1], c[2]), cross(c[2], c[0]), cross(c[0], c[1])};
    Point direction = *std::max_element(adjugate.begin(), adjugate.end(),
                                        [](const Point& a, const Point& b) { return dot(a, a) < dot(b, b); });
    for (int round = 0; round < 3; ++round)
        direction = normalized(Point(dot(adjugate[0], direction), dot(adjugate[1], direction), //
                                     dot(adjugate[2], direction)));
    const bool isFound = std::abs(length(direction) - 1) < 1e-9; // not on a line
    return isFound ? direction : Point(0, 0, 1);
}

/// Patches are cut out across the coordinate axes, most often across the one that lies nearest to their plane. The box
/// follows that cut.
Axes axesFor(const Moments& moments)
{
    const Point normal = flattestDirection(moments);
    const auto isShorter = [](double a, double b) { return std::abs(a) < std::abs(b); };
    Point across;
    across[int(std::min_element(normal.v, normal.v + 3, isShorter) - normal.v)] = 1;
    const Point alongCut = normalized(cross(normal, across));
    return {alongCut, cross(normal, alongCut), normal};
}

void put(FourPoints& points, int lane, const Point& p)
{
    points.x[lane] = float(p[0]);
    points.y[lane] = float(p[1]);
    points.z[lane] = float(p[2]);
}

void put(Boxes& boxes, int lane, const Axes& axes, const Bounds& bounds)
{
    if (bounds.isEmpty())
        return;
    Point centre;
    for (int i = 0; i < 3; ++i) {
        centre += axes[i] * ((double(bounds.low[i]) + bounds.high[i]) / 2);
        put(boxes.axes[i], lane, axes[i]);
        boxes.half[i][lane] = (bounds.high[i] - bounds.low[i]) / 2;
    }
    put(boxes.centre, lane, centre);
    boxes.present |= 1u << lane;
}

/// In a frame without a shift. Wider by its own rounding, so that it uses up none of the slack of a search.
Bounds boundsAround(const Boxes& boxes, const BoxFrame& frame)
{
    Bounds bounds;
    for (Lanes open = boxes.present; open;) {
        const Boxes box = boxes.lane(takeLane(open));
        Four half = four(16 * FLT_EPSILON);
        for (int i = 0; i < 3; ++i)
            half += magnitude(frame(box.axes[i])) * box.half[i];
        bounds.add({frame(box.centre) - half, frame(box.centre) + half});
    }
    return bounds;
}

/// body(n) for the nodes of a level, in blocks of about the same number of leaves. Siblings come on one thread.
template <class Body>
void forNodes(std::size_t count, std::uint32_t level, const Body& body)
{
    const auto inBlock = [&](std::size_t begin, std::size_t end, std::size_t) {
        for (std::size_t number = begin; number < end; ++number)
            body(std::uint32_t(number));
    };
    parallel::forBlocks(count, inBlock, std::max(4, 1024 >> 2 * level));
}

} // namespace

void Tree::fitBoxes()
{
    std::vector<std::vector<Moments>> levels(1, std::vector<Moments>(leafCount()));
    forNodes(leafCount(), 0, [&](std::uint32_t leaf) { levels[0][leaf] = momentsOf(m_Leaves[leaf]); });
    m_LevelBegins = {0};
    do {
        const std::vector<Moments>& children = levels.back();
        std::vector<Moments> parents(parallel::blockCount(children.size(), 4));
        for (std::size_t i = 0; i < children.size(); ++i)
            parents[i / 4].add(children[i]);
        m_LevelBegins.push_back(m_LevelBegins.back() + parents.size());
        levels.push_back(std::move(parents));
    } while (levels.back().size() > 1);

    m_VertexBoxes = memory::Scratch<Boxes>(m_LevelBegins.back() + 1);
    m_FaceBoxes = memory::Scratch<Boxes>(m_VertexBoxes.size());
    const auto fitLevel = [&](std::size_t level) {
        forNodes(levels[level].size(), std::uint32_t(level), [&](std::uint32_t number) {
            fitBoxes({std::uint32_t(level), number}, axesFor(levels[level][number]));
        });
    };
    fitLevel(0);
    parallel::run(levels.size() - 1, [&](std::size_t fromTop) { fitLevel(root().level - fromTop); });
}

/// Around the points themselves, or for a large node around the boxes of its leaves: boxes around the children's boxes
/// would grow with every level.
void Tree::fitBoxes(Node node, const Axes& axes)
{
    BoxFrame frame = {};
    for (int i = 0; i < 3; ++i)
        put(frame.axes, i, axes[i]);
    const std::size_t first = std::size_t(node.number) << 2 * node.level;
    const std::size_t last = std::min(leafCount(), first + (std::size_t(1) << 2 * node.level));

    Bounds aroundVertices, aroundFaces;
    if (node.level < LargeLevel) {
        for (std::size_t seat = first * LeafSize; seat < last * LeafSize; ++seat)
            aroundVertices.add(frame(rough(std::uint32_t(seat))));
        for (const Face& face : m_Faces.of(first, last))
            aroundFaces.add(boundsOf(face, frame));
    } else {
        for (Node twig = {1, std::uint32_t(first / 4)}; twig.number * 4 < last; ++twig.number) {
            aroundVertices.add(boundsAround(vertexBoxes(twig), frame));
            aroundFaces.add(boundsAround(faceBoxes(twig), frame));
        }
    }
    put(m_VertexBoxes[placeOfChildren(node.parent())], node.lane(), axes, aroundVertices);
    put(m_FaceBoxes[placeOfChildren(node.parent())], node.lane(), axes, aroundFaces);
}

} // namespace zeb::mesh::contact
