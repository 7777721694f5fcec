#pragma once

#include <atomic>

namespace zeb::main {

/// One event, built on the firer's stack. Modules derive from it, and listeners cast down.
///
/// Hold protocol: the firer enables waiting, fires and waits. A listener that answers with a
/// command waits too, until the command's observer releases the event: every listener's wait()
/// takes one release(), which may have come first.
class Event
{
public:
    Event(unsigned long id, const void* data, const void* sender, bool wait = false)
        : m_ID(id)
        , mp_Data(data)
        , mp_Sender(sender)
        , m_FirerWaits(wait)
    {
    }
    virtual ~Event();
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    unsigned long getID() const { return m_ID; }
    void* getData() const { return const_cast<void*>(mp_Data); }
    void* getSender() const { return const_cast<void*>(mp_Sender); }

    void enableWait();
    /// After the firing: until no listener holds the event. During it, or when the event was never
    /// fired: until the release.
    void wait() const;
    /// From any thread.
    void release() const;

private:
    friend class EventManager;

    unsigned long m_ID;
    const void* mp_Data;
    const void* mp_Sender;
    bool m_FirerWaits;
    mutable std::atomic<bool> m_Fired{false};
    mutable int m_Holds = 0;
    mutable int m_Releases = 0;
};

} // namespace zeb::main
