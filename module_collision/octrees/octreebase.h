#pragma once

#include "module_collision/octrees/octreenode.h"

namespace zeb::collision {

/// An octree over a mesh, which must outlive it. It is filled in the mesh's own frame and then placed. One thread
/// at a time.
class OctreeBase
{
public:
    virtual ~OctreeBase() = default;

    /// The levels below the root.
    unsigned int getDepth() const { return m_Depth; }

protected:
    explicit OctreeBase(unsigned int depth)
        : m_Depth(depth)
    {
    }

    unsigned int m_Depth;
};

/// What the octrees of boxes and of spheres share.
template <class Cell, class Item>
class BasicOctree : public OctreeBase
{
public:
    using Node = BasicOctreeNode<Cell, Item>;
    using Pairs = typename Node::Pairs;
    using ItemLists = std::deque<const typename Node::Items*>;

    const Node* getRootNode() const { return &m_Root; }
    Node* getRootNode() { return &m_Root; }
    const zeb::math::Matrix4& getLastTransform() const { return m_Transform; }
    std::size_t size() const { return m_Root.size(); }

    /// Replaces the placement.
    void operator*=(const zeb::math::Matrix4& matrix)
    {
        m_Transform = matrix;
        m_Root.place(matrix);
    }

    /// Removes the empty branches.
    void optimize() { m_Root.optimize(); }

    /// Raises the depth to that of the deepest node below one that stands at the level.
    void calculateDepth(const Node* node, unsigned int level)
    {
        m_Depth = std::max(m_Depth, level + node->getHeight());
    }

    /// Whether getCollisionNodes() would find a pair.
    bool hasCollisionNodes(const BasicOctree& other) const
    {
        return m_Depth >= other.m_Depth ? m_Root.hasPair(other.m_Root, m_Margin) : other.hasCollisionNodes(*this);
    }

    // These mark the nodes of both trees that meet, until resetAllFlags(). Their results point into the trees.

    Pairs getCollisionNodes(BasicOctree* other)
    {
        const bool isFirst = m_Depth >= other->m_Depth;
        BasicOctree& first = isFirst ? *this : *other;
        Pairs pairs;
        first.m_Root.collectPairs(isFirst ? other->m_Root : m_Root, first.m_Margin, pairs);
        return pairs;
    }
    void updateCollisionFlags(BasicOctree* other) { getCollisionNodes(other); }
    /// What this tree's marked leaves hold.
    ItemLists getCollisionPoints(BasicOctree* other)
    {
        updateCollisionFlags(other);
        ItemLists lists;
        m_Root.collectTouched(lists);
        return lists;
    }
    void resetAllFlags() { m_Root.resetFlags(true); }

protected:
    /// A lazy tree gets its nodes as items arrive.
    BasicOctree(unsigned int depth, const Cell& cell, bool isLazy)
        : OctreeBase(depth)
        , m_Root(cell)
    {
        if (!isLazy)
            m_Root.subdivide(depth);
    }

    /// Finds the real depth of a lazy tree once it has been filled.
    void updateDepth()
    {
        m_Depth = 0;
        calculateDepth(&m_Root, 0);
    }

    Node m_Root;
    /// By how much two cells may lie apart and still meet.
    double m_Margin = 0;

private:
    zeb::math::Matrix4 m_Transform = zeb::math::Matrix4::createIdentity();
};

} // namespace zeb::collision
