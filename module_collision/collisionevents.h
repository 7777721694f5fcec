#pragma once

#include "kernel/events/eventhandler.h"

/// Numbers of the events of the group "Collision". The comments tell data and sender, which may be used
/// during the call only; where nothing is said there is none. Events come on any thread.
namespace zeb::events {

inline const unsigned long OPEN_COLLISION_GUI = EventHandler::addEvent("Collision", "OPEN_COLLISION_GUI");
/// The step to be shown, an unsigned long. From the Handler it tells which one is in view, and no model moves for it.
/// From all others it is the user's choice, and the models go where they stood in that step. The sender, if there is
/// one, knows it already.
inline const unsigned long COLLISION_TIMET_CHANGED = EventHandler::addEvent("Collision", "COLLISION_TIMET_CHANGED");
/// A bool, whether overlay colours are on; sent by the colour panel.
inline const unsigned long COLLISION_OVERLAY_CHANGED = EventHandler::addEvent("Collision", "COLLISION_OVERLAY_CHANGED");
/// A bool, whether moves are followed by a detection.
inline const unsigned long COLLISION_ACTIVATION_CHANGED =
    EventHandler::addEvent("Collision", "COLLISION_ACTIVATION_CHANGED");
/// The step, an unsigned int; sent by the Handler.
inline const unsigned long TIMESTEP_DELETED = EventHandler::addEvent("Collision", "TIMESTEP_DELETED");
inline const unsigned long COLLISION_APPEARANCE_CHANGED =
    EventHandler::addEvent("Collision", "COLLISION_APPEARANCE_CHANGED");
inline const unsigned long ALLTIMESTEPS_DELETED = EventHandler::addEvent("Collision", "ALLTIMESTEPS_DELETED");
inline const unsigned long LOCK_COLLISIONTOOLS = EventHandler::addEvent("Collision", "LOCK_COLLISIONTOOLS");
inline const unsigned long UNLOCK_COLLISIONTOOLS = EventHandler::addEvent("Collision", "UNLOCK_COLLISIONTOOLS");
/// Null, sent by the CollisionGroups of a model that has left; comes while the scene is locked.
inline const unsigned long COLLISIONGROUPS_REMOVED = EventHandler::addEvent("Collision", "COLLISIONGROUPS_REMOVED");
/// The CollisionGroups of which the user has edited a group.
inline const unsigned long COLLISIONGROUPS_DATA_CHANGED =
    EventHandler::addEvent("Collision", "COLLISIONGROUPS_DATA_CHANGED");
/// The old name, a QString, sent by the CollisionGroup; may come under the locks of the groups.
inline const unsigned long COLLISIONGROUP_RENAMED = EventHandler::addEvent("Collision", "COLLISIONGROUP_RENAMED");
/// Null, sent by the CollisionGroup that is being destroyed; may come under the locks of the groups.
inline const unsigned long COLLISIONGROUP_DELETED = EventHandler::addEvent("Collision", "COLLISIONGROUP_DELETED");
/// Null, sent by the CollisionGroup; may come under the locks of the groups.
inline const unsigned long COLLISIONGROUP_NORMAL_CHANGED =
    EventHandler::addEvent("Collision", "COLLISIONGROUP_NORMAL_CHANGED");
/// The CollisionGroup that the collision window is to show.
inline const unsigned long SHOW_COLLISIONGROUP = EventHandler::addEvent("Collision", "SHOW_COLLISIONGROUP");
/// The CollisionGroups that got further steps, sent by their model.
inline const unsigned long COLLISIONGROUPS_CHANGED = EventHandler::addEvent("Collision", "COLLISIONGROUPS_CHANGED");
/// A bool: true when a run starts, false when it has ended.
inline const unsigned long DETECT_COLLISION = EventHandler::addEvent("Collision", "DETECT_COLLISION");

} // namespace zeb::events
