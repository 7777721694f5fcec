#include "kernel/main/commandline.h"
#include "kernel/main/program.h"
#include "kernel/main/window/terminalsignals.h"

#include <QApplication>

#include <clocale>
#include <csignal>

int main(int argc, char** argv)
{
    // A limit on the size of files then fails a write as a full disk does, instead of ending the program.
    std::signal(SIGXFSZ, SIG_IGN);
    // Whoever reads the messages may end first, as "head" does; the work goes on without a reader.
    std::signal(SIGPIPE, SIG_IGN);
    // What one view puts into the graphics memory, all others draw too.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QCoreApplication::setOrganizationName("Tamsor");
    QCoreApplication::setApplicationName("Tamsor");
    zeb::main::CommandLine::choosePlatform(argc, argv);
    const QApplication application(argc, argv);
    // Qt has taken over the user's locale; numbers in files and in the log keep their decimal point.
    std::setlocale(LC_NUMERIC, "C");

    const zeb::main::CommandLine commandLine(QCoreApplication::arguments());
    zeb::main::Program program(QCoreApplication::applicationDirPath() + "/modules");
    const zeb::main::TerminalSignals terminalSignals;
    return program.run(commandLine);
}
