#pragma once

#include "mesh/contact/placing.h"

namespace zeb::mesh::contact {

/// A vertex in contact, with the distance in the scene to its nearest partner.
struct NearVertex
{
    std::uint32_t index;
    double distance;

    bool operator==(const NearVertex& o) const { return index == o.index && distance == o.distance; }
};

/// By ascending index.
using NearVertices = std::vector<NearVertex>;

/// What two faces must share to be connected.
enum class Adjacency { Vertex, Edge };

struct Region
{
    /// Ascending.
    Indices faces;
    /// The corners of these faces that are in contact.
    NearVertices vertices;
    /// In the mesh's own units: areaOf() of the faces, added one by one in their order.
    double area = 0;

    bool operator==(const Region& o) const { return faces == o.faces && vertices == o.vertices && area == o.area; }
};

/// By their lowest face.
using Regions = std::vector<Region>;

/// Heron's formula; 0 for a sliver whose product turns negative.
inline double areaOf(const Point& p0, const Point& p1, const Point& p2)
{
    const double a = length(p0 - p1), b = length(p1 - p2), c = length(p2 - p0);
    const double s = (a + b + c) * 0.5;
    const double product = s * (s - a) * (s - b) * (s - c);
    return product > 0 ? std::sqrt(product) : 0;
}

inline double areaOf(const scene::CFaceO& face)
{
    return areaOf(face.V(0)->P(), face.V(1)->P(), face.V(2)->P());
}

/// The connected parts of any faces of a mesh, given in any order, also twice. They have no vertices in contact.
/// Needs no tree, and costs what the list is worth.
Regions regionsOf(const scene::CMeshO& mesh, Indices faces, Adjacency adjacency);

} // namespace zeb::mesh::contact
