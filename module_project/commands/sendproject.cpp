#include "module_project/commands/sendproject.h"

#include "kernel/exception.h"
#include "kernel/io/temporaryfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/future.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_project/commands/save.h"
#include "module_project/moduleproject.h"
#include "module_project/projectfile.h"
#include "module_project/transferprotocol.h"
#include "network/hostlookup.h"
#include "network/zebsocket.h"

#include <QFile>
#include <QUuid>
#include <QtEndian>

#include <limits>

using namespace zeb::main;
using zeb::io::network::Socket;
using zeb::log::Logger;
using zeb::log::warn;

namespace zeb::commands::project {

namespace {

constexpr int DisconnectTimeout = 30000;

const bool m_registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<SendProject>();

QByteArray inEightBytes(qint64 size)
{
    QByteArray bytes(8, Qt::Uninitialized);
    qToLittleEndian(size, bytes.data());
    return bytes;
}

} // namespace

const QString SendProject::CommandName = "sendproject";

SendProject::SendProject()
    : Command(new CommandDescriptor("Sends a project to listening zeb instance", CommandName))
{
    m_ExecutionMode = Own;
    m_Abortable = true;
    ParameterSet set(0, QString());
    set.addParameter(new Parameter<QString>("hostname", "Remote hostname"));
    set.addParameter(new Parameter<unsigned int>("port", "Remote port"));
    set.addParameter(new Parameter<QString>("filename", "Filename of a project to transfer"));
    getParameterSets().push_back(set);
}

void SendProject::execute()
{
    const ParameterSet* const set = getSelectedParameterSet();
    QString host;
    unsigned int port = 0;
    QString file;
    if (getSelectedID() != 0 || !readParameter(set, 0, host) || !readParameter(set, 1, port) ||
        !readParameter(set, 2, file))
        return warn("Parameter failure!");

    const QHostInfo info = zeb::io::network::lookUpHost(host, m_Abort);
    if (info.addresses().isEmpty())
        warn(info.errorString());
    if (info.addresses().isEmpty() ||
        !transferProject(info.addresses().first(), static_cast<unsigned short>(port), file)) {
        warn("Transfer failed!");
        if (isAborted())
            return;
        throw zeb::Exception(QObject::tr("The project %1 was not sent").arg(file));
    }
    Logger::log(3000, "Transfer successfull!");
}

bool SendProject::transferProject(const QHostAddress& address, unsigned short port, const QString& fileName)
{
    const QByteArray addressText = address.toString().toLocal8Bit();
    if (QFileInfo(fileName).size() > std::numeric_limits<quint32>::max()) {
        warn("The project file is too large to be sent.");
        return false;
    }
    updateProcessed(-1);
    updateText("Connecting to client " + address.toString());
    Socket socket(nullptr);
    if (!socket.connectToHostAndWait(address, port, m_Abort)) {
        Logger::log(2000, "Connect to %s failed with error: %s", addressText.constData(),
                    socket.errorString().toLocal8Bit().constData());
        return false;
    }
    Logger::log(4000, "Established a socket connection to %s", addressText.constData());
    QObject::connect(&socket, &Socket::progress, [this](int percent) { updateProcessed(percent); });
    if (!sendFile(socket, fileName))
        return false;
    socket.disconnectFromHost();
    return socket.state() == Socket::UnconnectedState || socket.waitForDisconnected(DisconnectTimeout);
}

bool SendProject::sendFile(Socket& socket, const QString& fileName)
{
    const auto refuse = [&](zeb::log::Place place = zeb::log::Place()) {
        warn(isAborted() ? "Transfer cancelled" : socket.errorString(), place);
        return false;
    };
    if (!socket.sendCommand(zeb::project::TransferProtocol, QString(), m_Abort))
        return refuse();
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly)) {
        warn("Could not open project file.");
        return false;
    }
    const qint64 size = file.size();
    if (!socket.send("Filesize", inEightBytes(size), m_Abort))
        return refuse();
    updateText(zeb::project::describeSize(size, "Transfering project (%1 Bytes) to client",
                                          "Transfering project (%1 KiByte) to client",
                                          "Transfering project (%1 MiB) to client"));
    return socket.send("File", &file, static_cast<unsigned int>(size), m_Abort) || refuse();
}

QString SendProject::saveTempProject(bool includeAdditionData)
{
    const QString path = zeb::io::TemporaryFile::getFolder() + "/zeb_tmp_" +
                         QUuid::createUuid().toString(QUuid::Id128) + zeb::project::TemporarySuffix;
    // The saved project takes over the permissions of this file.
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly) ||
        !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner))
        return QString();
    file.close();

    const std::unique_ptr<Save> save(new Save(path, includeAdditionData));
    save->getFuture()->setWait(true, 16);
    Overseer::getCommandProcessor()->processCommand(save.get(), Inline);
    save->getFuture()->wait();
    if (save->getFuture()->getState() == Future::Finished)
        return path;
    QFile::remove(path);
    return QString();
}

} // namespace zeb::commands::project
