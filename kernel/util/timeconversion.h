/*
 * Declares the conversion of a duration in milliseconds to text.
 */
#pragma once

#include <QString>

namespace zeb::util {

struct TimeConversion
{
    /// "h:mm:ss.zzz"
    static QString timeConversion(qint64 milliseconds);
};

} // namespace zeb::util
