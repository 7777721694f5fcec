#pragma once

#include "mesh/contact/nearest.h"
#include "mesh/contact/ordering.h"
#include "mesh/parallel.h"

namespace zeb::mesh::contact {

/// Numbers the few leaves that a contact touches, so that work on it needs no array of the size of the mesh. A vertex
/// of such a leaf has a *slot*: its seat, with the leaf's number in place of the leaf.
class Slots
{
public:
    explicit Slots(std::size_t leafCount)
        : m_Pages(parallel::blockCount(leafCount, PageSize))
        , m_Numbers(PageSize, None)
    {
    }

    /// Gives the leaf the next number unless it has one.
    void add(std::uint32_t leaf)
    {
        std::uint32_t& page = m_Pages[leaf / PageSize];
        if (page == 0) {
            page = std::uint32_t(m_Numbers.size());
            m_Numbers.resize(page + PageSize, None);
        }
        if (std::uint32_t& number = m_Numbers[page + leaf % PageSize]; number == None) {
            number = std::uint32_t(m_Leaves.size());
            m_Leaves.push_back(leaf);
        }
    }

    /// By their numbers.
    const Indices& leaves() const { return m_Leaves; }
    std::size_t size() const { return m_Leaves.size() * Tree::LeafSize; }

    std::uint32_t of(std::uint32_t seat) const
    {
        const std::uint32_t leaf = seat / Tree::LeafSize;
        return m_Numbers[m_Pages[leaf / PageSize] + leaf % PageSize] * Tree::LeafSize + seat % Tree::LeafSize;
    }

private:
    static constexpr std::uint32_t PageSize = 128;
    static constexpr std::uint32_t None = UINT32_MAX;

    Indices m_Pages; // where each begins among the numbers; 0 for none
    Indices m_Numbers, m_Leaves;
};

/// The vertices of one body that are in contact. The slots of its leaves are the first ones.
struct Nearness
{
    std::vector<NearLeaf*> leaves;

    double distance(std::uint32_t slot) const
    {
        return leaves[slot / Tree::LeafSize]->distances[slot % Tree::LeafSize];
    }
    /// With their slots, by ascending index.
    Entries vertices(const Tree& tree, const scene::CMeshO& mesh) const;
};

/// Faces that are to be divided into regions, in any order.
struct Patch
{
    struct Face
    {
        std::array<std::uint32_t, 3> slots;
        std::uint32_t index;
    };

    Buffer<Face> room;
    /// Stretches of the room, each work for one thread.
    std::vector<Span<Face>> pieces = {};
    std::size_t slotCount = 0;

    std::size_t size() const;
    Workshop& workshop() const { return room.workshop(); }

    /// visit(number, face) on all cores; the numbers run through all pieces.
    template <class Visit>
    void forEachFace(const Visit& visit) const
    {
        parallel::run(pieces.size(), [&](std::size_t piece) {
            std::size_t number = 0;
            for (std::size_t before = 0; before < piece; ++before)
                number += pieces[before].size();
            for (const Face& face : pieces[piece])
                visit(std::uint32_t(number++), face);
        });
    }
};

/// The faces around the vertices.
Patch contactFaces(const Tree& tree, const Nearness& nearness);

Regions contactRegions(const scene::CMeshO& mesh, const Tree& tree, const Nearness& nearness, Adjacency adjacency);

} // namespace zeb::mesh::contact
