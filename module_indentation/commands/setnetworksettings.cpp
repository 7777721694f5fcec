#include "kernel/log/warn.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_indentation/indentationsettings.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::indentation::settings;
using namespace zeb::main;
using zeb::log::warn;

namespace zeb::commands::indentation {

/// Sets whether this program serves others, and which ones help it.
class SetNetworkSettings : public SettingsCommand
{
public:
    SetNetworkSettings()
        : SettingsCommand(new CommandDescriptor("Sets the network indentation settings", "setnetworksettings"),
                          QObject::tr("Indentation"), 20, QObject::tr("Indentation network settings"))
    {
        ParameterSet set(1, "Network");
        for (AbstractParameter* const parameter : {mp_Listen, mp_Port, mp_Clients, mp_Discovery, mp_Simplify})
            set.addParameter(parameter);
        getParameterSets() = {set};
        readDefaults();
    }

    void execute() override
    {
        bool listen = false, discovery = false, simplify = false;
        unsigned port = 0;
        QStringList clients;
        // Every text converts; without one, nobody is listed.
        readParameter(mp_SelectedParameterSet, 2, clients);
        if (!readParameters(mp_SelectedParameterSet, listen, port) ||
            !readParameter(mp_SelectedParameterSet, 3, discovery) ||
            !readParameter(mp_SelectedParameterSet, 4, simplify))
            return warn("Parameter failure");
        if (port == 0 || port > 65535)
            return warn("The listening port must between 1 and 65535");
        Listen.write(listen);
        Port.write(port);
        Clients.write(clients);
        Discovery.write(discovery);
        SimplifyClients.write(simplify);
        readDefaults();
        notifySettingsChanged();
    }

private:
    void readDefaults()
    {
        mp_Listen->setDefaultParameterForDefaultGUI(QString::number(Listen.read()));
        mp_Port->setDefaultParameterForDefaultGUI(QString::number(Port.read()));
        mp_Clients->setDefaultParameterForDefaultGUI(Clients.read().join(", "));
        mp_Discovery->setDefaultParameterForDefaultGUI(QString::number(Discovery.read()));
        mp_Simplify->setDefaultParameterForDefaultGUI(QString::number(SimplifyClients.read()));
    }

    // The parameter set owns them.
    AbstractParameter* const mp_Listen =
        new Parameter<bool>("Listen", "If enabled, remote jobs could be received. If Bonjour/Avahi is available the "
                                      "service will be announced in the local network, too.");
    AbstractParameter* const mp_Port = new Parameter<unsigned>(
        "Port", QString("Port to listen for incomimg remote jobs, default is %1.").arg(Port.defaultValue));
    AbstractParameter* const mp_Clients = new Parameter<QStringList>(
        "Clients", "List of listening clients, to delegate point calculation. You can enter hostnames (w/o remote "
                   "port), IP4v addresses (w/o remote port) and IPv6 addresses (w/ remote port)");
    AbstractParameter* const mp_Discovery = new Parameter<bool>(
        "Service Discovery",
        "If enabled, clients on the local network will be searched with Bonjour/Avahi if available.");
    AbstractParameter* const mp_Simplify = new Parameter<bool>(
        "Simplify client-list", "If enabled, duplicate entries of clients will be tried to be removed by resolving "
                                "hostnames/ip-addresses.");
};

namespace {

const bool m_Registered =
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<SetNetworkSettings>();

} // namespace

} // namespace zeb::commands::indentation
