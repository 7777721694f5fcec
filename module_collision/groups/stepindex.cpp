/*
 * Leads from each face to a chain of the groups that hold it, and counts along these chains how
 * many faces a set shares with each group. The constructor writes the chains' starts into a zeroed
 * array that the thread uses again and again; the destructor sets them back to zero for the next
 * index.
 */
#include "module_collision/groups/stepindex.h"

#include <cstdlib>

using zeb::scene::CFaceO;

namespace zeb::collision {

namespace {

/// At least so many zeros, which the caller leaves as zeros. Pages of calloc() cost nothing until they are used.
std::uint32_t* getZerosOfThread(std::size_t count)
{
    // Kept until the thread ends, and replaced only by a larger array. That frees the old one,
    // which a StepIndex still alive on this thread would go on using.
    thread_local std::unique_ptr<void, decltype(&std::free)> zeros(nullptr, &std::free);
    thread_local std::size_t size = 0;
    if (count > size) {
        void* const larger = std::calloc(count, sizeof(std::uint32_t));
        if (!larger)
            throw std::bad_alloc();
        zeros.reset(larger);
        size = count;
    }
    return static_cast<std::uint32_t*>(zeros.get());
}

} // namespace

StepIndex::StepIndex(const zeb::scene::CMeshO& mesh, const GroupList& step)
    : m_Step(step)
    , mp_FirstFace(mesh.face.begin())
    , mp_FirstHolders(getZerosOfThread(mesh.face.size()))
    , m_Holders(1)
    , m_SharedFaces(step.size())
{
    // m_Holders begins with one entry that stands for no group, so that index 0 can mean the end
    // of a chain.
    const auto addHolder = [this](std::uint32_t place, std::uint32_t next) {
        m_Holders.push_back({place, next});
        return std::uint32_t(m_Holders.size() - 1);
    };
    for (std::uint32_t place = 0; place < step.size(); ++place) {
        // One entry serves all faces that no earlier group holds. If groups 0 and 1 share a face,
        // entries 1 to 3 are {0, 0}, {1, 0} and {1, 1}, and the face leads to 3, then to 1.
        const std::uint32_t alone = addHolder(place, 0);
        for (const CFaceO* face : step[place]->getFaces()) {
            std::uint32_t& first = firstHolderOf(face);
            first = first ? addHolder(place, first) : alone;
        }
    }
}

StepIndex::~StepIndex()
{
    // Finds the entries through the step, so a face taken out of it meanwhile would stay marked
    // for the next index.
    for (const CollisionGroup* group : m_Step)
        for (const CFaceO* face : group->getFaces())
            firstHolderOf(face) = 0;
}

std::vector<StepIndex::Overlap> StepIndex::findOverlaps(const FaceSet& faces)
{
    // A place is noted only when its count leaves 0, so none comes twice.
    std::vector<std::uint32_t> places;
    for (const CFaceO* face : faces)
        for (std::uint32_t holder = firstHolderOf(face); holder; holder = m_Holders[holder].next)
            if (const std::uint32_t place = m_Holders[holder].place; m_SharedFaces[place]++ == 0)
                places.push_back(place);
    std::sort(places.begin(), places.end());

    std::vector<Overlap> overlaps;
    // Reading a count also resets it for the next question.
    for (const std::uint32_t place : places)
        overlaps.push_back({m_Step[place], std::exchange(m_SharedFaces[place], 0)});
    return overlaps;
}

} // namespace zeb::collision
