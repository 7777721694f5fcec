/*
 * Remembers the places to which the program, and not the user, has put the models of a triangle
 * path's parent. Events about shown steps and ended runs note a place, and events about moves,
 * undo and savepoints mark the last one as kept. When asked, it looks through the path's triangles
 * and the noted places for the poses in which most of the models stand now. The noted places are
 * read and changed through one guarded value, and the best match is saved with the project.
 */
#include "module_trajectory/elements/programplaces.h"

#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_history/historyevents.h"
#include "module_project/projectevents.h"
#include "module_scene/io/place.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/io/xmltools.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

using zeb::main::Event;
using zeb::main::listen;
using zeb::trajectory::TrajectoryHandler;
using zeb::trajectory::TrajectoryResult;
using zeb::trajectory::XMLTools;

namespace zeb::scene::trajectory {

namespace {

// Beyond this the oldest place goes: the 101st pushes out the first.
constexpr std::size_t MostPlaces = 100;

/// The poses, among several, in which most of the models stand.
class BestMatch
{
public:
    explicit BestMatch(const SceneElement::List& models)
        : m_Models(models)
    {
    }

    /// Of equal ones the first counts.
    void consider(const Poses& poses)
    {
        // Nothing can beat a match of all models. With no models this holds from the start, and
        // the match stays empty.
        if (m_Standing == m_Models.size())
            return;
        Poses own = selectPoses(poses, m_Models);
        // Starting from 0, poses in which no model stands are never taken. If two of three models
        // stand in the first poses, others with two change nothing, and only all three replace
        // them.
        if (const std::size_t standing = countStanding(own); standing > m_Standing) {
            m_Standing = standing;
            m_Poses = std::move(own);
        }
    }

    const Poses& get() const { return m_Poses; }

private:
    // A copy, because the callers pass a temporary list that is gone after the constructor.
    const SceneElement::List m_Models;
    std::size_t m_Standing = 0;
    Poses m_Poses;
};

} // namespace

ProgramPlaces::ProgramPlaces(SceneTrianglePath& path)
    : m_Path(path)
{
    for (const unsigned long shown : {events::POSITION_CHANGED, events::ADVANCEDPOSITION_CHANGED})
        listen(this, shown, &ProgramPlaces::stepShown);
    for (const unsigned long ended : {events::PATH_AVAILABLE, events::ADVANCEDPATH_AVAILABLE})
        listen(this, ended, &ProgramPlaces::runEnded);
    listen(this, events::COLLISION_TIMET_CHANGED, &ProgramPlaces::timeStepChosen);
    // The start of a run locks the scene for its savepoint, and then puts back what has been looked at meanwhile.
    for (const unsigned long left : {events::SCENE_ELEMENT_TRANSFORM_START, events::UNDO_OR_REDO_DONE,
                                     events::SAVEPOINT_NEW, events::SCENE_TRANSFORM_LOCKED})
        listen(this, left, &ProgramPlaces::placeLeft);
    listen(this, events::PROJECT_LOADED, &ProgramPlaces::projectLoaded);
}

ProgramPlaces::~ProgramPlaces()
{
    // Otherwise the next event would call an object that no longer exists.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

SceneElement::List ProgramPlaces::getModels() const
{
    // A path that hangs below no parent has no models, so nothing is found for it.
    const auto parent = m_Path.getParentSceneElement();
    return parent ? getMovingModels(*parent) : SceneElement::List();
}

Poses ProgramPlaces::find() const
{
    BestMatch match(getModels());
    // Works on a copy, so the places can change while the poses are compared.
    const Noted noted = m_Noted.get();
    for (const auto& triangle : m_Path.getTriangles())
        match.consider(triangle->getElementMatrices());
    // Newest first, since the first of equal matches wins. For the same reason a triangle, looked
    // at before, goes before a noted place that matches as well.
    for (auto place = noted.places.rbegin(); place != noted.places.rend(); ++place)
        match.consider(place->get());
    return match.get();
}

void ProgramPlaces::note(const Poses& poses)
{
    RecordedPoses place;
    place.set(poses);
    m_Noted.with([&place](Noted& noted) {
        // A place that was merely passed through is replaced. Showing steps 3, 4 and 5 in turn
        // leaves just 5; if placeLeft comes after 4, both 4 and 5 stay.
        if (!noted.places.empty() && !noted.isLastKept)
            noted.places.pop_back();
        noted.places.push_back(place);
        noted.isLastKept = false;
        if (noted.places.size() > MostPlaces)
            noted.places.pop_front();
    });
}

/// Its triangles may be about to go.
void ProgramPlaces::takeFrom(const ProgramPlaces& other)
{
    // The list is copied first, and what the other one finds now, perhaps at one of its triangles,
    // is noted on top of it.
    m_Noted = other.m_Noted.get();
    if (const Poses poses = other.find(); !poses.empty())
        note(poses);
}

void ProgramPlaces::noteTriangle(const SceneTriangle& triangle)
{
    // One model that stands at the triangle is enough, and then the poses of all of them there are
    // noted, not their present ones.
    if (const Poses poses = selectPoses(triangle.getElementMatrices(), getModels()); countStanding(poses) > 0)
        note(poses);
}

/// For the step at which the result has just put its models. Who has only stood by was put there before.
void ProgramPlaces::noteStep(const TrajectoryResult& result)
{
    const SceneElement::List models = getModels();
    const auto hasLeft = [&models](const Poses& step) {
        const Poses poses = selectPoses(step, models);
        return countStanding(poses) < poses.size();
    };
    const auto steps = result.getMatrixMapList();
    // A model that is moved from A to B differs from at least one end wherever it stands. One that
    // stands by has the same pose at both ends and has left neither. Models that do not occur in
    // the steps count as not moved.
    const bool isMoved = steps.empty() ? isAlongPoints(result) : hasLeft(steps.front()) || hasLeft(steps.back());
    // Notes where the models stand now, so this has to be called after the result has moved them.
    if (isMoved)
        note(getPoses(models));
}

/// Whether the parent goes along points without matrices, as imported ones are.
bool ProgramPlaces::isAlongPoints(const TrajectoryResult& result) const
{
    return result.getNumberOfSteps() > 0 &&
           TrajectoryHandler::getInstance()->getTrajectoryInfo()->getSceneElement() == m_Path.getParentSceneElement();
}

/// The handler tells of steps, too, that have moved nothing.
void ProgramPlaces::stepShown(const Event* event)
{
    // The event does not say which result it is about except by its sender, so the pointers are
    // compared.
    for (const TrajectoryResult* const result : TrajectoryHandler::getInstance()->getResults())
        if (event->getSender() == result)
            noteStep(*result);
}

/// Also puts the models to a step of the result that is not the current one. A step that was found, or that undo has
/// led to, moves nothing.
void ProgramPlaces::timeStepChosen(const Event* event)
{
    if (event->getSender() == zeb::collision::Handler::getInstance())
        return;
    const SceneElement::List models = getModels();
    const unsigned long step = *static_cast<const unsigned long*>(event->getData());
    // A result counts when it has this step and all of our models that occur there stand at it
    // now. One with fewer steps, or without our models, is passed over.
    for (const TrajectoryResult* const result : TrajectoryHandler::getInstance()->getResults())
        if (const auto steps = result->getMatrixMapList(); step < steps.size())
            if (const Poses poses = selectPoses(steps[step], models);
                !poses.empty() && countStanding(poses) == poses.size())
                noteStep(*result);
}

void ProgramPlaces::runEnded(const Event* event)
{
    TrajectoryHandler& results = *TrajectoryHandler::getInstance();
    // The ID of the event tells which of the two results has ended its run.
    noteStep(*results.getResult(event->getID() == events::PATH_AVAILABLE ? TrajectoryHandler::SIMPLE
                                                                         : TrajectoryHandler::ADVANCED));
}

void ProgramPlaces::placeLeft(const Event*)
{
    // Adds no place itself; it makes the next note go behind the last place instead of over it.
    m_Noted.with([](Noted& noted) { noted.isLastKept = true; });
}

/// Of an older project only the steps tell who has put it there, and they may go.
void ProgramPlaces::projectLoaded(const Event*)
{
    // A place that came with the project, or was noted meanwhile, goes before a guess from the
    // steps.
    if (!m_Noted.get().places.empty())
        return;
    BestMatch match(getModels());
    for (const Poses& step : TrajectoryHandler::getInstance()->getAdvancedTrajectoryInfo()->getMatrixMapList())
        match.consider(step);
    // Empty when none of the models stands at any of the steps, and then nothing is noted.
    if (!match.get().empty())
        note(match.get());
}

void ProgramPlaces::rescale(double factor)
{
    // All noted places change within one access, so no reader sees some in the old scale and some
    // in the new.
    m_Noted.with([factor](Noted& noted) {
        for (RecordedPoses& place : noted.places)
            place.rescale(factor);
    });
}

void ProgramPlaces::saveTo(QXmlStreamWriter& writer) const
{
    // Without a noted place nothing is written, even if a triangle would match. Otherwise only the
    // best match is saved, not the whole list.
    if (m_Noted.get().places.empty())
        return;
    const Poses poses = find();
    XMLTools::writeElementPoses(&writer, &poses);
}

void ProgramPlaces::loadFrom(QXmlStreamReader& reader, Scene& scene)
{
    const XMLTools::NamedPoses poses = XMLTools::readElementMatrices(&reader);
    // One pose that is no valid place discards the whole set, before anything has been added.
    if (!std::all_of(poses.begin(), poses.end(), [](const auto& named) { return isPlace(named.second); }))
        return;
    // The empty place has to be there before the poses are assigned, since addLoaded fills the
    // last one. It is marked as kept so that the next note does not replace it.
    m_Noted.with([](Noted& noted) {
        noted.places.emplace_back();
        noted.isLastKept = true;
    });
    // The callback adds each pose to the path that it is handed, and so captures nothing of this
    // object.
    assignPoses(poses, scene, m_Path, [](SceneElement& path, const SceneElement& model, const Pose& pose) {
        static_cast<SceneTrianglePath&>(path).m_ProgramPlaces.addLoaded(model, pose);
    });
}

void ProgramPlaces::addLoaded(const SceneElement& model, const Pose& pose)
{
    m_Noted.with([&](Noted& noted) {
        // Calling back() on an empty list is undefined, so a pose that finds no place prepared is
        // dropped.
        if (!noted.places.empty())
            noted.places.back().add(model, pose);
    });
}

} // namespace zeb::scene::trajectory
