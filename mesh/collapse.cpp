#include "mesh/collapse.h"

#include "mesh/cornertable.h"

#include <climits>
#include <limits>

namespace zeb::mesh {
namespace {

using Point = Quadric::Point;
using Vertex = Sketch::Vertex;
using Face = Sketch::Face;

constexpr double BorderWeight = 0.5;
constexpr double GoodQuality = 0.1;   // of a triangle; 2 * area / longest edge squared
constexpr double ShortFirst = 1e-9;   // where all edges cost nothing, their length decides
constexpr std::size_t ManyFaces = 64; // around one vertex; of more, only so many are looked at
constexpr std::size_t SmallBlock = 1 << 11;
constexpr std::size_t RegionSize = 1 << 13;

constexpr double HighestCost = std::numeric_limits<double>::max();
constexpr double NoOffer = std::numeric_limits<double>::infinity();

CornerTable cornersOf(const Sketch& sketch)
{
    memory::Scratch<CornerTable::Triangle> faces(sketch.faces.size());
    parallel::forEach(faces.size(), [&](std::size_t i) { faces[i] = sketch.faces[i].corners; });
    return {sketch.vertices.size(), faces};
}

double squared(const Point& p)
{
    return dot(p, p);
}

/// Gives each vertex the sum of squared distances to the planes of its faces, and of its border edges.
void sumUpDistances(Sketch& sketch)
{
    struct Side
    {
        std::uint32_t end, face;
        bool operator<(const Side& o) const { return end < o.end; }
    };
    const auto place = [&](std::uint32_t vertex) { return sketch.vertices[vertex].place; };
    const auto normal = [&](std::uint32_t face) {
        const auto& corners = sketch.faces[face].corners;
        return cross(place(corners[1]) - place(corners[0]), place(corners[2]) - place(corners[0]));
    };
    const CornerTable table = cornersOf(sketch);
    table.forEachVertex([&, edges = std::vector<Side>()](std::size_t number, const Corners& corners) mutable {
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

/// What a collapse would make of the faces that stay around it.
class Shapes
{
public:
    /// The face with the corners a and b, whose third one moves.
    void add(const Point& from, const Point& to, const Point& a, const Point& b)
    {
        const Point normal = cross(a - to, b - to);
        const double longest = std::max({squared(a - to), squared(b - to), squared(b - a)});
        const double squaredArea = squared(normal);
        m_SquaredQuality = std::min(m_SquaredQuality, squaredArea / (longest * longest));
        if (dot(normal, cross(a - from, b - from)) < 0)
            m_Overturned = std::max(m_Overturned, std::sqrt(squaredArea) * longest);
    }

    /// Never below the bare cost, and always a number.
    double cost(double bare) const
    {
        const double factor = std::clamp(GoodQuality / std::sqrt(m_SquaredQuality), 1., 1000.);
        const double cost = bare * factor + m_Overturned;
        return cost < HighestCost ? cost : HighestCost;
    }

private:
    double m_SquaredQuality = GoodQuality * GoodQuality; // of the worst
    double m_Overturned = 0;                             // in the unit of a cost: length to the fourth
};

/// The corners at every vertex while vertices are being joined.
///
/// The table of corners stays as it was built. Vertices that have become one form a ring, and the one that is left has
/// the corners of all in it, those of collapsed faces included.
class Surroundings
{
public:
    explicit Surroundings(const Sketch& sketch)
        : m_Table(cornersOf(sketch))
        , m_Rings(sketch.vertices.size())
    {
        m_Table.forEachVertex([&](std::size_t vertex, const Corners& corners) {
            m_Rings[vertex] = {std::uint32_t(vertex), std::uint32_t(corners.end() - corners.begin())};
        });
    }

    /// 0 for a vertex that is gone.
    std::size_t count(std::size_t vertex) const { return m_Rings[vertex].count; }

    /// visit(face, index) for the corners at a vertex, up to a limit.
    template <class Visit>
    void forCorners(std::uint32_t vertex, const Visit& visit, std::size_t limit = SIZE_MAX) const
    {
        std::uint32_t member = vertex;
        do {
            for (const std::uint32_t corner : m_Table.at(member)) {
                if (limit-- == 0)
                    return;
                visit(corner / 4, corner % 4);
            }
            member = m_Rings[member].next;
        } while (member != vertex);
    }

    void join(std::uint32_t gone, std::uint32_t kept)
    {
        std::swap(m_Rings[gone].next, m_Rings[kept].next);
        m_Rings[kept].count += std::exchange(m_Rings[gone].count, 0);
    }

private:
    struct Link
    {
        std::uint32_t next, count;
    };

    const CornerTable m_Table;
    memory::Scratch<Link> m_Rings;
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
    int faces; // how many may still go
    std::vector<std::uint32_t> postponed;

    bool contains(std::uint32_t vertex) const { return vertex >= begin && vertex < end; }
};

template <class T>
memory::Scratch<T> only(const memory::Scratch<T>& all, const parallel::Numbers& kept)
{
    memory::Scratch<T> result(kept.size());
    parallel::forEach(kept.size(), [&](std::size_t i) { result[i] = all[kept[i]]; });
    return result;
}

/// Collapses many cheap edges at once; at least one, if there is an edge.
///
/// Every vertex offers its cheapest edge, and the offer at a given rank sets a limit. An edge below the limit is priced
/// again when its turn comes, with the mesh as it is by then, and collapses if it is still below.
///
/// Turns come in the order of the vertices, which are cut into regions of a fixed size. Regions work at the same time
/// on edges whose faces lie wholly within them, each with its share of the faces that may go; all other edges follow on
/// one thread. So the result does not depend on the number of threads, and only the last collapse can go too far.
class Pass
{
public:
    explicit Pass(Sketch& sketch)
        : m_Vertices(sketch.vertices)
        , m_Faces(sketch.faces)
        , m_Surroundings(sketch)
        , m_Offers(sketch.vertices.size())
    {
    }

    void run(int surplus, std::size_t rank)
    {
        makeOffers();
        m_Limit = costOfRank(rank);
        std::vector<Region> regions(parallel::blockCount(m_Vertices.size(), RegionSize));
        const int share = surplus / int(regions.size());
        parallel::forBlocks(
            m_Vertices.size(),
            [&](std::size_t begin, std::size_t end, std::size_t block) {
                regions[block] = collapseWithin({begin, end, share, {}});
            },
            RegionSize);
        for (const Region& region : regions)
            surplus -= share - region.faces;
        for (const Region& region : regions) {
            parallel::throwIfStopped();
            for (auto vertex = region.postponed.begin(); vertex != region.postponed.end() && surplus > 0; ++vertex)
                surplus -= collapse(*vertex, m_Offers[*vertex].end, INT_MAX).value_or(0);
        }
        dropWhatIsGone();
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

    /// With their bare costs, ascending.
    void collectEdges(std::uint32_t vertex, std::vector<Offer>& edges) const
    {
        edges.clear();
        m_Surroundings.forCorners(vertex, [&](std::uint32_t face, int) {
            for (const std::uint32_t end : m_Faces[face].corners) {
                const auto isSame = [end](const Offer& edge) { return edge.end == end; };
                if (end > vertex && edges.size() < ManyFaces && std::none_of(edges.begin(), edges.end(), isSame))
                    edges.push_back({bareCost(vertex, end), end});
            }
        });
        std::sort(edges.begin(), edges.end());
    }

    double bareCost(std::uint32_t a, std::uint32_t b) const
    {
        const Edge edge(m_Vertices[a], m_Vertices[b]);
        double lowest = HighestCost;
        edge.forPlaces([&](const Point& place) { lowest = std::min(lowest, edge.cost(place)); });
        return lowest;
    }

    Collapse cheapestCollapse(std::uint32_t a, std::uint32_t b) const
    {
        const Edge edge(m_Vertices[a], m_Vertices[b]);
        Collapse best;
        edge.forPlaces([&](const Point& offset) {
            const double bare = edge.cost(offset);
            if (bare >= best.cost && best.cost != NoOffer)
                return;
            const Point place = edge.middle() + offset;
            Shapes shapes;
            addFaces(shapes, a, b, place);
            addFaces(shapes, b, a, place);
            if (const double cost = shapes.cost(bare); cost < best.cost)
                best = {place, cost};
        });
        return best;
    }

    /// The faces that stay around a vertex when it meets the other one at that place.
    void addFaces(Shapes& shapes, std::uint32_t vertex, std::uint32_t other, const Point& place) const
    {
        const auto add = [&](std::uint32_t face, int index) {
            const std::uint32_t a = m_Faces[face].corners[index == 2 ? 0 : index + 1];
            const std::uint32_t b = m_Faces[face].corners[index == 0 ? 2 : index - 1];
            if (a != other && b != other && !m_Faces[face].isGone())
                shapes.add(m_Vertices[vertex].place, place, m_Vertices[a].place, m_Vertices[b].place);
        };
        m_Surroundings.forCorners(vertex, add, ManyFaces);
    }

    /// The cost at a rank among the offers, as a fair sample of them tells it. No limit beyond the last.
    double costOfRank(std::size_t rank) const
    {
        constexpr std::size_t Samples = 1 << 16;
        if (rank >= m_Offers.size())
            return HighestCost;
        const std::size_t stride = m_Offers.size() / Samples + 1;
        std::vector<double> costs;
        for (std::size_t i = 0; i < m_Offers.size(); i += stride)
            costs.push_back(m_Offers[i].cost);
        const auto nth = costs.begin() + rank / stride;
        std::nth_element(costs.begin(), nth, costs.end());
        return std::min(*nth, HighestCost);
    }

    Region collapseWithin(Region region)
    {
        for (auto vertex = std::uint32_t(region.begin); vertex < region.end; ++vertex) {
            const Offer& offer = m_Offers[vertex];
            if (offer.cost > m_Limit)
                continue;
            const bool isWithin = liesWithin(region, vertex) && liesWithin(region, offer.end);
            if (const auto faces = isWithin ? collapse(vertex, offer.end, region.faces) : std::nullopt)
                region.faces -= *faces;
            else
                region.postponed.push_back(vertex);
        }
        return region;
    }

    bool liesWithin(const Region& region, std::uint32_t vertex) const
    {
        if (!region.contains(vertex) || m_Surroundings.count(vertex) > ManyFaces)
            return false;
        bool isWithin = true;
        const auto test = [&](std::uint32_t face, int) {
            for (const std::uint32_t corner : m_Faces[face].corners)
                isWithin &= region.contains(corner);
        };
        m_Surroundings.forCorners(vertex, test, m_Surroundings.count(vertex));
        return isWithin;
    }

    /// Returns the number of faces that went: 0 when the edge is no more or has become too dear. None when there would
    /// be more than allowed.
    std::optional<int> collapse(std::uint32_t a, std::uint32_t b, int allowed)
    {
        // The end with fewer corners goes, so that the work at a crowded vertex stays in proportion.
        const auto [gone, kept] =
            m_Surroundings.count(a) <= m_Surroundings.count(b) ? std::pair(a, b) : std::pair(b, a);
        const int faces = m_Surroundings.count(gone) > 0 ? sharedFaces(gone, kept) : 0;
        if (faces == 0)
            return 0;
        if (faces > allowed)
            return {};
        const Collapse cheapest = cheapestCollapse(a, b);
        if (cheapest.cost > m_Limit)
            return 0;
        join(gone, kept, cheapest.place);
        return faces;
    }

    int sharedFaces(std::uint32_t vertex, std::uint32_t other) const
    {
        int count = 0;
        m_Surroundings.forCorners(
            vertex, [&](std::uint32_t face, int) { count += m_Faces[face].has(other) && !m_Faces[face].isGone(); });
        return count;
    }

    /// What is left stands for the one of the two in the source that lay nearer.
    void join(std::uint32_t goneNumber, std::uint32_t keptNumber, const Point& place)
    {
        const Vertex& gone = m_Vertices[goneNumber];
        Vertex& kept = m_Vertices[keptNumber];
        const double goneWay = squared(place - gone.place);
        const double keptWay = squared(place - kept.place);
        if (goneWay < keptWay || (goneWay == keptWay && gone.source < kept.source))
            kept.source = gone.source;
        kept.distances = gone.distances.seenFrom(place - gone.place) + kept.distances.seenFrom(place - kept.place);
        kept.place = place;
        m_Surroundings.forCorners(goneNumber,
                                  [&](std::uint32_t face, int index) { m_Faces[face].corners[index] = keptNumber; });
        m_Surroundings.join(goneNumber, keptNumber);
    }

    void dropWhatIsGone()
    {
        const auto vertices =
            parallel::numbersWhere(m_Vertices.size(), [&](std::size_t i) { return m_Surroundings.count(i) > 0; });
        const auto faces = parallel::numbersWhere(m_Faces.size(), [&](std::size_t i) { return !m_Faces[i].isGone(); });
        const parallel::Numbers newNumbers = parallel::placesIn(vertices, m_Vertices.size());
        m_Vertices = only(m_Vertices, vertices);
        m_Faces = only(m_Faces, faces);
        parallel::forEach(m_Faces.size(), [&](std::size_t i) {
            for (std::uint32_t& corner : m_Faces[i].corners)
                corner = newNumbers[corner];
        });
    }

    memory::Scratch<Vertex>& m_Vertices;
    memory::Scratch<Face>& m_Faces;
    Surroundings m_Surroundings;
    memory::Scratch<Offer> m_Offers;
    double m_Limit = 0;
};

} // namespace

/// A pass aims at the faces that are still too many, two for each edge, but leaves most edges alone: their costs change
/// with what happens around them. Its aim never falls below a small part of the mesh, or the last few faces would take
/// many passes over all of it. After a pass that achieves little the next one aims higher, in the end without any
/// limit.
void collapseEdges(Sketch& sketch, std::size_t target, std::atomic<int>& faces)
{
    sumUpDistances(sketch);
    std::size_t boldness = 1;
    while (sketch.faces.size() > target) {
        const std::size_t before = sketch.faces.size();
        const std::size_t surplus = before - target;
        const std::size_t aim = std::clamp(surplus / 2, sketch.vertices.size() / 64, sketch.vertices.size() / 4);
        Pass(sketch).run(int(surplus), aim * boldness);
        faces = int(sketch.faces.size());
        boldness = before - sketch.faces.size() < aim / 4 ? 2 * boldness : 1;
    }
}

} // namespace zeb::mesh
