#pragma once

#include "module_collision/groups/grouplist.h"

namespace zeb::collision {

/// Tells which groups of one step hold a face. Making it and asking it cost what the faces are worth,
/// whatever the size of the mesh and the number of groups.
///
/// It works in an array that belongs to the thread, so a thread has one at a time. The step stays as it is
/// meanwhile.
class StepIndex
{
public:
    struct Overlap
    {
        CollisionGroup* group;
        std::size_t sharedFaces;
    };

    StepIndex(const zeb::scene::CMeshO& mesh, const GroupList& step);
    ~StepIndex();
    StepIndex(const StepIndex&) = delete;
    StepIndex& operator=(const StepIndex&) = delete;

    /// The groups that hold some of the faces, in the order of the step.
    std::vector<Overlap> findOverlaps(const FaceSet& faces);

private:
    /// One of the groups that hold a face; edits and files can put a face into several.
    struct Holder
    {
        std::uint32_t place;
        std::uint32_t next;
    };

    std::uint32_t& firstHolderOf(const zeb::scene::CFaceO* face) const { return mp_FirstHolders[face - mp_FirstFace]; }

    const GroupList& m_Step;
    const zeb::scene::CFaceO* const mp_FirstFace;
    /// For each face of the mesh an index into m_Holders, or 0.
    std::uint32_t* const mp_FirstHolders;
    std::vector<Holder> m_Holders;
    /// For each group; all 0 between two questions.
    std::vector<std::size_t> m_SharedFaces;
};

} // namespace zeb::collision
