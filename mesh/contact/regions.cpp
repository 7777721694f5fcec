#include "mesh/contact/patch.h"
#include "mesh/cornertable.h"

/// Faces are joined on all cores, in the order of the tree, where neighbours lie side by side in memory. Which member
/// stands for a set does not show in the result: regions are numbered, filled and summed up by ascending index.
namespace zeb::mesh::contact {
namespace {

constexpr std::uint32_t None = UINT32_MAX;

/// Union-find for many threads at once. Parents are always lower than their children, so there is no circle whatever
/// the timing, and a parent that another thread has just replaced is still an ancestor.
class Sets
{
public:
    Sets(std::size_t size, Workshop& workshop)
        : m_Parents(size, workshop)
    {
        parallel::forEach(size, [&](std::size_t i) { m_Parents[i].store(std::uint32_t(i), Relaxed); });
    }

    std::size_t size() const { return m_Parents.size(); }

    std::uint32_t find(std::uint32_t member)
    {
        std::uint32_t parent = m_Parents[member].load(Relaxed);
        for (std::uint32_t above; (above = m_Parents[parent].load(Relaxed)) != parent;) {
            m_Parents[member].store(above, Relaxed);
            member = std::exchange(parent, above);
        }
        return parent;
    }

    void join(std::uint32_t a, std::uint32_t b)
    {
        while ((a = find(a)) != (b = find(b))) {
            std::uint32_t higher = std::max(a, b);
            if (m_Parents[higher].compare_exchange_weak(higher, std::min(a, b), Relaxed))
                return;
        }
    }

private:
    static constexpr std::memory_order Relaxed = std::memory_order_relaxed;

    Buffer<std::atomic<std::uint32_t>> m_Parents;
};

/// Gives faces that are connected by shared vertices the same label.
class ByVertices
{
public:
    explicit ByVertices(const Patch& patch)
        : m_Slots(patch.slotCount, patch.workshop())
    {
        patch.forEachFace([&](std::uint32_t, const Patch::Face& face) {
            m_Slots.join(face.slots[0], face.slots[1]);
            m_Slots.join(face.slots[0], face.slots[2]);
        });
    }

    std::size_t labelCount() const { return m_Slots.size(); }
    std::uint32_t labelOf(std::uint32_t, const Patch::Face& face) { return m_Slots.find(face.slots[0]); }

    /// visit(label) for the faces around a vertex, at least once for each label; maybe also for one that no face has.
    template <class Visit>
    void forLabelsAt(std::uint32_t slot, const Visit& visit)
    {
        visit(m_Slots.find(slot));
    }

private:
    Sets m_Slots;
};

/// The same for shared edges.
class ByEdges
{
public:
    explicit ByEdges(const Patch& patch)
        : m_Triangles(trianglesOf(patch))
        , m_Table(patch.slotCount, m_Triangles)
        , m_Faces(m_Triangles.size(), patch.workshop())
    {
        m_Table.forEachVertex([&, edges = std::vector<Entry>()](std::size_t slot, const Corners& corners) mutable {
            listEdges(slot, corners, edges);
            for (std::size_t i = 1; i < edges.size(); ++i) {
                if (edges[i - 1].index == edges[i].index)
                    m_Faces.join(edges[i - 1].value, edges[i].value);
            }
        });
    }

    std::size_t labelCount() const { return m_Faces.size(); }
    std::uint32_t labelOf(std::uint32_t number, const Patch::Face&) { return m_Faces.find(number); }

    template <class Visit>
    void forLabelsAt(std::uint32_t slot, const Visit& visit)
    {
        for (const std::uint32_t corner : m_Table.at(slot))
            visit(m_Faces.find(corner / 4));
    }

private:
    static memory::Scratch<CornerTable::Triangle> trianglesOf(const Patch& patch)
    {
        memory::Scratch<CornerTable::Triangle> triangles(patch.size());
        patch.forEachFace([&](std::uint32_t number, const Patch::Face& face) { triangles[number] = face.slots; });
        return triangles;
    }

    /// The edges whose lower end is this vertex: their other ends, ascending, each with its face.
    void listEdges(std::size_t slot, const Corners& corners, std::vector<Entry>& edges) const
    {
        edges.clear();
        for (const std::uint32_t corner : corners) {
            for (const std::uint32_t step : {1, 2}) {
                if (const std::uint32_t end = m_Triangles[corner / 4][(corner % 4 + step) % 3]; end >= slot)
                    edges.push_back({end, corner / 4});
            }
        }
        std::sort(edges.begin(), edges.end(), [](const Entry& a, const Entry& b) { return a.index < b.index; });
    }

    const memory::Scratch<CornerTable::Triangle> m_Triangles;
    const CornerTable m_Table;
    Sets m_Faces;
};

/// Makes regions of the labels that ByVertices or ByEdges gives to a patch.
template <class Labels>
class Division
{
public:
    Division(const Patch& patch, const scene::CMeshO& mesh)
        : m_Labels(patch)
        , m_Faces(labelledFaces(patch, mesh))
        , m_RegionOfLabel(m_Labels.labelCount(), patch.workshop())
    {
        std::fill(m_RegionOfLabel.begin(), m_RegionOfLabel.end(), None);
        for (Entry& face : m_Faces) {
            std::uint32_t& region = m_RegionOfLabel[face.value];
            if (region == None) {
                region = std::uint32_t(m_Sizes.size());
                m_Sizes.push_back(0);
            }
            ++m_Sizes[face.value = region];
        }
        regions.resize(m_Sizes.size());
    }

    /// areaOf(index)
    template <class AreaOf>
    void addFaces(const AreaOf& areaOf)
    {
        std::vector<std::uint32_t*> nextPlaces(regions.size());
        std::vector<double> areas(regions.size());
        for (std::size_t i = 0; i < regions.size(); ++i) {
            reserveWarm(regions[i].faces, m_Sizes[i]);
            regions[i].faces.resize(m_Sizes[i]);
            nextPlaces[i] = regions[i].faces.data();
        }
        for (const Entry* face = m_Faces.begin(); face != m_Faces.end();) {
            // Through a run of faces of one region, its place and its sum stay in registers.
            const std::uint32_t region = face->value;
            std::uint32_t* place = nextPlaces[region];
            double area = areas[region];
            for (; face != m_Faces.end() && face->value == region; ++face)
                area += areaOf(*place++ = face->index);
            nextPlaces[region] = place;
            areas[region] = area;
        }
        for (std::size_t i = 0; i < regions.size(); ++i)
            regions[i].area = areas[i];
    }

    /// May run beside addFaces().
    void addVertices(const Entries& vertices, const Nearness& nearness)
    {
        std::vector<NearVertices> lists(regions.size());
        for (std::size_t i = 0; i < regions.size(); ++i)
            reserveWarm(lists[i], m_Sizes[i] / 2 + m_Sizes[i] / 64); // enough unless the region is mostly border
        for (const Entry& vertex : vertices) {
            m_Labels.forLabelsAt(vertex.value, [&](std::uint32_t label) {
                if (m_RegionOfLabel[label] == None)
                    return; // a vertex without faces
                NearVertices& list = lists[m_RegionOfLabel[label]];
                if (list.empty() || list.back().index != vertex.index)
                    list.push_back({vertex.index, nearness.distance(vertex.value)});
            });
        }
        for (std::size_t i = 0; i < regions.size(); ++i)
            regions[i].vertices = std::move(lists[i]);
    }

    Regions regions;

private:
    Entries labelledFaces(const Patch& patch, const scene::CMeshO& mesh)
    {
        Entries faces(patch.size(), patch.workshop());
        patch.forEachFace([&](std::uint32_t number, const Patch::Face& face) {
            faces[number] = {face.index, m_Labels.labelOf(number, face)};
        });
        return sortedByIndex(faces, mesh.face.size());
    }

    Labels m_Labels;
    Entries m_Faces; // ascending, with their regions
    Buffer<std::uint32_t> m_RegionOfLabel;
    Indices m_Sizes;
};

/// The regions of a patch, after fill(division).
template <class Fill>
Regions divide(const Patch& patch, const scene::CMeshO& mesh, Adjacency adjacency, const Fill& fill)
{
    const auto filled = [&](auto division) {
        fill(division);
        return std::move(division.regions);
    };
    return adjacency == Adjacency::Vertex ? filled(Division<ByVertices>(patch, mesh))
                                          : filled(Division<ByEdges>(patch, mesh));
}

/// Without a tree, each sixteen vertices of the mesh count as a leaf.
Patch patchOf(const scene::CMeshO& mesh, const Indices& faces, Workshop& workshop)
{
    Slots slots(parallel::blockCount(mesh.vert.size(), Tree::LeafSize));
    Patch patch{{faces.size(), workshop}};
    for (std::size_t i = 0; i < faces.size(); ++i) {
        Patch::Face face = {{}, faces[i]};
        for (int corner = 0; corner < 3; ++corner) {
            const auto vertex = std::uint32_t(mesh.vert.indexOf(mesh.face[faces[i]].V(corner)));
            slots.add(vertex / Tree::LeafSize);
            face.slots[corner] = slots.of(vertex);
        }
        patch.room[i] = face;
    }
    for (std::size_t i = 0; i < faces.size(); i += parallel::BlockSize)
        patch.pieces.push_back({&patch.room[i], patch.room.begin() + std::min(faces.size(), i + parallel::BlockSize)});
    patch.slotCount = slots.size();
    return patch;
}

} // namespace

Regions contactRegions(const scene::CMeshO& mesh, const Tree& tree, const Nearness& nearness, Adjacency adjacency)
{
    const Patch patch = contactFaces(tree, nearness);
    return divide(patch, mesh, adjacency, [&](auto& division) {
        parallel::runIf(patch.pieces.size() > 1, 2, [&](std::size_t task) {
            if (task == 0)
                division.addVertices(nearness.vertices(tree, mesh), nearness);
            else
                division.addFaces([&](std::uint32_t face) { return tree.areas()[face]; });
        });
    });
}

Regions regionsOf(const scene::CMeshO& mesh, Indices faces, Adjacency adjacency)
{
    if (!std::is_sorted(faces.begin(), faces.end()))
        std::sort(faces.begin(), faces.end());
    faces.erase(std::unique(faces.begin(), faces.end()), faces.end());
    Workshop workshop;
    return divide(patchOf(mesh, faces, workshop), mesh, adjacency, [&](auto& division) {
        division.addFaces([&](std::uint32_t face) { return areaOf(mesh.face[face]); });
    });
}

} // namespace zeb::mesh::contact
