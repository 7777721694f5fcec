#pragma once

#include <atomic>
#include <functional>
#include <thread>

class QAbstractSocket;

namespace zeb::indentation {

/// Notices when the sender of a job hangs up, also while the thread that talks with it does something else.
class SenderWatch
{
public:
    /// The connection must outlive it. `hasGone` is called once at most, on a thread of its own.
    SenderWatch(const QAbstractSocket& connection, std::function<void()> hasGone);
    ~SenderWatch();
    SenderWatch(const SenderWatch&) = delete;
    SenderWatch& operator=(const SenderWatch&) = delete;

private:
    std::atomic<bool> m_IsOver{false};
    std::thread m_Thread;
};

} // namespace zeb::indentation
