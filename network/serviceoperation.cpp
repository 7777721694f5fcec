#include "network/serviceoperation.h"

#include "network/bonjouradapter.h"

namespace zeb::io::network {

ServiceOperation::~ServiceOperation()
{
    stop();
}

bool ServiceOperation::isRunning() const
{
    return mp_Reference;
}

void** ServiceOperation::reference()
{
    return &mp_Reference;
}

int ServiceOperation::watch(int startError, const std::function<void()>& replyWaits)
{
    if (startError != BonjourAdapter::NoError) {
        mp_Reference = nullptr;
        return startError;
    }
    const int socket = BonjourAdapter::getInstance()->DNSServiceRefSockFD(mp_Reference);
    if (socket == -1)
        return BonjourAdapter::Invalid;
    mp_Notifier = std::make_unique<QSocketNotifier>(socket, QSocketNotifier::Read);
    QObject::connect(mp_Notifier.get(), &QSocketNotifier::activated, replyWaits);
    return BonjourAdapter::NoError;
}

int ServiceOperation::processReply()
{
    // A receiver may process events while the library is still in this call, which must not be entered again.
    mp_Notifier->setEnabled(false);
    const int error = BonjourAdapter::getInstance()->DNSServiceProcessResult(mp_Reference);
    // After an error it stays off: the socket of a daemon that has gone is readable for ever.
    if (mp_Notifier && error == BonjourAdapter::NoError)
        mp_Notifier->setEnabled(true);
    return error;
}

void ServiceOperation::stop()
{
    mp_Notifier.reset();
    if (mp_Reference)
        BonjourAdapter::getInstance()->DNSServiceRefDeallocate(mp_Reference);
    mp_Reference = nullptr;
}

} // namespace zeb::io::network
