#include "module_indentation/remote/senderwatch.h"

#include <QAbstractSocket>

#include <poll.h>

namespace zeb::indentation {

SenderWatch::SenderWatch(const QAbstractSocket& connection, std::function<void()> hasGone)
{
    m_Thread = std::thread([this, hasGone = std::move(hasGone), descriptor = int(connection.socketDescriptor())] {
        constexpr int Milliseconds = 20;
        // Reads nothing, so it does not matter what the sender has sent before.
        pollfd end = {descriptor, POLLRDHUP, 0};
        while (!m_IsOver) {
            if (poll(&end, 1, Milliseconds) > 0)
                return hasGone();
        }
    });
}

SenderWatch::~SenderWatch()
{
    m_IsOver = true;
    m_Thread.join();
}

} // namespace zeb::indentation
