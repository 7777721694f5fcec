#include "kernel/main/window/terminalsignals.h"

#include "kernel/main/overseer.h"

#include <QGuiApplication>

#include <sys/eventfd.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

namespace zeb::main {

namespace {

/// Counts the signals that the application thread has not seen.
int g_Arrivals = -1;

/// What the program was started to ignore, as in the background of a shell script, it goes on to ignore.
void handleEnding(void (*handler)(int))
{
    for (const int signal : {SIGINT, SIGTERM})
        if (std::signal(signal, handler) == SIG_IGN)
            std::signal(signal, SIG_IGN);
}

/// May only call what is safe in the middle of anything.
void noteEnding(int)
{
    const int error = errno;
    handleEnding(SIG_DFL);
    eventfd_write(g_Arrivals, 1);
    errno = error;
}

void closeWindow()
{
    eventfd_t arrivals = 0;
    eventfd_read(g_Arrivals, &arrivals);
    QWidget* const window = Overseer::getMainWindow();
    // The user stays, or is still asked because he has closed the window himself; that, too, returns true.
    if (!window->close() || window->isVisible())
        handleEnding(&noteEnding);
}

} // namespace

TerminalSignals::TerminalSignals()
{
    if (Overseer::isBatchMode() || QGuiApplication::platformName() == "offscreen")
        return;
    std::signal(SIGHUP, SIG_IGN);
    g_Arrivals = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (g_Arrivals < 0)
        return;
    mp_Notifier = std::make_unique<QSocketNotifier>(g_Arrivals, QSocketNotifier::Read);
    QObject::connect(mp_Notifier.get(), &QSocketNotifier::activated, &closeWindow);
    handleEnding(&noteEnding);
}

TerminalSignals::~TerminalSignals()
{
    if (!mp_Notifier)
        return;
    handleEnding(SIG_DFL);
    mp_Notifier.reset();
    close(g_Arrivals);
}

} // namespace zeb::main
