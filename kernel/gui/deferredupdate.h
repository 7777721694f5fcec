#pragma once

#include <QTimer>

#include <boost/function.hpp>

#include <atomic>

namespace zeb::gui {

/// Brings a panel up to date a moment after it was asked to: once, however many changes there were.
/// Made and destroyed on the application thread, where the function runs.
class DeferredUpdate
{
public:
    explicit DeferredUpdate(const boost::function<void()>& update);

    /// From any thread, without waiting.
    void request();

private:
    QTimer m_Timer;
    std::atomic<bool> m_IsRequested{false};
};

} // namespace zeb::gui
