/*
 * Formats a duration by integer division, without rounding.
 */
#include "kernel/util/timeconversion.h"

namespace zeb::util {

QString TimeConversion::timeConversion(qint64 milliseconds)
{
    const QChar zero('0');
    // 3723004 becomes "1:02:03.004"; the hours are neither padded nor wrapped at 24.
    return QString("%1:%2:%3.%4")
        .arg(milliseconds / 3600000)
        .arg(milliseconds / 60000 % 60, 2, 10, zero)
        .arg(milliseconds / 1000 % 60, 2, 10, zero)
        .arg(milliseconds % 1000, 3, 10, zero);
}

} // namespace zeb::util
