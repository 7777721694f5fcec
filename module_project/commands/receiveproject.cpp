#include "module_project/commands/receiveproject.h"

#include "kernel/exception.h"
#include "kernel/io/temporaryfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/threads/waitpoint.h"
#include "module_project/commands/load.h"
#include "module_project/commands/save.h"
#include "module_project/gui/scenequestion.h"
#include "module_project/moduleproject.h"
#include "module_project/transferprotocol.h"
#include "module_project/unsavedchanges.h"
#include "module_scene/tree/scene.h"
#include "network/zebserver.h"
#include "network/zebsocket.h"

#include <QtEndian>

#include <deque>

using namespace zeb::main;
using zeb::io::network::Server;
using zeb::io::network::Socket;
using zeb::log::Logger;
using zeb::log::warn;

namespace zeb::commands::project {

namespace {

constexpr char CommandName[] = "receiveproject";
/// Decides how soon an abort and the first words of a sender are noticed.
constexpr int WaitSlice = 50;

const bool m_registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<ReceiveProject>();

/// The first frame of a sender: a name between two lengths.
QByteArray createOpening()
{
    const QByteArray name(zeb::project::TransferProtocol);
    QByteArray opening(4 + name.size() + 4, '\0');
    qToLittleEndian<quint32>(name.size(), opening.data());
    return opening.replace(4, name.size(), name);
}

/// Connections that have not yet shown what they want. A silent one keeps no sender out.
class Callers
{
public:
    void add(Socket* socket)
    {
        if (m_Sockets.size() == MostCallers)
            m_Sockets.pop_front();
        m_Sockets.emplace_back(socket);
    }

    /// The first that has sent the opening frame, or null. Who sends anything else is turned away.
    std::unique_ptr<Socket> takeSender()
    {
        for (auto socket = m_Sockets.begin(); socket != m_Sockets.end();) {
            (*socket)->waitForReadyRead(0);
            const QByteArray begin = (*socket)->peek(m_Opening.size());
            if (begin == m_Opening)
                return std::move(*socket);
            if (m_Opening.startsWith(begin) && (*socket)->state() == Socket::ConnectedState) {
                ++socket;
                continue;
            }
            Logger::log(3000, "A caller that sends no project was turned away");
            socket = m_Sockets.erase(socket);
        }
        return nullptr;
    }

private:
    static constexpr std::size_t MostCallers = 32;

    const QByteArray m_Opening = createOpening();
    std::deque<std::unique_ptr<Socket>> m_Sockets;
};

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
        return warn("Parameter failure!");
    if (!receive(port) && !isAborted())
        throw zeb::Exception("No project was received");
}

bool ReceiveProject::receive(unsigned int port)
{
    const std::unique_ptr<Socket> socket = waitForSender(port);
    if (!socket)
        return false;
    zeb::io::TemporaryFile file;
    if (!file.open()) {
        warn(file.errorString());
        return false;
    }
    if (!receiveFile(*socket, file))
        return false;
    if (!file.flush()) {
        warn(file.errorString());
        return false;
    }
    if (!makeRoom())
        return false;
    updateText("File received, loading....");
    updateProcessed(-1);
    if (!CommandStep().run(Load::commandFor(file.getPath())))
        return false;
    // The user has no file of it yet.
    zeb::scene::_GlobalScene()->setChanged(true);
    return true;
}

/// The user may have waited for it, but goes on working: loading would ask with a box that takes the next key for an
/// answer.
bool ReceiveProject::makeRoom()
{
    if (Overseer::isBatchMode() || !zeb::project::hasUnsavedChanges())
        return true;
    updateText(QObject::tr("File received, waiting for your answer"));
    const zeb::project::SceneQuestion question(
        *this,
        {QObject::tr("Load project"), QObject::tr("A project has arrived. Clean current scene and continue loading?"),
         "received project", "The scene has unsaved changes, and stays: the project that arrived is dropped"},
        0);
    while (!isAborted() && question.getFile().isEmpty())
        WaitPoint::waitFor([this] { return isAborted(); }, WaitSlice);
    return !isAborted() && CommandStep().run(Save::commandFor(question.getFile()));
}

std::unique_ptr<Socket> ReceiveProject::waitForSender(unsigned int port)
{
    Server server(nullptr);
    if (!server.listen(QHostAddress::Any, static_cast<quint16>(port))) {
        Logger::log(2000, "Could not listen on port: %u with error %s", port,
                    server.errorString().toLocal8Bit().constData());
        return nullptr;
    }
    updateText(QString("Listening on port %1").arg(port));
    updateProcessed(-1);
    Callers callers;
    while (!isAborted()) {
        bool isTimeOut = false;
        if (!server.waitForNewConnection(WaitSlice, &isTimeOut) && !isTimeOut) {
            warn(server.errorString());
            return nullptr;
        }
        while (Socket* const socket = server.nextPendingSocket())
            callers.add(socket);
        if (std::unique_ptr<Socket> sender = callers.takeSender())
            return sender;
    }
    return nullptr;
}

/// False when anything but a complete project has arrived.
bool ReceiveProject::receiveFile(Socket& socket, QIODevice& file)
{
    if (!socket.receiveValidCommand(zeb::project::TransferProtocol, m_Abort))
        return false;
    QByteArray sizeBytes;
    const bool hasSize = socket.receiveFixed("Filesize", sizeof(qint64), sizeBytes, m_Abort);
    if (isAborted())
        return false;
    const qint64 size = hasSize ? qFromLittleEndian<qint64>(sizeBytes.constData()) : -1;
    if (size < 0) {
        warn("Invalid file size received");
        return false;
    }
    updateText(zeb::project::describeSize(size, "Receiving file (%1 Bytes)", "Receiving file (%1 KiBytes)",
                                          "Receiving file (%1 MiB)"));
    QObject::connect(&socket, &Socket::progress, [this](int percent) { updateProcessed(percent); });
    if (!socket.receive("File", &file, m_Abort))
        return false;
    if (file.size() != size)
        warn(QString("Received %1 of %2 bytes").arg(file.size()).arg(size));
    return file.size() == size;
}

} // namespace zeb::commands::project
