#include "mesh/contact/nearest.h"
#include "mesh/contact/search.h"
#include "mesh/contact/triangles.h"
#include "mesh/parallel.h"

/// The face boxes of both trees are walked down together, always splitting the larger one and taking the nearer pair
/// first, until two faces intersect. Only then is it asked whether they are contact faces. Nearly every placement is
/// decided within a few steps on the calling thread; one that is not begins again on all cores.
namespace zeb::mesh::contact {
namespace {

constexpr std::size_t StepsAlone = 1 << 11;
constexpr std::uint32_t TaskLevel = 4; // 4096 vertices
constexpr std::size_t BatchSize = 64;  // faces; leaves have about 32
constexpr std::size_t StepsUnasked = 1 << 8;

struct NodePair
{
    Node seeker, target;
};

/// Walks through the pairs of nodes whose face boxes meet. Before it splits a pair it asks visit(pair, box of the
/// target's node), which must not answer Split for two leaves.
enum class Next { Split, Skip, Stop };

template <class Visit>
class PairWalk
{
public:
    PairWalk(const Link& link, const Visit& visit)
        : m_Link(link)
        , m_Seeker(*link.seeker.tree)
        , m_Target(*link.target.tree)
        , m_Visit(visit)
    {
    }

    /// True when it was stopped.
    bool from(NodePair pair) const
    {
        const Probes probe = m_Link.carry(m_Seeker.faceBoxes(pair.seeker.parent())).lane(pair.seeker.lane());
        return walk(pair, probe, m_Target.faceBoxes(pair.target.parent()).lane(pair.target.lane()));
    }

private:
    bool walk(NodePair pair, const Probes& probe, const Boxes& box) const
    {
        if (const Next next = m_Visit(pair, box); next != Next::Split)
            return next == Next::Stop;
        if (pair.target.level == 0 || (pair.seeker.level > 0 && probe.size()[0] > box.size()[0])) {
            const Boxes& children = m_Seeker.faceBoxes(pair.seeker);
            const Probes probes = m_Link.carry(children);
            return anyMeeting(probes, box, children.present, [&](int lane) {
                return walk({pair.seeker.child(lane), pair.target}, probes.lane(lane), box);
            });
        }
        const Boxes& children = m_Target.faceBoxes(pair.target);
        return anyMeeting(probe, children, children.present, [&](int lane) {
            return walk({pair.seeker, pair.target.child(lane)}, probe, children.lane(lane));
        });
    }

    /// Whether holds(lane) for any lane in which probe and box meet; asks for the nearest first.
    template <class Condition>
    bool anyMeeting(const Probes& probes, const Boxes& boxes, Lanes present, const Condition& holds) const
    {
        Lanes open = present & notAbove(squaredGap(probes, boxes), four(m_Link.slack * m_Link.slack));
        const Four apart = squared(probes.centre - boxes.centre);
        while (open) {
            Lanes others = open;
            int nearest = takeLane(others);
            while (others) {
                const int lane = takeLane(others);
                nearest = apart[lane] < apart[nearest] ? lane : nearest;
            }
            if (holds(nearest))
                return true;
            open &= ~(1u << nearest);
        }
        return false;
    }

    const Link& m_Link;
    const Tree &m_Seeker, &m_Target;
    const Visit& m_Visit;
};

/// Some faces of a leaf with their bounds.
struct Batch
{
    /// Takes faces from the list until it is full, and keeps those that reach into the window.
    Batch(const Tree& tree, Span<const Tree::Face>& list, const BoxFrame& frame, const Bounds& window, float slack)
    {
        for (; list.first != list.last && size < BatchSize; ++list.first) {
            const Bounds tight = tree.boundsOf(*list.first, frame);
            items[size] = {tight.low - slack, tight.high + slack, list.first};
            size += items[size].bounds().meets(window);
        }
    }

    struct Item
    {
        Four low, high;
        const Tree::Face* face;

        Bounds bounds() const { return {low, high}; }
    };

    const Item* begin() const { return items; }
    const Item* end() const { return items + size; }

    Bounds bounds() const
    {
        Bounds all;
        for (const Item& item : *this)
            all.add(item.bounds());
        return all;
    }

    std::size_t size = 0;
    Item items[BatchSize];
};

/// `box` is the same in all lanes.
BoxFrame frameOf(const Boxes& box)
{
    const auto across = [&](Four FourPoints::*part) {
        return Four{(box.axes[0].*part)[0], (box.axes[1].*part)[0], (box.axes[2].*part)[0], 0};
    };
    const FourPoints axes = {across(&FourPoints::x), across(&FourPoints::y), across(&FourPoints::z)};
    return {axes, -dot(axes, box.centre)};
}

Triangle triangleOf(const Actor& actor, const Tree::Face& face)
{
    return {{actor.position(face.seats[0]), actor.position(face.seats[1]), actor.position(face.seats[2])}};
}

/// The verdict on one pair of bodies.
class Verdict
{
public:
    Verdict(const Stage& stage, const Link& link)
        : m_Stage(stage)
        , m_Link(link)
    {
    }

    bool penetrates() const
    {
        std::size_t steps = 0;
        const bool isStopped = cutsBelow(roots(), [&] { return ++steps > StepsAlone; });
        return steps > StepsAlone ? penetratesOnAllCores() : isStopped;
    }

    /// Goes on after a cut. Adds the faces of each, in no order and with repetitions.
    void collectCuts(Indices& ofSeeker, Indices& ofTarget) const
    {
        const std::vector<NodePair> tasks = gatherTasks();
        std::vector<Cuts> cuts(tasks.size());
        parallel::run(tasks.size(), [&](std::size_t task) {
            cutsBelow(
                tasks[task], [] { return false; }, &cuts[task]);
        });
        for (const Cuts& ofTask : cuts)
            for (const auto& [first, second] : ofTask) {
                ofSeeker.push_back(first);
                ofTarget.push_back(second);
            }
    }

private:
    using Cuts = std::vector<std::pair<std::uint32_t, std::uint32_t>>;

    NodePair roots() const { return {m_Link.seeker.tree->root(), m_Link.target.tree->root()}; }

    std::vector<NodePair> gatherTasks() const
    {
        std::vector<NodePair> tasks;
        const auto gather = [&](NodePair pair, const Boxes&) {
            if (std::max(pair.seeker.level, pair.target.level) > TaskLevel)
                return Next::Split;
            tasks.push_back(pair);
            return Next::Skip;
        };
        PairWalk(m_Link, gather).from(roots());
        return tasks;
    }

    bool penetratesOnAllCores() const
    {
        const std::vector<NodePair> tasks = gatherTasks();
        std::atomic<bool> isFound{false};
        parallel::run(tasks.size(), [&](std::size_t task) {
            if (!isFound && cutsBelow(tasks[task], [&] { return isFound.load(std::memory_order_relaxed); }))
                isFound = true;
        });
        return isFound;
    }

    /// Also true when it gives up. A cut that goes into `cuts` does not end the search.
    template <class GivesUp>
    bool cutsBelow(NodePair start, const GivesUp& givesUp, Cuts* cuts = nullptr) const
    {
        std::size_t steps = 0;
        const auto visit = [&](NodePair pair, const Boxes& box) {
            if (++steps % StepsUnasked == 0)
                parallel::throwIfStopped();
            if (givesUp())
                return Next::Stop;
            if (pair.seeker.level > 0 || pair.target.level > 0)
                return Next::Split;
            return leavesCut(pair, box, cuts) ? Next::Stop : Next::Skip;
        };
        return PairWalk(m_Link, visit).from(start);
    }

    /// In the frame of the target's box the faces of both leaves lie nearly flat, so their bounds there are tight.
    bool leavesCut(NodePair leaves, const Boxes& box, Cuts* cuts) const
    {
        const Tree &seeker = *m_Link.seeker.tree, &target = *m_Link.target.tree;
        const BoxFrame targetFrame = frameOf(box), seekerFrame = m_Link.forSeeker(targetFrame);
        const Four half = {box.half[0][0], box.half[1][0], box.half[2][0], 0};
        for (Span<const Tree::Face> mine = seeker.faces(leaves.seeker.number); mine.size() > 0;) {
            const Batch first(seeker, mine, seekerFrame, {-half, half}, m_Link.slack);
            if (first.size == 0)
                continue;
            for (Span<const Tree::Face> theirs = target.faces(leaves.target.number); theirs.size() > 0;) {
                if (batchesCut(first, Batch(target, theirs, targetFrame, first.bounds(), 0), cuts))
                    return true;
                if (theirs.size() > 0) // of a vertex with very many faces
                    parallel::throwIfStopped();
            }
        }
        return false;
    }

    bool batchesCut(const Batch& first, const Batch& second, Cuts* cuts) const
    {
        for (const Batch::Item& b : second) {
            for (const Batch::Item& a : first) {
                if (!a.bounds().meets(b.bounds()) || !contactFacesCut(*a.face, *b.face))
                    continue;
                if (!cuts)
                    return true;
                cuts->emplace_back(a.face->index, b.face->index);
            }
        }
        return false;
    }

    bool contactFacesCut(const Tree::Face& a, const Tree::Face& b) const
    {
        if (!intersect(triangleOf(m_Link.seeker, a), triangleOf(m_Link.target, b)))
            return false;
        parallel::throwIfStopped();
        return isContactFace(m_Link.seeker, a) && isContactFace(m_Link.target, b);
    }

    bool isContactFace(const Actor& actor, const Tree::Face& face) const
    {
        return m_Stage.anyLinkFrom(actor, [&](const Link& link) {
            return isNear(link, face.seats[0]) || isNear(link, face.seats[1]) || isNear(link, face.seats[2]);
        });
    }

    const Stage& m_Stage;
    const Link& m_Link;
};

} // namespace

bool penetrates(const Arrangement& arrangement)
{
    const Stage stage(arrangement);
    return std::any_of(stage.meetings().begin(), stage.meetings().end(),
                       [&](const Stage::Meeting& meeting) { return Verdict(stage, meeting.forth).penetrates(); });
}

std::vector<Indices> findCrossingFaces(const Arrangement& arrangement, std::size_t movers)
{
    const Stage stage(arrangement);
    std::vector<Indices> faces(arrangement.bodies.size());
    for (const auto& [first, second] : arrangement.pairs)
        for (const Stage::Meeting& meeting : stage.meetings())
            if (const Link& link = meeting.forth; first < movers && second >= movers &&
                                                  &link.seeker == stage.actor(first) &&
                                                  &link.target == stage.actor(second))
                Verdict(stage, link).collectCuts(faces[first], faces[second]);
    for (Indices& ofBody : faces) {
        std::sort(ofBody.begin(), ofBody.end());
        ofBody.erase(std::unique(ofBody.begin(), ofBody.end()), ofBody.end());
    }
    return faces;
}

} // namespace zeb::mesh::contact
