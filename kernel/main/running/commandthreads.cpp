#include "kernel/main/running/commandthreads.h"

#include <QCoreApplication>
#include <QElapsedTimer>

namespace zeb::main {

namespace {

/// How long the end of the program waits for work that was not stopped.
constexpr int PatienceAtEnd = 500;

/// Objects that were to be deleted later die with their command, not with the thread of the pool.
std::function<void()> withDeferredDeletion(std::function<void()> work)
{
    return [work = std::move(work)] {
        work();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    };
}

} // namespace

CommandThreads::CommandThreads()
{
    m_Ordered.setMaxThreadCount(1);
    m_Ordered.setExpiryTimeout(-1);
}

bool CommandThreads::startOwn(std::function<void()> work)
{
    std::unique_ptr<QThread> thread(QThread::create(std::move(work)));
    const std::lock_guard lock(m_Mutex);
    m_OwnThreads.remove_if([](const auto& former) { return former->isFinished(); });
    thread->start();
    if (!thread->isRunning() && !thread->isFinished())
        return false;
    m_OwnThreads.push_back(std::move(thread));
    return true;
}

void CommandThreads::startOrdered(std::function<void()> work)
{
    m_Ordered.start(withDeferredDeletion(std::move(work)));
}

bool CommandThreads::startInPool(const QString& commandName, std::function<void()> work)
{
    const std::lock_guard lock(m_Mutex);
    const auto assigned = m_PoolOfCommand.find(commandName);
    const auto pool = assigned == m_PoolOfCommand.end() ? m_Pools.end() : m_Pools.find(assigned->second);
    if (pool == m_Pools.end())
        return false;
    pool->second->start(withDeferredDeletion(std::move(work)));
    return true;
}

void CommandThreads::installPool(const QString& name, int threads)
{
    const std::lock_guard lock(m_Mutex);
    std::unique_ptr<QThreadPool>& pool = m_Pools[name];
    if (!pool)
        pool = std::make_unique<QThreadPool>();
    pool->setMaxThreadCount(std::max(threads, 1));
}

void CommandThreads::assignPool(const QString& commandName, const QString& poolName)
{
    const std::lock_guard lock(m_Mutex);
    m_PoolOfCommand[commandName] = poolName;
}

QThreadPool* CommandThreads::getPool(const QString& name)
{
    const std::lock_guard lock(m_Mutex);
    const auto pool = m_Pools.find(name);
    return pool == m_Pools.end() ? nullptr : pool->second.get();
}

bool CommandThreads::waitForAll()
{
    const std::lock_guard lock(m_Mutex);
    QElapsedTimer timer;
    timer.start();
    const auto isOver = [&timer](auto& thread) {
        return thread.wait(std::max<qint64>(PatienceAtEnd - timer.elapsed(), 0));
    };
    const auto isPoolOver = [&timer](QThreadPool& pool) {
        return pool.waitForDone(std::max<qint64>(PatienceAtEnd - timer.elapsed(), 0));
    };
    bool allOver = isPoolOver(m_Ordered);
    for (const auto& thread : m_OwnThreads)
        allOver = isOver(*thread) && allOver;
    for (const auto& [name, pool] : m_Pools)
        allOver = isPoolOver(*pool) && allOver;
    return allOver;
}

} // namespace zeb::main
