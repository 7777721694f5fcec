#pragma once

#include "kernel/events/eventhandler.h"

namespace zeb::diagram::report {

class ElementGroup;
class Page;

struct GroupAdded
{
    ElementGroup* group;
    Page* page;
};

} // namespace zeb::diagram::report

/// Numbers of the events of the group "Diagram". Data and sender may be used during the call only.
namespace zeb::events {

/// The Page, now the last of the form that sends.
inline const unsigned long PAGE_ADDED = EventHandler::addEvent("Diagram", "PAGE_ADDED");
/// The Page that left the form that sends.
inline const unsigned long PAGE_REMOVED = EventHandler::addEvent("Diagram", "PAGE_REMOVED");
/// No data; sent by a page whose margins, background or list of elements changed.
inline const unsigned long PAGE_CHANGED = EventHandler::addEvent("Diagram", "PAGE_CHANGED");
/// No data; sent by a page whose size changed.
inline const unsigned long PAGE_GEOMETRY_CHANGED = EventHandler::addEvent("Diagram", "PAGE_GEOMETRY_CHANGED");
/// No data; sent by the element.
inline const unsigned long ELEMENT_CHANGED = EventHandler::addEvent("Diagram", "ELEMENT_CHANGED");
/// A GroupAdded; the sender is the form.
inline const unsigned long GROUP_ADDED = EventHandler::addEvent("Diagram", "GROUP_ADDED");
/// No data; sent by the reference plane.
inline const unsigned long SCENE_REFERENCEPLANE_TRANSFORMED =
    EventHandler::addEvent("Diagram", "SCENE_REFERENCEPLANE_TRANSFORMED");

} // namespace zeb::events
