#include "kernel/main/programmdescription.h"

namespace zeb::main {

ProgrammDescription::~ProgrammDescription() = default;

QPixmap ProgrammDescription::getPixmap() const
{
    return QPixmap(":/image/program.png");
}

QString ProgrammDescription::getVersion() const
{
    return TAMSOR_VERSION;
}

QString ProgrammDescription::getBuild() const
{
    return QString(__DATE__).simplified();
}

int ProgrammDescription::getArchitecture() const
{
#if defined(__x86_64__)
    return 2;
#elif defined(__i386__)
    return 1;
#else
    return 0;
#endif
}

} // namespace zeb::main
