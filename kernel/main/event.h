#pragma once

#include <memory>

namespace zeb::main {

/// One event, built on the firer's stack. Modules derive from it, and listeners cast down.
///
/// Hold protocol: the firer enables waiting, fires and waits; every listener's wait() takes one
/// release(), which may have come first.
class Event
{
public:
    Event(unsigned long id, const void* data, const void* sender, bool wait = false);
    virtual ~Event();

    unsigned long getID() const;
    void* getData() const;
    void* getSender() const;

    void enableWait();
    void wait() const;
    void release() const;

private:
    struct Hold;

    unsigned long m_ID;
    const void* mp_Data;
    const void* mp_Sender;
    std::unique_ptr<Hold> mp_Hold;
};

} // namespace zeb::main
