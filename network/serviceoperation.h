#pragma once

#include <QEventLoop>
#include <QSocketNotifier>
#include <QTimer>

#include <functional>
#include <memory>

namespace zeb::io::network {

/// A running operation of the DNS-SD library, ended with this object.
class ServiceOperation
{
public:
    ServiceOperation() = default;
    ~ServiceOperation();
    ServiceOperation(const ServiceOperation&) = delete;
    ServiceOperation& operator=(const ServiceOperation&) = delete;

    bool isRunning() const;
    /// Where the library stores its reference when it starts the operation.
    void** reference();
    /// Takes what starting the operation returned. From now on the function is called whenever a reply waits
    /// for processReply(). Returns an error of the library.
    int watch(int startError, const std::function<void()>& replyWaits);
    /// Reads one reply, which calls the callback of the operation. Returns an error of the library.
    int processReply();
    void stop();

private:
    void* mp_Reference = nullptr;
    std::unique_ptr<QSocketNotifier> mp_Notifier;
};

/// Processes events until the object emits its error signal or the other one, or the time is up.
template <typename Object, typename... Arguments>
void waitForSignal(Object* object, void (Object::*done)(Arguments...), int milliseconds)
{
    QEventLoop loop;
    QObject::connect(object, &Object::error, &loop, &QEventLoop::quit);
    QObject::connect(object, done, &loop, &QEventLoop::quit);
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

} // namespace zeb::io::network
