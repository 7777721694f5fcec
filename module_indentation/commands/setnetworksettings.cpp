/*
 * Declares the stored settings for sharing calculations over the network: whether and where this
 * program listens, which clients it uses, and how these are found and tidied. As with the other
 * settings command, the constructor binds settings to parameters and leaves reading and storing to
 * the base class.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_indentation/indentationsettings.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::main;
using namespace zeb::indentation::settings;

namespace zeb::commands::indentation {

namespace {

/// Sets whether this program serves others, and which ones help it.
class SetNetworkSettings : public StoredSettingsCommand
{
public:
    SetNetworkSettings()
        : StoredSettingsCommand(new CommandDescriptor("Sets the network indentation settings", "setnetworksettings"),
                                QObject::tr("Indentation"), 20, QObject::tr("Indentation network settings"), "Network")
    {
        m_LogsRefusals = true;
        // The base constructor must have made the first parameter set by now, since front() needs
        // one to exist.
        getParameterSets().front().setID(1);
        add(Listen, "Listen",
            "If enabled, remote jobs could be received. If Bonjour/Avahi is available the service will be announced in "
            "the local network, too.");
        // The test takes a full unsigned, so 65536 is refused instead of wrapping to 0 as it would
        // in 16 bits. The description takes its number from the setting, so that a new default
        // shows up in the text as well.
        add(Port, "Port", QString("Port to listen for incomimg remote jobs, default is %1.").arg(Port.defaultValue))
            .refuseUnless([](unsigned port) { return port > 0 && port <= 65535; },
                          "The listening port must between 1 and 65535");
        add(Clients, "Clients",
            "List of listening clients, to delegate point calculation. You can enter hostnames (w/o remote port), IP4v "
            "addresses (w/o remote port) and IPv6 addresses (w/ remote port)");
        add(Discovery, "Service Discovery",
            "If enabled, clients on the local network will be searched with Bonjour/Avahi if available.");
        add(SimplifyClients, "Simplify client-list",
            "If enabled, duplicate entries of clients will be tried to be removed by resolving "
            "hostnames/ip-addresses.");
    }
};

const bool isRegistered =
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<SetNetworkSettings>();

} // namespace

} // namespace zeb::commands::indentation
