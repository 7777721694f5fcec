#pragma once

#include "kernel/math/matrix.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <vector>

namespace zeb::collision {

/// The direction of an octant along an axis, ±1. Octants go from (+,+,+), (+,+,−) … to (−,−,−).
constexpr double octantSign(int octant, int axis)
{
    return octant & (4 >> axis) ? -1 : 1;
}

/// A node of any octree. A Cell is a box or a sphere, with getOctant(), transformed() and meets();
/// takes(cell, item) tells whether an item belongs into it.
///
/// A node keeps its cell as built, which decides what it holds, and as placed, which decides what it meets.
template <class Cell, class Item>
class BasicOctreeNode
{
public:
    using Node = BasicOctreeNode;
    using Children = std::vector<std::unique_ptr<Node>>;
    using Items = std::vector<Item>;
    enum Flag : unsigned { Leaf = 1, Touched = 2, FirstOfPair = 4, SecondOfPair = 8 };

    /// A leaf of the deeper tree, and a node of the other one that it meets.
    struct sCollisionNodes
    {
        const Node* first;
        const Node* second;
    };
    using Pairs = std::deque<sCollisionNodes>;

    explicit BasicOctreeNode(const Cell& cell, int octant = 0)
        : m_Built(cell)
        , m_Placed(cell)
        , m_Octant(octant)
    {
    }

    /// As placed.
    const Cell& getCell() const { return m_Placed; }
    const zeb::math::Vector4& getCenter() const { return m_Placed.getCenter(); }
    /// For nodes that are spheres.
    double getRadius() const { return m_Placed.radius; }
    /// For nodes that are boxes: the box as that placement of the tree would put it.
    auto getTransformedBox(const zeb::math::Matrix4& matrix) const { return m_Built.transformed(matrix).box; }
    /// Null when there are none.
    const Children* getChilds() const { return m_Children.empty() ? nullptr : &m_Children; }
    /// Null unless it is a leaf.
    const Items* getPoints() const { return isLeaf() ? &m_Items : nullptr; }
    const Items* getElements() const { return getPoints(); }
    /// The items of all leaves below and including it; one that several hold comes once for each.
    Items getRecursiveFaces() const
    {
        Items all;
        forAll([&all](const Node& node) { all.insert(all.end(), node.m_Items.begin(), node.m_Items.end()); });
        return all;
    }

    /// Whether the item belongs into it.
    bool isInside(const Item& item) const { return takes(m_Built, item); }
    bool collide(const Node& other, double margin) const { return m_Placed.meets(other.m_Placed, margin); }

    unsigned getFlags() const { return m_Flags; }
    bool isLeaf() const { return m_Flags & Leaf; }
    bool isCollision() const { return m_Flags & Touched; }

    /// The number of getRecursiveFaces().
    std::size_t size() const
    {
        return sum([](const Node& node) { return node.m_Items.size(); });
    }
    std::size_t getNumberOfLeafNodes() const
    {
        return sum([](const Node& node) { return std::size_t(node.isLeaf()); });
    }
    std::size_t getNumberOfNodes() const
    {
        return sum([](const Node&) { return std::size_t(1); });
    }
    /// An estimate of the bytes of one.
    static constexpr std::size_t nodeMemory() { return 168; }
    /// The levels below it.
    unsigned getHeight() const
    {
        unsigned height = 0;
        for (const auto& child : m_Children)
            height = std::max(height, child->getHeight() + 1);
        return height;
    }
    /// Parents first.
    template <class Visit>
    void forAll(const Visit& visit) const
    {
        visit(*this);
        for (const auto& child : m_Children)
            child->forAll(visit);
    }

    /// Makes all nodes down to that many levels below it.
    void subdivide(unsigned levels)
    {
        if (levels == 0) {
            m_Flags |= Leaf;
            return;
        }
        for (int octant = 0; octant < 8; ++octant)
            addChild(octant, m_Children.end()).subdivide(levels - 1);
    }

    /// Passes the item down the existing nodes, to the first of each level that takes it. False when none does.
    bool addPoint(const Item& item)
    {
        if (isLeaf())
            return store(item);
        Node* const child = findChildFor(item);
        return child && child->addPoint(item);
    }

    /// Passes it down all paths that take it.
    bool addFace(const Item& item)
    {
        if (isLeaf())
            return store(item);
        bool isStored = false;
        for (const auto& child : m_Children)
            isStored |= child->isInside(item) && child->addFace(item);
        return isStored;
    }

    /// As addPoint(), but makes the nodes that the path lacks. Existing children are asked before new ones.
    bool addOptimizedPoint(const Item& item, unsigned levels)
    {
        if (levels == 0)
            return store(item);
        if (Node* const child = findChildFor(item))
            return child->addOptimizedPoint(item, levels - 1);
        for (int octant = 0; octant < 8; ++octant)
            if (takes(m_Built.getOctant(octant), item))
                return addChild(octant, m_Children.end()).addOptimizedPoint(item, levels - 1);
        return false;
    }

    /// As addFace(), but makes the nodes that are lacking. The children stay in the order of their octants.
    void addOptimizedFace(const Item& item, unsigned levels)
    {
        if (levels == 0) {
            store(item);
            return;
        }
        for (int octant = 0; octant < 8; ++octant) {
            if (!takes(m_Built.getOctant(octant), item))
                continue;
            const auto place = std::find_if(m_Children.begin(), m_Children.end(),
                                            [octant](const auto& child) { return child->m_Octant >= octant; });
            const bool exists = place != m_Children.end() && (*place)->m_Octant == octant;
            (exists ? **place : addChild(octant, place)).addOptimizedFace(item, levels - 1);
        }
    }

    /// Removes the branches without items; a node that has no child left becomes a leaf.
    void optimize()
    {
        for (const auto& child : m_Children)
            child->optimize();
        const auto isEmpty = [](const auto& child) { return child->m_Children.empty() && child->m_Items.empty(); };
        m_Children.erase(std::remove_if(m_Children.begin(), m_Children.end(), isEmpty), m_Children.end());
        if (m_Children.empty())
            m_Flags |= Leaf;
    }

    /// Lifts the leaves to that many levels below it, which is 1 at least.
    void shrink(unsigned levels)
    {
        if (levels > 1) {
            for (const auto& child : m_Children)
                child->shrink(levels - 1);
            return;
        }
        Children leaves;
        moveLeavesTo(leaves);
        m_Children = std::move(leaves);
    }

    void place(const zeb::math::Matrix4& matrix)
    {
        changeAll([&matrix](Node& node) { node.m_Placed = node.m_Built.transformed(matrix); });
    }

    void setFlags(unsigned flags, bool recursive)
    {
        changeAll([flags](Node& node) { node.m_Flags = flags; }, recursive);
    }
    /// A leaf stays one.
    void resetFlags(bool recursive)
    {
        changeAll([](Node& node) { node.m_Flags &= Leaf; }, recursive);
    }
    /// Empties all leaves below and including it.
    void clearElements()
    {
        changeAll([](Node& node) { node.m_Items.clear(); });
    }

    /// Walks both trees at the same pace down to this one's leaves, and marks the nodes that meet.
    void collectPairs(Node& other, double margin, Pairs& pairs)
    {
        if (!collide(other, margin))
            return;
        m_Flags |= isLeaf() ? Touched | FirstOfPair : Touched;
        other.m_Flags |= isLeaf() ? Touched | SecondOfPair : Touched;
        if (isLeaf())
            pairs.push_back({this, &other});
        for (const auto& child : m_Children) {
            if (other.m_Children.empty())
                child->collectPairs(other, margin, pairs);
            else if (child->collide(other, margin))
                for (const auto& partner : other.m_Children)
                    child->collectPairs(*partner, margin, pairs);
        }
    }

    /// Whether collectPairs() would find one. Stops at the first, and marks nothing.
    bool hasPair(const Node& other, double margin) const
    {
        if (!collide(other, margin))
            return false;
        const auto hasPairBelow = [&](const auto& child) {
            const auto withPartner = [&](const auto& partner) { return child->hasPair(*partner, margin); };
            if (other.m_Children.empty())
                return child->hasPair(other, margin);
            return child->collide(other, margin) &&
                   std::any_of(other.m_Children.begin(), other.m_Children.end(), withPartner);
        };
        return isLeaf() || std::any_of(m_Children.begin(), m_Children.end(), hasPairBelow);
    }

    /// The lists of the marked leaves below it, or its own.
    void collectTouched(std::deque<const Items*>& lists) const
    {
        if (isLeaf())
            lists.push_back(&m_Items);
        for (const auto& child : m_Children)
            if (child->isCollision())
                child->collectTouched(lists);
    }

private:
    template <class Change>
    void changeAll(const Change& change, bool recursive = true)
    {
        change(*this);
        if (recursive)
            for (const auto& child : m_Children)
                child->changeAll(change);
    }

    Node& addChild(int octant, typename Children::iterator before)
    {
        return **m_Children.insert(before, std::make_unique<Node>(m_Built.getOctant(octant), octant));
    }

    Node* findChildFor(const Item& item) const
    {
        for (const auto& child : m_Children)
            if (child->isInside(item))
                return child.get();
        return nullptr;
    }

    bool store(const Item& item)
    {
        m_Flags |= Leaf;
        m_Items.push_back(item);
        return true;
    }

    void moveLeavesTo(Children& leaves)
    {
        for (auto& child : m_Children) {
            if (child->isLeaf())
                leaves.push_back(std::move(child));
            else
                child->moveLeavesTo(leaves);
        }
    }

    template <class Value>
    std::size_t sum(const Value& value) const
    {
        std::size_t total = 0;
        forAll([&](const Node& node) { total += value(node); });
        return total;
    }

    Cell m_Built;
    Cell m_Placed;
    int m_Octant;
    unsigned m_Flags = 0;
    Children m_Children;
    Items m_Items;
};

} // namespace zeb::collision
