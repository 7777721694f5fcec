#pragma once

#include <QString>

namespace zeb::util {

struct MD5
{
    /// Lower-case hexadecimal digest of the UTF-8 text.
    static QString calc(const QString& text);
};

} // namespace zeb::util
