#pragma once

#include <QSocketNotifier>

#include <memory>

namespace zeb::main {

/// While this lives, a terminal that is closed leaves a program with a window running, and Ctrl+C in it or a request to
/// end closes the main window, which asks about unsaved work first. Another one meanwhile ends the program at once.
/// Without a window that can be seen the signals keep their usual effect.
class TerminalSignals
{
public:
    TerminalSignals();
    ~TerminalSignals();

private:
    std::unique_ptr<QSocketNotifier> mp_Notifier;
};

} // namespace zeb::main
