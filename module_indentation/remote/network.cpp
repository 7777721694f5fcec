/*
 * Applies the settings for remote help to the list of hosts and to the listener. A change goes to
 * HostList directly, which may be called on any thread, while updateListener goes through the
 * event loop to the application thread, where the Listener lives.
 */
#include "module_indentation/remote/network.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "module_indentation/indentationsettings.h"
#include "module_indentation/remote/listener.h"

using namespace zeb::main;

namespace zeb::indentation {

namespace {

/// Where many programs run side by side, as in tests, none is to be found by chance.
bool isAlone()
{
    return qEnvironmentVariableIsSet("TAMSOR_ALONE");
}

} // namespace

Network::Network()
    : mp_Hosts(m_Discovery.create<HostList>())
{
    if (!Overseer::isBatchMode())
        mp_Hosts->search();
    main::listen(this, events::SETTINGS_CHANGED, &Network::settingsChanged);
    // Takes over the settings as they are at the start; the handler does not use its event, so
    // null will do.
    settingsChanged(nullptr);
}

Network::~Network()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

/// Also on the threads of commands.
void Network::settingsChanged(const Event*)
{
    mp_Hosts->configure(settings::Clients.read(), int(settings::Port.read()), settings::Discovery.read() && !isAlone());
    QMetaObject::invokeMethod(this, &Network::updateListener);
}

void Network::updateListener()
{
    const auto port = static_cast<unsigned short>(settings::Port.read());
    const bool listens = settings::Listen.read() && !Overseer::isBatchMode() && !isAlone();
    // Changes of other settings come here too and must not interrupt a listener that still fits.
    if (mp_Listener && listens && mp_Listener->getPort() == port)
        return;
    if (mp_Listener) {
        // Deleted before its successor is made, so that the port is free again.
        mp_Listener.reset();
        QMetaObject::invokeMethod(mp_Hosts.get(), [hosts = mp_Hosts.get()] { hosts->setOwnService(QString()); });
    }
    if (!listens)
        return;
    mp_Listener = std::make_unique<Listener>(port);
    // Connected before listen, which already emits the first name while it runs.
    connect(mp_Listener.get(), &Listener::announced, mp_Hosts.get(), &HostList::setOwnService);
    mp_Listener->listen(m_Discovery);
}

} // namespace zeb::indentation
