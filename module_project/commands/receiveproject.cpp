#include "module_project/commands/receiveproject.h"

#include "kernel/exception.h"
#include "kernel/log/logger.h"
#include "kernel/main/commandstep.h"
#include "kernel/main/readparameter.h"
#include "module_project/commands/load.h"
#include "module_project/moduleproject.h"
#include "module_project/projectfile.h"
#include "module_project/transferprotocol.h"
#include "module_scene/scene.h"
#include "network/zebserver.h"
#include "network/zebsocket.h"

#include <QDir>
#include <QTemporaryFile>
#include <QtEndian>

using namespace zeb::main;
using zeb::io::network::Server;
using zeb::io::network::Socket;
using zeb::log::Logger;

namespace zeb::commands::project {

namespace {

constexpr char CommandName[] = "receiveproject";
/// Decides how soon an abort is noticed.
constexpr int WaitSlice = 250;

const bool m_registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<ReceiveProject>();

void warn(int line, const QString& text)
{
    Logger::log(2000, CommandName, line, "execute", nullptr, "%s", text.toLocal8Bit().constData());
}

} // namespace

ReceiveProject::ReceiveProject()
    : Command(new CommandDescriptor("Receive a project from an remote zeb instance", CommandName))
{
    m_ExecutionMode = Own;
    m_Abortable = true;
    ParameterSet set(0, QString());
    set.addParameter(new Parameter<unsigned int>("port", "Listening port"));
    getParameterSets().push_back(set);
}

void ReceiveProject::execute()
{
    unsigned int port = 0;
    if (getSelectedID() != 0 || !readParameter(getSelectedParameterSet(), 0, port))
        return warn(__LINE__, "Parameter failure!");
    if (!receive(port) && !isAborted())
        throw zeb::Exception("No project was received", CommandName, __LINE__, __func__);
}

bool ReceiveProject::receive(unsigned int port)
{
    const std::unique_ptr<Socket> socket = waitForSender(port);
    if (!socket)
        return false;
    QTemporaryFile file(QDir::tempPath() + "/zeb_tmp_XXXXXX" + zeb::project::TemporarySuffix);
    if (!file.open()) {
        warn(__LINE__, file.errorString());
        return false;
    }
    if (!receiveFile(*socket, file) || !file.flush())
        return false;
    updateText("File received, loading....");
    updateProcessed(-1);
    if (!CommandStep().run(Load::commandFor(file.fileName())))
        return false;
    // The user has no file of it yet.
    zeb::scene::_GlobalScene()->setChanged(true);
    return true;
}

std::unique_ptr<Socket> ReceiveProject::waitForSender(unsigned int port)
{
    Server server(nullptr);
    if (!server.listen(QHostAddress::Any, static_cast<quint16>(port))) {
        Logger::log(2000, CommandName, __LINE__, "execute", nullptr, "Could not listen on port: %u with error %s", port,
                    server.errorString().toLocal8Bit().constData());
        return nullptr;
    }
    updateText(QString("Listening on port %1").arg(port));
    updateProcessed(-1);
    bool isTimeOut = true;
    while (isTimeOut && !isAborted())
        if (server.waitForNewConnection(WaitSlice, &isTimeOut))
            return std::unique_ptr<Socket>(server.nextPendingSocket());
    return nullptr;
}

/// False when anything but a complete project has arrived.
bool ReceiveProject::receiveFile(Socket& socket, QIODevice& file)
{
    QByteArray sizeBytes;
    if (!socket.receiveValidCommand(zeb::project::TransferProtocol, m_Abort) ||
        !socket.receiveValidCommand("Filesize", sizeBytes, m_Abort))
        return false;
    const qint64 size = sizeBytes.size() == 8 ? qFromLittleEndian<qint64>(sizeBytes.constData()) : -1;
    if (size < 0) {
        warn(__LINE__, "Invalid file size received");
        return false;
    }
    updateText(zeb::project::describeSize(size, "Receiving file (%1 Bytes)", "Receiving file (%1 KiBytes)",
                                          "Receiving file (%1 MiB)"));
    connect(&socket, &Socket::progress, this, &ReceiveProject::progress, Qt::DirectConnection);
    if (!socket.receive("File", &file, m_Abort))
        return false;
    if (file.size() != size)
        warn(__LINE__, QString("Received %1 of %2 bytes").arg(file.size()).arg(size));
    return file.size() == size;
}

void ReceiveProject::progress(int value)
{
    updateProcessed(value);
}

} // namespace zeb::commands::project
