/*
 * Sorts faces into a tree of spheres by their circumscribed spheres, and decides whether the node
 * pairs found between two trees contain faces that really intersect. The trees stay in the mesh's
 * frame for this: each face is placed on its own, by the matrix of the model that owns its first
 * vertex. Placed spheres sift the candidates before the exact test of the triangles.
 */
#include "module_collision/octrees/octreespheretriangle.h"

#include "module_collision/groups/collisiongroups.h"

using zeb::log::warn;
using zeb::math::Matrix4;
using zeb::scene::CFaceO;
using zeb::scene::CMeshO;

namespace zeb::collision {

namespace {

/// No length grows by more. The largest row sum of MᵀM bounds its eigenvalues, and is exact for a scaled rotation.
double largestStretch(const Matrix4& m)
{
    double largest = 0;
    // Only the upper 3×3 part is read, so a translation has no effect. Scaling the axes by 1, 2
    // and 3 gives row sums of 1, 4 and 9, and so a stretch of 3.
    for (unsigned i = 0; i < 3; ++i) {
        double sum = 0;
        for (unsigned j = 0; j < 3; ++j)
            sum += std::abs(m(0, i) * m(0, j) + m(1, i) * m(1, j) + m(2, i) * m(2, j));
        largest = std::max(largest, sum);
    }
    return std::sqrt(largest);
}

// The matrix belongs to the map given to placeFaces(), which must stay unchanged while this is in
// use.
struct PlacedFace
{
    TriangleSphere info;
    const Matrix4* matrix;
};

/// Clears isComplete when a face has no matrix.
std::vector<PlacedFace> placeFaces(const OctreeSphereTriangleNode& top, const ElementMatrixMap& matrices,
                                   bool& isComplete)
{
    std::vector<PlacedFace> faces;
    // The second node of a pair can be an inner one, so the faces come from all leaves below it. A
    // face held by several leaves is repeated, which costs time but does not change the answer.
    for (const TriangleSphere& info : top.getRecursiveFaces()) {
        const auto matrix = matrices.find(info.face->V(0)->owner);
        if (matrix == matrices.end())
            isComplete = false;
        else
            faces.push_back({info.placed(matrix->second), &matrix->second});
    }
    return faces;
}

bool anyIntersect(const std::vector<PlacedFace>& first, const std::vector<PlacedFace>& second)
{
    for (const PlacedFace& a : first)
        for (const PlacedFace& b : second)
            if (TriangleSphere::spheresInterlap(a.info, b.info) &&
                CollisionGroup::faceCollides(a.info.face, b.info.face, *a.matrix, *b.matrix))
                return true;
    return false;
}

} // namespace

TriangleSphere TriangleSphere::createInfo(const CFaceO* face)
{
    const auto &a = face->V(0)->P(), &b = face->V(1)->P(), &c = face->V(2)->P();
    const double aa = dot(b - c, b - c), bb = dot(c - a, c - a), cc = dot(a - b, a - b);
    // The weights of the corners for the circumcentre, from the squared side lengths. For corners
    // (0,0), (3,0) and (0,4) they are 0, 288 and 288, so the centre is (1.5, 2), with radius 2.5.
    const double alpha = aa * (bb + cc - aa), beta = bb * (cc + aa - bb), gamma = cc * (aa + bb - cc);
    const vcg::Point3<double> center = (alpha * a + beta * b + gamma * c) / (alpha + beta + gamma);
    // The three are equal but for rounding, which is large for a sliver.
    return {face, {toPoint(center), std::max({length(a - center), length(b - center), length(c - center)})}};
}

TriangleSphere TriangleSphere::placed(const Matrix4& matrix) const
{
    constexpr double RoomForRounding = 1 + 1e-9;
    return {face, {matrix * sphere.center, sphere.radius * largestStretch(matrix) * RoomForRounding}};
}

void OctreeSphereTriangle::addOptimizedFace(const CFaceO* face)
{
    m_Root.addOptimizedFace(TriangleSphere::createInfo(face), m_Depth);
}

void OctreeSphereTriangle::fillUpOptimizedOctreeLeafs(const CMeshO* mesh)
{
    for (const CFaceO& face : mesh->face)
        if (!face.isDeleted())
            addOptimizedFace(&face);
    // Must wait until all faces are in, since addOptimizedFace() takes m_Depth as the number of
    // levels to make.
    updateDepth();
}

void OctreeSphereTriangle::fillUpOctreeLeafs(const CMeshO* mesh)
{
    for (const CFaceO& face : mesh->face)
        if (!face.isDeleted())
            m_Root.addFace(TriangleSphere::createInfo(&face));
}

bool OctreeSphereTriangle::hasCollision(const Pairs& pairs, const ElementMatrixMap& matrices)
{
    bool isComplete = true;
    // Stops at the first hit, so faces without a matrix in later pairs go unnoticed. The flag is
    // shared by all pairs to give one warning per call at most.
    const bool collides = std::any_of(pairs.begin(), pairs.end(), [&](const auto& pair) {
        return anyIntersect(placeFaces(*pair.first, matrices, isComplete),
                            placeFaces(*pair.second, matrices, isComplete));
    });
    if (!isComplete)
        warn("no sceneelement defined for vertex");
    return collides;
}

} // namespace zeb::collision
