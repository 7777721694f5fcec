#pragma once

#include "kernel/events/eventhandler.h"
#include "kernel/main/event/event.h"
#include "module_trajectory/results/steptypes.h"

#include <deque>

/// Numbers of the events of the group "Trajectory". The comments tell data and sender, which may be used during
/// the call only. Events come on any thread, and may come while the scene is locked.
namespace zeb::events {

/// A NewPathEvent.
inline const unsigned long PATH_AVAILABLE = EventHandler::addEvent("Trajectory", "PATH_AVAILABLE");
/// A NewAdvancedPathEvent.
inline const unsigned long ADVANCEDPATH_AVAILABLE = EventHandler::addEvent("Trajectory", "ADVANCEDPATH_AVAILABLE");
inline const unsigned long PATH_CALCULATION_STARTED = EventHandler::addEvent("Trajectory", "PATH_CALCULATION_STARTED");
/// The step, an unsigned long that may be NoPosition; sent by the simple result.
inline const unsigned long POSITION_CHANGED = EventHandler::addEvent("Trajectory", "POSITION_CHANGED");
/// The same of the advanced result.
inline const unsigned long ADVANCEDPOSITION_CHANGED = EventHandler::addEvent("Trajectory", "ADVANCEDPOSITION_CHANGED");
/// The TrajectoryInfo; sent by itself or by the handler, or without a sender.
inline const unsigned long POINTS_CHANGED = EventHandler::addEvent("Trajectory", "POINTS_CHANGED");
/// The same of the AdvancedTrajectoryInfo.
inline const unsigned long ADVANCEDPOINTS_CHANGED = EventHandler::addEvent("Trajectory", "ADVANCEDPOINTS_CHANGED");
/// The new TrajectoryHandler::MODE, sent by the handler.
inline const unsigned long MODE_CHANGED = EventHandler::addEvent("Trajectory", "MODE_CHANGED");
/// A bool, whether the results follow the collision's time step; sent by the handler.
inline const unsigned long SYNC_CHANGED = EventHandler::addEvent("Trajectory", "SYNC_CHANGED");
/// The proper-motion map, sent by its group.
inline const unsigned long PROPERMOTIONMAP_CHANGED = EventHandler::addEvent("Trajectory", "PROPERMOTIONMAP_CHANGED");

namespace trajectory {

/// What both kinds of calculation hand over. It all belongs to the firer, and no list is null.
struct PathEvent : zeb::main::Event
{
    const zeb::trajectory::DeltaMap* const m_Deltas;
    /// For each step the complete matrices.
    const std::deque<zeb::trajectory::ElementMatrixMap>* const m_MatrixMapList;
    const std::deque<bool>* const m_IsProperMotion;

protected:
    PathEvent(unsigned long id, const zeb::trajectory::DeltaMap* deltas,
              const std::deque<zeb::trajectory::ElementMatrixMap>* matrices, const std::deque<bool>* isProperMotion)
        : Event(id, nullptr, nullptr)
        , m_Deltas(deltas)
        , m_MatrixMapList(matrices)
        , m_IsProperMotion(isProperMotion)
    {
    }
};

struct NewPathEvent : PathEvent
{
    NewPathEvent(const std::deque<zeb::math::Vector4>* points, const zeb::trajectory::DeltaMap* deltas,
                 const std::deque<zeb::trajectory::ElementMatrixMap>* matrices, const zeb::scene::SceneElement* element,
                 const std::deque<bool>* isProperMotion)
        : PathEvent(PATH_AVAILABLE, deltas, matrices, isProperMotion)
        , m_Points(points)
        , m_SceneElement(element)
    {
    }

    const std::deque<zeb::math::Vector4>* const m_Points;
    /// The model or group that moved.
    const zeb::scene::SceneElement* const m_SceneElement;
};

struct NewAdvancedPathEvent : PathEvent
{
    NewAdvancedPathEvent(const std::deque<zeb::trajectory::ResultTriangle>* triangles,
                         const zeb::trajectory::DeltaMap* deltas,
                         const std::deque<zeb::trajectory::ElementMatrixMap>* matrices,
                         const std::deque<bool>* isProperMotion)
        : PathEvent(ADVANCEDPATH_AVAILABLE, deltas, matrices, isProperMotion)
        , m_Triangles(triangles)
    {
    }

    const std::deque<zeb::trajectory::ResultTriangle>* const m_Triangles;
};

} // namespace trajectory

} // namespace zeb::events
