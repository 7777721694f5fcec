#pragma once

#include <QtGlobal>

namespace zeb::util {

struct MemInfo
{
    /// Bytes that programs can still get, page cache included.
    static quint64 getAvailableMemory();
};

} // namespace zeb::util
