#pragma once

#include "mesh/contact/search.h"
#include "mesh/contact/tree.h"

#include <algorithm>
#include <memory_resource>
#include <optional>

namespace zeb::mesh::contact {

/// A body with its tree.
///
/// The matrix can be inverted and stretches no direction much more than another. For a body whose own does, the tree is
/// made of the placed vertices, for this one search, and the matrix is the identity.
struct Actor
{
    explicit Actor(const Body& body);

    Point position(std::uint32_t seat) const { return place(matrix, tree->position(seat)); }

    const Tree* tree;
    Matrix matrix;
    std::array<Point, 3> inverse; // rows, without the shift
    double leastStretch, mostStretch;
    /// How far rounding may have moved a placed vertex.
    double noise;
    std::unique_ptr<const Tree> placedTree;
};

/// How one actor, the seeker, looks for another, the target: in the frame of the target's tree.
class Link
{
public:
    Link(const Actor& seeker, const Actor& target, double distance);

    /// From the seeker's frame into the target's.
    FourPoints carry(const FourPoints& points) const
    {
        const FourPoints turned = turn(points);
        return {turned.x + m_Shift.x, turned.y + m_Shift.y, turned.z + m_Shift.z};
    }
    Probes carry(const Boxes& boxes) const;
    /// The same frame for rough positions of the seeker as the given one is for those of the target.
    BoxFrame forSeeker(const BoxFrame& frame) const;

    const Actor& seeker;
    const Actor& target;
    const double distance;
    /// More than any length between rough positions or boxes can be wrong by.
    float slack;
    /// The square of the longest rough length that may be below the distance in the scene.
    float squaredReach;
    /// Of two lengths in the target's frame, the one that is shorter in the scene can be so many times the other.
    float distortion;

private:
    FourPoints turn(const FourPoints& p) const { return {dot(m_Rows[0], p), dot(m_Rows[1], p), dot(m_Rows[2], p)}; }

    FourPoints m_Rows[3] = {}, m_Shift = {};
};

/// The pairs of an arrangement that may touch, ready for the search. Bodies that are far from all their partners get no
/// actor and need no tree. A stage for a few bodies allocates nothing.
class Stage
{
public:
    explicit Stage(const Arrangement& arrangement);

    /// Both ways of one pair.
    struct Meeting
    {
        Link forth, back;
    };

    const std::pmr::vector<Meeting>& meetings() const { return m_Meetings; }
    /// Null for a body that has none.
    const Actor* actor(std::size_t body) const { return m_Actors[body] ? &*m_Actors[body] : nullptr; }

    /// Whether holds(link) is true for any link with this seeker.
    template <class Condition>
    bool anyLinkFrom(const Actor& seeker, const Condition& holds) const
    {
        return std::any_of(m_Meetings.begin(), m_Meetings.end(), [&](const Meeting& meeting) {
            return (&meeting.forth.seeker == &seeker && holds(meeting.forth)) ||
                   (&meeting.back.seeker == &seeker && holds(meeting.back));
        });
    }

private:
    std::byte m_Room[4096];
    std::pmr::monotonic_buffer_resource m_Memory{m_Room, sizeof m_Room};
    std::pmr::vector<std::optional<Actor>> m_Actors{&m_Memory};
    std::pmr::vector<Meeting> m_Meetings{&m_Memory};
};

} // namespace zeb::mesh::contact
