/*
 * Reports the end of a Shift gesture from two sources: an event filter on the whole application,
 * and a timer that asks for the state of the keyboard. Events tell at once, while the timer needs
 * several looks in a row without Shift, and any input sets its count back. Both run between
 * start() and stop(), and reporting does not stop them, so the receiver has to call stop().
 */
#include "module_scene/view/gesturewatch.h"

#include <QCoreApplication>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>

#include <algorithm>

namespace zeb::gui {

namespace {

constexpr int LookInterval = 100;
// Three looks at 100 ms each: without other input, a release that went unheard is told after about
// 300 ms.
constexpr int LooksUntilSure = 3;

/// Those that change what the gesture does.
bool isModifier(const QKeyEvent& key)
{
    static constexpr int Modifiers[] = {Qt::Key_Shift,   Qt::Key_Control, Qt::Key_Alt,     Qt::Key_AltGr,  Qt::Key_Meta,
                                        Qt::Key_Super_L, Qt::Key_Super_R, Qt::Key_Hyper_L, Qt::Key_Hyper_R};
    return std::find(std::begin(Modifiers), std::end(Modifiers), key.key()) != std::end(Modifiers);
}

} // namespace

GestureWatch::GestureWatch(QWidget& widget, Tell tell)
    : m_Widget(widget)
    , m_Tell(std::move(tell))
{
    m_Look.setInterval(LookInterval);
    connect(&m_Look, &QTimer::timeout, this, [this] {
        // Asks the system for the present state; keyboardModifiers() would only know what the
        // events so far have told.
        const bool isDown = QGuiApplication::queryKeyboardModifiers() & Qt::ShiftModifier;
        m_LooksInVain = isDown ? 0 : m_LooksInVain + 1;
        // Equality, so that one series of looks tells once, however long it goes on.
        if (m_LooksInVain == LooksUntilSure)
            m_Tell(End::ShiftUp);
    });
}

void GestureWatch::start()
{
    m_LooksInVain = 0;
    QCoreApplication::instance()->installEventFilter(this);
    if (m_Widget.isVisible())
        m_Look.start();
}

void GestureWatch::stop()
{
    QCoreApplication::instance()->removeEventFilter(this);
    m_Look.stop();
}

bool GestureWatch::eventFilter(QObject* receiver, QEvent* event)
{
    if (dynamic_cast<const QInputEvent*>(event))
        m_LooksInVain = 0;
    if (event->type() == QEvent::KeyRelease && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Shift)
        m_Tell(End::ShiftUp);
    else if (isElsewhere(receiver, *event))
        m_Tell(End::Elsewhere);
    // Lets every event pass on to its receiver; the watch only listens.
    return false;
}

bool GestureWatch::isElsewhere(const QObject* receiver, const QEvent& event) const
{
    switch (event.type()) {
    // Qt sends this before it treats a key as a shortcut, in which case no KeyPress may follow.
    case QEvent::ShortcutOverride:
    case QEvent::KeyPress:
        return !isModifier(static_cast<const QKeyEvent&>(event));
    case QEvent::MouseMove:
        // It went up unheard.
        return !(static_cast<const QMouseEvent&>(event).modifiers() & Qt::ShiftModifier);
    case QEvent::MouseButtonPress:
    case QEvent::Wheel:
        // Qt passes the same press through the window object first, which is no widget and must
        // not count as another place.
        return receiver->isWidgetType() && receiver != &m_Widget;
    case QEvent::Hide:
    case QEvent::WindowDeactivate:
        return receiver == &m_Widget;
    case QEvent::Close:
    case QEvent::WindowBlocked:
        return receiver == m_Widget.window() || receiver == m_Widget.window()->windowHandle();
    default:
        return false;
    }
}

} // namespace zeb::gui
