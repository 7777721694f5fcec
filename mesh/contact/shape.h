#pragma once

#include "mesh/types.h"

#include <memory>

namespace zeb::mesh::contact {

class Tree;

/// A mesh with what the search keeps of it: a box and a tree, each made when it is first needed, in the mesh's own
/// frame. So they serve every placement and every distance.
///
/// The mesh must outlive its shape, and from the first search on keep its positions and faces. It needs no adjacency.
class Shape
{
public:
    explicit Shape(const scene::CMeshO& mesh);
    ~Shape();
    Shape(const Shape&) = delete;
    Shape& operator=(const Shape&) = delete;

    const scene::CMeshO& mesh() const { return m_Mesh; }
    /// Around the vertices that take part.
    const vcg::Box3<double>& box() const;
    /// Threads that ask while the tree is built wait idly: call this before a parallel loop of searches.
    const Tree& tree() const;
    bool hasTree() const;

private:
    struct Kept;

    const scene::CMeshO& m_Mesh;
    const std::unique_ptr<Kept> mp_Kept;
};

} // namespace zeb::mesh::contact
