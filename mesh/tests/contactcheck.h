/*
 * Works out near vertices, contact faces, regions, penetration and the verdict of a sample by
 * exhaustive loops, as a yardstick for the search. Near vertices come first: each live vertex
 * keeps its smallest distance to the vertices of its partners, if below the limit. Faces with such
 * a corner are the contact faces, which are flooded into regions or placed and tested against
 * those of the partner. Ordered maps and sets give the ascending order that exact comparisons
 * need. Area, intersection and the choice of ranks are still taken from the tested code, so these
 * are not checked independently here.
 */
#pragma once

#include "mesh/contact/sample.h"
#include "mesh/contact/search.h"
#include "mesh/contact/triangles.h"
#include "mesh/tests/shapes.h"

#include <algorithm>
#include <numeric>
#include <set>

/// What the search for contacts must answer, worked out with plain loops over all pairs.
namespace zeb::mesh::contact::plain {

using Distances = std::map<std::uint32_t, double>; // by vertex

inline std::map<std::uint32_t, Point> placedVertices(const Body& body)
{
    std::map<std::uint32_t, Point> placed;
    const scene::CMeshO& mesh = body.shape->mesh();
    for (std::uint32_t i = 0; i < mesh.vert.size(); ++i) {
        if (!mesh.vert[i].isDeleted())
            placed[i] = place(body.matrix, mesh.vert[i].P());
    }
    return placed;
}

// Lowers entries that an earlier partner left in `near`, so calls for several targets add up to
// the nearest of all. A vertex is entered only if strictly nearer than `distance`.
inline void addNear(const Body& seeker, const Body& target, double distance, Distances& near)
{
    std::vector<Point> partners;
    for (const auto& [index, partner] : placedVertices(target))
        partners.push_back(partner);
    for (const auto& [index, position] : placedVertices(seeker)) {
        double nearest = near.count(index) ? near[index] : distance;
        for (const Point& partner : partners)
            nearest = std::min(nearest, length(position - partner));
        if (nearest < distance)
            near[index] = nearest;
    }
}

inline Indices facesAround(const scene::CMeshO& mesh, const Distances& near)
{
    Indices faces;
    for (std::uint32_t i = 0; i < mesh.face.size(); ++i) {
        const auto [a, b, c] = shapes::cornersOf(mesh, mesh.face[i]);
        if (!mesh.face[i].isDeleted() && (near.count(a) || near.count(b) || near.count(c)))
            faces.push_back(i);
    }
    return faces;
}

/// Floods each region from its lowest face.
inline std::vector<std::set<std::uint32_t>> connected(const scene::CMeshO& mesh, const Indices& faces, Adjacency by)
{
    // The stated return type copies the two indices. `std::minmax` itself returns references,
    // which would point into the local corners.
    const auto joint = [&](std::uint32_t face, int i) -> std::pair<int, int> {
        // A joint is what neighbours must share: a vertex, written as a pair of twice the same
        // index, or an edge with the lower index first, so that both faces name it alike whichever
        // way they run.
        const shapes::Triangle corners = shapes::cornersOf(mesh, mesh.face[face]);
        return std::minmax(corners[i], corners[by == Adjacency::Edge ? (i + 1) % 3 : i]);
    };
    std::map<std::pair<int, int>, Indices> facesAt;
    for (const std::uint32_t face : faces) {
        for (int i = 0; i < 3; ++i)
            facesAt[joint(face, i)].push_back(face);
    }
    std::vector<std::set<std::uint32_t>> parts;
    for (std::set<std::uint32_t> left(faces.begin(), faces.end()); !left.empty();) {
        std::set<std::uint32_t>& part = parts.emplace_back();
        for (Indices open = {*left.begin()}; !open.empty();) {
            const std::uint32_t face = open.back();
            open.pop_back();
            // A face may be waiting several times, once for each joint that led to it. Being
            // erased from `left` marks it as done, so it is expanded only once and the flood ends.
            if (!left.erase(face))
                continue;
            part.insert(face);
            for (int i = 0; i < 3; ++i) {
                const Indices& neighbours = facesAt[joint(face, i)];
                open.insert(open.end(), neighbours.begin(), neighbours.end());
            }
        }
    }
    return parts;
}

inline NearVertices listOf(const Distances& near)
{
    NearVertices list;
    for (const auto& [index, distance] : near)
        list.push_back({index, distance});
    return list;
}

// A vertex shared by several faces is listed once per region, but by edge adjacency it may appear
// in two regions that meet there. Near vertices without a contact face appear in none. Areas are
// those of the mesh as stored, before placement, and are summed by ascending face, which fixes
// their rounding.
inline Regions regionsOf(const scene::CMeshO& mesh, const Indices& faces, const Distances& near, Adjacency by)
{
    Regions regions;
    for (const std::set<std::uint32_t>& part : connected(mesh, faces, by)) {
        Distances own;
        double area = 0;
        for (const std::uint32_t face : part) {
            area += areaOf(mesh.face[face]);
            for (const int corner : shapes::cornersOf(mesh, mesh.face[face])) {
                if (const auto found = near.find(corner); found != near.end())
                    own.insert(*found);
            }
        }
        regions.push_back({Indices(part.begin(), part.end()), listOf(own), area});
    }
    return regions;
}

inline Triangles placed(const Body& body, const Indices& faces)
{
    Triangles placed;
    for (const std::uint32_t face : faces)
        placed.push_back(place(body.matrix, body.shape->mesh().face[face]));
    return placed;
}

inline Triangles allPlaced(const Body& body)
{
    Indices faces(body.shape->mesh().face.size());
    std::iota(faces.begin(), faces.end(), 0);
    return placed(body, faces);
}

// Returns positions in the two lists, ascending and without repeats. Either both are empty or
// neither is.
inline Intersecting intersecting(const Triangles& first, const Triangles& second)
{
    std::set<std::uint32_t> ofFirst, ofSecond;
    for (std::uint32_t a = 0; a < first.size(); ++a) {
        for (std::uint32_t b = 0; b < second.size(); ++b) {
            if (intersect(first[a], second[b])) {
                ofFirst.insert(a);
                ofSecond.insert(b);
            }
        }
    }
    return {Indices(ofFirst.begin(), ofFirst.end()), Indices(ofSecond.begin(), ofSecond.end())};
}

/// For each body.
inline std::vector<Distances> nearVertices(const Arrangement& arrangement)
{
    // Each pair is searched in both directions, and a body in several pairs collects into one map.
    // Bodies without a pair keep an empty one.
    const auto& [bodies, pairs, distance] = arrangement;
    std::vector<Distances> near(bodies.size());
    for (const auto& [a, b] : pairs) {
        addNear(bodies[a], bodies[b], distance, near[a]);
        addNear(bodies[b], bodies[a], distance, near[b]);
    }
    return near;
}

inline bool penetrates(const Arrangement& arrangement, const std::vector<Distances>& near)
{
    // `near` covers all partners of a body, so a face counts even if its contact is with a body
    // outside the pair being tested.
    const auto contactFaces = [&](std::size_t i) {
        const Body& body = arrangement.bodies[i];
        return placed(body, facesAround(body.shape->mesh(), near[i]));
    };
    return std::any_of(arrangement.pairs.begin(), arrangement.pairs.end(), [&](const Pair& pair) {
        return !intersecting(contactFaces(pair.first), contactFaces(pair.second)).first.empty();
    });
}

inline bool sampleTouches(const Arrangement& arrangement, int percent)
{
    for (const Pair& pair : arrangement.pairs) {
        const Body& mover = arrangement.bodies[pair.first];
        Distances near;
        addNear(mover, arrangement.bodies[pair.second], arrangement.distance, near);
        const auto live = placedVertices(mover);
        const Sample sample(int(live.size()), percent);
        std::uint32_t rank = 0;
        for (const auto& [index, position] : live) {
            // The rank counts live vertices, not indices: if vertex 0 is deleted, vertex 1 has
            // rank 0. It must be asked for before `near`, or it would not advance past vertices
            // that are not near.
            if (sample.contains(rank++) && near.count(index))
                return true;
        }
    }
    return false;
}

} // namespace zeb::mesh::contact::plain
