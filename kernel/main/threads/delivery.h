#pragma once

#include "kernel/main/threads/activity.h"

namespace zeb::main {

/// A call of an event function or observer on the calling thread, for the time of the scope.
///
/// Begin the scope first and then look whether the receiver is still there. To take a
/// receiver away, do it the other way round: withdraw it, then wait. So either the call is left out, or it
/// is waited for.
class Delivery
{
public:
    /// The source tells deliveries of several senders to one receiver apart; it may be null.
    explicit Delivery(const void* receiver, const void* source = nullptr);
    ~Delivery();
    Delivery(const Delivery&) = delete;
    Delivery& operator=(const Delivery&) = delete;

    /// Returns when no delivery from this source to the receiver runs, but for those that the
    /// caller is part of.
    static void waitForEnd(const void* receiver, const void* source = nullptr);

private:
    struct Running;

    const void* mp_Receiver;
    const void* mp_Source;
    Activity::Scope m_Activity;
};

} // namespace zeb::main
