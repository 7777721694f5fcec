#include "module_indentation/remote/reception.h"

#include "kernel/log/logger.h"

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

void Reception::reopen()
{
    m_ClosedUntil = Clock::time_point();
    m_Warnings = std::deque<Clock::time_point>();
}

void Reception::complain(const QString& text)
{
    enum Level { Warning = 2000, Information = 3000 };
    zeb::log::Logger::log(mayWarn() ? Warning : Information, "%s", text.toLocal8Bit().constData());
}

bool Reception::mayWarn()
{
    const Clock::time_point now = Clock::now();
    return m_Warnings.with([now](auto& warnings) {
        while (!warnings.empty() && warnings.front() < now - WarningTime)
            warnings.pop_front();
        if (warnings.size() >= MostWarnings)
            return false;
        warnings.push_back(now);
        return true;
    });
}

} // namespace zeb::indentation
