#include "kernel/main/commandline.h"
#include "kernel/main/program.h"

#include <QApplication>

int main(int argc, char** argv)
{
    // What one view puts into the graphics memory, all others draw too.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QCoreApplication::setOrganizationName("Tamsor");
    QCoreApplication::setApplicationName("Tamsor");
    zeb::main::CommandLine::choosePlatform(argc, argv);
    const QApplication application(argc, argv);

    const zeb::main::CommandLine commandLine(QCoreApplication::arguments());
    zeb::main::Program program(QCoreApplication::applicationDirPath() + "/modules");
    return program.run(commandLine);
}
