#pragma once

#include "kernel/events/eventhandler.h"
#include "kernel/main/event/event.h"

/// Numbers of the events of the group "Project". The comments tell the data; there is no sender where
/// nothing else is said. Archives may be used while the event is held, never longer.
namespace zeb::events {

/// The open archive (ZTarFile), to which every module adds what it keeps for the project; held. The save
/// fails with any command that answers it through answerEvent().
inline const unsigned long PROJECT_SAVING = EventHandler::addEvent("Project", "PROJECT_SAVING");
/// The open archive; what belongs to the project before has to go. Held. Either PROJECT_LOADED
/// follows or, when the project cannot be loaded, PROJECT_NEW.
inline const unsigned long PROJECT_OPENED = EventHandler::addEvent("Project", "PROJECT_OPENED");
/// The open archive, sent by the root element of the loaded scene; held.
inline const unsigned long PROJECT_LOADING = EventHandler::addEvent("Project", "PROJECT_LOADING");
/// The path of the project file, a QString.
inline const unsigned long PROJECT_LOADED = EventHandler::addEvent("Project", "PROJECT_LOADED");
/// The path of the project file, a QString.
inline const unsigned long PROJECT_SAVED = EventHandler::addEvent("Project", "PROJECT_SAVED");
inline const unsigned long PROJECT_NEW = EventHandler::addEvent("Project", "PROJECT_NEW");
/// The user is about to leave the project. Whatever holds work of his that is no part of it yet asks what is to become
/// of that, and sets the data, a bool, to false when he stays. On the application thread.
inline const unsigned long PROJECT_LEAVING = EventHandler::addEvent("Project", "PROJECT_LEAVING");

/// PROJECT_LOADED for a file that holds more than could be loaded. Saving over it would lose the rest for good, so it
/// does not become the current project.
struct PartlyLoadedEvent : zeb::main::Event
{
    explicit PartlyLoadedEvent(const QString* file)
        : Event(PROJECT_LOADED, file, nullptr)
    {
    }
};

} // namespace zeb::events
