#pragma once

#include "kernel/events/eventhandler.h"

/// Numbers of the events of the group "Scene". The comments tell the data; the sender is the
/// scene where nothing else is said. Both may be used during the call only.
namespace zeb::events {

/// The added SelectedPoint.
inline const unsigned long POINTS_SELECTED = EventHandler::addEvent("Scene", "POINTS_SELECTED");
/// The removed SelectedPoint, or null when all went.
inline const unsigned long POINTS_DESELECTED = EventHandler::addEvent("Scene", "POINTS_DESELECTED");
inline const unsigned long POINTS_REPLACED = EventHandler::addEvent("Scene", "POINTS_REPLACED");
/// A list of element handles, the new selection; no sender.
inline const unsigned long SCENE_ELEMENTS_SELECTION = EventHandler::addEvent("Scene", "SCENE_ELEMENTS_SELECTION");
/// The child, sent by its new parent; a command sends neither.
inline const unsigned long SCENE_ELEMENTS_REPARENTED = EventHandler::addEvent("Scene", "SCENE_ELEMENTS_REPARENTED");
/// The element; no sender.
inline const unsigned long SCENE_ELEMENTS_RENAMED = EventHandler::addEvent("Scene", "SCENE_ELEMENTS_RENAMED");
/// The new value, a double.
inline const unsigned long SCENE_MEASURING_CHANGED = EventHandler::addEvent("Scene", "SCENE_MEASURING_CHANGED");
/// The new factor, a double.
inline const unsigned long SCENE_GLOBALSCALING_CHANGED = EventHandler::addEvent("Scene", "SCENE_GLOBALSCALING_CHANGED");
inline const unsigned long SCENE_TRANSFORM_LOCKED = EventHandler::addEvent("Scene", "SCENE_TRANSFORM_LOCKED");
inline const unsigned long SCENE_TRANSFORM_UNLOCKED = EventHandler::addEvent("Scene", "SCENE_TRANSFORM_UNLOCKED");
/// A bool, true.
inline const unsigned long SCENE_STRUCTURE_LOCKED = EventHandler::addEvent("Scene", "SCENE_STRUCTURE_LOCKED");
/// A bool, false.
inline const unsigned long SCENE_STRUCTURE_UNLOCKED = EventHandler::addEvent("Scene", "SCENE_STRUCTURE_UNLOCKED");
/// The element; comes while the scene is locked.
inline const unsigned long SCENE_ELEMENT_ADDED = EventHandler::addEvent("Scene", "SCENE_ELEMENT_ADDED");
/// The element; comes while the scene is locked.
inline const unsigned long SCENE_ELEMENT_REMOVED = EventHandler::addEvent("Scene", "SCENE_ELEMENT_REMOVED");
/// The old name, a QString, sent by the element.
inline const unsigned long SCENE_ELEMENT_RENAMED = EventHandler::addEvent("Scene", "SCENE_ELEMENT_RENAMED");
/// The element, or null; may come while the scene is locked.
inline const unsigned long SCENE_ELEMENT_FOCUSED = EventHandler::addEvent("Scene", "SCENE_ELEMENT_FOCUSED");
/// The element, sent by itself.
inline const unsigned long SCENE_ELEMENT_SHOWN = EventHandler::addEvent("Scene", "SCENE_ELEMENT_SHOWN");
/// The element, sent by itself.
inline const unsigned long SCENE_ELEMENT_HIDDEN = EventHandler::addEvent("Scene", "SCENE_ELEMENT_HIDDEN");
/// The element; no sender.
inline const unsigned long SCENE_ELEMENT_BBOX_SHOWN = EventHandler::addEvent("Scene", "SCENE_ELEMENT_BBOX_SHOWN");
/// The element; no sender.
inline const unsigned long SCENE_ELEMENT_BBOX_HIDDEN = EventHandler::addEvent("Scene", "SCENE_ELEMENT_BBOX_HIDDEN");
/// The child, sent by the parent.
inline const unsigned long SCENE_ELEMENT_CHILD_ADDED = EventHandler::addEvent("Scene", "SCENE_ELEMENT_CHILD_ADDED");
/// The child, sent by the parent.
inline const unsigned long SCENE_ELEMENT_CHILD_REMOVED = EventHandler::addEvent("Scene", "SCENE_ELEMENT_CHILD_REMOVED");
/// Null, sent by the parent.
inline const unsigned long SCENE_ELEMENT_CHILDS_REORDERED =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_CHILDS_REORDERED");
/// Null, sent by the element that is being destroyed.
inline const unsigned long SCENE_ELEMENT_BEFORE_DELETED =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_BEFORE_DELETED");
/// Null, sent by the element that is being destroyed; its name is still valid.
inline const unsigned long SCENE_ELEMENT_DELETED = EventHandler::addEvent("Scene", "SCENE_ELEMENT_DELETED");
/// The element, sent by itself.
inline const unsigned long SCENE_ELEMENT_TRANSFORM_START =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_TRANSFORM_START");
/// The element that the finish was asked of, or null; sent by each element of its tree.
inline const unsigned long SCENE_ELEMENT_TRANSFORM_FINISH =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_TRANSFORM_FINISH");
/// The element that the finish was asked of; sent by each element of its tree.
inline const unsigned long SCENE_ELEMENT_TRANSFORM_FINISHED =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_TRANSFORM_FINISHED");
/// A bool that a listener sets to false to refuse the move; sent by the element.
inline const unsigned long SCENE_ELEMENT_TRANSFORM_STARTING =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_TRANSFORM_STARTING");
/// The selection node, sent by itself.
inline const unsigned long SCENE_ELEMENT_MULTIPLE_TRANSFORM_START =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_MULTIPLE_TRANSFORM_START");
/// As SCENE_ELEMENT_TRANSFORM_FINISH, sent by the selection node.
inline const unsigned long SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH =
    EventHandler::addEvent("Scene", "SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH");
/// The active ScenePanel, or null; no sender.
inline const unsigned long SCENEPANEL_CHANGED = EventHandler::addEvent("Scene", "SCENEPANEL_CHANGED");
/// Null, sent by the lines.
inline const unsigned long LINESSCENEELEMENT_DATACHANGED =
    EventHandler::addEvent("Scene", "LINESSCENEELEMENT_DATACHANGED");
/// Null, sent by the lines.
inline const unsigned long LINESSCENEELEMENT_COLORCHANGED =
    EventHandler::addEvent("Scene", "LINESSCENEELEMENT_COLORCHANGED");
/// The factor by which data were rescaled, a double.
inline const unsigned long RESCALE_DATA = EventHandler::addEvent("Scene", "RESCALE_DATA");
inline const unsigned long SCENE_REDRAW = EventHandler::addEvent("Scene", "SCENE_REDRAW");

} // namespace zeb::events
