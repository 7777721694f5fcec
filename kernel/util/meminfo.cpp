/*
 * Looks up the kernel's own estimate in /proc/meminfo; 0 stands for a missing file or entry.
 */
#include "kernel/util/meminfo.h"

#include <QFile>

namespace zeb::util {

quint64 MemInfo::getAvailableMemory()
{
    QFile file("/proc/meminfo");
    if (!file.open(QIODevice::ReadOnly))
        return 0;
    // An entry of "MemAvailable:   2048 kB" gives 2048 * 1024 = 2097152 bytes.
    for (QByteArray line = file.readLine(); !line.isEmpty(); line = file.readLine())
        if (line.startsWith("MemAvailable:"))
            return line.simplified().split(' ').value(1).toULongLong() * 1024;
    return 0;
}

} // namespace zeb::util
