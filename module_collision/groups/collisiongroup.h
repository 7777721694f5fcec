#pragma once

#include "kernel/math/matrix.h"
#include "kernel/util/guarded.h"
#include "module_collision/groups/collisionmaps.h"

#include <QColor>
#include <QString>

#include <atomic>
#include <optional>

namespace zeb::collision {

/// One contact region of one model at one time step.
///
/// It takes no lock. While it is part of a CollisionGroups, it is read under the read lock of that and
/// changed under its write lock, and every change raises the revision. Until it first becomes part of one,
/// it fires no events.
class CollisionGroup
{
public:
    using Face = zeb::scene::CFaceO;
    using Vertex = zeb::scene::CVertexO;
    using Matrix = zeb::math::Matrix4;
    using Edge = std::pair<const Vertex*, const Vertex*>;

    /// Named after its ID. With face adjacency faces hang together by edges, otherwise by vertices.
    explicit CollisionGroup(long id = -1, bool faceAdjacency = false);
    /// As a closed step holds it: without vertex adjacency set.
    CollisionGroup(long id, bool faceAdjacency, Region region);
    ~CollisionGroup();
    CollisionGroup(const CollisionGroup&) = delete;
    CollisionGroup& operator=(const CollisionGroup&) = delete;

    /// Without the predecessors.
    std::unique_ptr<CollisionGroup> clone() const;

    long getID() const { return m_ID; }
    QString getName() const { return m_Name; }
    void setName(const QString& name);
    /// Invalid until it is set.
    QColor getColor() const { return m_Color; }
    void setColor(const QColor& color);
    QString getCollisionComment() const { return m_Comment; }
    /// Drops white space at both ends.
    void setCollisionComment(const QString& comment);
    /// The read lock is enough for setting it.
    bool isHighLighted() const { return m_Highlighted; }
    void setHighlighted(bool highlighted);
    bool isFaceAdjacency() const { return m_FaceAdjacency; }

    bool isNormalInverted() const { return m_NormalInverted; }
    void setNormalInverted(bool inverted);
    bool isRightAligned() const { return m_RightAligned; }
    void setRightAligned(bool rightAligned);
    bool isLeftAligned() const { return !m_RightAligned; }
    void setLeftAligned(bool leftAligned) { setRightAligned(!leftAligned); }

    // Faces. Each call is one pass over the group, so many faces go in one call.

    const FaceSet& getFaces() const { return m_Faces; }
    int getNumberOfFaces() const { return static_cast<int>(m_Faces.size()); }
    bool isCollisionGroupMember(const Face* face) const { return m_Faces.contains(face); }
    void addFace(const Face* face);
    void addFaces(const FaceSet& faces);
    void initWithFaceSet(FaceSet faces);
    /// The distances of vertices that no remaining face uses go too.
    void removeFace(const Face* face, bool resetNormal);
    /// False, and nothing has changed, when it held none of them.
    bool removeFaces(const FaceSet& faces, bool resetNormal);
    /// Takes the other's predecessors, faces and distances. Where both have a distance, that of the group
    /// with more distances stays.
    void merge(CollisionGroup* other);

    /// By an edge, or by a vertex of the vertex adjacency set.
    bool isAdjacent(const Face* face) const;
    bool isAdjacent(const CollisionGroup* other) const;
    /// Without face adjacency, the corners of all faces that were added since it was cleared.
    const VertexSet& getVertexAdjacencySet() const { return m_AdjacentVertices; }
    void clearVertexAdjacencySet();

    // Geometry, in the mesh's own frame and units

    /// Computed once until the faces change; so is the normal.
    double getArea() const;
    static double calculateArea(const FaceSet& faces);
    double getAreaOfSelectedFaces() const;
    double getPerimeter() const;
    /// The edges that no other face of the group shares, face after face.
    std::vector<Edge> getBorder() const;
    /// The mean of the faces' normals, turned round when inverted; of length 1, or 0 when there is none.
    zeb::math::Vector4 getNormal() const;
    bool isNormalKnown() const { return m_Normal.get().has_value(); }
    void resetGroupNormal();

    // Predecessors: the groups of the step before that this one continues

    /// In the order of their step.
    const std::vector<CollisionGroup*>& getPreCursors() const { return m_PreCursors; }
    void addGroupReference(CollisionGroup* predecessor);
    void clearGroupReferences();
    /// Nothing happens unless the old one is a predecessor. The replacement may be null.
    void changePreCursorIfNecessary(CollisionGroup* old, CollisionGroup* replacement);

    const DistanceField& getDistanceField() const { return m_Distances; }
    void setDistance(const Vertex* vertex, double distance);
    /// Takes the values of its own corners that have none yet.
    void applyDistanceField(const DistanceField& distances);
    void clearDistField();

    // Face against face, each side placed by its matrix. Touching counts. Any number of threads at once.

    static bool faceCollides(const Face* a, const Face* b, const Matrix& placeA, const Matrix& placeB);
    /// Boxes only prune, so the flag does not change the answer.
    bool hasFaceCollision(const CollisionGroup* other, const Matrix& mine, const Matrix& others,
                          bool skipBoxTest = false) const;
    /// Adds the other group's faces that meet one of this group.
    void calculateTargetCollidingFaces(const CollisionGroup* other, const Matrix& mine, const Matrix& others,
                                       FaceSet& faces) const;
    /// Adds the faces that meet, of this group under the first model and of the other under the second.
    void calculateCollidingFacesPerModel(const CollisionGroup* other, const Matrix& mine, const Matrix& others,
                                         const zeb::scene::SceneElement* myModel,
                                         const zeb::scene::SceneElement* otherModel, ModelFaceMap& faces) const;
    /// Callers bracket their queries with these two; the queries need no threads of their own.
    static void allocateFaceCollisionThreads() {}
    static void deAllocateFaceCollisionThreads() {}

private:
    friend class CollisionGroups;
    friend class GroupXml;

    void facesChanged(bool resetNormal);
    void noteCorners(const FaceSet& faces);
    static bool comesFirstInStep(const CollisionGroup* a, const CollisionGroup* b);
    void raiseRevision();
    void fire(unsigned long event, const void* data = nullptr) const;

    long m_ID;
    QString m_Name;
    QString m_Comment;
    QColor m_Color;
    FaceSet m_Faces;
    DistanceField m_Distances;
    VertexSet m_AdjacentVertices;
    std::vector<CollisionGroup*> m_PreCursors;
    bool m_FaceAdjacency;
    bool m_NormalInverted = false;
    bool m_RightAligned = false;
    std::atomic<bool> m_Highlighted{false};

    /// Negative while it is not known. Readers fill these two, several at once.
    mutable std::atomic<double> m_Area{-1};
    mutable zeb::util::Guarded<std::optional<zeb::math::Vector4>> m_Normal;

    // Kept by the container.
    CollisionGroups* mp_Container = nullptr;
    std::size_t m_PlaceInStep = 0;
    bool m_FiresEvents = false;
};

} // namespace zeb::collision
