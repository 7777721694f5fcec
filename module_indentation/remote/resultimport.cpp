/*
 * Matches what another machine has computed for one position with the grid and the scene of the
 * job that runs here. An answer is first read into a job of its own, with the names that were
 * noted when the project was written, and then its results are turned into findings that refer to
 * the local grid. noteNames() therefore has to come before the first answer is read. One result
 * that does not fit discards the whole answer, so that a position is never counted in part.
 */
#include "module_indentation/remote/resultimport.h"

#include "kernel/log/warn.h"
#include "kernel/main/threads/activity.h"
#include "module_indentation/remote/protocol.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

#include <QElapsedTimer>
#include <QXmlStreamReader>

#include <algorithm>
#include <cmath>
#include <numeric>

using zeb::log::warn;
using zeb::main::Activity;
using zeb::scene::SceneVCGModel;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::indentation {

namespace {

std::array<double, 4> componentsOf(const Vector4& vector)
{
    return {vector[0], vector[1], vector[2], vector[3]};
}

/// Self angles are computed on both sides, and may differ in their last bits.
std::uint32_t findNearest(const std::vector<double>& angles, double angle)
{
    // Of two angles equally near, the first in the list wins.
    const auto isNearer = [angle](double a, double b) { return std::abs(a - angle) < std::abs(b - angle); };
    return std::uint32_t(std::min_element(angles.begin(), angles.end(), isNearer) - angles.begin());
}

} // namespace

ResultImport::ResultImport(const GridJob& job)
    : m_Grid(job.getGrid())
    , m_MovingElement(job.getMovingElement())
    , m_Root(zeb::scene::_GlobalScene()->getRootNode())
    , m_Models(m_Root->findAllChildsOfType(SceneVCGModel::TypeName, true))
    , m_Directions(m_Grid->getRotations().size())
{
    std::iota(m_Directions.begin(), m_Directions.end(), 0);
    // The directions stay where they are and only their places are sorted. The place also breaks
    // ties: if directions 3 and 7 are equal, the binary search in findDirection() arrives at 3.
    std::sort(m_Directions.begin(), m_Directions.end(), [&](std::uint32_t a, std::uint32_t b) {
        const Grid::Points& directions = m_Grid->getRotations();
        return std::make_pair(componentsOf(directions[a]), a) < std::make_pair(componentsOf(directions[b]), b);
    });
}

void ResultImport::noteNames()
{
    m_Names.clear();
    for (const QString& type : {SceneVCGModel::TypeName, SceneTrajectoryGroup::TypeName})
        for (const ElementHandle& element : m_Root->findAllChildsOfType(type, true))
            m_Names.emplace_back(element->getName(), element);
}

QString ResultImport::getNameElsewhere(const ElementHandle& modelOrGroup) const
{
    // A linear search by element, since names may occur twice. An element that was not noted goes
    // by its present name.
    const auto found =
        std::find_if(m_Names.begin(), m_Names.end(), [&](const auto& named) { return named.second == modelOrGroup; });
    return found == m_Names.end() ? modelOrGroup->getName() : found->first;
}

JobPointer ResultImport::readJob(const QByteArray& answer, const std::function<bool()>& isStopped) const
{
    // In milliseconds. A stop has no effect on the reading during the first second, so a small
    // answer that has already arrived is still used, while a huge one is cut off soon after.
    constexpr int Patience = 1000;
    QElapsedTimer time;
    time.start();
    JobPointer job;
    protocol::readElement(
        answer, [&] { return time.elapsed() > Patience && isStopped(); },
        [&](QXmlStreamReader* reader) {
            const Activity::Scope work(Activity::ForStranger, this);
            // atEnd() is also true after an error, so the loop ends for a payload that is empty,
            // broken or cut off.
            while (!reader->atEnd() && !(reader->isStartElement() && reader->name() == QLatin1String("job")))
                reader->readNext();
            // One position has a placement for each pair of direction and self angle: 100
            // directions and 12 self angles allow for 1200 results.
            const std::size_t most = m_Grid->getRotations().size() * m_Grid->getSelfAngles().size();
            job = reader->isStartElement() ? GridJob::load(reader, m_Root.get(), most, getNewNames()) : nullptr;
            // After a stop the error comes from the cut made here and says nothing about the peer.
            if (reader->hasError() && !isStopped())
                warn(reader->errorString());
        });
    // A job that was read to its end is returned even if the run has stopped meanwhile.
    if (!job && isStopped())
        return nullptr;
    if (!job)
        warn("Could not load GridJob");
    return job;
}

/// The user may have renamed models since the job began.
zeb::history::NewNames ResultImport::getNewNames() const
{
    zeb::history::NewNames names;
    // Maps the noted name to the present one, and leaves out what has kept its name. If a model
    // noted as "a" is now called "b", the entry leads from "a" to "b".
    for (const auto& [name, element] : m_Names)
        if (const QString present = element->getName(); present != name)
            names.insert(name, present);
    return names;
}

std::optional<std::vector<Finding>> ResultImport::importResults(GridJob& received, PositionQueue::Position sent) const
{
    // Places in the lists of a grid can only be compared between grids of the same type.
    if (received.getGrid()->getType() != m_Grid->getType()) {
        warn("Could not import results from different gridtype");
        return std::nullopt;
    }
    // The selected faces are those of this scene.
    received.reCalculateArea();
    std::vector<Finding> findings;
    for (const GridJob::Result& result : received.getResults()) {
        std::optional<Finding> finding = importResult(*result, sent);
        if (!finding)
            return std::nullopt;
        findings.push_back(std::move(*finding));
    }
    return findings;
}

std::optional<Finding> ResultImport::importResult(const GridJob::GridResultEntry& received,
                                                  PositionQueue::Position sent) const
{
    // `sent` has to be a place in the local list of positions; it is not checked here.
    const Vector4& position = m_Grid->getPositions()[sent];
    if (!received.position || !(*received.position == position)) {
        warn("Could not find local position vector");
        return std::nullopt;
    }
    const std::optional<std::uint32_t> direction = findDirection(received);
    if (!direction) {
        warn("Could not find local direction vector");
        return std::nullopt;
    }
    if (!isComplete(received)) {
        warn("A remote result lacks matrices or contact regions");
        return std::nullopt;
    }
    const Attempt attempt{sent, findNearest(m_Grid->getSelfAngles(), received.selfAngle), *direction};
    // The copy would still point to vectors outside the local grid. Position and direction are
    // pointers, so both are set to the local vectors, and the two indices to the places that
    // belong to them.
    const auto result = std::make_shared<GridJob::GridResultEntry>(received);
    result->position = &position;
    result->direction = &m_Grid->getRotations()[*direction];
    result->positionIndex = sent;
    result->directionIndex = *direction;
    // The area is the one that importResults() has recalculated before, with the local selection,
    // so it can be ranked against findings made here.
    return Finding{attempt, result->area, result};
}

/// A grid can have the same direction several times, so the place that the peer tells counts first.
std::optional<std::uint32_t> ResultImport::findDirection(const GridJob::GridResultEntry& received) const
{
    const Grid::Points& directions = m_Grid->getRotations();
    if (!received.direction)
        return std::nullopt;
    // The index comes from the peer, so its range is checked before it is used. When it does not
    // lead to the same direction, the search by components below decides.
    if (received.directionIndex < directions.size() && directions[received.directionIndex] == *received.direction)
        return std::uint32_t(received.directionIndex);
    const auto components = componentsOf(*received.direction);
    const auto found = std::lower_bound(
        m_Directions.begin(), m_Directions.end(), components,
        [&](std::uint32_t place, const auto& wanted) { return componentsOf(directions[place]) < wanted; });
    // The lower bound is merely the first direction that is not smaller, so it still has to be
    // compared for equality.
    const bool isFound = found != m_Directions.end() && componentsOf(directions[*found]) == components;
    return isFound ? std::make_optional(*found) : std::nullopt;
}

bool ResultImport::isComplete(const GridJob::GridResultEntry& received) const
{
    // Each model of the scene needs a matrix and contact groups with exactly one time step, even
    // if it touches nothing. createGroups() of the grid search stores them in this way.
    const auto hasAll = [&received](const ElementHandle& model) {
        const auto groups = received.collisionGroups.find(model.get());
        return received.elementMatrices.count(model) && groups != received.collisionGroups.end() &&
               groups->second->getCollisionTimes() == 1;
    };
    // The moving element is asked for separately, because it may be a group and then is not among
    // the models.
    return received.elementMatrices.count(m_MovingElement) && std::all_of(m_Models.begin(), m_Models.end(), hasAll);
}

} // namespace zeb::indentation
