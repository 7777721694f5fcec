#pragma once

#include <condition_variable>
#include <mutex>
#include <shared_mutex>
#include <thread>

namespace zeb::collision {

/// For std::shared_lock (reading) and std::unique_lock (writing). A thread may take it again: a reader
/// for reading, also while a writer waits; the writer in both ways. A reader never asks to write.
class ReadWriteLock
{
public:
    void lock();
    bool try_lock();
    void unlock();

    void lock_shared();
    bool try_lock_shared();
    void unlock_shared();

private:
    bool mayRead() const;
    bool mayWrite() const;
    void beginWriting();

    std::mutex m_Mutex;
    std::condition_variable m_Released;
    std::thread::id m_Writer;
    int m_Writes = 0;
    int m_Reads = 0;
};

} // namespace zeb::collision
