/*
 * Limits how much callers from other machines can occupy the program and the user's attention.
 * Refusals are moments of a steady clock that run out by themselves, so a change of the system
 * time does not shift them. Warnings are counted in a sliding window, and those beyond its limit
 * go to the log as mere information.
 */
#include "module_indentation/remote/reception.h"

#include "kernel/log/logger.h"
#include "kernel/main/threads/workerdelegate.h"

using namespace std::chrono_literals;

namespace zeb::indentation {

namespace {

constexpr auto Rest = 10min;
/// So many warnings in this time.
constexpr std::size_t MostWarnings = 20;
constexpr auto WarningTime = 10min;

} // namespace

/// Callers may outlast the module's objects.
Reception& Reception::getInstance()
{
    static auto& instance = *new Reception;
    return instance;
}

void Reception::close()
{
    m_ClosedUntil = Clock::now() + Rest;
}

bool Reception::isClosed() const
{
    return Clock::now() < m_ClosedUntil.get();
}

bool Reception::isTurnedAway(const QHostAddress& sender) const
{
    const Slow slow = m_Slow.get();
    return sender == slow.sender && Clock::now() < slow.since + Rest;
}

void Reception::reopen()
{
    // The counts of callers and jobs stay as they are, since each living Place still takes itself
    // off.
    m_Slow = Slow();
    m_ClosedUntil = Clock::time_point();
    m_Warnings = std::deque<Clock::time_point>();
}

void Reception::complain(const QString& text)
{
    enum Level { Warning = 2000, Information = 3000 };
    constexpr int Longest = 200;
    const QByteArray line = text.simplified().left(Longest).toLocal8Bit();
    if (!mayWarn())
        return zeb::log::Logger::log(Information, "%s", line.constData());
    // Not as a part of the caller's work, which is kept from the console.
    zeb::util::postToApplicationThread([line] { zeb::log::Logger::log(Warning, "%s", line.constData()); });
}

bool Reception::mayWarn()
{
    const Clock::time_point now = Clock::now();
    return m_Warnings.with([now](auto& warnings) {
        // Moments are appended as warnings come, so the outdated ones stand in front. After 20
        // warnings within a minute, the next one has to wait until the first is more than ten
        // minutes old.
        while (!warnings.empty() && warnings.front() < now - WarningTime)
            warnings.pop_front();
        if (warnings.size() >= MostWarnings)
            return false;
        warnings.push_back(now);
        return true;
    });
}

} // namespace zeb::indentation
