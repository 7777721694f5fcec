#pragma once

#include <sys/mman.h>

#include <cstdint>

namespace zeb::grab {

/// For a large block that has not been written yet: getting it from the system in small pages takes longer than
/// drawing what goes into it.
inline void preferHugePages(const void* block, std::size_t bytes)
{
    constexpr std::uintptr_t HugePage = 2 << 20;
    const auto address = reinterpret_cast<std::uintptr_t>(block);
    const std::uintptr_t begin = (address + HugePage - 1) / HugePage * HugePage;
    const std::uintptr_t end = (address + bytes) / HugePage * HugePage;
    if (begin < end)
        madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
}

} // namespace zeb::grab
