#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "module_collision/groups/gapdeque.h"
#include "module_collision/groups/grouplist.h"
#include "module_collision/groups/readwritelock.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/pose.h"

#include <functional>
#include <unordered_set>

namespace zeb::collision {

/// Stands for a time step where there is none.
constexpr unsigned long NoTimeStep = ~0ul;

/// The loaded mesh; an empty one for a model that has none.
const zeb::scene::CMeshO& meshOf(const zeb::scene::SceneVCGModel& model);

/// The contact regions of one model over all time steps, with an overlay colour for each step, and with the place at
/// which the model had them.
///
/// Any thread. Every operation takes the lock itself, and the lock may be taken again by its holder. A
/// caller holds it for as long as it uses a list or a group: for reading, or for writing when it changes a
/// group. Its holder never waits for the application thread or for the scene's lock; that goes for the
/// listeners of the groups' events too. Handler::getGuiDeleteLock() is taken first, where it is needed.
///
/// The predecessors of a group are always living groups of the step before.
class CollisionGroups : public zeb::util::ZMemoryManaged<CollisionGroups>
{
public:
    using Face = CollisionGroup::Face;
    using Matrix = CollisionGroup::Matrix;
    /// Steps in which the model rests share one.
    using PosePointer = std::shared_ptr<const zeb::scene::Pose>;

    /// Keeps the model alive, and so the faces of its groups.
    explicit CollisionGroups(const zeb::scene::SceneVCGModel* model);
    ~CollisionGroups() override;

    // The user's settings for all groups

    static void readSettings();
    static void setEnableCalculatePredecessors(bool enable) { m_CalculatePredecessors = enable; }
    static bool calculatesPredecessors() { return m_CalculatePredecessors; }
    /// Whether the faces of a region hang together by edges, and not just by vertices.
    static bool usesFaceAdjacency() { return m_UseFaceAdjacency; }

    zeb::scene::SceneVCGModel* getSceneElement() const { return m_Model.get(); }
    ReadWriteLock& getLock() const { return m_Lock; }
    /// Rises with every change of a step, a group or an overlay colour. Needs no lock.
    std::uint64_t getRevision() const { return m_Revision; }

    /// The number of steps.
    unsigned long getCollisionTimes() const;
    /// Null when there is no such step.
    const GroupList* getCollisionGroupTimeT(unsigned long t) const;
    /// The step that holds the group, which may have died; NoTimeStep when none does.
    unsigned long findTimeStep(const CollisionGroup* group) const;

    /// Where the model stood in that step; null when that is not known, and when there is no such step.
    PosePointer getPoseTimeT(unsigned long t) const;
    void setPoseTimeT(unsigned long t, PosePointer pose);
    /// Multiplies the lengths in all of them.
    void scalePoses(double factor);

    /// Whether a detection at that place would now find other contacts: the user has changed these, or what counts as
    /// a contact. Names, colours and comments don't matter.
    bool isOutdatedTimeT(unsigned long t) const;
    void outdate(unsigned long t);
    void outdate();

    /// Throws std::out_of_range when there is no such step; the setter then does nothing.
    QColor getOverlayColorTimeT(unsigned long t) const;
    void setOverlayColorTimeT(unsigned long t, const QColor& color);
    bool overlayColorEnabled() const { return m_UseOverlayColor; }
    void setUseOverlayColor(bool use);
    /// Makes them all red.
    void initOverlayColors();

    // A new last step from contacts

    /// Each region becomes a group, which takes ID, name and colour from the predecessor with which it shares most
    /// faces, or gets new ones. The groups come by name, and those of one name in the order of the regions. Without a
    /// pose, they are those of the place where the model stands now.
    void appendTimeStep(std::vector<Region> regions, const zeb::scene::Pose* pose = nullptr);
    /// The same from single faces, which any number of threads may add in any order in between.
    void startNewCollisionForTimeT();
    /// False for a face that the open step has already.
    bool addNewCollisonFace(const Face* face);
    /// Reports the percentage after every chunk.
    void addNewCollisonFacesParallel(const FaceSet& faces, bool unused, int chunkSize,
                                     const std::function<void(int)>& progress);
    void finishNewCollisionForTimeT();

    // Steps as wholes

    /// Appends a step, with a red overlay colour and at an unknown place, whose groups have their predecessors already.
    void addCollisionGroupsAndIncTimeT(GroupList groups);
    /// Takes the last step off; its groups lose their predecessors. Null when there is none.
    std::unique_ptr<GroupList> notchLastGroups();
    /// Appends a step with a red overlay colour, and finds its predecessors when that is switched on.
    void latchAsLastGroups(std::unique_ptr<GroupList> groups);
    /// Appends copies of the steps of another container for the same model.
    void appendFrom(const CollisionGroups* other);
    /// The groups of the next step are left without predecessors.
    void deleteTimestep(unsigned long t);
    /// Drops all steps; IDs start again at 0.
    void reset();
    /// Rises whenever any model gets something that reset() drops.
    static std::uint64_t getFillCount() { return m_FillCount; }

    /// The ID of the next group that continues no other.
    long getGroupNameCounter() const;
    void setGroupNameCounter(long counter);

    // Groups. The first three throw zeb::Exception when there is no such step.

    /// Destroys the group, if the step holds it, and sorts the step.
    void deleteGroup(CollisionGroup* group, unsigned long t);
    /// The faces leave their groups, which stay even when empty, and bring their distances along. Links this
    /// step and the next anew, and sorts.
    CollisionGroup* addGroupFromFaces(FaceSet faces, unsigned long t);
    /// Replaces a predecessor in all groups of the step; the replacement may be null.
    void findGroupAndreLink(CollisionGroup* old, CollisionGroup* replacement, unsigned long t);
    /// Destroys the groups of the step for which the test is true, in one pass; the others keep their order.
    void deleteGroupsIf(unsigned long t, const std::function<bool(const CollisionGroup*)>& test);
    /// The predecessors become the groups of the step before that share a face.
    void reCalculatePredecessors(unsigned long t);
    void reCalculatePredecessors();
    /// By name; equal names keep their order.
    void sort(unsigned long t);
    void sort();
    void clearDistFields();

    // Sums over a step; a warning and 0 when there is no such step

    double getCollisonAreaForTimeT(unsigned long t) const;
    double getCollisonAreaForSelectedFacesForTimeT(unsigned long t) const;
    unsigned int getCollidingFacesForTimestep(unsigned long t) const;

    // The face queries of CollisionGroup for all groups of a step. They throw zeb::Exception unless both
    // containers have that step.

    bool hasFaceCollision(unsigned long t, const CollisionGroups* other, const Matrix& mine,
                          const Matrix& others) const;
    void calculateTargetCollidingFaces(unsigned long t, const CollisionGroups* other, const Matrix& mine,
                                       const Matrix& others, FaceSet& faces) const;
    void calculateCollidingFacesPerModel(unsigned long t, const CollisionGroups* other, const Matrix& mine,
                                         const Matrix& others, ModelFaceMap& faces) const;

private:
    friend class CollisionGroup;
    struct Step
    {
        GroupList groups;
        QColor overlayColor;
        PosePointer pose;
        bool isOutdated = false;
    };

    GroupList& requireStep(unsigned long t);
    void pushStep(GroupList groups, const QColor& overlayColor, PosePointer pose = nullptr);
    PosePointer sharePose(const zeb::scene::Pose& pose) const;
    void adopt(GroupList& groups);
    void renumber(unsigned long t);

    static std::atomic<bool> m_CalculatePredecessors;
    static std::atomic<bool> m_UseFaceAdjacency;
    static std::atomic<std::uint64_t> m_FillCount;

    const zeb::util::ZPointer<zeb::scene::SceneVCGModel> m_Model;
    mutable ReadWriteLock m_Lock;
    GapDeque<Step> m_Steps;
    /// The faces of the step that is being built from single ones.
    std::optional<std::unordered_set<const Face*>> m_OpenStep;
    long m_GroupNameCounter = 0;
    std::atomic<bool> m_UseOverlayColor{false};
    std::atomic<std::uint64_t> m_Revision{0};
};

} // namespace zeb::collision
