/*
 * Digests text through QCryptographicHash; equal texts give equal strings of 32 characters.
 */
#include "kernel/util/md5.h"

#include <QCryptographicHash>

namespace zeb::util {

QString MD5::calc(const QString& text)
{
    return QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex();
}

} // namespace zeb::util
