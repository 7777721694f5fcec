#include "module_trajectory/results/displacements.h"

#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

#include <optional>
#include <vector>

using zeb::math::Matrix4;
using zeb::scene::_GlobalScene;
using zeb::scene::Pose;
using zeb::scene::SceneElement;
using zeb::scene::trajectory::isSamePlace;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

namespace {

/// A model that has come back may be short of home by half of this.
constexpr double Unnoticed = 2e-6;

bool areAlike(const Matrix4& a, const Matrix4& b)
{
    return isSamePlace(a, b, Unnoticed);
}

/// How the members of a group stood in the steps of a run.
class MemberPlaces
{
public:
    /// `home` has the group and its members as the first step would have them if none were displaced.
    MemberPlaces(SceneTrajectoryGroup& group, const Poses& home, const StepList<Poses>& steps)
        : m_Group(group.getWeakHandle())
        , m_Frame(home.at(&group).transform)
    {
        std::vector<ElementHandle> models;
        for (const ElementHandle& model : group.getModels())
            if (const auto found = home.find(model); found != home.end()) {
                models.push_back(model);
                m_Members.push_back(model->getWeakHandle());
                m_Home.push_back(m_Frame.getInverse() * found->second.getPlace());
            }
        for (const Poses& step : steps)
            if (const auto placed = step.find(&group); placed != step.end()) {
                m_Frame = placed->second.transform;
                add(step, models, m_Frame);
            }
    }

    bool isAnyDisplaced() const { return !m_Displaced.empty(); }

    /// Adds them, unless some of the group are known already.
    void findDisplaced(const Poses& poses, DeltaMap& deltas) const
    {
        const ElementHandle group = m_Group.lock();
        const auto isMember = [&group](const auto& entry) {
            return entry.first->findFirstParentOfType(SceneTrajectoryGroup::TypeName) == group;
        };
        if (std::any_of(deltas.begin(), deltas.end(), isMember))
            return;
        const double scale = _GlobalScene()->getGlobalScalingFactor() / m_SceneScale;
        const Present present = getPresent(poses, scale);
        for (std::size_t i = 0; i < present.size(); ++i)
            if (const std::optional<Matrix4> home = findHome(present, i)) {
                const auto getDistance = [&](unsigned axis) {
                    return ((*present[i])(axis, 3) - (*home)(axis, 3)) * scale;
                };
                deltas[m_Members[i].lock()] = {getDistance(0), getDistance(1), getDistance(2), 1};
            }
    }

private:
    /// The places of the members in the axes of their group.
    using Arrangement = std::vector<Matrix4>;
    /// In the scene; none for members that have left the group.
    using Present = std::vector<std::optional<Matrix4>>;

    void add(const Poses& step, const std::vector<ElementHandle>& models, const Matrix4& frame)
    {
        Arrangement places = m_Home;
        for (std::size_t i = 0; i < models.size(); ++i)
            if (const auto found = step.find(models[i]); found != step.end())
                if (const Matrix4 place = found->second.getPlace(); !areAlike(frame * m_Home[i], place))
                    places[i] = frame.getInverse() * place;
        // While the group goes on, they differ by rounding at every step.
        const auto isSame = [](const Matrix4& a, const Matrix4& b) { return isSamePlace(a, b); };
        if (places != m_Home &&
            (m_Displaced.empty() || !std::equal(places.begin(), places.end(), m_Displaced.back().begin(), isSame)))
            m_Displaced.push_back(std::move(places));
    }

    Present getPresent(const Poses& poses, double scale) const
    {
        Present places(m_Members.size());
        const ElementHandle group = m_Group.lock();
        for (std::size_t i = 0; group && i < places.size(); ++i)
            if (const ElementHandle model = m_Members[i].lock();
                model && model->findFirstParentOfType(SceneTrajectoryGroup::TypeName) == group)
                if (const auto found = poses.find(model); found != poses.end())
                    places[i] = found->second.scaled(1 / scale).getPlace();
        return places;
    }

    /// Where the member would stand at home, if it stands as the run had displaced it.
    std::optional<Matrix4> findHome(const Present& present, std::size_t member) const
    {
        for (const Arrangement& then : m_Displaced)
            if (present[member] && then[member] != m_Home[member])
                if (const std::optional<Matrix4> frame = findFrame(present, member, then))
                    return *frame * m_Home[member];
        return std::nullopt;
    }

    /// Where the group is if this member stands in it as it did then. The scene tells, or another member, which may be
    /// at home or displaced too.
    std::optional<Matrix4> findFrame(const Present& present, std::size_t member, const Arrangement& then) const
    {
        const auto isIn = [&](const Matrix4& frame, const Arrangement& places) {
            return areAlike(frame * places[member], *present[member]);
        };
        bool isAtHome = false;
        for (std::size_t other = 0; other < present.size(); ++other) {
            if (other == member || !present[other])
                continue;
            const Matrix4 ifHome = *present[other] * m_Home[other].getInverse();
            if (isIn(ifHome, m_Home)) {
                // It may have stood still while the group went on: at home in a former step, displaced in the last.
                isAtHome |= !areAlike(m_Frame * then[other], *present[other]);
                continue;
            }
            for (const Matrix4& frame : {ifHome, *present[other] * then[other].getInverse()})
                if (isIn(frame, then))
                    return frame;
        }
        return !isAtHome && isIn(m_Frame, then) ? std::optional(m_Frame) : std::nullopt;
    }

    SceneElement::WeakHandle m_Group;
    std::vector<SceneElement::WeakHandle> m_Members;
    Arrangement m_Home;
    /// All others that the run has made, in its order.
    std::vector<Arrangement> m_Displaced;
    /// Where the group stood in the last step.
    Matrix4 m_Frame;
    /// That of the scene then. All places follow it.
    double m_SceneScale = _GlobalScene()->getGlobalScalingFactor();
};

using PlacesOfGroups = std::vector<std::shared_ptr<const MemberPlaces>>;

constexpr std::size_t MostNoted = 50;

/// The latest first. A savepoint, or a look at a triangle, may lead back to where an earlier run has left them.
zeb::util::Guarded<PlacesOfGroups> g_Noted;

PlacesOfGroups collect(const Poses& home, const StepList<Poses>& steps)
{
    PlacesOfGroups found;
    for (const auto& [element, pose] : home)
        if (auto* const group = dynamic_cast<SceneTrajectoryGroup*>(element.get()))
            if (const auto places = std::make_shared<MemberPlaces>(*group, home, steps); places->isAnyDisplaced())
                found.push_back(places);
    return found;
}

void note(PlacesOfGroups latest)
{
    g_Noted.with([&latest](PlacesOfGroups& noted) {
        latest.insert(latest.end(), noted.begin(), noted.end());
        latest.resize(std::min(latest.size(), MostNoted));
        noted.swap(latest);
    });
}

DeltaMap findIn(const PlacesOfGroups& groups, const Poses& poses)
{
    DeltaMap deltas;
    for (const auto& places : groups)
        places->findDisplaced(poses, deltas);
    return deltas;
}

Poses takeBack(Poses poses, const DeltaMap& deltas)
{
    for (const auto& [model, delta] : deltas)
        if (const auto found = poses.find(model); found != poses.end())
            for (unsigned axis = 0; axis < 3; ++axis)
                found->second.transform(axis, 3) -= delta[axis];
    return poses;
}

Poses getPresentPoses()
{
    return getPoses(_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName));
}

} // namespace

void noteDisplacements(const StepList<Poses>& steps)
{
    if (!steps.empty())
        note(collect(takeBack(steps.front(), findIn(g_Noted.get(), steps.front())), steps));
}

void noteDisplacements(const DeltaMap& present)
{
    Poses poses = getPresentPoses();
    for (const ElementHandle& group : _GlobalScene()->getSceneElementsOfType(SceneTrajectoryGroup::TypeName))
        poses.emplace(group, getPose(*group));
    note(collect(takeBack(poses, present), StepList<Poses>(std::deque<Poses>{poses})));
}

void acceptDisplacements()
{
    g_Noted.exchange({});
}

DeltaMap findDisplaced()
{
    return findIn(g_Noted.get(), getPresentPoses());
}

DeltaMap findDisplaced(const StepList<Poses>& steps)
{
    return steps.empty() ? DeltaMap() : findIn(collect(steps.front(), steps), getPresentPoses());
}

} // namespace zeb::trajectory
