#include "mesh/collapse.h"

#include "mesh/cornertable.h"

#include <limits>

namespace zeb::mesh {
namespace {

using Point = Quadric::Point;
using Vertex = Sketch::Vertex;
using Face = Sketch::Face;
using State = Sketch::State;

constexpr double BorderWeight = 0.5;
constexpr double GoodQuality = 0.1;   // of a triangle; 2 * area / longest edge squared
constexpr double ShortFirst = 1e-9;   // where all edges cost nothing, their length decides
constexpr std::size_t ManyFaces = 64; // around one vertex
constexpr std::size_t SmallBlock = 1 << 11;
constexpr std::size_t RegionSize = 1 << 13;

constexpr double HighestCost = std::numeric_limits<double>::max();
constexpr double NoOffer = std::numeric_limits<double>::infinity();

CornerTable cornersOf(const Sketch& sketch)
{
    return {sketch.vertices.size(), sketch.faces.size(),
            [&](std::size_t face) { return std::optional(sketch.faces[face].corners); }};
}

double squared(const Point& p)
{
    return dot(p, p);
}

/// An edge that may become a point. Places count from its middle.
class Edge
{
public:
    Edge(const Vertex& a, const Vertex& b)
        : m_Middle((a.place + b.place) * 0.5)
        , m_Half((b.place - a.place) * 0.5)
        , m_Distances(a.distances.seenFrom(m_Half) + b.distances.seenFrom(-m_Half))
    {
    }

    const Point& middle() const { return m_Middle; }
    const Point& end() const { return m_Half; }

    /// What it costs to move both ends there, whatever becomes of the faces around them.
    double cost(const Point& place) const
    {
        const double squaredLength = 4 * squared(m_Half);
        return m_Distances.at(place) + ShortFirst * squaredLength * squaredLength;
    }

    /// Calls visit(place) for the place with the smallest sum of distances. When there is none, or it lies far off: for
    /// the middle and both ends.
    template <class Visit>
    void forPlaces(const Visit& visit) const
    {
        const std::optional<Point> lowest = m_Distances.lowest();
        if (lowest && squared(*lowest) <= 16 * squared(m_Half))
            return visit(*lowest);
        visit(Point());
        visit(-m_Half);
        visit(m_Half);
    }

private:
    Point m_Middle, m_Half;
    Quadric m_Distances;
};

/// An edge to a vertex with a higher number, and the cost of its collapse.
struct Offer
{
    double cost;
    std::uint32_t end;

    bool operator<(const Offer& o) const { return cost != o.cost ? cost < o.cost : end < o.end; }
};

/// Vertices that one thread may change while others are at work elsewhere.
struct Region
{
    std::size_t begin, end;
    int faces; // how many may go
    std::vector<std::uint32_t> postponed;

    bool contains(std::uint32_t vertex) const { return vertex >= begin && vertex < end; }
};

class Pass
{
public:
    Pass(Sketch& sketch, Progress& progress)
        : m_Vertices(sketch.vertices)
        , m_Faces(sketch.faces)
        , m_Progress(progress)
        , m_Corners(cornersOf(sketch))
        , m_Offers(sketch.vertices.size())
    {
        m_Corners.sort();
    }

    void run(int target)
    {
        const int surplus = int(m_Faces.size()) - target;
        makeOffers();
        m_Limit = costOfRank(std::min<std::size_t>(surplus / 2 + 1, m_Vertices.size() / 4 + 1));
        std::vector<Region> regions(parallel::blockCount(m_Vertices.size(), RegionSize));
        parallel::forBlocks(
            m_Vertices.size(),
            [&](std::size_t begin, std::size_t end, std::size_t block) {
                m_Progress.check();
                regions[block] = {begin, end, int(surplus / regions.size()), {}};
                collapseIn(regions[block]);
            },
            RegionSize);
        int left = surplus;
        for (const Region& region : regions)
            left -= int(surplus / regions.size()) - region.faces;
        Region all{0, m_Vertices.size(), left, {}};
        for (const Region& region : regions) {
            for (const std::uint32_t vertex : region.postponed) {
                if (all.faces <= 0)
                    return;
                tryToCollapse(vertex, all, true);
            }
        }
    }

private:
    struct Collapse
    {
        Point place;
        double cost = NoOffer;
    };

    void makeOffers()
    {
        parallel::forBlocks(
            m_Vertices.size(),
            [&](std::size_t begin, std::size_t end, std::size_t) {
                m_Progress.check();
                std::vector<Offer> edges;
                for (std::size_t vertex = begin; vertex < end; ++vertex)
                    m_Offers[vertex] = cheapestOffer(std::uint32_t(vertex), edges);
            },
            SmallBlock);
    }

    /// The shape of the faces only adds to the cost of an edge. So most edges need no look at it.
    Offer cheapestOffer(std::uint32_t vertex, std::vector<Offer>& edges) const
    {
        collectEdges(vertex, edges);
        Offer best{NoOffer, vertex};
        for (const Offer& edge : edges) {
            if (edge.cost >= best.cost)
                break;
            best = std::min(best, Offer{cheapestCollapse(vertex, edge.end).cost, edge.end});
        }
        return best;
    }

    void collectEdges(std::uint32_t vertex, std::vector<Offer>& edges) const
    {
        edges.clear();
        for (const std::uint32_t corner : m_Corners.at(vertex)) {
            for (const std::uint32_t other : m_Faces[corner / 4].corners) {
                if (other > vertex)
                    edges.push_back({0, other});
            }
        }
        std::sort(edges.begin(), edges.end());
        edges.erase(
            std::unique(edges.begin(), edges.end(), [](const Offer& a, const Offer& b) { return a.end == b.end; }),
            edges.end());
        for (Offer& edge : edges)
            edge.cost = lowestCost(vertex, edge.end);
        std::sort(edges.begin(), edges.end());
    }

    double lowestCost(std::uint32_t a, std::uint32_t b) const
    {
        const Edge edge(m_Vertices[a], m_Vertices[b]);
        double lowest = HighestCost;
        edge.forPlaces([&](const Point& place) { lowest = std::min(lowest, edge.cost(place)); });
        return lowest;
    }

    /// A vertex that has grown in this pass has faces that are not in its list of corners: it must not move any more.
    /// One with very many faces stays in place too, so that nobody has to look at them all.
    bool isFixed(std::uint32_t vertex) const
    {
        const Corners corners = m_Corners.at(vertex);
        return m_Vertices[vertex].state != State::Untouched ||
               corners.end() - corners.begin() > std::ptrdiff_t(ManyFaces);
    }

    Collapse cheapestCollapse(std::uint32_t moving, std::uint32_t other) const
    {
        const Edge edge(m_Vertices[moving], m_Vertices[other]);
        const bool otherIsFixed = isFixed(other);
        Collapse best;
        const auto consider = [&](const Point& place) {
            Shapes shapes;
            judge(moving, other, edge.middle() + place, shapes);
            if (!otherIsFixed)
                judge(other, moving, edge.middle() + place, shapes);
            const double cost = shapes.cost(edge.cost(place));
            if (cost < best.cost)
                best = {edge.middle() + place, cost};
        };
        if (otherIsFixed)
            consider(edge.end());
        else
            edge.forPlaces(consider);
        return best;
    }

    struct Shapes
    {
        double squaredQuality = GoodQuality * GoodQuality; // of the worst
        double overturned = 0;

        double cost(double bare) const
        {
            const double factor = std::min(GoodQuality / std::sqrt(squaredQuality), 1000.);
            const double cost = bare * factor + overturned;
            return cost < HighestCost ? cost : HighestCost;
        }
    };

    /// Looks at the faces that stay around a vertex when it moves.
    void judge(std::uint32_t vertex, std::uint32_t other, const Point& place, Shapes& shapes) const
    {
        const Point& before = m_Vertices[vertex].place;
        for (const std::uint32_t corner : m_Corners.at(vertex)) {
            const Face& face = m_Faces[corner / 4];
            if (face.has(other) || face.isGone())
                continue;
            const Point& a = m_Vertices[face.corners[(corner % 4 + 1) % 3]].place;
            const Point& b = m_Vertices[face.corners[(corner % 4 + 2) % 3]].place;
            const Point normal = cross(a - place, b - place);
            const double longest = std::max({squared(a - place), squared(b - place), squared(b - a)});
            const double squaredArea = squared(normal);
            shapes.squaredQuality = std::min(shapes.squaredQuality, squaredArea / (longest * longest));
            if (dot(normal, cross(a - before, b - before)) < 0)
                shapes.overturned = std::max(shapes.overturned, std::sqrt(squaredArea) * longest);
        }
    }

    /// The cost at a rank among the offers, as a fair sample of them tells it.
    double costOfRank(std::size_t rank) const
    {
        constexpr std::size_t Samples = 1 << 16;
        const std::size_t stride = m_Offers.size() / Samples + 1;
        std::vector<double> costs;
        for (std::size_t i = 0; i < m_Offers.size(); i += stride)
            costs.push_back(m_Offers[i].cost);
        const auto nth = costs.begin() + std::min(rank / stride, costs.size() - 1);
        std::nth_element(costs.begin(), nth, costs.end());
        return std::min(*nth, HighestCost);
    }

    void collapseIn(Region& region)
    {
        for (std::size_t vertex = region.begin; vertex < region.end; ++vertex) {
            if (m_Offers[vertex].cost <= m_Limit && !tryToCollapse(std::uint32_t(vertex), region, false))
                region.postponed.push_back(std::uint32_t(vertex));
        }
    }

    bool surroundingsAreIn(const Region& region, std::uint32_t vertex) const
    {
        for (const std::uint32_t corner : m_Corners.at(vertex)) {
            const auto& corners = m_Faces[corner / 4].corners;
            if (!region.contains(corners[0]) || !region.contains(corners[1]) || !region.contains(corners[2]))
                return false;
        }
        return true;
    }

    /// False when the edge has to wait until no other region is at work.
    bool tryToCollapse(std::uint32_t vertex, Region& region, bool last)
    {
        std::uint32_t moving = vertex;
        std::uint32_t other = m_Offers[vertex].end;
        if (!region.contains(other))
            return false;
        if (m_Vertices[moving].state == State::Gone || m_Vertices[other].state == State::Gone)
            return true;
        if (m_Vertices[moving].state == State::Grown)
            std::swap(moving, other);
        if (m_Vertices[moving].state == State::Grown)
            return true;
        if (!last && (!surroundingsAreIn(region, moving) || (!isFixed(other) && !surroundingsAreIn(region, other))))
            return false;
        const int shared = sharedFaces(moving, other);
        if (shared == 0)
            return true;
        if (!last && shared > region.faces)
            return false;
        const Collapse collapse = cheapestCollapse(moving, other);
        if (collapse.cost > m_Limit)
            return true;
        join(moving, other, collapse.place);
        region.faces -= shared;
        m_Progress.faces.fetch_sub(shared, std::memory_order_relaxed);
        return true;
    }

    int sharedFaces(std::uint32_t vertex, std::uint32_t other) const
    {
        int count = 0;
        for (const std::uint32_t corner : m_Corners.at(vertex))
            count += m_Faces[corner / 4].has(other) && !m_Faces[corner / 4].isGone();
        return count;
    }

    void join(std::uint32_t goneNumber, std::uint32_t keptNumber, const Point& place)
    {
        Vertex& gone = m_Vertices[goneNumber];
        Vertex& kept = m_Vertices[keptNumber];
        const double goneWay = squared(place - gone.place);
        const double keptWay = squared(place - kept.place);
        if (goneWay < keptWay || (goneWay == keptWay && gone.source < kept.source))
            kept.source = gone.source;
        kept.distances = gone.distances.seenFrom(place - gone.place) + kept.distances.seenFrom(place - kept.place);
        kept.place = place;
        kept.state = State::Grown;
        gone.state = State::Gone;
        for (const std::uint32_t corner : m_Corners.at(goneNumber))
            m_Faces[corner / 4].corners[corner % 4] = keptNumber;
    }

    memory::Scratch<Vertex>& m_Vertices;
    memory::Scratch<Face>& m_Faces;
    Progress& m_Progress;
    CornerTable m_Corners;
    memory::Scratch<Offer> m_Offers;
    double m_Limit = 0;
};

template <class T>
memory::Scratch<T> only(const memory::Scratch<T>& all, const parallel::Numbers& kept)
{
    memory::Scratch<T> result(kept.size());
    parallel::forEach(kept.size(), [&](std::size_t i) { result[i] = all[kept[i]]; });
    return result;
}

void dropWhatIsGone(Sketch& sketch)
{
    const auto vertices = parallel::numbersWhere(
        sketch.vertices.size(), [&](std::size_t i) { return sketch.vertices[i].state != State::Gone; });
    const auto faces =
        parallel::numbersWhere(sketch.faces.size(), [&](std::size_t i) { return !sketch.faces[i].isGone(); });
    parallel::Numbers newNumbers(sketch.vertices.size());
    parallel::forEach(vertices.size(), [&](std::size_t i) { newNumbers[vertices[i]] = std::uint32_t(i); });
    sketch.vertices = only(sketch.vertices, vertices);
    sketch.faces = only(sketch.faces, faces);
    parallel::forEach(vertices.size(), [&](std::size_t i) { sketch.vertices[i].state = State::Untouched; });
    parallel::forEach(faces.size(), [&](std::size_t i) {
        for (std::uint32_t& corner : sketch.faces[i].corners)
            corner = newNumbers[corner];
    });
}

} // namespace

void sumUpDistances(Sketch& sketch)
{
    struct Edge
    {
        std::uint32_t end, face;
        bool operator<(const Edge& o) const { return end < o.end; }
    };
    const auto place = [&](std::uint32_t vertex) { return sketch.vertices[vertex].place; };
    const auto normal = [&](std::uint32_t face) {
        const auto& corners = sketch.faces[face].corners;
        return cross(place(corners[1]) - place(corners[0]), place(corners[2]) - place(corners[0]));
    };
    CornerTable table = cornersOf(sketch);
    table.forEachVertex([&, edges = std::vector<Edge>()](std::size_t number, const Corners& corners) mutable {
        Vertex& vertex = sketch.vertices[number];
        edges.clear();
        for (const std::uint32_t corner : corners) {
            const std::uint32_t face = corner / 4;
            const Point n = normal(face);
            vertex.distances.addPlane(normalized(n), length(n) / 2);
            for (const std::uint32_t end : sketch.faces[face].corners) {
                if (end != number)
                    edges.push_back({end, face});
            }
        }
        std::sort(edges.begin(), edges.end());
        for (std::size_t i = 0; i < edges.size(); ++i) {
            const bool isBorder = (i == 0 || edges[i - 1].end != edges[i].end) &&
                                  (i + 1 == edges.size() || edges[i + 1].end != edges[i].end);
            if (!isBorder)
                continue;
            const Point edge = place(edges[i].end) - vertex.place;
            vertex.distances.addPlane(normalized(cross(edge, normal(edges[i].face))), BorderWeight * squared(edge));
        }
    });
}

void collapseCheapEdges(Sketch& sketch, int target, Progress& progress)
{
    Pass(sketch, progress).run(target);
    dropWhatIsGone(sketch);
}

} // namespace zeb::mesh
