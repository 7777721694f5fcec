/*
 * Leads two kinds of notice, observer calls and events, to the same request() for a deferred
 * refresh.
 */
#include "module_scene/gui/refresher.h"

#include "kernel/main/event/listen.h"

namespace zeb::gui {

Refresher::Watch::Watch(Refresher& refresher, zeb::util::ZObservedClass& observed)
    : m_Refresher(refresher)
    , m_Observed(observed)
{
    m_Observed.attachObserver(this);
}

Refresher::Watch::~Watch()
{
    // The observed object would otherwise go on calling update() on a watch that is gone.
    m_Observed.detachObserver(this);
}

void Refresher::Watch::update(void*, void*)
{
    m_Refresher.request();
}

Refresher::~Refresher()
{
    // An event fired later must not reach a destroyed refresher.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void Refresher::follow(std::initializer_list<unsigned long> events, const void* sender)
{
    for (const unsigned long event : events)
        zeb::main::listen(this, event, &Refresher::eventFired, sender);
}

void Refresher::eventFired(const zeb::main::Event*)
{
    request();
}

} // namespace zeb::gui
