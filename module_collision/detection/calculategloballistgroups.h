#pragma once

#include "mesh/contact/search.h"
#include "module_collision/groups/facesets.h"

namespace zeb::collision {

/// The step from the contact vertices of an arrangement to what groups are made of: the connected regions of the
/// faces around them. The arrangement must outlive it.
class CalculateGlobalListGroups
{
public:
    CalculateGlobalListGroups(const zeb::mesh::contact::Arrangement& arrangement,
                              zeb::mesh::contact::Adjacency adjacency);

    /// In the order of their lowest faces.
    std::vector<Region> getRegions(std::size_t body, bool withDistances) const;
    /// The faces of all its regions.
    FaceSet getFaces(std::size_t body) const;

private:
    const std::vector<zeb::mesh::contact::Body>& m_Bodies;
    const std::vector<zeb::mesh::contact::Regions> m_Regions;
};

} // namespace zeb::collision
