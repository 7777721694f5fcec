#pragma once

#include <QObject>

#include <memory>

class QThread;

namespace zeb::io::network {

/// Where the objects live that talk with the discovery daemon. Nearly every call of the DNS-SD library waits until that
/// daemon answers, if it ever does, so nobody may wait for this thread.
///
/// Made and deleted on the application thread.
class DiscoveryThread
{
public:
    DiscoveryThread();
    /// A thread that is held up stays behind, with all that lives on it.
    ~DiscoveryThread();
    DiscoveryThread(const DiscoveryThread&) = delete;
    DiscoveryThread& operator=(const DiscoveryThread&) = delete;

    struct DeletedThere
    {
        void operator()(QObject* object) const { object->deleteLater(); }
    };
    template <class Object>
    using Pointer = std::unique_ptr<Object, DeletedThere>;

    /// An object that lives on this thread from now on.
    template <class Object>
    Pointer<Object> create()
    {
        Pointer<Object> object(new Object);
        take(*object);
        return object;
    }

private:
    void take(QObject& object);

    std::unique_ptr<QThread> mp_Thread;
};

} // namespace zeb::io::network
