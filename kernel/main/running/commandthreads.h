#pragma once

#include <QString>
#include <QThreadPool>

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>

namespace zeb::main {

/// The threads that commands run on. All are Qt threads, so local event loops, timers and sockets
/// work there.
class CommandThreads
{
public:
    CommandThreads();

    /// On a fresh thread; false when the system has none left.
    bool startOwn(std::function<void()> work);
    /// On the one thread that does such work in order.
    void startOrdered(std::function<void()> work);
    /// False when no pool is assigned to the command.
    bool startInPool(const QString& commandName, std::function<void()> work);

    void installPool(const QString& name, int threads);
    void assignPool(const QString& commandName, const QString& poolName);
    QThreadPool* getPool(const QString& name);

    /// False when some work does not end in time; then this object must stay.
    bool waitForAll();

private:
    std::mutex m_Mutex;
    std::list<std::unique_ptr<QThread>> m_OwnThreads;
    QThreadPool m_Ordered;
    std::map<QString, std::unique_ptr<QThreadPool>> m_Pools;
    std::map<QString, QString> m_PoolOfCommand;
};

} // namespace zeb::main
