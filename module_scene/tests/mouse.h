/*
 * Sends made-up mouse and wheel events straight to a widget, so a test can drag with several
 * buttons held and turn the wheel without a real pointer.
 */
#pragma once

#include <QApplication>
#include <QMouseEvent>
#include <QWidget>

/// Gestures that QTest does not offer.
namespace zeb::scene::fixtures {

/// Presses the buttons, moves and lets go.
inline void drag(QWidget& widget, Qt::MouseButtons buttons, QPoint way, Qt::KeyboardModifiers modifiers = {},
                 int steps = 1)
{
    const QPoint start(50, 150);
    const auto send = [&](QEvent::Type type, QPoint position, Qt::MouseButton button, Qt::MouseButtons held) {
        QMouseEvent event(type, position, widget.mapToGlobal(position), button, held, modifiers);
        QApplication::sendEvent(&widget, &event);
    };
    // An event names one button as its cause: left and right together count as left, a single one
    // as itself.
    const Qt::MouseButton button = buttons & Qt::LeftButton ? Qt::LeftButton : Qt::MouseButton(int(buttons));
    send(QEvent::MouseButtonPress, start, button, buttons);
    for (int i = 1; i <= steps; ++i)
        send(QEvent::MouseMove, start + way * (double(i) / steps), Qt::NoButton, buttons);
    send(QEvent::MouseButtonRelease, start + way, button, {});
}

/// 120 is one notch away from the user.
inline void turnWheel(QWidget& widget, int angle, Qt::KeyboardModifiers modifiers = {})
{
    QWheelEvent event({50, 50}, widget.mapToGlobal({50, 50}), {}, {0, angle}, Qt::NoButton, modifiers,
                      Qt::NoScrollPhase, false);
    QApplication::sendEvent(&widget, &event);
}

} // namespace zeb::scene::fixtures
