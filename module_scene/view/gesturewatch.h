#pragma once

#include <QObject>
#include <QTimer>

#include <functional>

class QWidget;

namespace zeb::gui {

/// Follows a gesture of the mouse in a widget that lasts for as long as Shift is held, and tells when Shift goes up, or
/// the user turns to anything else: another key, another widget, another window.
///
/// For that it holds neither keyboard nor mouse, so nothing has to come free when a question opens, or while the
/// program is busy.
class GestureWatch : public QObject
{
public:
    enum class End { ShiftUp, Elsewhere };
    using Tell = std::function<void(End end)>;

    /// May tell more than once, until it is stopped.
    GestureWatch(QWidget& widget, Tell tell);

    void start();
    void stop();

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    bool isElsewhere(const QObject* receiver, const QEvent& event) const;

    QWidget& m_Widget;
    const Tell m_Tell;
    /// Looks whether Shift is still down: while another window has the keyboard, or where a desktop takes Alt with
    /// Shift as a key of its own, it goes up unheard.
    QTimer m_Look;
    /// How often it was up since the last input. One look alone may be ahead of what a slow frame keeps waiting.
    int m_LooksInVain = 0;
};

} // namespace zeb::gui
