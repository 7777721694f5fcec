#include "kernel/gui/deferredupdate.h"

namespace zeb::gui {

namespace {

/// Not seen by the user, and long enough to gather the changes of a running command.
constexpr int DelayMs = 20;

} // namespace

DeferredUpdate::DeferredUpdate(const boost::function<void()>& update)
{
    m_Timer.setSingleShot(true);
    m_Timer.setInterval(DelayMs);
    QObject::connect(&m_Timer, &QTimer::timeout, [this, update] {
        m_IsRequested = false;
        update();
    });
}

void DeferredUpdate::request()
{
    if (!m_IsRequested.exchange(true))
        QMetaObject::invokeMethod(&m_Timer, "start");
}

} // namespace zeb::gui
