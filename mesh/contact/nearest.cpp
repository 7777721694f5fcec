/*
 * Finds the vertices of a seeker that lie nearer to a target than the link's distance, and how
 * near each one is. addBranches() cuts the seeker's tree into branches, each with the front it
 * starts from. search() walks one branch down to its leaves and hands them to a LeafSearch, which
 * sifts partners in floats and measures the rest in doubles. Each call has a LeafSearch of its own
 * and shares only the const link with others. isNear() answers for a single seat by a plain
 * descent without a front.
 */
#include "mesh/contact/nearest.h"

#include "mesh/parallel.h"

namespace zeb::mesh::contact {
namespace {

constexpr int Quarters = Tree::LeafSize / 4;

/// A number for each seat of a leaf.
struct PerSeat
{
    Four quarters[Quarters];

    // Seat 9 is lane 1 of quarter 2.
    float operator[](int seat) const { return quarters[seat / 4][seat % 4]; }
    float least() const { return leastLane(fold(contact::least)); }
    float most() const { return mostLane(fold(contact::most)); }

    Lanes notAbove(float limit) const
    {
        Lanes seats = 0;
        // Quarter i fills the bits from 4 * i on, so lane 1 of quarter 2 sets bit 9, the number of
        // its seat.
        for (int i = 0; i < Quarters; ++i)
            seats |= contact::notAbove(quarters[i], four(limit)) << 4 * i;
        return seats;
    }

private:
    // Joins exactly four quarters, so it holds only for leaves of sixteen seats.
    Four fold(Four (*join)(Four, Four)) const
    {
        return join(join(quarters[0], quarters[1]), join(quarters[2], quarters[3]));
    }
};

// The point must be the same in all lanes, since each lane is set against another seat.
PerSeat squaredDistances(const FourPoints& point, const Tree::Leaf& leaf)
{
    return {{squared(leaf[0] - point), squared(leaf[1] - point), squared(leaf[2] - point), squared(leaf[3] - point)}};
}

/// Adds what a probe reaches of a node, in nodes of about its own size. False when that is more than the front holds.
bool addReached(const Link& link, const Probes& probe, Node node, Front& front)
{
    const auto add = [&](Node reached) {
        if (front.size == Front::Capacity)
            return false;
        front.nodes[front.size++] = reached;
        return true;
    };
    const Boxes& boxes = link.target.tree->vertexBoxes(node);
    Lanes reached = boxes.present & notAbove(squaredGap(probe, boxes), four(link.squaredReach));
    // The children here are leaves, which a front must not hold, so the node itself goes in once
    // one of them is in reach.
    if (reached && node.level == 1)
        return add(node);
    // With a probe of size 2, a child of size 3 is added as it stands, while one of size 4 is
    // opened in turn.
    const Lanes small = notAbove(boxes.size(), 1.5f * probe.size());
    while (reached) {
        const int lane = takeLane(reached);
        if (!(small >> lane & 1 ? add(node.child(lane)) : addReached(link, probe, node.child(lane), front)))
            return false;
    }
    return true;
}

/// False when the narrower front would be too long.
bool narrow(const Link& link, const Probes& probe, const Front& wide, Front& narrower)
{
    // Stops at the first node that does not fit. The narrower front is then incomplete and must
    // not be used.
    return std::all_of(wide.nodes.begin(), wide.nodes.begin() + wide.size,
                       [&](Node node) { return addReached(link, probe, node, narrower); });
}

/// arrive(node, front) for the nodes of a level, or the given one if it is lower, that have a front.
template <class Arrive>
void walkDown(const Link& link, Node node, const Front& front, std::uint32_t level, const Arrive& arrive)
{
    if (node.level <= level)
        return arrive(node, front);
    const Boxes& children = link.seeker.tree->vertexBoxes(node);
    const Probes probes = link.carry(children);
    // The lowest lane goes first, so nodes arrive by ascending leaf. The order of the branches and
    // of the results rests on this.
    for (Lanes open = children.present; open;) {
        const int lane = takeLane(open);
        Front narrower;
        // The wide front covers the whole node, and so this child too: it can stand in when the
        // narrower one overflows, at the price of more tests. An empty front drops the child with
        // all below it.
        if (!narrow(link, probes.lane(lane), front, narrower))
            walkDown(link, node.child(lane), front, level, arrive);
        else if (narrower.size > 0)
            walkDown(link, node.child(lane), narrower, level, arrive);
    }
}

/// Finds the nearest partners for the vertices of one leaf after another.
class LeafSearch
{
public:
    explicit LeafSearch(const Link& link)
        : m_Link(link)
        , m_Target(*link.target.tree)
    {
    }

    void addIfNear(std::uint32_t leaf, const Probes& probe, const Front& front, Span<NearLeaf>& found)
    {
        // Each node of the front keeps at most four. That addChildren() writes four whatever it
        // keeps is covered too: before node i, at most 4 * i places are taken.
        Candidate candidates[4 * Front::Capacity];
        Candidate* end = candidates;
        // addChildren() sifts by this reach, and the leaf before may have drawn it in, so it must
        // be reset before the first call.
        m_SquaredReach = m_Link.squaredReach;
        for (std::size_t i = 0; i < front.size; ++i)
            end = addChildren(probe, front.nodes[i], end);
        if (end == candidates)
            return;
        begin(leaf);
        visit(probe, candidates, end);
        if (m_OfferCount == 0)
            return;
        measure();
        if (m_Near.seats = nearSeats(); m_Near.seats)
            *found.last++ = m_Near;
    }

private:
    /// Far more than a leaf gets unless very many vertices lie at about one place.
    static constexpr std::size_t MostOffers = 1 << 12;

    struct Candidate
    {
        Node node;
        float squaredGap, remoteness;
    };

    /// What one leaf of the target has for one vertex.
    struct Offer
    {
        PerSeat squaredDistances;
        float least;
        int seat;
        std::uint32_t leaf;
    };

    /// Writes four and keeps those in reach: no branch to guess wrongly.
    Candidate* addChildren(const Probes& probe, Node node, Candidate* end) const
    {
        const Boxes& boxes = m_Target.vertexBoxes(node);
        const Four gaps = squaredGap(probe, boxes);
        const Lanes reached = boxes.present & notAbove(gaps, four(m_SquaredReach));
        if (!reached)
            return end;
        // Boxes that overlap the probe all have a gap of 0, so the centres decide between them: at
        // squared distances of 16 and 4 they get 2 and 0.5, and the second goes first.
        const Four remoteness = gaps + 0.125f * squared(probe.centre - boxes.centre);
        for (int lane = 0; lane < 4; ++lane) {
            *end = {node.child(lane), gaps[lane], remoteness[lane]};
            // With lanes 0 and 2 in reach, lane 2 overwrites lane 1, and lane 3 is left beyond the
            // end.
            end += reached >> lane & 1;
        }
        return end;
    }

    void begin(std::uint32_t leaf)
    {
        const Tree& tree = *m_Link.seeker.tree;
        for (int i = 0; i < Quarters; ++i) {
            m_Points[i] = m_Link.carry(tree.leaf(leaf)[i]);
            m_SquaredReaches.quarters[i] = four(m_Link.squaredReach);
        }
        // Infinity stands for no partner yet: it leaves the reach as it is in drawReachesIn() and
        // fails the test in nearSeats().
        m_Nearest.fill(INFINITY);
        m_OfferCount = 0;
        m_Near.leaf = leaf;
        m_Near.distances.fill(INFINITY);
    }

    /// The nearest comes first, since it draws the reaches in most. Sorting the others costs more than it saves.
    void visit(const Probes& probe, Candidate* first, Candidate* last)
    {
        const auto isNearer = [](const Candidate& a, const Candidate& b) { return a.remoteness < b.remoteness; };
        std::iter_swap(first, std::min_element(first, last, isNearer));
        for (const Candidate& candidate : Span<Candidate>{first, last}) {
            // The reach may have shrunk since this candidate was listed.
            if (candidate.squaredGap > m_SquaredReach)
                continue;
            if (candidate.node.level == 0) {
                visitLeaf(candidate.node);
                continue;
            }
            Candidate children[4];
            if (Candidate* const end = addChildren(probe, candidate.node, children); end != children)
                visit(probe, children, end);
        }
    }

    void visitLeaf(Node leaf)
    {
        // A node's boxes are those of its children, so the leaf's own box is one lane of its
        // parent's.
        const Boxes box = m_Target.vertexBoxes(leaf.parent()).lane(leaf.lane());
        Lanes reaching = 0;
        for (int i = 0; i < Quarters; ++i)
            reaching |= notAbove(squaredGap(m_Points[i], box), m_SquaredReaches.quarters[i]) << 4 * i;
        if (!reaching)
            return;
        // Makes room for an offer from each seat, since the loop below writes unchecked. With 40
        // offers and room for 50, it grows to 96. The pointer into the list is taken only
        // afterwards, because resizing may move it.
        if (m_Offers.size() < m_OfferCount + Tree::LeafSize)
            m_Offers.resize(2 * m_OfferCount + Tree::LeafSize);
        const Tree::Leaf& partners = m_Target.leaf(leaf.number);
        Offer* offer = &m_Offers[m_OfferCount];
        while (reaching) {
            const int seat = takeLane(reaching);
            const PerSeat distances = squaredDistances(m_Points[seat / 4].lane(seat % 4), partners);
            const float least = distances.least();
            *offer = {distances, least, seat, leaf.number};
            // An offer out of reach is overwritten by the next one. Each seat comes up once, so
            // the reaches can wait until after the loop.
            offer += least <= m_SquaredReaches[seat];
            m_Nearest[seat] = std::min(m_Nearest[seat], least);
        }
        m_OfferCount = offer - m_Offers.data();
        drawReachesIn();
        if (m_OfferCount > MostOffers)
            measureEarly();
    }

    // Measures the offers so far and drops them, which keeps the list to MostOffers and one leaf
    // more. The reaches must be drawn in first, or partners that are already beaten get measured
    // as well.
    void measureEarly()
    {
        parallel::throwIfStopped();
        measure();
        // The offer that stays in the first place may be measured again at the end. That changes
        // nothing, as measure() only takes minima.
        m_OfferCount = 1; // tells that there were some
        // A partner at the very place of a vertex leaves nothing to look for.
        for (std::uint32_t seat = 0; seat < Tree::LeafSize; ++seat) {
            // No squared distance is as low as -1, and drawReachesIn() never raises a reach, so
            // the seat stays closed for the rest of this leaf.
            if (m_Near.distances[seat] == 0)
                m_SquaredReaches.quarters[seat / 4][seat % 4] = -1;
        }
        m_SquaredReach = m_SquaredReaches.most();
    }

    /// To where a partner may still be nearer in the scene than the one that seems nearest.
    void drawReachesIn()
    {
        for (int i = 0; i < Quarters; ++i) {
            // With a squared distance of 9, a slack of 0.5 and a distortion of 1, the reach is 3 +
            // 1 = 4, and 16 when squared.
            const Four reach = (root(_mm_loadu_ps(&m_Nearest[4 * i])) + 2 * m_Link.slack) * m_Link.distortion;
            m_SquaredReaches.quarters[i] = least(m_SquaredReaches.quarters[i], reach * reach);
        }
        m_SquaredReach = m_SquaredReaches.most();
    }

    void measure()
    {
        for (const Offer& offer : Span<const Offer>{m_Offers.data(), m_Offers.data() + m_OfferCount}) {
            // The reach may have shrunk since the offer was made, so an early offer can have no
            // partner left to measure.
            Lanes partners = offer.squaredDistances.notAbove(m_SquaredReaches[offer.seat]);
            while (partners) {
                const Point position = m_Link.seeker.position(m_Near.leaf * Tree::LeafSize + offer.seat);
                const Point partner = m_Link.target.position(offer.leaf * Tree::LeafSize + takeLane(partners));
                double& nearest = m_Near.distances[offer.seat];
                nearest = std::min(nearest, length(position - partner));
            }
        }
    }

    Lanes nearSeats() const
    {
        Lanes seats = 0;
        // A vertex at exactly the distance is not in contact; hasPartnerIn() draws the same line.
        for (std::uint32_t seat = 0; seat < Tree::LeafSize; ++seat)
            seats |= Lanes(m_Near.distances[seat] < m_Link.distance) << seat;
        // Seats that are not taken went through the search like the others and drop out only here.
        return seats & m_Link.seeker.tree->takenSeats(m_Near.leaf);
    }

    const Link& m_Link;
    const Tree& m_Target;
    Tree::Leaf m_Points;
    std::array<float, Tree::LeafSize> m_Nearest; // squared
    PerSeat m_SquaredReaches;
    float m_SquaredReach; // the longest of them
    // Keeps its size from leaf to leaf to save allocations; only the first m_OfferCount are valid.
    std::vector<Offer> m_Offers;
    std::size_t m_OfferCount;
    NearLeaf m_Near;
};

// Goes depth first and ends at the first partner below the distance. Floats only choose whom to
// measure; the doubles decide.
bool hasPartnerIn(const Link& link, const FourPoints& rough, const Point& position, Node node)
{
    const Tree& target = *link.target.tree;
    if (node.level == 0) {
        for (Lanes seats = squaredDistances(rough, target.leaf(node.number)).notAbove(link.squaredReach); seats;) {
            if (length(position - link.target.position(node.number * Tree::LeafSize + takeLane(seats))) < link.distance)
                return true;
        }
        return false;
    }
    const Boxes& boxes = target.vertexBoxes(node);
    for (Lanes reached = boxes.present & notAbove(squaredGap(rough, boxes), four(link.squaredReach)); reached;) {
        if (hasPartnerIn(link, rough, position, node.child(takeLane(reached))))
            return true;
    }
    return false;
}

} // namespace

void addBranches(const Link& link, std::vector<Branch>& branches)
{
    // The root gets this front untested, so a seeker no higher than Branch::Level becomes one
    // branch even when it is out of reach.
    const Front whole = {1, {link.target.tree->root()}};
    walkDown(link, link.seeker.tree->root(), whole, Branch::Level, [&](Node node, const Front& front) {
        // The branch keeps the link's address, so the link must outlive it.
        branches.push_back({&link, node, front});
    });
}

Span<NearLeaf> search(const Branch& branch, BranchLeaves& room)
{
    parallel::throwIfStopped();
    const Link& link = *branch.link;
    Span<NearLeaf> found = {room.data(), room.data()};
    LeafSearch leafSearch(link);
    // Below a branch of level 3 there are at most 16 nodes of level 1 with four leaves each, 64 in
    // all, which is just what the room holds.
    walkDown(link, branch.node, branch.front, 1, [&](Node node, const Front& front) {
        const Boxes& leaves = link.seeker.tree->vertexBoxes(node);
        const Probes probes = link.carry(leaves);
        for (Lanes open = leaves.present; open;) {
            const int lane = takeLane(open);
            leafSearch.addIfNear(node.child(lane).number, probes.lane(lane), front, found);
        }
    });
    return found;
}

bool isNear(const Link& link, std::uint32_t seat)
{
    const FourPoints rough = link.carry(link.seeker.tree->rough(seat));
    return hasPartnerIn(link, rough, link.seeker.position(seat), link.target.tree->root());
}

} // namespace zeb::mesh::contact
