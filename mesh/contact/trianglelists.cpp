/*
 * Answers for two lists of triangles whether any pair intersects, or which triangles of each list
 * take part in a hit. Both queries turn the lists into arrays of boxes with places, and one
 * recursive search reorders these arrays and hands the pairs it cannot rule out to a visitor,
 * which runs the exact test. The visitor may run on several threads at once, so results are kept
 * in atomic flags that only go from false to true.
 */
#include "mesh/contact/span.h"
#include "mesh/contact/triangles.h"
#include "mesh/parallel.h"

#include <array>

/// Lists are asked about once, so they get no tree. Each list drops what lies outside the box of the other; then the
/// longer one is halved, and each half meets the other list in the same way, until few pairs are left.
namespace zeb::mesh::contact {
namespace {

// Also ends the recursion: above this product the longer list has at least 23 items (22 * 22 is
// only 484), so both halves are shorter than it and not empty.
constexpr std::size_t FewPairs = 512;
// Compared with the sum of both lists: 6000 and 3000 items make 9000, so the halves run in
// parallel; the 3000 and 3000 that follow stay on one thread.
constexpr std::size_t ManyTriangles = 1 << 13;

struct Box
{
    // Inside out, so that the first box added sets every bound and the box of an empty list meets
    // nothing.
    Point low{INFINITY, INFINITY, INFINITY}, high{-INFINITY, -INFINITY, -INFINITY};

    void add(const Box& other)
    {
        for (int i = 0; i < 3; ++i) {
            low[i] = std::min(low[i], other.low[i]);
            high[i] = std::max(high[i], other.high[i]);
        }
    }

    bool meets(const Box& other) const
    {
        // Boxes that only touch do meet.
        const auto along = [&](int i) { return (low[i] <= other.high[i]) & (other.low[i] <= high[i]); };
        return along(0) & along(1) & along(2);
    }
};

struct Item
{
    Box box;
    std::uint32_t place;
};

using Items = Span<Item>;

Items all(std::vector<Item>& items)
{
    return {items.data(), items.data() + items.size()};
}

std::vector<Item> itemsOf(const Triangles& triangles)
{
    std::vector<Item> items;
    items.reserve(triangles.size());
    for (std::uint32_t place = 0; place < triangles.size(); ++place) {
        // Skipped triangles leave a gap, so a place is still the index in the caller's list.
        if (!isFinite(triangles[place]))
            continue;
        Box box;
        for (const Point& p : triangles[place].p)
            box.add({p, p});
        items.push_back({box, place});
    }
    return items;
}

Box boxOf(Items items)
{
    Box box;
    for (const Item& item : items)
        box.add(item.box);
    return box;
}

/// Moves them to the front.
Items within(Items items, const Box& box)
{
    return {items.first,
            std::partition(items.first, items.last, [&](const Item& item) { return item.box.meets(box); })};
}

std::array<Items, 2> halves(Items items, const Box& box)
{
    const Point sides = box.high - box.low;
    const int axis = int(std::max_element(sides.v, sides.v + 3) - sides.v);
    Item* const middle = items.first + items.size() / 2;
    // Only the order around the middle is settled, which is cheaper than sorting; the boxes of the
    // two halves may still overlap.
    std::nth_element(items.first, middle, items.last,
                     [&](const Item& a, const Item& b) { return a.box.low[axis] < b.box.low[axis]; });
    return {{{items.first, middle}, {middle, items.last}}};
}

/// visit(place in a, place in b) for the pairs whose boxes meet, on several threads if they are many, until isDone.
template <class Visit>
void forMeetingBoxes(Items a, Items b, const std::atomic<bool>& isDone, const Visit& visit)
{
    if (isDone)
        return;
    b = within(b, boxOf(a));
    const Box aroundB = boxOf(b);
    // Uses the box of b as already trimmed, which may be smaller and so drops more of a.
    a = within(a, aroundB);
    if (a.size() * b.size() <= FewPairs) {
        for (const Item& first : a) {
            for (const Item& second : b) {
                if (first.box.meets(second.box) && !isDone)
                    visit(first.place, second.place);
            }
        }
        return;
    }
    parallel::throwIfStopped();
    const bool splitsA = a.size() >= b.size();
    const std::array<Items, 2> parts = splitsA ? halves(a, boxOf(a)) : halves(b, aroundB);
    const Items whole = splitsA ? b : a;
    const auto meet = [&](Items part, Items other) {
        // Whichever list was split, visit gets the place in a first.
        forMeetingBoxes(splitsA ? part : other, splitsA ? other : part, isDone, visit);
    };
    if (a.size() + b.size() < ManyTriangles) {
        // This reorders whole but keeps the same items in it, so the next call can use it again.
        meet(parts[0], whole);
        meet(parts[1], whole);
        return;
    }
    std::vector<Item> copy(whole.begin(), whole.end()); // each thread reorders its own
    parallel::run(2, [&](std::size_t i) { meet(parts[i], i == 0 ? whole : all(copy)); });
}

template <class Visit>
void forMeetingBoxes(const Triangles& a, const Triangles& b, const std::atomic<bool>& isDone, const Visit& visit)
{
    std::vector<Item> first = itemsOf(a), second = itemsOf(b);
    forMeetingBoxes(all(first), all(second), isDone, visit);
}

Indices placesOf(const std::vector<std::atomic<bool>>& marks)
{
    Indices places;
    for (std::uint32_t place = 0; place < marks.size(); ++place) {
        if (marks[place])
            places.push_back(place);
    }
    return places;
}

} // namespace

bool anyIntersect(const Triangles& first, const Triangles& second)
{
    // Both the answer and the signal that ends the search early.
    std::atomic<bool> isFound{false};
    forMeetingBoxes(first, second, isFound, [&](std::uint32_t a, std::uint32_t b) {
        if (intersect(first[a], second[b]))
            isFound = true;
    });
    return isFound;
}

Intersecting findIntersecting(const Triangles& first, const Triangles& second)
{
    std::vector<std::atomic<bool>> hitsFirst(first.size()), hitsSecond(second.size());
    const std::atomic<bool> never{false};
    forMeetingBoxes(first, second, never, [&](std::uint32_t a, std::uint32_t b) {
        // A pair is skipped only if both triangles are marked already, since a hit would then add
        // nothing.
        if (!(hitsFirst[a] && hitsSecond[b]) && intersect(first[a], second[b]))
            hitsFirst[a] = hitsSecond[b] = true;
    });
    return {placesOf(hitsFirst), placesOf(hitsSecond)};
}

} // namespace zeb::mesh::contact
