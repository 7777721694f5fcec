/*
 * Notes key presses, mouse presses and wheel turns in the application, in a flag that nothing
 * resets.
 */
#include "module_diagram/gui/userwatch.h"

#include "kernel/main/threads/workerdelegate.h"

#include <QCoreApplication>
#include <QEvent>

namespace zeb::diagram {

UserWatch::UserWatch()
{
    // Qt requires an event filter to live in the thread of the object it watches.
    moveToThread(qApp->thread());
    zeb::util::runOnApplicationThread([this] { qApp->installEventFilter(this); });
}

bool UserWatch::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress ||
        event->type() == QEvent::Wheel)
        m_WasBusy = true;
    return false;
}

} // namespace zeb::diagram
